#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"
#include "world/day.h"

namespace {

constexpr double DEGREE = CivView::TAU / 360;
constexpr int DIRECTIONS = 72, POWERS = 11, WEAK = 3;
constexpr size_t SEEDS = 5;
constexpr double NOT_NEAR = 1e16, OUT_OF_REACH = 1e18;
constexpr double LEAST_POWER = 0.06, FINEST = 0.01 * DEGREE;
constexpr int MOST_TRIES = 100;  // near one seed
constexpr double DEEP = 0.85;    // share of the ring; who passes farther out would only just be caught
// Scores of launches that arrive and yet aren't taken at once: the first is good enough when nothing safer is
// near, the second takes too long.
constexpr double GRAZES = 0, STRAYS = 1;

}  // namespace

LaunchSearch::LaunchSearch(CivView& view, BodyPtr from, BodyPtr to, int craftKind, bool quick)
    : site(std::move(from)), destination(std::move(to)), kind(craftKind), view(view) {
  if (quick) scanned = candidates();
  // Who takes longer than a turn, about a planet or a star, meets it by chance.
  const auto turn = [](double r, double mass) {
    return CivView::TAU * std::sqrt(r * r * r / mass) / World::DAY;
  };
  if (view.autopilot->nextWindow(site, destination)) {
    const Body& star = *view.sim.scene.anchorBody();
    const auto away = [&star](const Body& b) { return std::hypot(b.x - star.x, b.y - star.y); };
    direct = turn(std::max(away(*site), away(*destination)), star.mass);
    return;
  }
  const BodyPtr host = view.flight->hostOf(*destination);
  const double planet = std::max({site->mass, destination->mass, host && !host->isStar ? host->mass : 0});
  direct = turn(std::hypot(site->x - destination->x, site->y - destination->y), planet);
}

Aim::Start LaunchSearch::start() const {
  return view.aim->launchStart(*site, {std::cos(best.angle), std::sin(best.angle)}, best.power);
}

double LaunchSearch::score(const Prediction& p, const BodyPtr& to) {
  if (p.end == Prediction::ARRIVES && p.body == to) return -1;
  if (!p.missed || p.missDistance > 1e17) return 1e17;
  const double ring = p.ring > 0 ? p.ring : std::max(to->radius, 0.001);
  return std::fabs(p.missDistance / ring - 1) + (p.end == Prediction::IMPACT && p.body != to ? 2 : 0);
}

void LaunchSearch::evaluate(Candidate& c) {
  const Aim::Start from = view.aim->launchStart(*site, {std::cos(c.angle), std::sin(c.angle)}, c.power);
  Course course;
  course.kind = kind;
  course.origin = Aim::launchOrigin(*site);
  course.state = from.state;
  course.dv = view.civ().craftDv(kind);
  course.destination = destination;
  course.destinationOnly = course.sure = true;
  view.aim->predict(course, trial);
  c.score = score(trial, destination);
  if (c.score >= 0) return;
  if (trial.days > direct)
    c.score = STRAYS;
  else if (trial.ring > 0 && trial.orbit.peri > DEEP * trial.ring)
    c.score = GRAZES;
}

// From moons and stations weak launches get away, too.
int LaunchSearch::candidates() const {
  return DIRECTIONS * (site->moon || site->craftKind ? POWERS + WEAK : POWERS);
}

// One candidate of the grid; true when it arrives.
bool LaunchSearch::scan() {
  const int row = scanned / DIRECTIONS;
  const double power = row < POWERS ? 0.3 + 0.07 * row : 0.3 - 0.07 * (row - POWERS + 1);
  Candidate c{scanned % DIRECTIONS * 5 * DEGREE, power, 0};
  ++scanned;
  evaluate(c);
  if (c.score < 0) {
    best = c;
    return true;
  }
  if (c.score < NOT_NEAR) {
    seeds.insert(std::ranges::upper_bound(seeds, c.score, {}, &Candidate::score), c);
    if (seeds.size() > SEEDS) seeds.pop_back();
  }
  return false;
}

bool LaunchSearch::nextSeed() {
  if (!guided && seed == seeds.size()) guided = true, seed = 0;
  if (guided) seeds = view.autopilot->likelyLaunches(site, destination, kind);  // as all stands by now
  if (seed >= seeds.size()) return false;
  best = seeds[seed++];
  seedTried = false;
  stepAngle = 2.5 * DEGREE;
  stepPower = 0.035;
  way = tries = 0;
  return true;
}

// One step from the best point so far, in the way that still helps.
LaunchSearch::Result LaunchSearch::refine() {
  if (!std::exchange(seedTried, true)) {  // worlds have moved on since it was found
    evaluate(best);
    return best.score < 0 ? FOUND : SEARCHING;
  }
  if (tries > MOST_TRIES || stepAngle < FINEST) {
    if (best.score <= GRAZES) evaluate(best);
    return best.score <= GRAZES ? FOUND : nextSeed() ? SEARCHING : NONE;
  }
  Candidate c = best;
  (way < 2 ? c.angle : c.power) += (way % 2 ? -1 : 1) * (way < 2 ? stepAngle : stepPower);
  if (c.power >= LEAST_POWER && c.power <= 1)
    evaluate(c);
  else
    c.score = OUT_OF_REACH;
  ++tries;
  if (c.score < best.score) {
    best = c;
    return c.score < 0 ? FOUND : SEARCHING;
  }
  if (++way < 4) return SEARCHING;
  way = 0;
  stepAngle /= 2;
  stepPower /= 2;
  return SEARCHING;
}

LaunchSearch::Result LaunchSearch::frame(int trials) {
  for (int i = 0; i < trials; ++i) {
    if (scanned < candidates()) {
      if (scan()) return FOUND;
    } else if (seed == 0) {
      if (!nextSeed()) return NONE;
    } else if (const Result result = refine(); result != SEARCHING) {
      return result;
    }
  }
  return SEARCHING;
}

int LaunchSearch::progress() const {
  if (scanned < candidates()) return scanned * 80 / candidates();
  return (guided ? 90 : 80) + int(seed) * 10 / int(seeds.size() + 1);
}

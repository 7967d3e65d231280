#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"

namespace {

constexpr double DEGREE = CivView::TAU / 360;
constexpr int DIRECTIONS = 72, POWERS = 11, ALL = DIRECTIONS * POWERS;
constexpr size_t SEEDS = 5;
constexpr double NOT_NEAR = 1e16, OUT_OF_REACH = 1e18;
constexpr double LEAST_POWER = 0.06;

}  // namespace

Aim::Start LaunchSearch::start() const {
  return view.aim->launchStart(*site, {std::cos(best.angle), std::sin(best.angle)}, best.power);
}

double LaunchSearch::score(const Prediction& p, const BodyPtr& to) {
  if (p.end == Prediction::ARRIVES && p.body == to) return -1;
  if (!p.missed || p.missDistance > 1e17) return 1e17;
  const double ring = p.ring > 0 ? p.ring : std::max(to->radius, 0.001);
  return p.missDistance / ring + (p.end == Prediction::IMPACT && p.body != to ? 2 : 0);
}

void LaunchSearch::evaluate(Candidate& c) {
  const Aim::Start from = view.aim->launchStart(*site, {std::cos(c.angle), std::sin(c.angle)}, c.power);
  Course course;
  course.kind = kind;
  course.origin = Aim::launchOrigin(*site);
  course.state = from.state;
  course.dv = view.civ().craftDv(kind);
  course.destination = destination;
  course.destinationOnly = true;
  view.aim->predict(course, trial);
  c.score = score(trial, destination);
}

// One candidate of the grid; true when it arrives.
bool LaunchSearch::scan() {
  Candidate c{scanned % DIRECTIONS * 5 * DEGREE, 0.3 + 0.07 * (scanned / DIRECTIONS), 0};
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
  if (seed == seeds.size()) return false;
  best = seeds[seed++];
  stepAngle = 2.5 * DEGREE;
  stepPower = 0.035;
  way = tries = 0;
  return true;
}

// One step from the best point so far, in the way that still helps.
LaunchSearch::Result LaunchSearch::refine() {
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
  const bool spent = stepAngle < 0.05 * DEGREE || tries > 70;
  return spent && !nextSeed() ? NONE : SEARCHING;
}

LaunchSearch::Result LaunchSearch::frame(int trials) {
  for (int i = 0; i < trials; ++i) {
    if (scanned < ALL) {
      if (scan()) return FOUND;
      if (scanned == ALL && !nextSeed()) return NONE;
    } else if (const Result result = refine(); result != SEARCHING) {
      return result;
    }
  }
  return SEARCHING;
}

int LaunchSearch::progress() const {
  return scanned < ALL ? scanned * 80 / ALL : 80 + int(seed - 1) * 20 / std::max(1, int(seeds.size()));
}

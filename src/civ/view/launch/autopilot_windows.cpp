// Which worlds today's rockets reach, and when the way there opens.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"
#include "world/day.h"

const Body* Autopilot::orbiterOf(BodyPtr body, const Body& anchor) const {
  for (int i = 0; body && i < 7; ++i) {
    const BodyPtr primary = view.flight->primaryOf(*body);
    if (primary.get() == &anchor) return body.get();
    body = primary;
  }
  return nullptr;
}

std::optional<Autopilot::Orbits> Autopilot::orbitsOf(const BodyPtr& site, const BodyPtr& to) const {
  const BodyPtr anchor = view.sim.scene.anchorBody();
  if (!anchor || !site || !to) return {};
  const Body *a = orbiterOf(site, *anchor), *b = orbiterOf(to, *anchor);
  if (!a || !b || a == b) return {};
  const auto distance = [&anchor](const Body& body) {
    return std::hypot(body.x - anchor->x, body.y - anchor->y);
  };

  // Each star of a close pair sways too much to measure from.
  const Body& inner = distance(*a) < distance(*b) ? *a : *b;
  const Scene::Centre stars = view.sim.scene.centreAround(*anchor, nullptr, inner.x, inner.y);
  const FlightState centre{stars.x, stars.y, stars.vx, stars.vy};
  Orbits orbits{a, b, FlightState::of(*a) - centre, FlightState::of(*b) - centre, stars.mass};
  if (orbits.start.distance() <= 0 || orbits.end.distance() <= 0) return {};
  return orbits;
}

// Relative to the planet, of a launch at full power that has left it behind; 0 when it falls back.
double Autopilot::leavingSpeed(const BodyPtr& site, const Body& planet) const {
  double speed = view.civ().launchDv(), from = Aim::padRadius(*site);
  BodyPtr world = site;
  const auto climb = [&] {  // to the body that this one circles
    const BodyPtr host = view.flight->hostOf(*world);
    if (!host) return false;
    from = std::hypot(world->x - host->x, world->y - host->y);
    speed += std::sqrt(host->mass / from);
    world = host;
    return true;
  };
  if (site->craftKind && !climb()) return 0;
  for (;;) {
    const double left = speed * speed - 2 * world->mass / from;
    if (left <= 0) return 0;
    speed = std::sqrt(left);
    if (world.get() == &planet || !climb()) return speed;
  }
}

// What it takes to stay at the edge of the destination's ring, arriving at its planet that fast.
double Autopilot::brakingNeed(double speed, const Body& planet, const BodyPtr& to) const {
  if (to == view.sim.worm.body) return 0;
  const auto above = [speed](double mass, double distance) {
    return std::sqrt(speed * speed + 2 * mass / distance) - std::sqrt(mass / distance);
  };
  if (to.get() != &planet)
    return brakingNeed(above(planet.mass, std::hypot(to->x - planet.x, to->y - planet.y)), *to, to);
  return above(to->mass, view.flight->captureRing(*to));
}

// The least braking among the flights that a prediction follows to their end.
std::optional<Autopilot::Way> Autopilot::cheapestWay(const Orbits& o, const BodyPtr& site,
                                                     const BodyPtr& to) const {
  constexpr int SPEEDS = 60;
  const double from = o.start.distance(), end = o.end.distance();
  const double fastest = leavingSpeed(site, *o.from), sense = end > from ? 1 : -1;
  std::optional<Way> best;
  for (int i = 1; i <= SPEEDS; ++i) {
    const double speed = std::sqrt(o.mass / from) + sense * fastest * i / SPEEDS;
    if (speed <= 0) break;
    const auto flight = Transfer::between(o.mass, from, speed, end);
    if (!flight || flight->time > 0.9 * Predictor::LONGEST) continue;
    const double braking = brakingNeed(flight->speed, *o.to, to);
    if (!best || braking < best->braking) best = {*flight, braking};
  }
  return best;
}

double Autopilot::brakingShare(const BodyPtr& site, const BodyPtr& to) const {
  const auto orbits = orbitsOf(site, to);
  if (!orbits) return 0;  // about the same planet
  const auto way = cheapestWay(*orbits, site, to);
  return way ? way->braking / view.civ().craftDv(view.aim->kind) : INFINITY;
}

std::optional<Autopilot::Window> Autopilot::nextWindow(const BodyPtr& site, const BodyPtr& to) const {
  const auto orbits = orbitsOf(site, to);
  if (!orbits) return {};
  const FlightState &from = orbits->start, &target = orbits->end;
  const double ra = from.distance(), rb = target.distance(), rate = target.spin() / (rb * rb);
  const double drift = rate - from.spin() / (ra * ra);
  if (std::fabs(drift) < 1e-12) return {};
  // How far ahead the destination must be: half an ellipse takes too long to the outer worlds.
  double lead = CivView::TAU / 2 * (1 - std::pow((ra + rb) / (2 * rb), 1.5));
  if (const auto way = cheapestWay(*orbits, site, to)) lead = way->flight.sweep - rate * way->flight.time;
  const double phase = std::atan2(target.y, target.x) - std::atan2(from.y, from.x);
  const double period = CivView::TAU / std::fabs(drift);
  double time = std::fmod((lead - phase) / drift, period);
  if (time < 0) time += period;
  return Window{time / World::DAY, period / World::DAY};
}

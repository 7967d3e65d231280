// Which worlds today's rockets reach, and when the way there opens.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"
#include "world/day.h"
#include "world/kepler.h"

// Works out from orbits alone which worlds can be reached, what braking they cost and when to
// leave. Each question first goes through orbitsOf, which uses orbiterOf to climb from a site or
// destination to the body that circles the anchor, and gives both orbits from one common centre.
// leavingSpeed and brakingNeed then handle the climb out and the fall in, while the flight between
// is reckoned with the stars' pull only. nextWindow turns the cheapest flight into a waiting time;
// likelyLaunches turns timed flights into angles and powers that LaunchSearch tries out.
const Body* Autopilot::orbiterOf(BodyPtr body, const Body& anchor) const {
  const auto away = [&anchor](const Body& b) { return std::hypot(b.x - anchor.x, b.y - anchor.y); };
  // The bound ends the climb even if hosts should lead round in a circle.
  for (int i = 0; body && i < 7; ++i) {
    const BodyPtr host = view.flight->hostOf(*body);  // a far moon is pulled harder by its star
    const BodyPtr primary = host && !host->isStar ? host : view.flight->primaryOf(*body);
    if (primary.get() == &anchor) return body.get();
    // What circles a close pair of stars is pulled by either in turn.
    if (primary && primary->isStar && away(*primary) < Scene::CLOSE_PAIR * away(*body)) return body.get();
    body = primary;
  }
  return nullptr;
}

std::optional<Autopilot::Orbits> Autopilot::orbitsOf(const BodyPtr& site, const BodyPtr& to) const {
  const BodyPtr anchor = view.sim.scene.anchorBody();
  if (!anchor || !site || !to) return {};
  const Body *a = orbiterOf(site, *anchor), *b = orbiterOf(to, *anchor);
  // Both on the same planet, such as two of its moons, means there is no flight between orbits;
  // callers take the empty result for that case.
  if (!a || !b || a == b) return {};
  const auto distance = [&anchor](const Body& body) {
    return std::hypot(body.x - anchor->x, body.y - anchor->y);
  };

  // Each star of a close pair sways too much to measure from.
  const Body& inner = distance(*a) < distance(*b) ? *a : *b;
  // Taken as seen from the inner orbit, and used for both bodies, so that their states can be
  // compared.
  const Scene::Centre stars = view.sim.scene.centreAround(*anchor, nullptr, inner.x, inner.y);
  const FlightState centre{stars.x, stars.y, stars.vx, stars.vy};
  Orbits orbits{a, b, FlightState::of(*a) - centre, FlightState::of(*b) - centre, stars.mass};
  // Later steps divide by these distances.
  if (orbits.start.distance() <= 0 || orbits.end.distance() <= 0) return {};
  return orbits;
}

// Relative to the planet, of a launch at full power that has left it behind; 0 when it falls back.
double Autopilot::leavingSpeed(const BodyPtr& site, const Body& planet) const {
  double speed = view.civ().launchDv(), from = Aim::padRadius(*site);
  if (site->craftKind && site.get() == &planet) return speed;  // a base that circles the star itself
  BodyPtr world = site;
  // Adds the full orbital speed of the world left behind, as if the launch went exactly along its
  // motion. That makes the result an upper bound for the climb.
  const auto climb = [&] {  // to the body that this one circles
    const BodyPtr host = view.flight->hostOf(*world);
    if (!host) return false;
    from = std::hypot(world->x - host->x, world->y - host->y);
    speed += std::sqrt(host->mass / from);
    world = host;
    return true;
  };
  // A station has no gravity well of its own here: it starts with its orbital speed about its
  // host.
  if (site->craftKind && !climb()) return 0;
  for (;;) {
    // Energy left after the climb. With speed 5 at distance 1 from mass 8, 25 - 16 = 9 remains, a
    // speed of 3.
    const double left = speed * speed - 2 * world->mass / from;
    if (left <= 0) return 0;
    speed = std::sqrt(left);
    if (world.get() == &planet || !climb()) return speed;
  }
}

// What it takes to stay at the edge of the destination's ring, arriving at its planet that fast.
double Autopilot::brakingNeed(double speed, const Body& planet, const BodyPtr& to) const {
  if (to == view.sim.worm.body) return 0;
  // Speed gained by falling to that distance, less the speed of a circular orbit there. Arriving
  // at 1, with mass 4 and distance 1, it is 3 - 2 = 1.
  const auto above = [speed](double mass, double distance) {
    return std::sqrt(speed * speed + 2 * mass / distance) - std::sqrt(mass / distance);
  };
  // For a moon, the fall towards its planet comes first; what is left over the moon's own orbital
  // speed is the arrival speed for the second round, which ends the recursion.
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
    // Outward flights need more than the circular speed, inward ones less. With a circular speed
    // of 10 and fastest 6, it tries 10.1 up to 16, or 9.9 down to 4.
    const double speed = std::sqrt(o.mass / from) + sense * fastest * i / SPEEDS;
    // Only inward flights get here, and further steps would be slower still.
    if (speed <= 0) break;
    const auto flight = Transfer::between(o.mass, from, speed, end);
    if (!flight || flight->time > 0.9 * Predictor::LONGEST) continue;
    const double braking = brakingNeed(flight->speed, *o.to, to);
    if (!best || braking < best->braking) best = {*flight, braking};
  }
  return best;
}

double Autopilot::leastBraking(const BodyPtr& site, const BodyPtr& to) const {
  const auto orbits = orbitsOf(site, to);
  if (!orbits) return 0;  // about the same planet
  const auto way = cheapestWay(*orbits, site, to);
  return way ? way->braking : INFINITY;
}

std::optional<Autopilot::Window> Autopilot::nextWindow(const BodyPtr& site, const BodyPtr& to) const {
  const auto orbits = orbitsOf(site, to);
  if (!orbits) return {};
  const FlightState &from = orbits->start, &target = orbits->end;
  // Spin over distance squared is the angle covered per unit of time.
  const double ra = from.distance(), rb = target.distance(), rate = target.spin() / (rb * rb);
  const double drift = rate - from.spin() / (ra * ra);
  // At nearly equal rates the worlds keep their places, and the period below would grow without
  // bound.
  if (std::fabs(drift) < 1e-12) return {};
  // How far ahead the destination must be: half an ellipse takes too long to the outer worlds.
  double lead = CivView::TAU / 2 * (1 - std::pow((ra + rb) / (2 * rb), 1.5));
  if (const auto way = cheapestWay(*orbits, site, to)) lead = way->flight.sweep - rate * way->flight.time;
  const double phase = std::atan2(target.y, target.x) - std::atan2(from.y, from.x);
  const double period = CivView::TAU / std::fabs(drift);
  // The time until the phase has drifted to the lead. With a drift of 2 degrees a day, lead 30 and
  // phase 50 it gives -10 days; fmod keeps the sign, so a period of 180 is added: 170.
  double time = std::fmod((lead - phase) / drift, period);
  if (time < 0) time += period;
  return Window{time / World::DAY, period / World::DAY};
}

// ---- launches that ought to arrive

// Relative to the planet, once a launch has left it behind; nothing when it falls back.
std::optional<Vec2d> Autopilot::leavingVelocity(const BodyPtr& site, const Body& planet,
                                                const LaunchSearch::Candidate& launch) const {
  FlightState craft = view.aim->launchStart(*site, Vec2d::polar(launch.angle), launch.power).state;
  // A base that circles the star itself has nothing to climb out of.
  if (site->craftKind && site.get() == &planet) return Vec2d{craft.vx - site->vx, craft.vy - site->vy};
  BodyPtr world = site->craftKind ? view.flight->hostOf(*site) : site;
  while (world) {
    const FlightState s = craft - FlightState::of(*world);
    const auto left = escape(world->mass, {s.x, s.y}, {s.vx, s.vy});
    if (!left || world.get() == &planet) return left;
    // Once out of a world's pull, the craft is put at that world's centre with the speed left
    // over, ready for the climb from the next host.
    craft = FlightState::of(*world) + FlightState{0, 0, left->x, left->y};
    world = view.flight->hostOf(*world);
  }
  return {};
}

std::optional<LaunchSearch::Candidate> Autopilot::launchLeaving(const BodyPtr& site, const Body& planet,
                                                                Vec2d wanted) const {
  const double heading = std::atan2(wanted.y, wanted.x), speed = std::hypot(wanted.x, wanted.y);
  // The first guess aims straight along the wanted heading. Its score means nothing yet;
  // LaunchSearch evaluates a seed before it refines it.
  LaunchSearch::Candidate launch{heading, 0.7, 0};
  for (int i = 0; i < 30; ++i) {
    const auto got = leavingVelocity(site, planet, launch);
    if (!got) {
      // min and clamp both give exactly 1, so the comparison holds.
      if (launch.power == 1) return {};
      launch.power = std::min(1.0, launch.power + 0.05);
      continue;
    }
    // Wrapped to the shorter way round: from -170 to 170 degrees is a turn of -20, not 340.
    const double turn = std::remainder(heading - std::atan2(got->y, got->x), CivView::TAU);
    const double reached = std::hypot(got->x, got->y), faster = speed - reached;
    if (std::fabs(turn) < 0.01 && std::fabs(faster) < 0.02) return launch;
    const double dv = view.aim->launchStart(*site, {}, launch.power).dv;
    launch.angle += 0.7 * turn;
    // A small gain in launch speed counts for more after the climb, by the ratio of the two
    // speeds, hence reached / dv. Reaching 3 instead of 4 with a dv of 5 raises the power by 7.2
    // percent. The factors 0.6 and 0.7 damp the steps.
    launch.power = std::clamp(launch.power * (1 + 0.6 * faster * reached / (dv * dv)), 0.05, 1.0);
  }
  return {};
}

std::vector<LaunchSearch::Candidate> Autopilot::likelyLaunches(const BodyPtr& site, const BodyPtr& to,
                                                               int kind) const {
  constexpr int FLIGHTS = 120;
  constexpr size_t MOST = 12;
  constexpr double STEP = 0.9 * Predictor::LONGEST / FLIGHTS;
  const auto orbits = orbitsOf(site, to);
  if (!orbits) return {};
  const auto& [from, planet, start, end, mass] = *orbits;
  const double fastest = leavingSpeed(site, *from), most = 1.3 * view.civ().craftDv(kind);
  const FlightState moon = FlightState::of(*to) - FlightState::of(*planet);
  // A planet as destination has no offset from itself, and the division would be 0 / 0.
  const double turning = to.get() == planet ? 0 : moon.spin() / (moon.distance() * moon.distance());

  struct Way {
    double braking;
    Vec2d leaving;
  };
  std::vector<Way> ways;
  OrbitState there{end.x, end.y, end.vx, end.vy};
  // Moves the planet on by one step each round, so that it stands where it will be after i * STEP;
  // a failed step ends the list there.
  for (int i = 1; i <= FLIGHTS && kepler(there, mass, STEP); ++i) {
    const double turned = std::atan2(moon.y, moon.x) + turning * i * STEP;
    const Vec2d meeting = Vec2d{there.x, there.y} + Vec2d::polar(turned, moon.distance());
    const auto flight = TimedTransfer::between(mass, {start.x, start.y}, meeting, i * STEP, start.spin() > 0);
    if (!flight) continue;
    const Vec2d leaving = flight->leaving - Vec2d{start.vx, start.vy};
    // Measured against the planet even when a moon is the goal, since brakingNeed adds the fall to
    // the moon itself.
    const Vec2d arriving = flight->arriving - Vec2d{there.vx, there.vy};
    const double braking = brakingNeed(std::hypot(arriving.x, arriving.y), *planet, to);
    if (std::hypot(leaving.x, leaving.y) <= fastest && braking <= most) ways.push_back({braking, leaving});
  }
  std::ranges::stable_sort(ways, {}, &Way::braking);

  std::vector<LaunchSearch::Candidate> launches;
  for (const Way& way : ways) {
    // Counts launches found, not flights tried: one that launchLeaving can't match makes room for
    // the next.
    if (launches.size() == MOST) break;
    if (const auto launch = launchLeaving(site, *from, way.leaving)) launches.push_back(*launch);
  }
  return launches;
}

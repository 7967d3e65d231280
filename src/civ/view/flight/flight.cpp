// Orbits, and what moves craft along them.
#include "civ/view/flight/flight.h"

#include <algorithm>

#include "civ/view/civ_view.h"
#include "civ/view/flight/hill_sphere.h"
#include "civ/view/launch/autopilot.h"

namespace {

constexpr double TINY = 1e-9;
constexpr double LONGEST = 0.95;  // eccentricity of an orbit on rails

}  // namespace

// Works with a gravitational constant of 1. At distance 1 from mass 1 with a sideways speed of
// 1.2, energy is -0.28, a 1.786, h 1.2 and e 0.44, so peri is 1 and apo 2.57. An unbound state
// gets stock values and keeps the old omega, so bound has to be checked first.
void Orbit::elements(const FlightState& s, double mass) {
  const double r = s.distance(), mu = std::max(mass, TINY);
  h = s.spin();
  const double energy = 0.5 * (s.vx * s.vx + s.vy * s.vy) - mu / std::max(r, TINY);
  bound = energy < 0;
  if (!bound) {
    a = 0;
    e = 1;
    peri = 0;
    apo = 1e18;
    return;
  }
  a = -mu / (2 * energy);
  // Rounding can push this just below 0 on a circle, where the root would be NaN.
  const double e2 = 1 + 2 * energy * h * h / (mu * mu);
  e = e2 > 0 ? std::sqrt(e2) : 0;
  peri = a * (1 - e);
  apo = a * (1 + e);
  if (r > 0) omega = std::atan2(-s.vx * h / mu - s.y / r, s.vy * h / mu - s.x / r);
}

bool Flight::capturable(int kind) { return kind != Civ::DYSON_COLLECTOR && kind != Civ::ASCENSION_GATE; }
bool Flight::orbitsStars(int kind) { return !capturable(kind) || kind == Civ::STAR_BASE; }

double Flight::smooth(double x) {
  x = std::clamp(x, 0.0, 1.0);
  return x * x * (3 - 2 * x);
}

// ---- spheres in which bodies hold what circles them

BodyPtr Flight::primaryOf(const Body& body) const {
  BodyPtr best;
  double strongest = 0;
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (!b->natural() || !(b->mass > body.mass)) continue;
    const double dx = b->x - body.x, dy = b->y - body.y, pull = b->mass / (dx * dx + dy * dy + TINY);
    if (pull > strongest) strongest = pull, best = b;
  }
  return best;
}

// Must run before hillOf, holderAt, captureRing or analyse, which read these spheres and not the
// scene's present places. Each sphere is limited by the heavier bodies only.
void Flight::computeHill() {
  spheres.clear();
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (b->natural() && !b->inert()) spheres.push_back({b, 0});
  // Rocks of a belt share a name, by which no craft would find its own again: they hold none.
  const auto nameless = [this](const BodyPtr& rock) {
    return rock->small && std::ranges::any_of(spheres, [&rock](const Sphere& other) {
             return other.body != rock && other.body->name == rock->name;
           });
  };
  for (auto& [body, radius] : spheres) {
    if (nameless(body)) continue;
    HillSphere sphere;
    for (const Sphere& other : spheres)
      if (other.body->mass > body->mass)
        sphere.limit(other.body->mass, other.body->x - body->x, other.body->y - body->y);
    radius = sphere.radius(body->mass);
  }
}

double Flight::hillOf(const Body& body) const {
  const auto at = std::ranges::find(spheres, &body, [](const Sphere& s) { return s.body.get(); });
  return at == spheres.end() ? 0 : at->radius;
}

// Small moons close to a heavy world hold nothing: craft would have to circle them below their surface.
double Flight::captureRing(const Body& world, double hill) {
  const double ring = CAPTURE * hill;
  // For a world of radius 0.5 safeHeight is 0.58 and the limit 0.696: a sphere of 2 gives a ring
  // of 0.9, while one of 1.5 gives 0.675 and so 0.
  return ring > 1.2 * safeHeight(world) ? ring : 0;
}

double Flight::captureRing(const Body& world) const { return captureRing(world, hillOf(world)); }

// The smallest sphere that holds the place.
BodyPtr Flight::holderAt(double x, double y) const {
  BodyPtr best;
  double smallest = 1e18;
  for (const auto& [body, radius] : spheres) {
    // Spheres nest, a moon's within its planet's, so the smallest is the closest hold. Bodies can
    // die after the spheres were made, hence the look at alive.
    if (radius < smallest && body->alive && std::hypot(body->x - x, body->y - y) < radius)
      smallest = radius, best = body;
  }
  return best;
}

// A star alone is pulled by its planets only, and belongs to none of them.
BodyPtr Flight::hostOf(const Body& body) const {
  const BodyPtr host = view.sim.scene.dominantAttractor(&body, body.x, body.y);
  return host && host->mass > body.mass ? host : nullptr;
}

std::string Flight::parentName(std::string_view name) const {
  const BodyPtr body = view.find(name);
  const BodyPtr host = body ? hostOf(*body) : nullptr;
  return host ? host->name : std::string();
}

// ---- rails

double Flight::safeHeight(const Body& host) {
  // From the centre, not the surface: 8 for a star of radius 4, 1.14 for a world of radius 1.
  return host.isStar ? 1.5 * host.radius + 2 : 1.12 * host.radius + 0.02;
}

void Flight::analyse(Orbit& orbit, const State& state) const {
  orbit.host = holderAt(state.x, state.y);
  orbit.bound = orbit.stable = false;
  if (!orbit.host) return;
  const Body& host = *orbit.host;
  orbit.elements(state - State::of(host), host.mass);
  const double hill = hillOf(host);
  // A sphere beyond 1e11 counts as unlimited, so only the low point matters there; elsewhere the
  // far point must stay within 0.55 of it.
  orbit.stable = orbit.bound && orbit.peri > safeHeight(host) && (hill > 1e11 || orbit.apo < STAY * hill);
}

// Turns the craft's present motion into elements that propagate can follow. The orbit is left
// without a rail when there is no host, the host is the wormhole mouth or the craft is unbound, so
// a caller has to test rail afterwards.
void Flight::rail(Body& craft, Orbit& orbit) {
  orbit.rail.reset();
  if (!orbit.host || orbit.host == view.sim.worm.body) return;
  const Body& host = *orbit.host;
  State s = State::of(craft) - State::of(host);
  orbit.elements(s, host.mass);
  if (!orbit.bound) return;
  if (!host.isStar && orbit.peri < 1.12 * host.radius) {  // lifted onto a circle that clears it
    const double height = 1.5 * host.radius, r = std::max(s.distance(), TINY);
    // Keeps the sense of turning. Around a world of radius 2 and mass 12 the circle is at 3 and
    // the speed 2.
    const double speed = (s.spin() >= 0 ? 1 : -1) * std::sqrt(host.mass / height);
    s = {height * s.x / r, height * s.y / r, 0, 0};
    s.vx = -speed * s.y / height;
    s.vy = speed * s.x / height;
    (State::of(host) + s).apply(craft);
    orbit.elements(s, host.mass);
  }
  const double direction = std::atan2(s.y, s.x);
  // A circle has no periapsis, and its computed direction is noise; the craft's own direction
  // makes it start at anomaly 0.
  if (orbit.e < 1e-6) orbit.omega = direction;
  if (orbit.e > LONGEST) {  // made shorter, through the place where the craft is
    orbit.e = LONGEST;
    // Solves the orbit equation for a: a craft at periapsis, 1 away, gets 20, and 20 * 0.05 is 1
    // again. It keeps its place but not its speed.
    orbit.a = s.distance() * (1 + LONGEST * std::cos(direction - orbit.omega)) / (1 - LONGEST * LONGEST);
  }
  const double e = orbit.e;
  orbit.peri = orbit.a * (1 - e);
  orbit.apo = orbit.a * (1 + e);
  orbit.stable = true;
  // Mirrored for clockwise orbits, so the anomaly grows with time in both senses; propagate
  // mirrors y back.
  const double half = std::copysign(0.5, orbit.h) * (direction - orbit.omega);
  const double anomaly = 2 * std::atan2(std::sqrt(1 - e) * std::sin(half), std::sqrt(1 + e) * std::cos(half));
  // The host's mass is kept, so a later change of it doesn't make the craft jump along its orbit.
  orbit.rail = {anomaly - e * std::sin(anomaly), view.sim.scene.time, host.mass};
}

// Computes the place from scene time alone, not from the last frame, so long or uneven frames add
// no error. Needs a host, a rail and an e below 1, as rail leaves them.
void Flight::propagate(Body& craft, const Orbit& o) const {
  const double e = o.e, motion = std::sqrt(o.rail->mass / (o.a * o.a * o.a));
  const double mean =
      std::fmod(o.rail->meanAnomaly + motion * (view.sim.scene.time - o.rail->epoch), CivView::TAU);
  // Newton's method on Kepler's equation; for long orbits the mean anomaly is a poor first guess,
  // so it starts at half a turn.
  double anomaly = e < 0.8 ? mean : std::copysign(CivView::TAU / 2, mean);
  for (int i = 0; i < 12; ++i)
    anomaly -= (anomaly - e * std::sin(anomaly) - mean) / (1 - e * std::cos(anomaly));
  const double nu =
      2 * std::atan2(std::sqrt(1 + e) * std::sin(anomaly / 2), std::sqrt(1 - e) * std::cos(anomaly / 2));
  const double r = o.a * (1 - e * std::cos(anomaly)), sense = std::copysign(1, o.h);
  const double speed = std::sqrt(o.rail->mass / (o.a * (1 - e * e)));
  const double x = r * std::cos(nu), y = sense * r * std::sin(nu);
  const double vx = -speed * std::sin(nu), vy = sense * speed * (e + std::cos(nu));
  const double c = std::cos(o.omega), s = std::sin(o.omega);
  (State::of(*o.host) + State{x * c - y * s, x * s + y * c, vx * c - vy * s, vx * s + vy * c}).apply(craft);
}

const Flight::Flown* Flight::flownOf(const Body& body) const {
  const auto at = body.craftKind ? flown.find(body.name) : flown.end();
  return at == flown.end() ? nullptr : &at->second;
}

const Orbit* Flight::orbitOf(const Body& body) const {
  const Flown* f = flownOf(body);
  return f && f->orbit ? &*f->orbit : nullptr;
}

const Body* Flight::comingTo(const Body& body) const {
  const Flown* f = flownOf(body);
  return f && f->approach ? f->approach->target.get() : nullptr;
}

void Flight::unrail(Body& body) {
  const CraftPtr craft = body.craft.lock();
  if (!craft) return;
  Flown& f = flown[craft->name];
  if (atMouth(*craft)) {
    f.station.reset();
    craft->placed = false;
    craft->world.clear();
  }
  if (f.orbit) f.orbit->rail.reset();
}

bool Flight::railed(const Body& body) const {
  const CraftPtr craft = body.craft.lock();
  if (craft && atMouth(*craft)) return true;
  const Flown* f = flownOf(body);
  return f && (f->approach || (f->orbit && f->orbit->rail));
}

// ---- a frame

void Flight::frame() {
  computeHill();
  const int sys = view.shownSystem();
  // A copy: a craft that settles may let the rules add others.
  const std::vector<CraftPtr> all = view.civ().craft;
  for (const CraftPtr& c : all) {
    if (const BodyPtr body = c->live.lock(); body && body->alive && c->sys == sys) move(c, body);
  }
}

void Flight::move(const CraftPtr& craft, const BodyPtr& craftBody) {
  CraftRec& c = *craft;
  Body& body = *craftBody;
  Flown& f = flown[craft->name];
  // An approach outranks everything else; once its target is gone the craft falls through and
  // flies free in this same frame.
  if (f.approach && stepApproach(c, body)) return;

  const bool free = !f.orbit || !f.orbit->rail;
  if (const BodyPtr mouth = view.sim.worm.body) {
    if (atMouth(c)) return stationOf(craft, body, *mouth).apply(body);
    if (free && std::hypot(body.x - mouth->x, body.y - mouth->y) < mouth->radius)
      return enterWormhole(craft, craftBody);
    if (free && c.destName.empty() && driftsToPark(State::of(body))) {
      parkAtMouth(craft, body);
      return view.sim.toast(c.name + " is holding station beside the wormhole mouth");
    }
  }

  Orbit& orbit = f.orbit ? *f.orbit : f.orbit.emplace();
  // The host is lost, so the branch below looks for a new one at once.
  if (orbit.rail && (!orbit.host->alive || orbit.host->fallInto)) orbit.rail.reset();
  if (orbit.rail) {
    propagate(body, orbit);
  } else {
    analyse(orbit, State::of(body));
    // A stable orbit isn't enough: a star base over a planet gets no rail, and neither does a
    // craft over a star when its kind belongs by a world.
    if (orbit.stable && orbit.host->isStar == orbitsStars(c.kind))
      rail(body, orbit);
    else if (view.civ().has(Tech::OBSTACLE_AVOIDANCE))
      dodgeLive(c, body);  // not before, or a moon would push it off the orbit that it has braked into
  }
  // Taken before settle gets the record, while placed still tells of the last frame.
  const bool arrived = orbit.rail && !c.placed;
  if (orbit.rail) {
    settle(c, *orbit.host);
  } else {
    c.placed = false;
    c.world.clear();
  }
  if (!c.destName.empty()) view.autopilot->watch(craft, body, arrived);
}

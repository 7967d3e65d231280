// Systems coming into view with the craft in them, and craft arriving from other stars: the worlds they
// choose, and their way into orbit.
#include <algorithm>
#include <limits>

#include "civ/rules/economy/colony_works.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "civ/view/live_home.h"
#include "sandbox/hud/body_stats.h"
#include "store/text.h"
#include "world/random.h"

namespace {

// Counted in calls of stepApproach, not in scene time, so a fast clock doesn't shorten the way on
// screen.
constexpr int APPROACH_FRAMES = 300;
constexpr double TAU = CivView::TAU;

// Comes from another star and chooses its world itself.
bool seeksWorld(const CraftRec& c) { return c.kind == Civ::COLONY_STARSHIP || c.inbound; }
// 0, 0 would be the centre of the reference body, so it counts as no place.
bool unplaced(const CraftRec& c) { return std::isnan(c.x) || std::isnan(c.y) || (c.x == 0 && c.y == 0); }

void setCircle(CraftRec& c, double r, double angle, double mass) {
  const double speed = Scene::circularSpeed(mass, r);
  c.x = r * std::cos(angle);
  c.y = r * std::sin(angle);
  c.vx = -speed * std::sin(angle);
  c.vy = speed * std::cos(angle);
}

void wideOrbit(CraftRec& c, const Galaxy::StarSys& sys, const Body& around) {
  // With an outer orbit of 100 and a habitable zone at 40 this is 88; the next line raises it to
  // at least 60 and twice the safe height.
  const double r = std::min(1.08 * sys.outerOrbit(), 2.2 * Galaxy::habitableZone(sys));
  setCircle(c, std::max({r, 60.0, 2 * Flight::safeHeight(around)}), phaseOf(c), around.mass);
}

// Room for a parking orbit: clear of the world, and inside of what circles it.
struct ParkingRoom {
  double body, room = std::max(3 * body, body + 0.3);

  void keepClear(double distance, double diameter) {
    // For a body of 1 with a moon of diameter 0.5 at distance 4 the gap is 3.5, and room falls
    // from 3 to 1.75, half of it; 1.6 would be the floor.
    const double gap = distance - diameter;
    if (gap < 2 * room) room = std::max(std::min(room, gap / 2), 1.6 * body);
  }
  // At 0.3 of the sphere it lies inside both CAPTURE and STAY, but 1.5 radii win when the sphere
  // is too small for that.
  double radius(double hill) const { return std::max(1.5 * body, std::min(room, 0.3 * hill)); }
};

// Drops whole turns but keeps the sign: 7 becomes 0.717, while 5 stays 5 and isn't turned into
// -1.28.
double withoutTurns(double angle) {
  const double turns = std::trunc(angle / TAU);
  return std::isfinite(turns) ? angle - TAU * turns : angle;
}

// How good a world is to live on, for choosing where to park.
struct Site {
  int sys;
  const std::string& name;
  int type;
  bool moon;
  int tag;
  double mass;
  double warmth;  // its distance from its star over that of the habitable zone; NaN without a star
};

// Factors multiply: a base cap of 10 on a habitable type with warmth 1.4 and a colony already
// there, nothing else applying, gives 10 * 0.5 * 0.4, or 2. A NaN warmth fails both comparisons
// and costs nothing. The mass adds at most 0.1, which parts equals and lifts a cap of 0 above the
// 0 that the searches start from.
double scoreOf(const Civ& civ, const Site& s) {
  if (s.type == World::COMET) return -1;
  double score =
      Civ::baseCap(civ.species, s.type, civ.worlds->zones(s.sys, s.name, s.type, s.mass), s.moon, s.mass);
  if (!civ.canSettle(s.type) || !civ.settleBlock(s.sys, s.name).empty()) score *= 0.05;
  if (Civ::habitable(s.type) && (s.warmth >= 1.35 || s.warmth < 0.85)) score *= 0.5;
  if (s.tag > 0) score *= 1.3;
  if (civ.colony(s.sys, s.name)) score *= 0.4;
  if (s.moon) score *= 0.9;
  return score + std::min(s.mass, 100.0) * 0.001;
}

}  // namespace

double phaseOf(const CraftRec& c) { return Random::mixed({uint64_t(utf16Hash(c.name))}).nextDouble() * TAU; }

// ---- a system comes into view

void Flight::systemLoaded() {
  // What is kept here and in live belongs to the system shown before, so it goes first, even when
  // no system follows.
  flown.clear();
  Civ& civ = view.civ();
  for (const CraftPtr& c : civ.craft) c->live.reset();
  Galaxy::StarSys* const sys = view.sysAt(view.shownSystem());
  if (!sys) return;

  computeHill();
  if (sys->index == civ.homeSys) settleHome(view, *sys);
  if (const std::string pirates = Pirates::cardLine(civ, sys->index); !pirates.empty())
    civ.tell(sys->name + ": " + pirates);
  if (view.sim.session->ownsGalaxy()) loseColonies();  // others hear first how its worlds are now
  // Spheres are made again after the steps that can change the bodies, since bringIn plans parking
  // orbits by them and railPlaced may look for a host in them.
  computeHill();
  for (const CraftPtr& c : civ.craft)
    if (c->sys == sys->index) bringIn(c);
  computeHill();
  for (const CraftPtr& c : civ.craft)
    if (const BodyPtr body = c->live.lock(); body && c->placed) railPlaced(c, *body);
}

void Flight::loseColonies() {
  const auto exists = [this](std::string_view world) { return view.find(world) != nullptr; };
  for (const std::string& world : ColonyWorks::loseColonies(view.civ(), view.shownSystem(), exists))
    view.say("Contact lost with the colony on " + world);
}

BodyPtr Flight::reference(const CraftRec& c) const {
  // The record's coordinates count from this body, so the order of these lookups decides where the
  // craft appears.
  if (const BodyPtr ref = view.find(c.ref)) return ref;
  if (const BodyPtr world = view.find(c.world)) return world;
  return view.sim.scene.anchorBody();
}

void Flight::bringIn(const CraftPtr& craft) {
  CraftRec& c = *craft;
  // Its world is gone: with x made NaN it counts as a new arrival and chooses again below.
  if (seeksWorld(c) && c.placed && !c.world.empty() && !view.find(c.world)) {
    c.placed = false;
    c.world.clear();
    c.ref.clear();
    c.x = std::numeric_limits<double>::quiet_NaN();
  }
  // Has to come before wideOrbit, which overwrites the NaN in x that marks a new arrival.
  const auto plan = std::isnan(c.x) && seeksWorld(c) ? planArrival(c) : std::nullopt;
  const BodyPtr ref = reference(c);
  if (!ref) return;
  // A save forgets the way it came; but only a mouth brings those that seek no world.
  const bool viaWormhole = c.viaWormhole || !seeksWorld(c);
  if (unplaced(c) && !(viaWormhole && placeAtMouth(c, *ref))) wideOrbit(c, *view.sysAt(c.sys), *ref);
  c.viaWormhole = false;
  const BodyPtr body = spawnBody(craft, State::of(*ref) + State{c.x, c.y, c.vx, c.vy});
  if (plan) startApproach(craft, *body, *plan, ref);
}

void Flight::railPlaced(const CraftPtr& craft, Body& body) {
  if (atMouth(*craft)) return;
  Orbit& orbit = flown[craft->name].orbit.emplace();
  orbit.host = view.find(craft->world);
  // The recorded world wins over the sphere that the place lies in; analyse only helps when that
  // world isn't found.
  if (!orbit.host) analyse(orbit, State::of(body));
  if (orbit.host) rail(body, orbit);
}

void Flight::arriveLive() {
  const int shown = view.shownSystem();
  for (const CraftPtr& c : view.civ().craft) {
    // Waiting craft have NaN in x and no live body. When parkRemote finds no world it leaves both
    // so, and they are tried again at the next call.
    if (!seeksWorld(*c) || !std::isnan(c->x) || c->live.lock()) continue;
    const Galaxy::StarSys* sys = view.sysAt(c->sys);
    if (!sys) continue;
    if (c->sys != shown) {
      parkRemote(*c, *sys);
    } else {
      computeHill();
      bringIn(c);
    }
  }
}

// ---- where to park

double Flight::arrivalScore(const Body& b) const {
  if (!b.alive || !b.isWorld() || b.fallInto) return -1;
  const Scene& scene = view.sim.scene;
  const Galaxy::StarSys& sys = *view.sysAt(view.shownSystem());
  const Body* sun = nullptr;
  double brightest = 0;
  for (const BodyPtr& s : scene.bodies) {
    if (!s->isStar || !s->alive || s->blackHole) continue;
    const double dx = s->x - b.x, dy = s->y - b.y, light = s->mass / (dx * dx + dy * dy + 1);
    if (light > brightest) brightest = light, sun = s.get();
  }
  const double warmth =
      sun ? climateDistance(scene, b, *sun, &sys) / std::max(habitableZoneOf(*sun, &sys), 1e-9) : NAN;
  const Civ& civ = view.civ();
  return scoreOf(civ, {sys.index, b.name, b.type, b.moon, civ.tagOf(sys.index, b.name), b.mass, warmth});
}

std::optional<Flight::Approach> Flight::planArrival(const CraftRec& craft) const {
  Approach plan;
  double best = 0;
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (const double score = arrivalScore(*b); score > best) best = score, plan.target = b;
  if (!plan.target) return {};

  const Body& world = *plan.target;
  // Without a sphere, or with an unlimited one, 40 radii stand in: 20 for a world of radius 0.5.
  const double sphere = hillOf(world), hill = sphere > 0 && sphere <= 1e11 ? sphere : 40 * world.radius;
  ParkingRoom room{world.radius};
  for (const BodyPtr& b : view.sim.scene.bodies) {
    // Only lighter bodies count as circling the world; the mass test also leaves out the world
    // itself.
    if (!b->natural() || b->isStar || !(b->mass < world.mass)) continue;
    if (const double d = std::hypot(b->x - world.x, b->y - world.y); d < hill)
      room.keepClear(d, 2 * b->radius);
  }
  plan.radius = room.radius(hill);
  plan.phase = phaseOf(craft);
  // Kepler's third law: mass 8 at radius 2 gives 1 radian per unit of time.
  plan.rate = std::sqrt(world.mass / (plan.radius * plan.radius * plan.radius));
  return plan;
}

// In a system that nobody looks at, by its record.
void Flight::parkRemote(CraftRec& c, const Galaxy::StarSys& sys) const {
  // Does by the record what planArrival and the approach do in the shown system, but at once:
  // sizes are estimated from the cube root of mass, and the craft is put straight on its circle.
  struct {
    const std::string* name = nullptr;
    double radius = 0, mass = 0;
  } choice;
  double best = 0;
  const auto offer = [&](const auto& world, bool moon, double warmth, double radius) {
    const double score =
        scoreOf(view.civ(), {sys.index, world.name, world.type, moon, world.tag, world.mass, warmth});
    if (score > best) best = score, choice = {&world.name, radius, world.mass};
  };
  for (const Galaxy::Planet& p : sys.planets) {
    const bool far = p.host >= 0 && size_t(p.host) < sys.companions.size();
    const double star = far ? sys.companions[size_t(p.host)].mass : sys.totalMass();
    const double size = p.type == World::GAS_GIANT ? 1.5 : p.type == World::ICE_GIANT ? 1.2 : 0.5;
    // The Hill radius: at a thousandth for mass over three star masses, an orbit of 10 gives 1.
    const double hill = p.orbit * Body::cbrt(p.mass / (3 * star));
    ParkingRoom room{size * Body::cbrt(p.mass)};
    for (const Galaxy::Moon& m : p.moons)
      if (m.orbit < hill) room.keepClear(m.orbit, 2.2 * Body::cbrt(m.mass));
    const double warmth = p.orbit / std::max(Galaxy::habitableZone(sys, p.host), 1e-9);
    offer(p, false, warmth, room.radius(hill));
    for (const Galaxy::Moon& m : p.moons)
      offer(m, true, warmth,
            ParkingRoom{1.1 * Body::cbrt(m.mass)}.radius(m.orbit * Body::cbrt(m.mass / (3 * p.mass))));
  }
  if (!choice.name) return;
  // Both the same, because setCircle writes coordinates from this world and reference looks up ref
  // first.
  c.world = c.ref = *choice.name;
  c.placed = true;
  c.viaWormhole = false;
  setCircle(c, choice.radius, phaseOf(c), choice.mass);
  view.civ().tell(c.name + " reached a stable orbit around " + *choice.name);
}

// ---- the way there

void Flight::startApproach(const CraftPtr& craft, const Body& body, Approach a, const BodyPtr& from) {
  a.from = from;
  const State s = State::of(body) - State::of(*from);
  a.r0 = s.distance();
  a.theta0 = std::atan2(s.y, s.x);
  a.omega0 = s.spin() / std::max(a.r0 * a.r0, 1e-9);
  a.epoch = view.sim.scene.time;
  a.dTheta = withoutTurns(std::atan2(a.target->y - from->y, a.target->x - from->x) - a.theta0);
  craft->placed = false;
  craft->world.clear();
  view.say(craft->name + " is coming in to orbit " + a.target->name);
  flown[craft->name].approach = std::move(a);
}

Flight::State Flight::parkState(const Approach& a) const {
  const double phi = a.phase + a.rate * (view.sim.scene.time - a.epoch), speed = a.rate * a.radius;
  return State::of(*a.target) + State{a.radius * std::cos(phi), a.radius * std::sin(phi),
                                      -speed * std::sin(phi), speed * std::cos(phi)};
}

// False when its target is gone; the craft then flies free.
bool Flight::stepApproach(CraftRec& craft, Body& body) {
  Flown& f = flown[craft.name];
  Approach& a = *f.approach;
  if (!a.target->alive || a.target->fallInto || !a.from->alive) {
    f.approach.reset();
    return false;
  }
  craft.placed = false;
  craft.world.clear();
  a.progress = std::min(a.progress + 1.0 / APPROACH_FRAMES, 1.0);
  const double share = smooth(a.progress);

  // Where the craft would be had it gone on circling at its first rate; a growing share of dTheta
  // comes on top.
  const double drift = a.theta0 + a.omega0 * (view.sim.scene.time - a.epoch);
  const State to = State::of(*a.target) - State::of(*a.from);
  // The target moves and drift grows, so the angle between them is brought up to date each frame.
  a.dTheta += withoutTurns(std::atan2(to.y, to.x) - drift - a.dTheta);
  const double angle = drift + a.dTheta * share, r = a.r0 + (to.distance() - a.r0) * share;
  const double speed = (a.omega0 >= 0 ? 1 : -1) * std::sqrt(a.from->mass / std::max(r, 1e-9));
  const State spiral = State::of(*a.from) + State{r * std::cos(angle), r * std::sin(angle),
                                                  -speed * std::sin(angle), speed * std::cos(angle)};
  const State parked = parkState(a);
  // 0 until progress 0.6, as smooth clamps, a half at 0.8 and 1 at the end. The blend is needed
  // because the spiral itself ends in the target's centre.
  const double blend = smooth((a.progress - 0.6) / 0.4);
  const State rest = parked - spiral;
  (spiral + State{rest.x * blend, rest.y * blend, rest.vx * blend, rest.vy * blend}).apply(body);
  if (a.progress < 1) return true;

  parked.apply(body);
  // The host is set first, since rail does nothing without one, and target is read before the
  // reset, which ends a.
  f.orbit.emplace().host = a.target;
  f.approach.reset();
  rail(body, *f.orbit);
  return true;
}

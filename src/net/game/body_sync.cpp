/*
 * A list of bodies passes through receive, which brings the clocks together, pairs the bodies by
 * matchBodies and hands each known pair to adjust. There the kind is copied outright, while a
 * difference in place goes into the linear or the orbital map, and smooth works both off a
 * fraction at a time. Both maps are keyed by the own body, and a new list replaces what an earlier
 * one left over. clockLead averages how far the own clock runs ahead, and starts afresh after a
 * snap, a pause or a change of time.
 */
#include "net/game/body_sync.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/civ_view.h"
#include "net/game/body_match.h"
#include "world/day.h"

namespace {

constexpr double SMALLEST = 1e-4;  // of what is left to move

FlightState stateOf(const Body& b) { return FlightState::of(b); }

// The remainder brings the difference into -pi to pi, so that a body takes the short way round:
// from 3.1 to -3.1 the raw -6.2 becomes about 0.08.
double turnBetween(const FlightState& from, const FlightState& to) {
  return std::remainder(std::atan2(to.y, to.x) - std::atan2(from.y, from.x), 2 * std::numbers::pi);
}

struct PolarSpeed {
  double radial, tangential;
  static PolarSpeed of(const FlightState& s) {
    return {(s.x * s.vx + s.y * s.vy) / s.distance(), s.spin() / s.distance()};
  }
};

// Everything but its place. True when its size may be another one now.
bool takeKind(Body& own, const Body& theirs) {
  const auto look = [](const Body& b) {
    return std::tie(b.color, b.type, b.starState, b.ringed, b.magnetar, b.homeStyle, b.isStar, b.blackHole);
  };
  const auto size = [](const Body& b) { return std::tie(b.mass, b.density, b.small, b.moon); };
  // Compared before the copying below, since the tuples hold references to the fields. Another
  // look counts as another size, too, so the radius is worked out again then.
  const bool sameLook = look(own) == look(theirs), sameSize = sameLook && size(own) == size(theirs);
  own.mass = theirs.mass;
  own.color = theirs.color;
  own.isStar = theirs.isStar;
  own.moon = theirs.moon;
  own.small = theirs.small;
  own.ringed = theirs.ringed;
  own.mutualCollide = theirs.mutualCollide;
  own.magnetar = theirs.magnetar;
  own.hybrid = theirs.hybrid;
  own.type = theirs.type;
  own.starState = theirs.starState;
  own.density = theirs.density;
  own.seed = theirs.seed;
  own.spin = theirs.spin;
  own.visitorKind = theirs.visitorKind;
  own.homeStyle = theirs.homeStyle;
  if (theirs.materials) own.materials = theirs.materials;
  own.novaGlow = std::max(own.novaGlow, theirs.novaGlow);
  own.feedGlow = std::max(own.feedGlow, theirs.feedGlow);
  if (!sameLook) own.look = nullptr;
  if (sameSize) return false;
  own.updateRadius();
  own.clearEvent();
  return true;
}

}  // namespace

// ---- clocks

double BodySync::ratePerSecond() const {
  const SimView& sim = view.sim;
  // The floor keeps leadSeconds from dividing by zero when the speed is zero.
  return std::max(0.048, (sim.civActive() ? sim.game.orbitRate : 1) * sim.speed() * World::DAY);
}

double BodySync::leadSeconds() const { return clockLead.value_or(0) / ratePerSecond(); }

// False when the clocks are too far apart: then the own one is set.
bool BodySync::catchUp(const SystemBodies& theirs, const std::vector<BodyPtr>& bodies) {
  double& time = view.sim.scene.time;
  const double ahead = time - theirs.time;
  // With their time taken over, the bodies need no carrying on, and the false makes receive put
  // them in place at once.
  if (theirs.snap || view.sim.paused) {
    time = theirs.time;
    clockLead.reset();
    return false;
  }
  // A new list counts for three tenths, so a single late one shifts the lead little: a lead of 1
  // and a new 2 give 1.3.
  clockLead = clockLead ? 0.7 * *clockLead + 0.3 * ahead : ahead;
  if (std::abs(ahead) > std::max(1.5 * ratePerSecond(), 0.25)) {
    time = theirs.time;
    clockLead = 0;
    return false;
  }
  carryOn(bodies, ahead);
  return true;
}

// ---- a list of bodies

void BodySync::receive(const SystemBodies& theirs) {
  List list{.pairs = {}, .bodies = theirs.bodies(), .snap = theirs.snap, .jump = false};
  if (list.bodies.empty()) return;
  list.jump = !catchUp(theirs, list.bodies);

  Scene& scene = view.sim.scene;
  std::vector<BodyPtr> own;
  std::ranges::copy_if(scene.bodies, std::back_inserter(own), [](const BodyPtr& b) { return b->natural(); });
  const std::vector<BodyPtr> found = matchBodies(list.bodies, own);
  for (size_t i = 0; i < found.size(); ++i)
    list.pairs.push_back({list.bodies[i], found[i] ? found[i] : list.bodies[i]});

  bool changed = list.snap;
  // Moons come last, since adjustMoon places a moon about the own planet, which must have made its
  // own jump by then.
  for (const bool moons : {false, true}) {
    for (const Pair& pair : list.pairs) {
      if (pair.theirs->moon != moons) continue;
      if (pair.isNew()) scene.bodies.push_back(pair.theirs);
      changed |= pair.isNew() || adjust(pair, list);
    }
  }
  for (const BodyPtr& body : own) {
    if (std::ranges::find(found, body) != found.end()) continue;
    forget(body);
    // The index is looked up anew for each body, because a removal shifts those behind it.
    scene.removeBody(size_t(std::ranges::find(scene.bodies, body) - scene.bodies.begin()));
    changed = true;
  }
  if (changed) view.flight->computeHill();
}

void BodySync::forget(const BodyPtr& body) {
  linear.erase(body);
  orbital.erase(body);
}

void BodySync::clear() {
  linear.clear();
  orbital.clear();
  clockLead.reset();
}

bool BodySync::adjust(const Pair& pair, const List& list) {
  const bool resized = takeKind(*pair.own, *pair.theirs);
  if (!adjustMoon(pair, list)) adjustPlace(pair, list);
  return resized;
}

void BodySync::jumpTo(Body& own, const FlightState& place, bool snap) {
  place.apply(own);
  if (snap) own.clearTrail();
}

// Both places are taken relative to each side's own copy of the planet, so an error in the
// planet's place isn't counted for the moon again. False leaves the moon to adjustPlace: it has no
// planet in the list, the own planet is dead, or a distance is 0.1 or less, too short to divide
// by.
bool BodySync::adjustMoon(const Pair& pair, const List& list) {
  const BodyPtr parent = planetOf(list.bodies, *pair.theirs);
  if (!parent) return false;
  const BodyPtr about = std::ranges::find(list.pairs, parent, &Pair::theirs)->own;
  const FlightState wanted = stateOf(*pair.theirs) - stateOf(*parent),
                    now = stateOf(*pair.own) - stateOf(*about);
  const double r = wanted.distance(), off = r - now.distance();
  if (!about->alive || r <= 0.1 || now.distance() <= 0.1) return false;

  const PolarSpeed to = PolarSpeed::of(wanted), from = PolarSpeed::of(now);
  const OrbitShift shift{about, turnBetween(now, wanted), off, to.radial - from.radial,
                         to.tangential - from.tangential};
  const double speed = std::hypot(shift.radialSpeed, shift.tangentialSpeed);
  const double usual = std::max(wanted.speed(), 0.05);
  forget(pair.own);
  // At a wanted distance of 10, a radius that is 2.6 off jumps, 0.5 off is smoothed and 0.03 off
  // is let be, provided that angle and speed agree.
  if (list.jump || std::abs(shift.angle) > 0.65 || std::abs(off) > 0.25 * r || speed > 0.35 * usual)
    jumpTo(*pair.own, stateOf(*about) + wanted, list.snap);
  else if (std::abs(shift.angle) >= 0.006 || std::abs(off) >= 0.004 * r || speed >= 0.01 * usual)
    orbital.emplace(pair.own, shift);
  return true;
}

// Place is corrected over the coming frames, but speed right here and only in part, so that
// several lists bring it close. The limits grow with the distance from their heaviest star: 100
// away from it, a body of radius 2 jumps when it is more than 25 off, the larger of 16 and 25, and
// is left alone below 0.4 if its speed fits.
void BodySync::adjustPlace(const Pair& pair, const List& list) {
  BodyPtr star;
  for (const BodyPtr& b : list.bodies)
    if (b->isStar && (!star || b->mass > star->mass)) star = b;
  const FlightState wanted = stateOf(*pair.theirs), rest = wanted - stateOf(*pair.own);
  const double scale = star ? std::max((wanted - stateOf(*star)).distance(), 20.0) : 50;
  forget(pair.own);
  if (list.jump || rest.distance() > std::max(8 * std::max(pair.own->radius, 1.0), 0.25 * scale))
    return jumpTo(*pair.own, wanted, list.snap);

  const double usual = std::max(wanted.speed(), 0.1), speed = rest.speed();
  if (rest.distance() < std::max(0.004 * scale, 0.02) && speed < 0.02 * usual) return;
  if (rest.distance() > SMALLEST) linear[pair.own] = {rest.x, rest.y};
  if (speed <= 0.02 * usual) return;
  const double part = speed > 0.25 * usual ? 0.45 : 0.08;
  pair.own->vx += part * rest.vx;
  pair.own->vy += part * rest.vy;
}

// ---- frames

void BodySync::shift(const std::vector<Offset>& offsets) {
  for (const Offset& o : offsets) linear[o.body] = {o.x, o.y};
}

bool BodySync::OrbitShift::done() const {
  return std::abs(angle) < SMALLEST && std::abs(radius) < SMALLEST &&
         std::hypot(radialSpeed, tangentialSpeed) < SMALLEST;
}

// At a frameScale of 1 a linear rest keeps 0.93 of itself per frame, so about half is left after
// ten. The caps keep a long frame from going past the goal. Linear comes first, so that a moon
// turns about the place that its planet has just reached.
void BodySync::smooth(double frameScale) {
  for (auto& [body, rest] : linear)
    if (body->alive) slide(body, rest, std::min(0.07 * frameScale, 0.28));
  std::erase_if(linear, [](const auto& entry) {
    const auto& [body, rest] = entry;
    return !body->alive || std::hypot(rest.x, rest.y) < SMALLEST;
  });

  for (auto& [moon, rest] : orbital)
    if (moon->alive && rest.parent->alive) turn(*moon, rest, std::min(0.16 * frameScale, 0.45));
  std::erase_if(orbital, [](const auto& entry) {
    const auto& [moon, rest] = entry;
    return !moon->alive || !rest.parent->alive || rest.done();
  });
}

// A planet takes its moons along.
void BodySync::slide(const BodyPtr& body, Vec2d& rest, double part) {
  const auto& all = view.sim.scene.bodies;
  std::vector<Body*> moving{body.get()};
  if (body->isPlanet())
    for (const BodyPtr& b : all)
      if (b->alive && b->moon && planetOf(all, *b) == body) moving.push_back(b.get());
  const Vec2d step = rest * part;
  for (Body* b : moving) b->x += step.x, b->y += step.y;
  rest = rest - step;
}

void BodySync::turn(Body& moon, OrbitShift& rest, double part) {
  const FlightState about = stateOf(*rest.parent), now = stateOf(moon) - about;
  // So close to the planet there is no direction to turn from; the rest waits for a later frame.
  if (now.distance() < SMALLEST) return;
  const double c = std::cos(part * rest.angle), s = std::sin(part * rest.angle);
  const double r = std::max(rest.parent->radius + moon.radius + 0.25, now.distance() + part * rest.radius);
  const Vec2d out = Vec2d{now.x * c - now.y * s, now.x * s + now.y * c} * (1 / now.distance());
  // The speed turns by the same angle as the place, or the moon would leave its orbit on the way
  // round.
  const Vec2d speed = Vec2d{now.vx * c - now.vy * s, now.vx * s + now.vy * c} +
                      out * (part * rest.radialSpeed) + out.normal() * (part * rest.tangentialSpeed);
  (about + FlightState{out.x * r, out.y * r, speed.x, speed.y}).apply(moon);
  for (double* value : {&rest.angle, &rest.radius, &rest.radialSpeed, &rest.tangentialSpeed})
    *value *= 1 - part;
}

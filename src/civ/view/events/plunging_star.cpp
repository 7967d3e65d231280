/*
 * Moves a visiting star through the shown system along a scripted path and leaves it to the scene
 * at the end. begin picks one of three courses and puts the star, flagged as passing, into the
 * scene. frame then takes one step per call through approach or sweep, placing the star relative
 * to the system's own one, and carryWorlds brings the followers of a captured star along. merge,
 * enterOrbit and leave end a flight; all go through forget, which clears the passing flags and
 * drops the pointers. settled works out the result on copies, so it can be asked for in
 * mid-flight.
 */
#include "civ/view/events/plunging_star.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "civ/rules/events/stars_meet.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/sim_view.h"
#include "world/bodies/host.h"
#include "world/vec2.h"

namespace {

// These set speeds rather than exact durations: with the pace formulas below, a fall to the very
// centre would take about 620 frames and a whole sweep about 810.
constexpr double FALL_FRAMES = 720, SWEEP_FRAMES = 360;
constexpr double TOUCH = 0.95;  // of both radii: before the scene takes it for a common collision

BodyPtr heaviestStar(const std::vector<BodyPtr>& bodies) {
  BodyPtr best;
  for (const BodyPtr& b : bodies)
    if (b->isStar && (!best || b->mass > best->mass)) best = b;
  return best;
}

// How far the system's worlds, comets included, reach from its star.
double edgeOf(const Scene& scene, const Body& star) {
  constexpr double LEAST = 200;
  double farthest = 0;
  for (const BodyPtr& b : scene.bodies)
    if (b->isWorld()) farthest = std::max(farthest, std::hypot(b->x - star.x, b->y - star.y));
  return std::max(LEAST, 1.25 * farthest);
}

// Places and velocities of a group, as one body.
struct Middle {
  // Sums weighted by mass, divided at the end: stars of mass 3 at x = 0 and 1 at x = 8 give x = 2.
  // If no living star belongs, mass stays 0, which a caller has to check before it relies on the
  // place.
  double mass = 0, x = 0, y = 0, vx = 0, vy = 0;

  template <class Belongs>
  Middle(const std::vector<BodyPtr>& bodies, Belongs&& belongs) {
    for (const BodyPtr& b : bodies) {
      if (!b->alive || !b->isStar || !belongs(*b)) continue;
      mass += b->mass;
      x += b->mass * b->x, y += b->mass * b->y;
      vx += b->mass * b->vx, vy += b->mass * b->vy;
    }
    if (mass <= 0) return;
    for (double* sum : {&x, &y, &vx, &vy}) *sum /= mass;
  }
};

OrbitState stateOf(const Body& b) { return {b.x, b.y, b.vx, b.vy}; }

void place(Body& b, const OrbitState& at) {
  b.x = at.x, b.y = at.y;
  b.vx = at.vx, b.vy = at.vy;
}

}  // namespace

// ---- it comes

void PlungingStar::begin(const StarFate& fate, Galaxy::StarSys& shown, Galaxy::StarSys& other) {
  const bool sweeps = fate.kind == StarFate::SWEPT_PAST;
  // A mere sweep never displaces a star that is already on its way, while a merger or a capture
  // does: the earlier visitor is taken out of the scene first.
  if (sweeps && star) return;
  if (star) leave();
  anchor = sim.scene.anchorBody();
  if (!anchor) return;
  course = fate.kind;
  edge = edgeOf(sim.scene, *anchor);
  gain = StarsMet::KEPT * other.totalMass();
  const double angle =
      std::atan2(double(other.homeY) - double(shown.homeY), double(other.homeX) - double(shown.homeX));
  if (sweeps)
    sweepPast(other, angle, fate.sys % 2);
  else if (fate.kind == StarFate::CAPTURED)
    comeWithWorlds(shown, other, angle);
  else
    fallIn(other, angle);
  // Still null if the other system had no star to send or the capture was not on record; then
  // nothing has entered the scene and nothing is announced.
  if (!star) return;
  sim.sceneEdited = true;
  const std::string_view does = sweeps                            ? " is sweeping past "
                                : fate.kind == StarFate::CAPTURED ? " is falling toward "
                                                                  : " is plunging into ";
  sim.toast(other.name + std::string(does) + shown.name + "!");
}

// Sets star, which moveTo and placeOnSweep dereference, so it has to run before either. A shock
// colour of 0 means that no ring is drawn.
void PlungingStar::appear(const BodyPtr& body, Argb shock) {
  star = body;
  star->passing = true;
  sim.scene.bodies.push_back(body);
  if (shock) sim.scene.addShock(shock, false, body->x, body->y, 0.5 * edge, 0);
}

void PlungingStar::fallIn(Galaxy::StarSys& other, double angle) {
  const BodyPtr body = heaviestStar(sim.systemBodies(other));
  if (!body) return;
  from = 1.1 * edge;
  // No floor for the spiral: approach never goes below orbit, and a value left from an earlier
  // capture would stop the fall short of the star.
  orbit = 0;
  body->name = other.name;
  const auto out = Vec2d::polar(angle, from);
  place(*body, stateOf(*anchor) + OrbitState{out.x, out.y});
  appear(body, 0xFFFFD8A8);
}

// The shown system's record has the captured star already, and the worlds that came along.
void PlungingStar::comeWithWorlds(Galaxy::StarSys& shown, Galaxy::StarSys& other, double angle) {
  const auto record = std::ranges::find(shown.companions, other.name, &Galaxy::Planet::name);
  const std::vector<BodyPtr> bodies = sim.systemBodies(other);
  const BodyPtr body = heaviestStar(bodies);
  if (!body || record == shown.companions.end()) return;
  const int index = int(record - shown.companions.begin());
  std::set<std::string> kept;
  // A planet's host is an index into companions, so those that belong to this record are the
  // worlds that came along.
  for (const Galaxy::Planet& p : shown.planets)
    if (p.host == index) kept.insert(p.name);

  // Several stars of the other system become one body here, at their common centre and with the
  // system's total mass. This comes before the orbits are measured, since they are taken relative
  // to that body.
  const Middle middle(bodies, [](const Body&) { return true; });
  body->x = middle.x, body->y = middle.y;
  body->vx = middle.vx, body->vy = middle.vy;
  body->mass = other.totalMass();
  body->updateRadius();
  body->name = other.name;
  orbit = record->orbit;
  // Starts well outside the final orbit, or approach would end at once. With edge 200 and orbit
  // 300 that is max(220, 510) = 510.
  from = std::max(1.1 * edge, 1.7 * orbit);
  const auto comes = [&kept](const Body& b) { return !b.isStar && StarsMeet::comesAlong(kept, b.name); };
  for (const BodyPtr& b : bodies) {
    if (!comes(*b)) continue;
    // A moon keeps circling its planet only if the planet comes, too; otherwise it is tied to the
    // star itself.
    const BodyPtr* host = hostAt(bodies, b.get(), b->x, b->y);
    const BodyPtr& about = host && comes(**host) ? *host : body;
    followers.push_back({b, about, stateOf(*b) - stateOf(*about)});
  }
  for (const Follower& f : followers) {
    f.body->passing = true;
    sim.scene.bodies.push_back(f.body);
  }
  // carryWorlds places each follower relative to where its host is now, so a planet has to be
  // moved before its moons.
  std::ranges::stable_sort(followers, std::greater(), [](const Follower& f) { return f.body->mass; });
  // Makes the first carryWorlds below advance the orbits by no time at all: it only shifts the
  // worlds to the star's new place.
  time = sim.scene.time;
  const auto out = Vec2d::polar(angle, from);
  place(*body, stateOf(*anchor) + OrbitState{out.x, out.y});
  appear(body, 0xFFFFE0B8);
  carryWorlds();
}

void PlungingStar::sweepPast(Galaxy::StarSys& other, double angle, bool otherSide) {
  const BodyPtr body = heaviestStar(sim.systemBodies(other));
  if (!body) return;
  towards = angle;
  side = otherSide ? -1 : 1;
  t = -1;
  body->name = other.name;
  appear(body, 0);
  placeOnSweep();
}

// ---- on its way

bool PlungingStar::travels() const {
  const auto& bodies = sim.scene.bodies;
  // Either star may have died or left the scene since the last frame. The test of star comes first
  // because anchor may be null without it.
  return star && star->alive && anchor->alive && std::ranges::find(bodies, star) != bodies.end() &&
         std::ranges::find(bodies, anchor) != bodies.end();
}

void PlungingStar::frame() {
  if (!travels()) return forget();
  if (sim.paused) return;
  course == StarFate::SWEPT_PAST ? sweep() : approach();
}

// Leaves the live bodies as they are: a merged star is dropped and its gain added to a copy of the
// anchor, a captured one is put on its orbit, and one that sweeps past is simply left out. For a
// merger, the anchor has to be among the bodies given.
std::vector<BodyPtr> PlungingStar::settled(std::vector<BodyPtr> bodies) const {
  if (!travels()) return bodies;
  if (course != StarFate::CAPTURED) std::erase(bodies, star);
  if (course == StarFate::SWEPT_PAST) return bodies;
  std::erase_if(bodies, [](const BodyPtr& b) { return !b->natural(); });
  NoHooks quiet;
  Scene later(quiet);
  // The copies keep the order of bodies, so that an index means the same body in both lists.
  // Filtering has to be finished before this.
  for (const BodyPtr& b : bodies) later.bodies.push_back(parseBodyLine(bodyLine(*b)));
  if (course == StarFate::CAPTURED) {
    // One shift of place and velocity for the star and its followers alike, so the worlds keep
    // their orbits around it.
    const OrbitState change = caught() - stateOf(*star);
    for (size_t i = 0; i < bodies.size(); ++i)
      if (bodies[i]->passing) place(*later.bodies[i], stateOf(*bodies[i]) + change);
  } else {
    later.growStar(later.bodies[size_t(std::ranges::find(bodies, anchor) - bodies.begin())], gain);
  }
  later.zeroMomentum();
  return std::move(later.bodies);
}

void PlungingStar::moveTo(Vec2d fromAnchor) {
  place(*star, stateOf(*anchor) + OrbitState{fromAnchor.x, fromAnchor.y});
  carryWorlds();
}

// They circle their star and each other as before, though nothing in the scene pulls them.
void PlungingStar::carryWorlds() {
  const double passed = sim.scene.time - time;
  time = sim.scene.time;
  for (Follower& f : followers) {
    // The orbits advance by the scene's time, although the star they belong to advances by frames.
    kepler(f.orbit, f.about->mass, passed);
    place(*f.body, stateOf(*f.about) + f.orbit);
  }
}

// Removes nothing from the scene: bodies that are still there merely stop being passing.
void PlungingStar::forget() {
  if (star) star->passing = false;
  for (const Follower& f : followers) f.body->passing = false;
  followers.clear();
  star = anchor = nullptr;
}

// Inward on a spiral, faster and faster.
void PlungingStar::approach() {
  const double dx = star->x - anchor->x, dy = star->y - anchor->y, d = std::hypot(dx, dy);
  if (course == StarFate::CAPTURED && d <= orbit) return enterOrbit();
  // From 0 at the start to 1 at the centre. The turn per frame grows with it from 0.002 to 0.01
  // radians, and the inward step from 0.6 to 3.6 parts in 720 of the starting distance.
  const double covered = 1 - std::min(1.0, d / from);
  const double angle = std::atan2(dy, dx) + (0.5 + 2 * covered) * 0.004;
  const double r = std::max(d - from / FALL_FRAMES * (0.6 + 3 * covered * covered), orbit);
  if (r < TOUCH * (star->radius + anchor->radius)) return merge();
  moveTo(Vec2d::polar(angle, r));
}

// What the galaxy's record says comes of it: the system's star gains less than the other one weighed, and is
// still of its kind and name.
void PlungingStar::merge() {
  // Kept in a local because forget clears anchor. Name, state and the mass after growth are saved
  // as well and written back after the collision, so that the gain counts just once.
  const BodyPtr merged = anchor;
  const std::string name = merged->name;
  const int state = merged->starState;
  moveTo({});
  sim.scene.growStar(merged, gain);
  const double mass = merged->mass;
  star->mass = std::min(gain, mass);  // the lighter one of a collision goes
  star->starState = Body::NORMAL;
  sim.scene.collide(merged, star);
  merged->name = name;
  merged->mass = mass;
  merged->starState = state;
  merged->updateRadius();
  merged->clearEvent();
  sim.scene.prune();
  sim.scene.zeroMomentum();  // or the system would drift across the galaxy
  forget();
}

// On a circle about all that shines here, from where it comes.
OrbitState PlungingStar::caught() const {
  const double dx = star->x - anchor->x, dy = star->y - anchor->y,
               k = orbit / std::max(std::hypot(dx, dy), 1e-9);
  OrbitState at{anchor->x + k * dx, anchor->y + k * dy, anchor->vx, anchor->vy};
  // The visitor is left out by its passing flag, so this has to be worked out before forget clears
  // that.
  const Middle centre(sim.scene.bodies, [](const Body& b) { return !b.passing; });
  const double x = at.x - centre.x, y = at.y - centre.y, d = std::hypot(x, y);
  if (centre.mass <= 0 || d <= 0) return at;
  // Speed of a circular orbit with a gravitational constant of 1: masses 300 and 100 at distance
  // 100 give sqrt(400 / 100) = 2. Its direction is at right angles to the line from the centre,
  // turning the same way as the spiral.
  const double speed = std::sqrt((centre.mass + star->mass) / d);
  at.vx = centre.vx - speed * y / d;
  at.vy = centre.vy + speed * x / d;
  return at;
}

void PlungingStar::enterOrbit() {
  place(*star, caught());
  carryWorlds();
  sim.scene.zeroMomentum();
  forget();
}

void PlungingStar::sweep() {
  // Slow at both ends and fastest at the closest approach: 0.45 / 360 per frame at t = -1 or 1,
  // and 1.55 / 360 at t = 0.
  t += (0.45 + 1.1 * (1 - std::fabs(t))) / SWEEP_FRAMES;
  t < 1 ? placeOnSweep() : leave();
}

void PlungingStar::placeOnSweep() {
  const auto way = Vec2d::polar(towards);
  // The path bends around the anchor: 0.7 edge aside at t = 0, but 2.2 * 0.7 = 1.54 edge aside at
  // both ends, where it is also 1.3 edge ahead or behind.
  const Vec2d aside = way.normal() * ((1 + 1.2 * t * t) * side * 0.7 * edge), along = way * (-t * 1.3 * edge);
  moveTo(along + aside);
}

void PlungingStar::leave() {
  star->alive = false;
  sim.scene.prune();
  forget();
}

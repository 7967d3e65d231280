// The mouths of wormholes, and swerving around what is in the way.
#include <algorithm>
#include <limits>

#include "civ/rules/launches/launches.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "ui/sfx.h"

namespace {

constexpr double COOLDOWN = 20;  // simulation time until a craft that was turned back may try again
constexpr double BESIDE = 1.7;   // radii of a mouth, from its middle to where a craft comes out
constexpr Argb WORMHOLE = 0xFFB07CFF;

}  // namespace

// The mouth at hand belongs to the shown system, so a craft in another system is never at it,
// whatever world its record names.
bool Flight::atMouth(const CraftRec& c) const {
  const BodyPtr& mouth = view.sim.worm.body;
  return mouth && c.placed && c.world == mouth->name && c.sys == view.shownSystem();
}

bool Flight::nearMouth(const Body& body) const {
  const BodyPtr& mouth = view.sim.worm.body;
  return mouth && std::hypot(body.x - mouth->x, body.y - mouth->y) < 10 * mouth->radius;
}

// It moves with the mouth, rigidly.
Flight::State Flight::stationOf(const CraftPtr& craft, const Body& body, const Body& mouth) {
  // Chosen on the first call and then kept, until parkAtMouth or leaveMouth resets it. The
  // direction is the craft's own, the distance is held to 1.6 to 4 radii: for a mouth of radius 1,
  // a craft 0.5 away is moved out to 1.6 and one 6 away in to 4.
  auto& station = flown[craft->name].station;
  if (!station) {
    double dx = body.x - mouth.x, dy = body.y - mouth.y, d = std::hypot(dx, dy);
    // In the very middle there is no direction to keep, so it goes along positive x.
    if (d < 1e-9) dx = d = 1, dy = 0;
    const double r = std::clamp(d, 1.6 * mouth.radius, 4 * mouth.radius);
    station = {dx / d * r, dy / d * r};
  }
  return State::of(mouth) + State{station->x, station->y, 0, 0};
}

bool Flight::driftsToPark(const State& craft) const {
  const BodyPtr anchor = view.sim.scene.anchorBody();
  if (!view.sim.worm.body) return false;
  const Body& mouth = *view.sim.worm.body;
  const State s = craft - State::of(mouth);
  const double d = s.distance();
  if (d < mouth.radius || d > 3 * mouth.radius || !anchor) return false;
  // Speed of a circular orbit around the anchor at the mouth's distance, the yardstick for what
  // counts as slow here.
  const double around =
      std::sqrt(anchor->mass / std::max(std::hypot(mouth.x - anchor->x, mouth.y - anchor->y), 1e-6));
  // Speed straight away from the mouth, negative when falling towards it. With around at 2, a
  // craft parks below a relative speed of 0.6 unless it closes in at 0.3 or faster.
  const double away = (s.x * s.vx + s.y * s.vy) / d;
  return s.speed() < 0.3 * around && away > -0.15 * around;
}

void Flight::parkAtMouth(const CraftPtr& craft, Body& body) {
  const BodyPtr mouth = view.sim.worm.body;
  if (!mouth) return;
  Flown& f = flown[craft->name];
  // Rail, approach and station must go first: stationOf would otherwise return the old station
  // instead of one near where the craft is now.
  if (f.orbit) f.orbit->rail.reset();
  f.approach.reset();
  f.station.reset();
  craft->placed = true;
  craft->world = craft->ref = mouth->name;
  craft->destName.clear();
  stationOf(craft, body, *mouth).apply(body);
  view.sim.session->craftChanged(craft->name, false);
}

void Flight::leaveMouth(const CraftPtr& craft, Body& body) {
  Flown& f = flown[craft->name];
  f.station.reset();
  f.orbit.reset();
  craft->placed = false;
  craft->world.clear();
  const BodyPtr anchor = view.sim.scene.anchorBody();
  if (!anchor) return;
  // Sends it onto a circular orbit around the anchor from where it stands. At (4, 0) from an
  // anchor of mass 16 that is a speed of 2 along positive y, on top of the anchor's own velocity.
  const double dx = body.x - anchor->x, dy = body.y - anchor->y, d = std::max(std::hypot(dx, dy), 1e-6);
  const double speed = std::sqrt(anchor->mass / d);
  body.vx = anchor->vx - speed * dy / d;
  body.vy = anchor->vy + speed * dx / d;
  view.sim.session->craftChanged(craft->name, false);
}

// Needs a mouth to be there, and must not run inside a loop over the scene's bodies, since it
// takes the craft's body out of them.
void Flight::enterWormhole(const CraftPtr& craft, const BodyPtr& craftBody) {
  SimView& sim = view.sim;
  Civ& civ = view.civ();
  CraftRec& c = *craft;
  Body& body = *craftBody;
  const Body& mouth = *sim.worm.body;
  const int here = view.shownSystem(), there = view.galaxy().wormTo(here);
  if (there < 0 || c.wormCooldown > sim.game.galTime) return;

  // Paid before anything is moved, so a craft that can't pay is still whole on this side.
  const Outcome paid = Launches::payWormhole(civ, c, there);
  view.show(paid);
  if (!paid.done()) {
    c.wormCooldown = sim.game.galTime + COOLDOWN;
    // Reverses the velocity as seen from the mouth. With the mouth at 1 and the craft at 4, it
    // leaves at -2: 3 towards it becomes 3 away.
    body.vx = 2 * mouth.vx - body.vx;
    body.vy = 2 * mouth.vy - body.vy;
    return;
  }

  sim.scene.addFx(WORMHOLE, false, body.x, body.y, 0.8 * mouth.radius, 0.8f);
  if (sim.selected == craftBody) sim.selected = nullptr;
  std::erase(sim.scene.bodies, craftBody);
  flown.erase(c.name);
  c.live.reset();
  c.sys = there;
  c.placed = false;
  c.world.clear();
  c.ref.clear();
  c.destName.clear();
  // Not a number, as the old position means nothing in the other system. placeAtMouth works out a
  // real one.
  c.x = std::numeric_limits<double>::quiet_NaN();
  c.viaWormhole = true;
  sim.session->craftChanged(c.name, false);
  Sfx::play(Sfx::ORBIT);
  view.say(c.name + " flew into the wormhole and came out at " + civ.systemName(there) +
           (c.kind == Civ::COLONY_STARSHIP ? " · it will park around the best world there"
                                           : " · find it by the wormhole there"));
}

// Beyond the mouth, as seen from the given body. A starship looks for a world from there, others stay.
bool Flight::placeAtMouth(CraftRec& c, const Body& from) {
  view.sim.updateWormBody();
  const BodyPtr mouth = view.sim.worm.body;
  if (!mouth) return false;
  const State m = State::of(*mouth) - State::of(from);
  // Measured from the given body through the middle of the mouth and out on the far side: with the
  // mouth 10 away and a radius of 1, r is 11.7.
  const double d = std::max(m.distance(), 1e-9), r = d + BESIDE * mouth->radius;
  const double dx = m.x / d, dy = m.y / d;
  c.ref = from.name;
  if (c.kind == Civ::COLONY_STARSHIP) {
    const double speed = std::sqrt(from.mass / r);
    c.x = dx * r;
    c.y = dy * r;
    c.vx = -dy * speed;
    c.vy = dx * speed;
    return true;
  }
  // Side by side, or they would hide each other.
  const double angle = std::atan2(dy, dx) + (phaseOf(c) - CivView::TAU / 2) / 2;
  // The phase turns the craft from the outward direction; phases from 0 to TAU spread over a
  // quarter turn to either side, so nobody is put between the mouth and the given body.
  c.x = m.x + BESIDE * mouth->radius * std::cos(angle);
  c.y = m.y + BESIDE * mouth->radius * std::sin(angle);
  c.vx = m.vx;
  c.vy = m.vy;
  c.placed = true;
  c.world = mouth->name;
  return true;
}

// Takes both paths as straight and pushes sideways, so that the craft would pass at 1.8 radii. At
// (-5, 0.5) with velocity (1, 0) and radius 1, the closest approach is 5 ahead with a miss of 0.5;
// the push is 1.3 / 5 = 0.26, below the cap of 0.35 of the speed.
std::optional<Flight::Swerve> Flight::dodge(const State& craft, const State& body, double radius) {
  const State s = craft - body;
  const double speed = s.speed();
  if (speed < 1e-6) return {};
  const double t = -(s.x * s.vx + s.y * s.vy) / (speed * speed);  // to the closest approach
  if (t <= 0 || t * speed > 10 * radius + 2) return {};
  const double mx = s.x + s.vx * t, my = s.y + s.vy * t, miss = std::hypot(mx, my);
  if (miss >= 1.3 * radius) return {};
  const double push = std::min((1.8 * radius - miss) / t, 0.35 * speed);
  // Headed for the exact middle, it has no nearer side, so it is pushed at a right angle to its
  // velocity.
  if (miss < 1e-9) return Swerve{-s.vy / speed * push, s.vx / speed * push};
  return Swerve{mx / miss * push, my / miss * push};
}

void Flight::dodgeLive(const CraftRec& c, Body& body) {
  for (const auto& [b, hill] : spheres) {
    if (!b->alive || b->name == c.destName) continue;
    const auto swerve = dodge(State::of(body), State::of(*b), b->radius);
    if (!swerve) continue;
    // The next body is judged with the velocity already changed here.
    body.vx += swerve->dvx;
    body.vy += swerve->dvy;
    // insert tells whether the pair is new, so each craft reports a body once though it may swerve
    // on many steps.
    if (dodged.insert(c.name + "|" + b->name).second) view.say(c.name + " swerved around " + b->name);
  }
}

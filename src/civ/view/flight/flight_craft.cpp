// Craft as live bodies: made from their records and written back, captured by the worlds they pass, and lost.
#include <cmath>

#include "civ/rules/exploration/surveys.h"
#include "civ/rules/launches/launches.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/flight/craft_texts.h"
#include "civ/view/flight/flight.h"
#include "civ/view/flight/prediction.h"
#include "ui/sfx.h"

using PanelTexts::dv;
using PanelTexts::dvNeeded;

namespace {

constexpr double CRAFT_MASS = 1e-7;  // pulls nothing
constexpr Argb BURN_FLASH = 0xFF66C8FF;

// One copy of a shared game steers the craft of a system; who launched one may look on from another.
void tellEverybody(CivView& view, const std::string& text) {
  if (text.empty()) return;
  view.say(text);
  view.sim.session->share(text);
}

}  // namespace

// Body and record know each other by weak links, so neither keeps the other alive, and whoever
// follows a link must check what lock() gives.
BodyPtr Flight::spawnBody(const CraftPtr& craft, const State& s) {
  const auto body = std::make_shared<Body>(craft->name, CraftArt::color(craft->kind), false, s.x, s.y, s.vx,
                                           s.vy, CRAFT_MASS);
  body->craftKind = craft->kind;
  body->craft = craft;
  craft->live = body;
  view.sim.scene.bodies.push_back(body);
  return body;
}

// pass() skips the launch world and its parent, so the world set here can't capture the craft
// again on the next substep. Clearing the refusal lets a world that was too costly before be tried
// again.
void Flight::setOrigin(CraftRec& craft, std::string_view world) {
  craft.launchBody = world;
  craft.launchParent = parentName(world);
  craft.refusedAt.clear();
}

void Flight::settle(CraftRec& c, const Body& host) {
  // Told and surveyed once per stay: a later call with placed set only updates the world.
  if (!c.placed) {
    if (view.sim.session->flies(c.sys))
      tellEverybody(view, c.name + " reached a stable orbit around " + host.name);
    Sfx::play(Sfx::ORBIT);
    if (c.kind == Civ::SURVEY_SATELLITE) Surveys::surveyLocal(view.civ(), c.sys, host.name);
  }
  c.placed = true;
  c.world = host.name;
}

// The name is taken from the body, as its record may be gone already. The body is only marked dead
// here, not taken out of the scene.
void Flight::lost(Body& body, std::string_view reason) {
  body.alive = false;
  if (const CraftPtr craft = body.craft.lock()) forget(craft);
  tellEverybody(view, body.name + " " + std::string(reason));
}

void Flight::gone(const Body& body) {
  const CraftPtr craft = body.craft.lock();
  if (!craft || !view.sim.session->flies(craft->sys)) return;
  forget(craft);
  if (!body.eventText.empty()) view.sim.session->share(body.eventText);
}

// The caller needs a pointer of its own, since the erase drops the one in the list and the name is
// read afterwards. Calling this from a loop over civ().craft would invalidate that loop.
void Flight::forget(const CraftPtr& craft) {
  flown.erase(craft->name);
  std::erase(view.civ().craft, craft);
  view.sim.session->craftChanged(craft->name, true);
}

// An approach is saved as if it had ended.
void Flight::syncCrafts() {
  if (spheres.empty()) computeHill();
  const BodyPtr anchor = view.sim.scene.anchorBody();
  for (const CraftPtr& c : view.civ().craft) {
    const BodyPtr body = c->live.lock();
    if (!body || !body->alive) continue;
    const Flown& f = flown[c->name];
    State now = State::of(*body);
    BodyPtr ref;
    if (f.approach && f.approach->target->alive) {
      ref = f.approach->target;
      now = parkState(*f.approach);
      c->world = ref->name;
      c->placed = true;
    } else {
      // A placed craft is saved against its host, others against what holds them here, and failing
      // that the anchor. With none of these the record keeps its last values.
      if (c->placed && !c->world.empty()) ref = view.find(c->world);
      if (!ref) ref = holderAt(body->x, body->y);
      if (!ref) ref = anchor;
      if (!ref) continue;
    }
    // Stored relative to the reference body, so the record stays right as that body moves on: a
    // craft at x 105 by a world at x 100 is saved as 5.
    now = now - State::of(*ref);
    c->ref = ref->name;
    c->x = now.x;
    c->y = now.y;
    c->vx = now.vx;
    c->vy = now.vy;
  }
}

// ---- capture

void Flight::substep() {
  const int sys = view.shownSystem();
  if (spheres.empty() || !view.sim.session->flies(sys)) return;
  for (const CraftPtr& c : view.civ().craft) {
    if (c->sys != sys || !capturable(c->kind)) continue;
    const BodyPtr body = c->live.lock();
    if (body && body->alive && !railed(*body)) pass(*c, *body);
  }
}

// Worlds take a craft that comes into their ring, the smallest first, if it can afford to stay.
void Flight::pass(CraftRec& c, Body& body) {
  const Body* world = nullptr;
  double ring = 1e18;
  for (const auto& [b, hill] : spheres) {
    if (b->isStar || !b->alive || b->fallInto) continue;
    const double reach = captureRing(*b, hill), dx = body.x - b->x, dy = body.y - b->y,
                 d2 = dx * dx + dy * dy;
    if (d2 > reach * reach) {
      // A refusal lasts until the craft is 1.2 rings away (1.44 is the square), or one that skims
      // the edge would be refused again and again. With a ring of 10 it holds at 11 and ends
      // beyond 12.
      if (!c.refusedAt.empty() && d2 > 1.44 * reach * reach && b->name == c.refusedAt) c.refusedAt.clear();
      continue;
    }
    if (reach >= ring || b->name == c.launchBody || b->name == c.launchParent || b->name == c.refusedAt)
      continue;
    // A craft with a destination flies past all other worlds, even through their rings.
    if (!c.destName.empty() && b->name != c.destName) continue;
    ring = reach;
    world = b.get();
  }
  if (!world) return;

  const Body& w = *world;
  const State relative = State::of(body) - State::of(w);
  Orbit orbit;
  orbit.elements(relative, w.mass);
  // Already in an orbit that holds, so it stays without a burn. The forecast makes the same test
  // in brakeAt, with the hill radius in place of ring / CAPTURE.
  if (orbit.bound && orbit.peri > safeHeight(w) && orbit.apo < STAY * ring / CAPTURE) {
    tellEverybody(view, Launches::flownByHand(view.civ(), c, w.name, true).text);
    setOrigin(c, w.name);
    view.sim.session->craftChanged(c.name, false);
    return;
  }

  auto burn = insertion(relative, w);
  if (!c.destName.empty()) {  // a plain circle, where it can pay for that
    // The circle keeps the sense in which the craft already goes round. At (2, 0) from a mass of
    // 8, turning positively, the speed is sqrt(8 / 2) = 2 and the velocity (0, 2).
    const double r = relative.distance(), sense = relative.spin() >= 0 ? 1 : -1;
    const double speed = sense * std::sqrt(w.mass / r);
    const double vx = -speed * relative.y / r, vy = speed * relative.x / r;
    const double cost = std::hypot(vx - relative.vx, vy - relative.vy);
    if (r > 1.3 * safeHeight(w) && cost <= c.dv + 1e-9) burn = {vx, vy, cost};
  }
  if (!burn || burn->dv > c.dv + 1e-9) {
    // Remembered so that the next substeps don't try, and tell, the same thing again. Without a
    // possible burn the refusal is silent.
    c.refusedAt = w.name;
    if (burn)
      tellEverybody(view, c.name + " can't brake at " + w.name + ": needs " + dvNeeded(burn->dv) +
                              " dv, has " + dv(c.dv));
    return;
  }
  // The burn is the new velocity relative to the world, not a change, so the world's own motion is
  // added.
  body.vx = w.vx + burn->vx;
  body.vy = w.vy + burn->vy;
  c.dv -= burn->dv;
  setOrigin(c, w.name);
  view.sim.scene.addFx(BURN_FLASH, false, body.x, body.y, 0.3, 0.4f, c.live.lock());
  tellEverybody(view, c.name + " braked into orbit around " + w.name + " · " + dv(burn->dv) + " dv");
  tellEverybody(view, Launches::flownByHand(view.civ(), c, w.name, false).text);
  view.sim.session->craftChanged(c.name, false);
}

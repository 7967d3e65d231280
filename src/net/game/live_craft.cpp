/*
 * Brings the bodies on screen into line with the craft records. followRecords first drops bodies
 * whose craft is gone, then goes through the records and spawns, leaves, nudges or moves each
 * body. Where it only nudges, it returns the distance left for the caller to work off.
 */
#include "net/game/live_craft.h"

#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/aim.h"

namespace {

constexpr double SAME = 1e-6;
constexpr double TURNED = 0.573576436351046;  // cosine of 55 degrees

// An aim for a burn of this body ends with it.
void drop(CivView& view, Body& body) {
  body.alive = false;
  if (view.aim->burnBody.get() == &body) view.aim->cancel();
}

bool approaches(const Flight& flight, const Body& body) {
  return flight.railed(body) && !flight.orbitOf(body);
}

}  // namespace

Names liveCraft(const Civ& civ) {
  Names names;
  for (const Civ::CraftPtr& c : civ.craft)
    if (const BodyPtr body = c->live.lock(); body && body->alive) names.insert(c->name);
  return names;
}

bool samePath(const FlightState& live, const FlightState& recorded) {
  const double r = recorded.distance(), distance = live.distance();
  // Both distances divide the cosine below, and near zero a direction means nothing.
  if (r < 1e-9 || distance < 1e-9) return false;
  const double cosine = (live.x * recorded.x + live.y * recorded.y) / (r * distance);
  // A tenth plus a fixed slack: at a recorded distance of 2 the live one may be off by 0.28.
  // Opposite spins never match.
  return std::abs(distance - r) <= 0.1 * r + 0.08 &&
         std::abs(live.speed() - recorded.speed()) <= 0.1 * recorded.speed() + 0.02 &&
         live.spin() * recorded.spin() >= 0 && cosine > TURNED;
}

std::vector<Offset> followRecords(CivView& view, bool steers) {
  std::vector<Offset> offsets;
  const auto& all = view.civ().craft;
  for (const BodyPtr& body : view.sim.scene.bodies) {
    const Civ::CraftPtr craft = body->craft.lock();
    if (body->craftKind && body->alive && std::ranges::find(all, craft) == all.end()) drop(view, *body);
  }

  for (const Civ::CraftPtr& craft : all) {
    CraftRec& c = *craft;
    const BodyPtr body = c.live.lock();
    const bool live = body && body->alive;
    // Only the shown system has bodies, so the link goes as well and the craft is spawned afresh
    // once its system is shown.
    if (c.sys != view.shownSystem()) {
      if (live) drop(view, *body);
      c.live.reset();
      continue;
    }
    const BodyPtr found = view.find(c.ref), ref = found ? found : view.sim.scene.anchorBody();
    // A position of exactly 0, 0 counts as none, and such a craft is brought in instead of
    // spawned.
    const bool placeless = c.arriving() || (c.x == 0 && c.y == 0);
    if (placeless && !live) view.flight->bringIn(craft);
    if (!ref || placeless || (live && approaches(*view.flight, *body))) continue;
    // Records are relative to the body they refer to, so its present state is added.
    const FlightState about = FlightState::of(*ref), recorded{c.x, c.y, c.vx, c.vy},
                      wanted = about + recorded;
    if (!live) {
      view.flight->spawnBody(craft, wanted);
      continue;
    }

    const FlightState now = FlightState::of(*body), rest = wanted - now;
    if (rest.distance() + rest.speed() < SAME || (!steers && samePath(now - about, recorded))) continue;
    // A quarter of the recorded distance but at least 6: 40 away allows 10, and 16 still allows 6.
    const double near = std::max(6.0, 0.25 * std::max(1.0, recorded.distance()));
    // One that has been braked into orbit would pass by here: moons hold craft nearer than that.
    const bool flying = !c.placed && !view.flight->railed(*body);
    if (!steers && flying && rest.distance() < near) {
      offsets.push_back({body, rest.x, rest.y});
      // A fifth of the difference in speed is taken at once, while the position is left to the
      // offset.
      body->vx += 0.2 * rest.vx;
      body->vy += 0.2 * rest.vy;
      continue;
    }
    if (!view.flight->atMouth(c)) view.flight->unrail(*body);  // else it would leave the mouth again
    // Whatever is steered, placed, railed or too far off jumps to its record.
    wanted.apply(*body);
  }
  return offsets;
}

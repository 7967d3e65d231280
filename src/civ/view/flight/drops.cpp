#include "civ/view/flight/drops.h"

#include <algorithm>
#include <utility>

#include "civ/rules/events/payloads.h"
#include "civ/rules/launches/payloads.h"
#include "civ/rules/supply/strand.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "ui/sfx.h"

namespace {

constexpr float FLIGHT_FRAMES = 55;
constexpr Argb GREEN = 0xFF8BE38B, AMBER = 0xFFFFC857;

Payloads::Ground groundOf(int sys, const Body& b) { return {sys, b.name, b.type, b.moon, b.small, b.isStar}; }

}  // namespace

// The world that the craft orbits, and its moons.
std::vector<BodyPtr> Drops::targets(const Body& craft) const {
  const Orbit* orbit = view.flight->orbitOf(craft);
  if (!orbit || !orbit->host || orbit->host->isStar) return {};
  std::vector<BodyPtr> all{orbit->host};
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (b->natural() && !b->isStar && b != orbit->host && view.flight->hostOf(*b) == orbit->host)
      all.push_back(b);
  return all;
}

std::string Drops::block(const Body& to, int payload) const {
  return Payloads::block(view.civ(), groundOf(view.shownSystem(), to), payload);
}

bool Drops::start(const BodyPtr& craft, const BodyPtr& to, int payload) {
  const int sys = view.shownSystem();
  const Outcome outcome = Payloads::drop(view.civ(), groundOf(sys, *to), payload);
  view.show(outcome);
  if (!outcome.done()) return false;

  Pod pod;
  pod.source = craft;
  pod.target = to;
  pod.payload = payload;
  pod.sys = sys;
  pod.withPort = view.civ().colonyPackage(sys, payload);
  pod.startX = craft->x;
  pod.startY = craft->y;
  pods.push_back(pod);
  view.sim.session->podDropped(
      Payload::text(Payload::Drop{sys, pod.source->name, pod.target->name, payload, pod.startX, pod.startY}));
  return true;
}

void Drops::show(const Payload::Drop& drop) {
  const BodyPtr target = drop.sys == view.shownSystem() ? view.find(drop.world) : nullptr;
  if (!target) return;
  const auto& bodies = view.sim.scene.bodies;
  const auto station = std::ranges::find_if(
      bodies, [&drop](const BodyPtr& b) { return b->alive && b->craftKind && b->name == drop.station; });
  Pod pod;
  pod.target = target;
  pod.payload = drop.payload;
  pod.sys = drop.sys;
  pod.remote = true;
  pod.startX = drop.x;
  pod.startY = drop.y;
  if (station != bodies.end()) {
    pod.source = *station;
  } else {
    pod.source = std::make_shared<Body>(drop.station, 0, false, drop.x, drop.y, 0, 0, 1e-7);
    pod.source->alive = false;
  }
  pods.push_back(std::move(pod));
  Sfx::play(Sfx::DROP);
}

void Drops::frame() {
  for (Pod& p : pods) p.t += 1 / FLIGHT_FRAMES;
  std::vector<Pod> landed;
  std::erase_if(pods, [&landed](const Pod& p) {
    if (p.target->alive && p.t < 1) return false;
    if (p.target->alive) landed.push_back(p);
    return true;
  });
  for (const Pod& p : landed) land(p);
}

void Drops::landAll() {
  for (const Pod& p : std::exchange(pods, {})) land(p);
}

void Drops::land(const Pod& pod) {
  if (pod.remote) return;
  const Body& world = *pod.target;
  const Outcome outcome = Payloads::land(view.civ(), groundOf(pod.sys, world), pod.payload, pod.withPort);
  if (pod.sys != view.shownSystem()) return view.say(outcome.text);
  view.show(outcome);
  if (outcome.done())
    view.sim.scene.addFx(pod.payload == Civ::SETTLEMENT_POD ? GREEN : AMBER, false, world.x, world.y,
                         2.5 * world.radius + 0.3, 0.7f, pod.target);
  view.sim.session->stateChanged();
}

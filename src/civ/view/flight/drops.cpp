#include "civ/view/flight/drops.h"

#include <algorithm>
#include <utility>

#include "civ/rules/launches/payloads.h"
#include "civ/rules/supply/strand.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "store/text.h"

namespace {

constexpr float FLIGHT_FRAMES = 55;
constexpr Argb GREEN = 0xFF8BE38B, AMBER = 0xFFFFC857;

Payloads::Ground groundOf(int sys, const Body& b) { return {sys, b.name, b.type, b.moon, b.small, b.isStar}; }

// For the others in a shared game, who see it fall.
std::string lineOf(const Pod& p) {
  const auto name = [](std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c == '\t' || c == '\n'; }, ' ');
    return text;
  };
  return "pod\t" + std::to_string(p.sys) + '\t' + name(p.source->name) + '\t' + name(p.target->name) + '\t' +
         std::to_string(p.payload) + '\t' + numberText(p.startX) + '\t' + numberText(p.startY);
}

}  // namespace

// The world that the craft orbits, and its moons.
std::vector<BodyPtr> Drops::targets(const Body& craft) const {
  const Orbit* orbit = view.flight->orbitOf(craft);
  if (!orbit || !orbit->host || orbit->host->isStar) return {};
  std::vector<BodyPtr> all{orbit->host};
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (b->alive && !b->craftKind && !b->isStar && b != orbit->host && view.flight->hostOf(*b) == orbit->host)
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
  view.sim.session->podDropped(lineOf(pod));
  return true;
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
  const Body& world = *pod.target;
  const Outcome outcome = Payloads::land(view.civ(), groundOf(pod.sys, world), pod.payload, pod.withPort);
  if (pod.sys != view.shownSystem()) return view.say(outcome.text);
  view.show(outcome);
  if (outcome.done())
    view.sim.scene.addFx(pod.payload == Civ::SETTLEMENT_POD ? GREEN : AMBER, false, world.x, world.y,
                         2.5 * world.radius + 0.3, 0.7f);
  view.sim.session->stateChanged();
}

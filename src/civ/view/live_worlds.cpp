/*
 * Answers questions about worlds from the live scene for the shown system and, for bodies
 * elsewhere, from stored snapshots. A snapshot is parsed once and kept, so renew must be called
 * after systems are stored, or body would return old worlds.
 */
#include "civ/view/live_worlds.h"

#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "sandbox/saves/stored_systems.h"

std::shared_ptr<Body> LiveWorlds::body(int sys, std::string_view world) const {
  if (sys == view.shownSystem()) return view.find(world);
  if (sys < 0 || sys >= int(galaxy->systems.size()) || world.empty()) return nullptr;
  const std::string& text = galaxy->systems[size_t(sys)].storedBodies;
  if (text.empty()) return nullptr;
  // The entry is made before parsing, so a text that fails to parse leaves an empty list and isn't
  // parsed again until renew.
  const auto [at, isNew] = stored.try_emplace(sys);
  if (isNew) {
    if (auto snapshot = parseSnapshot(text)) at->second = std::move(snapshot->bodies);
  }
  const auto found = std::ranges::find(at->second, world, &Body::name);
  return found == at->second.end() ? nullptr : *found;
}

bool LiveWorlds::speaks(int sys) const {
  if (sys == view.shownSystem()) return true;
  return sys >= 0 && sys < int(galaxy->systems.size()) && !galaxy->systems[size_t(sys)].storedBodies.empty();
}

// No value means that the system isn't on show; an empty name means that the moon has no host, or
// only a star.
std::optional<std::string> LiveWorlds::hostOf(int sys, const Body& moon) const {
  if (sys != view.shownSystem()) return {};
  const BodyPtr host = view.flight->hostOf(moon);
  return host && !host->isStar ? host->name : std::string();
}

std::optional<double> LiveWorlds::starDistance(const CraftRec& craft) const {
  const BodyPtr body = craft.live.lock(), star = view.sim.scene.anchorBody();
  if (!body || !body->alive) return {};
  return star ? std::hypot(body->x - star->x, body->y - star->y) : 1e18;
}

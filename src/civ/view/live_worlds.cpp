#include "civ/view/live_worlds.h"

#include <algorithm>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "sandbox/saves/stored_systems.h"

std::shared_ptr<Body> LiveWorlds::body(int sys, std::string_view world) const {
  if (sys == view.shownSystem()) return view.find(world);
  if (sys < 0 || sys >= int(galaxy.systems.size()) || world.empty()) return nullptr;
  const std::string& text = galaxy.systems[size_t(sys)].storedBodies;
  if (text.empty()) return nullptr;
  const auto [at, isNew] = stored.try_emplace(sys);
  if (isNew) {
    if (auto snapshot = parseSnapshot(text)) at->second = std::move(snapshot->bodies);
  }
  const auto found = std::ranges::find(at->second, world, &Body::name);
  return found == at->second.end() ? nullptr : *found;
}

std::string LiveWorlds::hostOf(const Body& body) const {
  const BodyPtr host = view.flight->hostOf(body);
  return host && !host->isStar ? host->name : std::string();
}

/*
 * Answers questions about a system by walking its lists afresh at each call. Companions count
 * towards the outermost orbit, but their moons are not counted.
 */
#include "world/star_system.h"

#include <algorithm>

#include "world/kinds.h"

namespace World {

double StarSys::outerOrbit() const {
  double outer = 0;
  for (const std::vector<Planet>* list : {&planets, &companions}) {
    for (const Planet& body : *list) outer = std::max(outer, body.orbit);
  }
  return outer;
}

int StarSys::moonCount() const {
  int count = 0;
  for (const Planet& world : planets) count += int(world.moons.size());
  return count;
}

// Points into planets, so it is valid only until that list changes.
const Planet* StarSys::bioWorld() const {
  const auto living = std::ranges::find(planets, BIO, &Planet::type);
  return living == planets.end() ? nullptr : &*living;
}

}  // namespace World

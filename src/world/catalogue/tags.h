// Worlds out of the ordinary. A tag is a small number on a world or moon; unique objects follow the built-in
// ones and share their effects.
#pragma once

#include <string_view>

#include "world/star_system.h"

namespace Tag {

enum : int {
  NONE,
  TIME_BENT,
  NURSERY,
  DIAMOND,
  EDEN,
  RUINS,
  STRANGE,
  SWARM_MOON,
  TWIN,
  ANCIENT_SWARM,
  GLASS,
  EARTH,
  TIDAL,  // from here to STARGAZER: the sister world of a home system
  MEADOW,
  ORE_VEINED,
  HARBOUR,
  GLACIER,
  GARDEN,
  STARGAZER,
  FIRST_UNIQUE,
  COUNT = FIRST_UNIQUE + 62
};

std::string_view name(int tag);
std::string_view description(int tag);
int effect(int tag);  // the built-in tag whose effect it has; what is no tag passes through

constexpr bool isSister(int tag) { return tag >= TIDAL && tag <= STARGAZER; }
constexpr int sisterType(int tag) { return tag == TIDAL || tag == HARBOUR ? 2 : 3; }  // of planet

// Of the world or moon with this name, 0 when there is none.
int of(const World::StarSys& sys, std::string_view name);

}  // namespace Tag

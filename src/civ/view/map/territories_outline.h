// Finds the outlines of territories and wild regions, from what the player knows of the galaxy.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "gfx/color.h"
#include "gfx/path.h"
#include "world/galaxy/wilds.h"

// All that the outlines depend on, apart from the game, so that another thread can work with it.
struct TerritorySources {
  struct Star {
    float x = 0, y = 0;
    int region = -1, hazard = -1;  // its kind
    bool charted = false, absorbed = false;
    bool operator==(const Star&) const = default;
  };
  struct Holder {
    Argb color = 0;
    std::map<int, int> systems;  // how far each one's influence reaches
    bool outdated = false;       // what is known of it
    bool operator==(const Holder&) const = default;
  };

  double scale = 1, extent = 0, laneLength = 0;
  std::vector<Star> stars;  // by system
  std::vector<Holder> holders;
  std::shared_ptr<const Wilds> wilds;
  bool operator==(const TerritorySources&) const = default;
};

struct TerritoryOutlines {
  struct Area {
    Path fill, border;
    Argb color = 0;
    bool outdated = false;
  };
  // Places for a region's name, the best one first, with the way the region runs there.
  struct Anchor {
    float x, y, angle;
    float length;  // 0 round, 1 a line
  };
  struct Name {
    int region, stars;
    std::vector<Anchor> anchors;
  };

  double half = 0;  // of the square that holds them all
  std::vector<Area> territories, regions;
  std::optional<Area> uncharted;
  std::vector<Name> names;  // regions with most stars first

  static TerritoryOutlines of(const TerritorySources& sources);
};

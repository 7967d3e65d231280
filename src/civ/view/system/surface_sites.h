// Where a people builds on a world: cities in clusters on land or at sea, and works on the ground that suits
// them, not too near each other. All of it follows from the world's seed and surface, so that everyone finds
// the same city in the same bay.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "world/bodies/body.h"

// Radians; positive latitudes are drawn below the centre.
struct GroundPoint {
  float lon = 0, lat = 0;

  friend constexpr bool operator==(GroundPoint, GroundPoint) = default;
};

struct Works {
  enum Kind : int {
    NONE,
    DOME,
    MINE,
    FARM,
    SPACEPORT,
    TELESCOPE,
    MAGMA_TAP,
    ICE_DRILL,
    GAS_SKIMMER,
    REFINERY,
    RING_MINER,  // beyond the ground
  };
};

namespace SurfaceSites {

bool waterCities(Body& world, int species);
// Four by four they stand together. More of them leave the earlier ones where they are.
std::vector<GroundPoint> cities(Body& world, int count, bool onWater);
size_t clusters(std::span<const GroundPoint> cities);
std::span<const GroundPoint> cluster(std::span<const GroundPoint> cities, size_t index);
GroundPoint centre(std::span<const GroundPoint> places);
std::vector<GroundPoint> life(Body& world);
// In the order of the kinds; the capital draws them near.
std::vector<GroundPoint> works(Body& world, std::span<const Works::Kind> kinds,
                               std::optional<GroundPoint> capital);
float arc(GroundPoint a, GroundPoint b);  // between them, over the ground

}  // namespace SurfaceSites

// Room between worlds, and around them for their moons.
#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/galaxy/moon_spacing.h"

namespace {

// How much farther out the worlds from `outer` on must move for it to keep this many mutual Hill radii from
// its inner neighbour; 1 when it does, or never could.
double pushFactor(const Galaxy::Planet& inner, const Galaxy::Planet& outer, double hillRadii,
                  double starMass) {
  // The gap is a share of the mean of both orbits, and solving for the outer orbit gives the
  // quotient below. With a gap of 0.4 and an inner orbit of 100, 120 / 0.8 = 150 is needed, so an
  // outer orbit of 120 gets a factor of 1.25. Near a gap of 2 the divisor reaches zero, hence the
  // cut at 1.9.
  const double gap = hillRadii * Body::cbrt((inner.mass + outer.mass) / (3 * starMass));
  if (gap >= 1.9) return 1;
  const double needed = inner.orbit * (1 + gap / 2) / (1 - gap / 2);
  return outer.orbit < needed ? needed / outer.orbit : 1;
}

bool endsInNumeral(std::string_view name, std::string_view worldName) {
  if (!name.starts_with(worldName) || name.size() < worldName.size() + 2) return false;
  return name[worldName.size()] == ' ' &&
         name.find_first_not_of("IVX", worldName.size() + 1) == std::string_view::npos;
}

}  // namespace

// The pointers lead into sys.planets and hold only while that vector isn't resized. Bodies with a
// host are left out.
std::vector<Galaxy::Planet*> GalaxyBuilder::worldsByOrbit(Galaxy::StarSys& sys) {
  std::vector<Galaxy::Planet*> worlds;
  for (Galaxy::Planet& world : sys.planets) {
    if (world.host < 0) worlds.push_back(&world);
  }
  std::ranges::stable_sort(worlds, {}, &Galaxy::Planet::orbit);
  return worlds;
}

void Galaxy::spaceGiants(StarSys& sys) {
  const std::vector<Planet*> worlds = GalaxyBuilder::worldsByOrbit(sys);
  for (size_t i = 1; i < worlds.size(); ++i) {
    if (!World::isGiant(worlds[i - 1]->type) && !World::isGiant(worlds[i]->type)) continue;
    const double factor = pushFactor(*worlds[i - 1], *worlds[i], 6, sys.totalMass());
    // Moving everything farther out by the same factor keeps the order and the ratios among those
    // worlds. Going outward, later steps leave finished pairs alone.
    for (size_t k = i; k < worlds.size(); ++k) worlds[k]->orbit *= factor;
  }
}

void Galaxy::spaceFrom(StarSys& sys, const Planet& world) {
  const std::vector<Planet*> worlds = GalaxyBuilder::worldsByOrbit(sys);
  // Found by address, so world must be an element of sys.planets; for a copy nothing moves.
  const auto at = std::ranges::find(worlds, &world);
  if (at == worlds.end() || at + 1 == worlds.end()) return;
  const double factor = pushFactor(world, **(at + 1), 8, sys.totalMass());
  for (auto outer = at + 1; outer != worlds.end(); ++outer) (*outer)->orbit *= factor;
}

void Galaxy::fitMoons(StarSys& sys) {
  for (Planet& world : sys.planets) {
    if (world.moons.empty() || world.host >= 0 || world.orbit <= 0) continue;
    const MoonSpacing::Host planet{world.type, world.mass, MoonSpacing::sizeOf(world.type, world.mass),
                                   world.rings};
    const double hillRadius = world.orbit * Body::cbrt(world.mass / (3 * sys.totalMass()));
    const std::vector<double> distances = MoonSpacing::moonDists(planet, world.moons, hillRadius);
    size_t at = 0;
    // NaN marks a moon without room, and `at` walks the distances in step with the moons.
    if (std::erase_if(world.moons, [&](const Moon&) { return std::isnan(distances[at++]); }) == 0) continue;
    for (size_t i = 0; i < world.moons.size(); ++i) {
      Moon& moon = world.moons[i];
      // Closes gaps in the numbering: when II of three goes, III becomes II. Other names stay.
      if (moon.tag == 0 && endsInNumeral(moon.name, world.name))
        moon.name = world.name + ' ' + roman(int(i) + 1);
    }
  }
}

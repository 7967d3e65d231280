// Which systems may hold a civilization's home.
#include <cmath>
#include <vector>

#include "world/galaxy_builder.h"

// Kinds 0 to 2 and 4 are the ones Star::isCalm accepts. A system that was absorbed, left as a
// remnant or born in play is refused, as is one with a hazard, magnetar or special number.
bool Galaxy::safeCivilizationSpawn(const StarSys& sys) {
  const bool calm = !sys.absorbed && !sys.remnant && !sys.born && sys.hazardKind < 0 && sys.magnetar < 0;
  return calm && sys.special < 0 && (sys.kind <= 2 || sys.kind == 4);
}

const Galaxy::Planet* Galaxy::naturalSpawnHome(const StarSys& sys) {
  if (!safeCivilizationSpawn(sys)) return nullptr;
  for (const Planet& world : sys.planets) {
    // Type 10 is World::BIO, and a host below 0 means that the world circles the main star.
    const bool living = world.host < 0 && world.type == 10 && world.mass > 0;
    if (living && std::isfinite(world.orbit) && world.orbit > 0) return &world;
  }
  return nullptr;
}

// Homes are gathered in index order, so the same draw picks the same system. Without any, the
// result is null and rng is not advanced.
Galaxy::StarSys* GalaxyBuilder::pickHome(Random& rng, int among, const Galaxy::StarSys* excluded) const {
  std::vector<Galaxy::StarSys*> homes;
  for (int i = 0; i < among; ++i) {
    Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
    if (&sys != excluded && sys.life && Galaxy::naturalSpawnHome(sys)) homes.push_back(&sys);
  }
  return homes.empty() ? nullptr : homes[size_t(rng.nextInt(int(homes.size())))];
}

Galaxy::StarSys* Galaxy::randomHabitable(Random& rng, const StarSys* excluded) {
  return GalaxyBuilder(*this).pickHome(rng, int(systems.size()), excluded);
}

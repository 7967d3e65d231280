// Which systems may hold a civilization's home, and how one without a living world gets it.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy_builder.h"

bool Galaxy::safeCivilizationSpawn(const StarSys& sys) {
  const bool calm = !sys.absorbed && !sys.remnant && !sys.born && sys.hazardKind < 0 && sys.magnetar < 0;
  return calm && sys.special < 0 && Star::isCalm(sys.kind);
}

// The pointer leads into sys.planets, so it dies as soon as that vector is replaced or resized.
// Null means that the system failed the spawn test or has no such world.
const Galaxy::Planet* Galaxy::naturalSpawnHome(const StarSys& sys) {
  if (!safeCivilizationSpawn(sys)) return nullptr;
  for (const Planet& world : sys.planets) {
    const bool living = world.host < 0 && world.type == World::BIO && world.mass > 0;
    // An infinite orbit would pass the test for being above zero, hence the separate test for
    // finiteness.
    if (living && std::isfinite(world.orbit) && world.orbit > 0) return &world;
  }
  return nullptr;
}

// Only the first `among` systems are looked at, so that number must not exceed the size of the
// list. With no candidate nothing is drawn, and rng stays where it was.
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

// Draws the system's worlds anew from the seed; they stay only when one of them is a home.
bool Galaxy::applyHomeSeed(StarSys& sys, int64_t homeSeed) {
  if (!safeCivilizationSpawn(sys)) return false;
  // Applying the same seed again succeeds without touching the worlds; another seed is refused.
  if (sys.homeSeeded) return sys.seed == homeSeed;
  // The worlds are drawn into a draft, so a seed that yields no home leaves sys as it was.
  StarSys draft;
  draft.name = sys.name;
  draft.kind = sys.kind;
  draft.mass = sys.mass;
  draft.partnerMass = sys.partnerMass;
  draft.separation = sys.separation;
  draft.seed = homeSeed;
  draft.life = true;
  GalaxyBuilder::buildPlanets(draft, version);
  fitMoons(draft);
  if (!naturalSpawnHome(draft)) return false;
  sys.seed = homeSeed;
  sys.homeSeeded = sys.life = true;
  sys.planets = std::move(draft.planets);
  return true;
}

// Tries seed after seed in a system that nobody has seen yet.
bool Galaxy::seedHomeInPristineSystem(StarSys& sys, int64_t seed, int count) {
  constexpr uint64_t STEP = 0x9E3779B97F4A7C15;
  const bool pristine = !sys.charted && sys.storedBodies.empty() && sys.arrivals.empty() && !sys.homeSeeded;
  if (!pristine) return false;
  // Unsigned arithmetic, because these sums are meant to wrap around.
  uint64_t state = uint64_t(seed) ^ uint64_t(sys.seed) ^ STEP;
  for (int i = 0; i < std::min(count, 128); ++i) {
    state += STEP;
    if (applyHomeSeed(sys, int64_t(state ^ (state >> 30)))) return true;
  }
  return false;
}

// The worlds of a system, drawn from its own seed, and the orbits that stars leave them.
#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/steady_math.h"

namespace {

using enum World::Type;

// Planet types to pick from; repeated ones weigh double.
constexpr int REMNANT[]{ROCKY, ROCKY, ICE, LAVA, DESERT};
// Looked up by drawType for the habitable orbit only, and only when the system has no life and its
// star is no remnant.
constexpr int ZONE[]{DESERT, TOXIC, ROCKY, OCEAN, DESERT};
constexpr int HOT[]{LAVA, LAVA, ROCKY, DESERT};
constexpr int WARM[]{ROCKY, DESERT, TOXIC};
constexpr int MILD[]{DESERT, OCEAN, ROCKY, TOXIC};
constexpr int COOL[]{ROCKY, ICE, DESERT, ICE_GIANT};
constexpr int COLD[]{GAS_GIANT, GAS_GIANT, ICE_GIANT, ICE_GIANT, ICE};
constexpr int MOON[]{ROCKY, ROCKY, ICE, ICE, LAVA, TOXIC};

struct MassRange {
  double least, most;
  bool heavy = false;  // one in six may outgrow the range
};
// Indexed by world type, so the entries must stay in the order of World::Type. Gas and ice giants
// never get here, because drawMass returns their masses before it reads the table.
constexpr std::array<MassRange, 11> MASSES{{
    {0.2, 2.5},
    {0.5, 4, true},
    {2, 8, true},
    {0.2, 2.5, true},
    {0.3, 3},
    {0.3, 4, true},
    {2, 8, true},
    {},
    {},
    {0.2, 2.5},
    {1.5, 6, true},
}};

int pick(Random& rng, std::span<const int> table) { return table[size_t(rng.nextInt(int(table.size())))]; }

// Relies on the remnant kinds lying side by side in Star, from WHITE_DWARF to BLACK_HOLE.
bool isRemnant(int kind) { return kind >= Star::WHITE_DWARF && kind <= Star::BLACK_HOLE; }

// The ratio is the orbit divided by the system's zone, so 1 is the zone itself and gives MILD. A
// ratio right on a bound belongs to the colder table.
std::span<const int> typesAt(double zoneRatio) {
  if (zoneRatio < 0.55) return HOT;
  if (zoneRatio < 0.9) return WARM;
  if (zoneRatio < 1.4) return MILD;
  if (zoneRatio < 2.3) return COOL;
  return COLD;
}

// Draws the worlds of one system, from the innermost outward.
class WorldMaker {
 public:
  // One generator, seeded by the system, serves all draws in turn. A draw that is added, dropped
  // or moved changes everything drawn after it, and so the worlds of existing seeds.
  WorldMaker(Galaxy::StarSys& system, int galaxyVersion)
      : sys(system),
        version(galaxyVersion),
        starMass(system.totalMass()),
        rawZone(Galaxy::genHz(system)),
        rng(system.seed) {}

  void make() {
    drawOrbits();
    sys.planets.reserve(orbits.size());
    for (size_t i = 0; i < orbits.size(); ++i) makeWorld(i);
  }

 private:
  void drawOrbits() {
    const double inner = Galaxy::innerOrbit(sys);
    // Large stars can reach beyond their own zone, so the orbit is kept 15% clear of the innermost
    // one allowed.
    double zone = std::max(rawZone, 1.15 * inner);
    if (isRemnant(sys.kind)) zone = inner * (1.2 + rng.nextDouble());
    const size_t wanted = size_t(2 + rng.nextInt(6));
    // Less than wanted and at most 2, so the orbit in the zone always has its place. With 2
    // wanted, 0 or 1 lie further in.
    const int inward = rng.nextInt(int(std::min<size_t>(wanted, 3)));
    orbits.push_back(zone);
    for (int i = 0; i < inward; ++i) {
      const double orbit = orbits.front() / std::fma(0.3, rng.nextDouble(), 1.45);
      // The loop below makes up outside for orbits that find no room here.
      if (orbit < inner) break;
      orbits.insert(orbits.begin(), orbit);
    }
    // Inner orbits were put in front, so the zone's orbit is the last one at this point.
    habitable = orbits.size() - 1;
    while (orbits.size() < wanted) {
      const double orbit = orbits.back() * std::fma(0.35, rng.nextDouble(), 1.45);
      // Leaves the system with fewer worlds than wanted. From 150 with the smallest step of 1.45,
      // the fifth orbit outward is about 961 and a sixth would pass the bound.
      if (orbit > 1150) break;
      orbits.push_back(orbit);
    }
  }

  void makeWorld(size_t i) {
    Galaxy::Planet world;
    world.orbit = orbits[i];
    world.name = sys.name + ' ' + char('b' + i);
    world.type = drawType(i);
    // May change the type, so colour, rings and moons have to be drawn after it.
    world.mass = drawMass(world.type);
    world.color = Body::planetColor(world.type, rng);
    const bool giant = World::isGiant(world.type);
    if (giant) world.rings = rng.nextInt(3) == 0;
    makeMoons(world, giant);
    sys.planets.push_back(std::move(world));
  }

  int drawType(size_t i) {
    if (i == habitable && sys.life) return BIO;
    if (isRemnant(sys.kind)) return pick(rng, REMNANT);
    if (i == habitable) return pick(rng, ZONE);
    // Uses the zone before drawOrbits raised it, so worlds that had to move outward count as cold.
    // The floor of 1 keeps the ratio finite for tiny stars.
    return pick(rng, typesAt(orbits[i] / std::max(rawZone, 1.0)));
  }

  // A gas giant that comes out too light becomes an ice giant.
  double drawMass(int& type) {
    if (type == GAS_GIANT) {
      // Between 0.3% and 0.6% of the star's mass. At 20000 that is 60 to 120; below 2500 it can't
      // reach 15, and the world always becomes an ice giant.
      const double mass = std::min(starMass * std::fma(0.003, rng.nextDouble(), 0.003), 120.0);
      if (mass >= 15) return mass;
      type = ICE_GIANT;
    }
    if (type == ICE_GIANT) {
      const double size = rng.nextDouble();
      // Both candidates share one draw. At a star mass of 20000 the second rules, with 16 to 32
      // before the cap of 30.
      const double mass = std::max(std::fma(5, size, 4), starMass * std::fma(0.0008, size, 0.0008));
      return std::min(mass, 30.0);
    }
    const MassRange range = MASSES[size_t(type)];
    const double mass =
        std::min(std::fma(range.most - range.least, rng.nextDouble(), range.least), 0.0015 * starMass);
    // The one-in-six draw is made only for types marked heavy, so changing a mark shifts all later
    // draws of the system.
    if (!range.heavy || rng.nextInt(6) != 0) return mass;
    // Aims at 9 to 18 but at no more than 0.5% of the star's mass, and never makes the world
    // lighter than it was.
    return std::max(mass, std::min(std::fma(9, rng.nextDouble(), 9), 0.005 * starMass));
  }

  int drawMoonCount(const Galaxy::Planet& world, bool giant) {
    // From version 16 gas giants get 2 to 6 moons and ice giants 1 to 4. Older galaxies keep 1 to
    // 4 for both, so that they come out as before.
    if (giant && version >= 16) return world.type == GAS_GIANT ? 2 + rng.nextInt(5) : 1 + rng.nextInt(4);
    if (giant) return 1 + rng.nextInt(4);
    return world.mass >= 1 && rng.nextInt(3) == 0;
  }

  void makeMoons(Galaxy::Planet& world, bool giant) {
    const int count = drawMoonCount(world, giant);
    if (count == 0) return;
    // This is 0.4 of the world's Hill radius, beyond which moons of smaller worlds and older
    // galaxies are left out.
    const double limit = 0.4 * (world.orbit * Body::cbrt(world.mass / (3 * starMass)));
    const double size = world.type == GAS_GIANT ? 1.5 : world.type == ICE_GIANT ? 1.2 : 0.5;
    const bool wide = giant && version >= 16;  // keeps its moons whatever room there is
    double orbit = std::fma(3, size * Body::cbrt(world.mass), 0.6);
    world.moons.reserve(size_t(count));
    for (int i = 1; i <= count && (orbit <= limit || wide); ++i) {
      Galaxy::Moon moon;
      moon.orbit = orbit;
      const double mass =
          giant ? std::fma(0.012, rng.nextDouble(), 0.004) : std::fma(0.04, rng.nextDouble(), 0.01);
      moon.mass = std::min(mass, 0.01 * world.mass);
      moon.type = pick(rng, MOON);
      moon.color = Body::planetColor(moon.type, rng);
      moon.name = world.name + ' ' + Galaxy::roman(i);
      world.moons.push_back(std::move(moon));
      // Also drawn after the last moon, so the worlds that follow depend on it.
      orbit *= wide ? std::fma(0.2, rng.nextDouble(), 1.25) : std::fma(0.3, rng.nextDouble(), 1.5);
    }
  }

  Galaxy::StarSys& sys;
  const int version;
  const double starMass, rawZone;
  Random rng;
  std::vector<double> orbits;
  size_t habitable = 0;  // the orbit in the habitable zone
};

}  // namespace

void GalaxyBuilder::buildPlanets(Galaxy::StarSys& sys, int version) {
  WorldMaker(sys, version).make();
  Galaxy::spaceGiants(sys);
  Galaxy::addBelt(sys);
}

// A total mass of 20000 gives 150, and twice that about 280.
double Galaxy::genHz(const StarSys& sys) { return 150 * Steady::pow(sys.totalMass() / 20000, 0.9); }

double Galaxy::innerOrbit(const StarSys& sys) {
  // A star radius of 10 gives 40; below 4.375 the floor of 22 takes over.
  const double inner = std::max(std::fma(3.2, genStarRadius(sys.kind, sys.mass), 8), 22.0);
  switch (sys.kind) {
    case Star::BINARY: return std::max(inner, 3.3 * sys.separation);
    case Star::WHITE_DWARF:
    case Star::PULSAR: return std::max(inner, 55.0);
    case Star::BLACK_HOLE: return std::max(inner, 90.0);
    default: return inner;
  }
}

double Galaxy::habitableZone(const StarSys& sys) {
  double zone = genHz(sys);
  if (sys.kind > Star::BINARY) return zone;
  zone = std::max(zone, 1.1 * innerOrbit(sys));
  double living = 0;
  for (const Planet& world : sys.planets) {
    // Looks for the innermost living world of the main star, where a host below 0 means the main
    // star and 0 in living means none found yet.
    if (world.type == BIO && world.host < 0 && (living == 0 || world.orbit < living)) living = world.orbit;
  }
  // A living world far outside pulls the zone along. With a zone of 150, one at 200 gives about
  // 182, while one at 180 is within 187.5 and changes nothing.
  return living > 1.25 * zone ? living / 1.1 : zone;
}

double Galaxy::habitableZone(const StarSys& sys, int companion) {
  if (companion < 0 || companion >= int(sys.companions.size())) return habitableZone(sys);
  const double zone = 150 * Steady::pow(sys.companions[size_t(companion)].mass / 20000, 0.9);
  double nearest = 0, farthest = 0;
  for (const Planet& world : sys.planets) {
    if (world.type != BIO || world.host != companion) continue;
    nearest = nearest == 0 ? world.orbit : std::min(nearest, world.orbit);
    farthest = std::max(farthest, world.orbit);
  }
  const bool fits = nearest <= 0 || (farthest <= 1.25 * zone && nearest >= 0.85 * zone);
  // The geometric mean lies equally many times above the nearest as below the farthest: 100 and
  // 400 give 200.
  return fits ? zone : std::sqrt(nearest * farthest);
}

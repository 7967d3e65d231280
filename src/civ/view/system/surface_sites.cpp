/*
 * Picks places on a world by drawing random points and testing them against its surface. Each
 * generator is seeded from the world's seed and a salt, so the same call on the same world gives
 * the same places without anything being stored. Cities and life take the first point on the
 * wanted ground, with a fallback when the tries run out. Works are scored instead: they choose in
 * order of rank, and each looks at 240 candidates, weighing the zone, the distance to the capital
 * and the works placed before it. Changing a salt, a factor or the number of draws moves what
 * already stands.
 */
#include "civ/view/system/surface_sites.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "civ/model/rules.h"
#include "world/random.h"
#include "world/surface.h"

namespace {

// cities() fills clusters of this size one after another, and clusters() and cluster() cut the
// list by the same number.
constexpr size_t CLUSTER = 4;
constexpr int LIFE_SITES = 12;
constexpr float TURN = 6.2832f;

// Even over the sphere, up to a latitude whose sine is half the span.
GroundPoint anywhere(Random& rng, float span) {
  const float lon = rng.nextFloat() * TURN;
  // Equal steps in the sine of the latitude cover equal areas. A span of 1.8 gives sines from -0.9
  // to 0.9, so latitudes up to about 1.12; a span above 2 would take asin out of its range.
  const float height = std::fma(rng.nextFloat(), span, -span / 2);
  return {lon, float(std::asin(double(height)))};
}

Random seeded(uint64_t salt, const Body& world, uint64_t factor) {
  // Reckoned in unsigned numbers, where overflow wraps in a defined way, also for a negative seed.
  return Random(int64_t(salt + uint64_t(world.seed) * factor));
}

// The first of so many tries on the ground asked for, else the last one.
GroundPoint search(Body& world, Random& rng, bool land, int tries, float span) {
  GroundPoint place;
  for (int i = 0; i < tries; ++i) {
    place = anywhere(rng, span);
    // On a world without the wanted ground all tries are spent and the last point is returned, so
    // the caller gets a place in any case.
    if (Surface::isLand(world, place.lon, place.lat) == land) break;
  }
  return place;
}

GroundPoint near(GroundPoint middle, Body& world, Random& rng, bool land) {
  for (int i = 0; i < 40; ++i) {
    const float east = float(rng.nextGaussian());
    const float south = float(rng.nextGaussian());
    const GroundPoint place{std::fma(east, 0.09f, middle.lon), std::fma(south, 0.07f, middle.lat)};
    if (Surface::isLand(world, place.lon, place.lat) == land) return place;
  }
  // After 40 misses the middle itself is used, so cities of a cluster can share one point.
  return middle;
}

struct Needs {
  int zone;           // of the surface; ANY suits all
  int rank;           // who chooses first
  float fromCapital;  // radians
};
constexpr int ANY = -1, PLAIN = 1, MARKED = 2;

// Indexed by Works::Kind, so the rows must follow the enum from NONE to RING_MINER. A lower rank
// is placed earlier: the dome first, then the spaceport and the farm.
constexpr std::array<Needs, 11> NEEDS{{
    {ANY, 9, 0.6f},
    {PLAIN, 0, 0.6f},   // dome
    {MARKED, 6, 0.6f},  // mine
    {PLAIN, 2, 0.24f},  // farm
    {PLAIN, 1, 0.16f},  // spaceport
    {MARKED, 3, 0.9f},  // telescope
    {MARKED, 7, 0.6f},  // magma tap
    {ANY, 8, 0.6f},     // ice core drill
    {ANY, 5, 0.6f},     // gas skimmer
    {PLAIN, 4, 0.38f},  // refinery
    {ANY, 9, 0.6f},     // ring miner
}};

struct Search {
  Body& world;
  std::optional<GroundPoint> capital;
  std::vector<GroundPoint> taken;  // by what keeps others away

  // A close candidate needs a capital, which is read here unchecked. It lies 0.6 to 1.4 times the
  // wanted distance away, scattered around the heading.
  GroundPoint candidate(Random& rng, bool close, const Needs& needs, float heading) const {
    if (!close) return anywhere(rng, 1.8f);
    const float distance = needs.fromCapital * std::fma(rng.nextFloat(), 0.8f, 0.6f);
    const float way = std::fma(float(rng.nextGaussian()), 0.9f, heading);
    const float north = float(std::sin(double(way))), east = float(std::cos(double(way)));
    // Meridians draw together toward the poles, so the same way east takes more longitude: twice
    // as much at 60 degrees. The floor of 0.2 keeps this from growing without bound.
    return {capital->lon + distance * east / std::max(float(std::cos(double(capital->lat))), 0.2f),
            std::clamp(std::fma(north, distance, capital->lat), -1.4f, 1.4f)};
  }

  float score(GroundPoint place, Works::Kind kind, const Needs& needs, int zone) const {
    // More than any arc can be, so the first work gets the full points for spacing.
    float spacing = 9;
    for (const GroundPoint& other : taken) spacing = std::min(spacing, SurfaceSites::arc(place, other));
    const bool suits = needs.zone == ANY || zone == needs.zone;

    float score = 2 * std::min(spacing, 0.5f);
    if (suits) score += needs.zone == MARKED ? 1.5f : 0.5f;
    // Plain ground is second best for works that want marked ground: a mine gets 2.5 points on
    // marked, 1 on plain and 0 elsewhere.
    if (suits || (needs.zone == MARKED && zone == PLAIN)) score += 1;
    if (spacing < 0.3f) score -= 1;
    if (kind == Works::ICE_DRILL) score += std::fabs(place.lat);
    if (capital) {
      const float away = SurfaceSites::arc(place, *capital);
      // A full point at the wanted distance, falling to none when off by that distance again: a
      // spaceport wanted at 0.16 gets half a point at 0.24.
      score += 1 - std::min(1.0f, std::fabs(away - needs.fromCapital) / needs.fromCapital);
      if (away < 0.1f && kind != Works::DOME) score -= 1;
    }
    return score;
  }

  // Each further one of a kind starts its search another way from the capital.
  GroundPoint place(Works::Kind kind, int nth) {
    const Needs& needs = NEEDS[kind];
    Random rng = seeded(uint64_t(nth) * 977 + uint64_t(kind) * 7841, world, 131);
    const uint32_t bits = uint32_t(kind) * 31153 + uint32_t(world.seed) * 31;
    // The low 16 bits spread the first heading over a full turn. Each further work of the kind
    // turns 2.4 radians on, about 137 degrees, which keeps successive ones well apart.
    const float heading = std::fma(float(nth), 2.4f, float((bits & 0xFFFF) * 6.2832 / 65536));
    GroundPoint best;
    float bestScore = -9;
    for (int i = 0; i < 240; ++i) {
      // With a capital, every other try is near it and the rest are anywhere; without one, all are
      // anywhere.
      const GroundPoint here = candidate(rng, capital && i % 2 == 0, needs, heading);
      // The zone is costly to find out, so only where it could matter.
      if (score(here, kind, needs, needs.zone) <= bestScore) continue;
      const int zone = needs.zone == ANY ? ANY : Surface::zoneAt(world, here.lon, here.lat);
      const float points = score(here, kind, needs, zone);
      if (points > bestScore) best = here, bestScore = points;
    }
    // The dome keeps nobody away, so later works may stand right beside it.
    if (kind != Works::DOME) taken.push_back(best);
    return best;
  }
};

}  // namespace

bool SurfaceSites::waterCities(Body& world, int species) {
  if (!Surface::hasWater(world)) return false;
  return world.type == World::OCEAN ? species != ROBOTIC : species == AQUATIC;
}

std::vector<GroundPoint> SurfaceSites::cities(Body& world, int count, bool onWater) {
  std::vector<GroundPoint> places;
  for (uint64_t i = 0; int(places.size()) < count; ++i) {
    Random rng = seeded(i * 1013904223 + 7, world, 31);
    const GroundPoint middle = search(world, rng, !onWater, 300, 1.8f);
    for (uint64_t j = 0; j < CLUSTER && int(places.size()) < count; ++j) {
      // Seeded by cluster and member, not by the count, so growth adds cities without moving any:
      // 6 cities are a full cluster and two of the next.
      Random scatter = seeded(i * 7919 + j * 104729, world, 131);
      places.push_back(near(middle, world, scatter, !onWater));
    }
  }
  return places;
}

size_t SurfaceSites::clusters(std::span<const GroundPoint> cities) {
  return (cities.size() + CLUSTER - 1) / CLUSTER;
}

std::span<const GroundPoint> SurfaceSites::cluster(std::span<const GroundPoint> cities, size_t index) {
  // The index must be below clusters(); the last cluster may hold fewer than four.
  const auto rest = cities.subspan(index * CLUSTER);
  return rest.first(std::min(CLUSTER, rest.size()));
}

// Needs at least one place, since it divides by their number. Longitudes are averaged as they are,
// which suits a cluster because near() does not wrap them.
GroundPoint SurfaceSites::centre(std::span<const GroundPoint> places) {
  GroundPoint sum;
  for (const GroundPoint& p : places) sum = {sum.lon + p.lon, sum.lat + p.lat};
  const float n = float(places.size());
  return {sum.lon / n, sum.lat / n};
}

std::vector<GroundPoint> SurfaceSites::life(Body& world) {
  Random rng = seeded(3, world, 17);
  std::vector<GroundPoint> places;
  for (int i = 0; i < LIFE_SITES; ++i) places.push_back(search(world, rng, true, 200, 1.7f));
  return places;
}

std::vector<GroundPoint> SurfaceSites::works(Body& world, std::span<const Works::Kind> kinds,
                                             std::optional<GroundPoint> capital) {
  std::vector<size_t> order(kinds.size());
  std::iota(order.begin(), order.end(), size_t(0));
  // Works choose by rank, and those of equal rank in the order given. For a mine, a dome and a
  // mine the dome chooses first, then the mines as number 0 and 1; results go back to the callers'
  // positions.
  std::stable_sort(order.begin(), order.end(),
                   [&](size_t a, size_t b) { return NEEDS[kinds[a]].rank < NEEDS[kinds[b]].rank; });
  std::vector<GroundPoint> places(kinds.size());
  std::array<int, NEEDS.size()> built{};
  Search search{world, capital, {}};
  for (size_t i : order) places[i] = search.place(kinds[i], built[kinds[i]]++);
  return places;
}

float SurfaceSites::arc(GroundPoint a, GroundPoint b) {
  const double lat = a.lat, other = b.lat, between = double(a.lon) - double(b.lon);
  // Rounding can push the cosine a little past 1 for places that coincide, and acos would then
  // give no number, hence the clamp.
  const double cosine = std::sin(lat) * std::sin(other) + std::cos(between) * std::cos(lat) * std::cos(other);
  return float(std::acos(std::clamp(cosine, -1.0, 1.0)));
}

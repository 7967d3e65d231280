/*
 * Builds galaxies from fixed arguments and compares them with recorded numbers, then checks rules
 * that must hold over many shapes, sizes and lane settings. The recorded cases feed places, lanes,
 * names and worlds into a running hash, so one 64-bit constant stands for thousands of values, and
 * a mismatch tells that something moved but not what. The order of the values and the width of
 * their types are part of each constant. Other cases change a built galaxy and look at its lanes
 * again.
 */
#include "world/galaxy/galaxy.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <type_traits>
#include <vector>

#include "world/galaxy/galaxy_builder.h"
#include "world/random.h"

namespace {

// FNV-1a over the bytes of numbers and texts.
class Digest {
 public:
  // Takes the number as it lies in memory, so its type counts: an int 1 adds four bytes where an
  // int64_t 1 adds eight, and the digests differ.
  template <typename Number>
  requires std::is_arithmetic_v<Number> Digest& add(Number number) {
    char bytes[sizeof number];
    std::memcpy(bytes, &number, sizeof number);
    return add(std::string_view(bytes, sizeof bytes));
  }
  Digest& add(std::string_view bytes) {
    // Without the cast a char above 127 could be extended with its sign and flip the upper bits of
    // value. No length or end mark goes in, so "ab" then "c" gives the same as "abc".
    for (const char byte : bytes) value = (value ^ uint8_t(byte)) * 0x100000001B3;
    return *this;
  }
  uint64_t value = 0xCBF29CE484222325;
};

uint64_t placesOf(const Galaxy& galaxy) {
  Digest digest;
  for (const Galaxy::StarSys& sys : galaxy.systems) digest.add(sys.x).add(sys.y);
  return digest.value;
}

// Lane i joins laneA[i] and laneB[i]. The order of the lanes and which end comes first both count.
uint64_t lanesOf(const Galaxy& galaxy) {
  Digest digest;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) digest.add(galaxy.laneA[i]).add(galaxy.laneB[i]);
  return digest.value;
}

// Tells the systems that must be on the lane network; a negative hazardKind means that the star is
// no hazard.
bool linked(const Galaxy::StarSys& sys) {
  return !sys.absorbed && !Galaxy::isSite(sys) && sys.hazardKind < 0;
}

// Saved games and peers hold a galaxy's arguments alone, so none of these numbers may ever change.
TEST(Galaxy, ArgumentsGiveTheSameGalaxyForEver) {
  Galaxy small("", 1, 0, 330, 30, 1);
  EXPECT_EQ(small.systems.size(), 345u);
  EXPECT_EQ(small.laneCount(), 443);
  EXPECT_EQ(placesOf(small), 0x1A3A9604EAAFD45B);
  EXPECT_EQ(lanesOf(small), 0x10C73660674D9B08);
  Random rng(1);
  const Galaxy::StarSys* home = small.randomHabitable(rng);
  ASSERT_TRUE(home);
  EXPECT_EQ(home->index, 301);
  EXPECT_EQ(home->name, "Praquago");

  const Galaxy large("", 31676, 0, 2000, 33, Galaxy::lanesArg(1, 30));
  EXPECT_EQ(large.systems.size(), 2055u);
  EXPECT_EQ(large.laneCount(), 1382);
  EXPECT_EQ(placesOf(large), 0x09BEEFED7EBB0F59);
  EXPECT_EQ(lanesOf(large), 0xF4FA3A3FA7FAA5AC);
}

// One digest runs through all 25 pairs of shape and version, so a change in a single one of them
// shows.
TEST(Galaxy, ShapesAndVersionsNeverChange) {
  Digest digest;
  for (int type = 0; type < 5; ++type) {
    for (const int version : {1, 2, 5, 8, 16}) {
      const Galaxy galaxy("", 77, type, 150, 40, Galaxy::lanesArg(2, 0), version);
      for (const Galaxy::StarSys& sys : galaxy.systems) {
        if (sys.special >= 0) continue;  // the catalogue has its own tests
        digest.add(sys.x).add(sys.y).add(sys.kind).add(sys.color).add(sys.seed).add(sys.name);
      }
      for (const Galaxy::DustPoint& dust : galaxy.backdrop) digest.add(dust.x).add(dust.size).add(dust.rgb);
    }
  }
  EXPECT_EQ(digest.value, 0x97A924D084C0B3AB);
}

// Needs no galaxy: the seed settles everything. Seed 6 gives kind 6, life and 16 as the last
// argument of buildPlanets; seed 7 gives kind 7, no life and 15.
TEST(Galaxy, WorldsOfASystemNeverChange) {
  Digest digest;
  for (int seed = 0; seed < 400; ++seed) {
    Galaxy::StarSys sys;
    sys.seed = seed;
    sys.name = "Ka";
    sys.kind = seed % 8;
    sys.life = seed % 3 == 0;
    Random rng(seed);
    GalaxyBuilder::drawMass(sys, rng);
    GalaxyBuilder::buildPlanets(sys, seed % 2 ? 15 : 16);
    Galaxy::fitMoons(sys);
    digest.add(sys.extras);
    for (const Galaxy::Planet& world : sys.planets) {
      digest.add(world.orbit)
          .add(world.mass)
          .add(world.type)
          .add(world.color)
          .add(world.rings)
          .add(world.name);
      for (const Galaxy::Moon& moon : world.moons) {
        digest.add(moon.orbit).add(moon.mass).add(moon.type).add(moon.color).add(moon.name);
      }
    }
  }
  EXPECT_EQ(digest.value, 0x5257FDB7EC628622);
}

TEST(Galaxy, RefusesArgumentsFromOutside) {
  struct Arguments {
    int type, stars, life, lanes;
  };
  // Each row breaks one argument, mostly by a single step: shapes run from 0 to 4, so -1 and 5 are
  // tried.
  for (const auto [type, stars, life, lanes] : {Arguments{-1, 100, 30, 1},
                                                {5, 100, 30, 1},
                                                {0, 0, 30, 1},
                                                {0, 10001, 30, 1},
                                                {0, 100, 101, 1},
                                                {0, 100, -1, 1},
                                                {0, 100, 30, Galaxy::lanesArg(1, 101)},
                                                {0, 100, 30, -1}}) {
    EXPECT_THROW(Galaxy("", 1, type, stars, life, lanes), std::invalid_argument);
  }
}

// Whatever the arguments: ordinary systems form one network, hazard stars stand off it, sites hang on it.
TEST(Galaxy, EveryGalaxyCanBePlayed) {
  Random rng(5);
  for (int i = 0; i < 60; ++i) {
    // Each shape comes up twelve times, with 1 to 700 stars, a density of 0 to 3 and a hazard of 0
    // to 50.
    const int type = i % 5, stars = 1 + rng.nextInt(700), density = rng.nextInt(4), hazard = rng.nextInt(51);
    SCOPED_TRACE(testing::Message() << "shape " << type << ", " << stars << " stars, lanes " << density
                                    << ", hazard " << hazard << ", seed " << i);
    Galaxy galaxy("", i, type, stars, 30, Galaxy::lanesArg(density, hazard));
    const auto first = std::ranges::find_if(galaxy.systems, linked);
    // With no ordinary system there is no place to start the walk from.
    if (first == galaxy.systems.end()) continue;
    const std::vector<int> jumps = galaxy.hops(std::vector{first->index}, 9999);
    for (const Galaxy::StarSys& sys : galaxy.systems) {
      const size_t lanes = galaxy.neighbours(sys.index).size();
      // Each line is an "if, then" written as an "or": a linked system has been reached, a system
      // with lanes is no hazard, a site has exactly one lane.
      EXPECT_TRUE(jumps[size_t(sys.index)] >= 0 || !linked(sys));
      EXPECT_TRUE(lanes == 0 || sys.hazardKind < 0);
      EXPECT_TRUE(lanes == 1 || !Galaxy::isSite(sys));
    }
    if (const Galaxy::StarSys* home = galaxy.randomHabitable(rng)) {
      EXPECT_TRUE(Galaxy::safeCivilizationSpawn(*home));
    }
  }
}

TEST(Galaxy, ProgressRises) {
  std::vector<float> told;
  Galaxy::Progress listener = [&](float fraction) { told.push_back(fraction); };
  Galaxy::progress = &listener;
  const Galaxy galaxy("", 1, 0, 200, 30, 1);
  // The pointer is shared by all galaxies and leads to a local listener, so it must be cleared
  // before the test ends.
  Galaxy::progress = nullptr;
  ASSERT_FALSE(told.empty());
  EXPECT_TRUE(std::ranges::is_sorted(told));
  EXPECT_GE(told.front(), 0);
  EXPECT_LE(told.back(), 1);
}

TEST(Galaxy, RebuiltLanesLeaveOutWhatWasAbsorbed) {
  Galaxy galaxy("", 3, 0, 200, 30, 1);
  const auto lanes = lanesOf(galaxy);
  const auto worms = galaxy.wormA;
  galaxy.rebuildLanes();
  EXPECT_EQ(lanesOf(galaxy), lanes);
  EXPECT_EQ(galaxy.wormA, worms);

  // An end of the first lane surely has a lane to lose, so absorbing it must change the digest.
  const int lost = galaxy.laneA[0];
  galaxy.systems[size_t(lost)].absorbed = true;
  galaxy.rebuildLanes();
  EXPECT_TRUE(galaxy.neighbours(lost).empty());
  EXPECT_NE(lanesOf(galaxy), lanes);
}

}  // namespace

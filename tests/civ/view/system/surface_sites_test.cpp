/*
 * Checks where cities and works are placed on a planet's surface. Bodies are made from a type and
 * a seed, and the sites are then compared with the ground or with a second call for the same body.
 * Much of it guards stability: as a colony grows, what already stands must not jump elsewhere.
 */
#include "civ/view/system/surface_sites.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "civ/model/rules.h"
#include "civ/model/tech.h"
#include "world/surface.h"

namespace {

// The fixed default seed gives tests the same ground on each run.
Body world(int type, int64_t seed = 4711) {
  Body body("Kel IV", 0xFF808080, false, 0, 0, 0, 0, 3);
  body.setType(type);
  body.seed = seed;
  return body;
}

TEST(SurfaceSites, CitiesStandOnTheGroundOfTheirPeople) {
  for (int64_t seed = 1; seed <= 20; ++seed) {
    Body terran = world(World::TERRAN, seed);
    for (bool onWater : {false, true}) {
      const auto cities = SurfaceSites::cities(terran, 24, onWater);
      // Being land must differ from being wanted at sea: on land isLand has to be true, at sea
      // false. All 24 sites must fit.
      const auto fits = std::count_if(cities.begin(), cities.end(), [&](GroundPoint p) {
        return Surface::isLand(terran, p.lon, p.lat) != onWater;
      });
      EXPECT_EQ(fits, 24) << "seed " << seed << (onWater ? " at sea" : " on land");
    }
  }
}

TEST(SurfaceSites, GrowthLeavesCitiesWhereTheyAre) {
  Body terran = world(World::TERRAN);
  const auto young = SurfaceSites::cities(terran, 5, false), old = SurfaceSites::cities(terran, 60, false);
  ASSERT_EQ(young.size(), 5u);
  ASSERT_EQ(old.size(), 60u);
  // The five early cities have to be the first five of the sixty, in the same order.
  EXPECT_TRUE(std::equal(young.begin(), young.end(), old.begin()));
  EXPECT_TRUE(SurfaceSites::cities(terran, 0, false).empty());
}

// The number asked for is kept even when no ground suits, so callers still get four points, all
// alike.
TEST(SurfaceSites, WithoutFittingGroundAClusterStandsOnOneSpot) {
  Body barren = world(World::ROCKY);  // no sea at all
  const auto cities = SurfaceSites::cities(barren, 4, true);
  ASSERT_EQ(cities.size(), 4u);
  EXPECT_EQ(std::count(cities.begin(), cities.end(), cities[0]), 4);
}

// The same world can give different answers: on an ocean world robots settle on land while the
// other two live at sea, and on rock even aquatic people take to land.
TEST(SurfaceSites, PeoplesChooseSeaOrLand) {
  struct Case {
    int type, species;
    bool onWater;
  };
  for (const auto& [type, species, onWater] :
       {Case{World::OCEAN, AQUATIC, true}, Case{World::OCEAN, TERRESTRIAL, true},
        Case{World::OCEAN, ROBOTIC, false}, Case{World::TERRAN, AQUATIC, true},
        Case{World::TERRAN, TERRESTRIAL, false}, Case{World::ROCKY, AQUATIC, false}}) {
    Body body = world(type);
    EXPECT_EQ(SurfaceSites::waterCities(body, species), onWater) << "type " << type << " species " << species;
  }
}

TEST(SurfaceSites, WorksGatherAroundTheCapitalAndKeepApart) {
  using enum Works::Kind;
  constexpr Works::Kind KINDS[]{MINE, MINE, FARM, SPACEPORT, TELESCOPE, REFINERY};
  int close = 0;
  for (int64_t seed = 1; seed <= 10; ++seed) {
    Body terran = world(World::TERRAN, seed);
    const GroundPoint capital = SurfaceSites::centre(SurfaceSites::cities(terran, 4, false));
    // Places come back in the order of the kinds, which is why index 3 below is the spaceport.
    const auto places = SurfaceSites::works(terran, KINDS, capital);
    ASSERT_EQ(places.size(), std::size(KINDS));
    // Adds 1 when it lies within 0.5 of the capital; seven of the ten seeds must manage that.
    close += SurfaceSites::arc(places[3], capital) < 0.5f;  // the spaceport
    for (size_t i = 0; i < places.size(); ++i) {
      for (size_t j = 0; j < i; ++j)
        EXPECT_GT(SurfaceSites::arc(places[i], places[j]), 0.1f) << "seed " << seed << ": " << j << ", " << i;
    }
  }
  EXPECT_GE(close, 7);  // some capitals have no ground for it nearby
}

TEST(SurfaceSites, OneMoreWorkMovesNoEarlierOneOfHigherRank) {
  using enum Works::Kind;
  constexpr Works::Kind FEW[]{SPACEPORT, FARM}, MORE[]{SPACEPORT, FARM, MINE, ICE_DRILL};
  Body terran = world(World::TERRAN);
  const auto few = SurfaceSites::works(terran, FEW, GroundPoint{1, 0.2f});
  const auto more = SurfaceSites::works(terran, MORE, GroundPoint{1, 0.2f});
  // Adding a mine and an ice drill at the end must leave the spaceport and farm exactly where they
  // were.
  EXPECT_TRUE(std::equal(few.begin(), few.end(), more.begin()));
}

}  // namespace

/*
 * Checks the named regions that Wilds lays over a galaxy. They follow from the galaxy's arguments,
 * so building Wilds again after stars have moved or joined must give each old system the same
 * region. The rest covers how the number of regions grows with the stars, and the factors and
 * texts that a region's kind brings.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/galaxy/wilds.h"

namespace {

// Builds Wilds anew from the galaxy as it now stands, and asks about the first systems alone, so
// that lists from before and after a reveal have the same length.
std::vector<int> regionsOf(const Galaxy& galaxy, int systems) {
  const Wilds wilds(galaxy);
  std::vector<int> regions;
  for (int i = 0; i < systems; ++i) regions.push_back(wilds.regionAt(galaxy.systems[size_t(i)]));
  return regions;
}

}  // namespace

TEST(Wilds, AreTheSameForTheSameGalaxy) {
  Galaxy galaxy("", 1, 0, 330, 30, 1);
  const Wilds wilds(galaxy);
  ASSERT_EQ(wilds.regions.size(), 9u);
  EXPECT_EQ(wilds.regions[0].name, "the Elishgo Deep");
  EXPECT_EQ(wilds.regions[0].kind, 3);
  EXPECT_EQ(Wilds::of(galaxy), Wilds::of(galaxy));
  EXPECT_NE(Wilds::of(galaxy), Wilds::of(Galaxy("", 2, 0, 330, 30, 1)));
}

TEST(Wilds, NumberFollowsTheStars) {
  struct Case {
    int stars;
    size_t regions;
  };
  // Version 2 has neither sites nor hazard stars, so the stars asked for are all there are.
  for (const auto [stars, regions] :
       {Case{1, 1}, {4, 4}, {5, 5}, {219, 5}, {220, 6}, {700, 18}, {2000, 18}}) {
    const Galaxy galaxy("", 9, 0, stars, 30, 1, 2);
    const Wilds wilds(galaxy);
    EXPECT_EQ(wilds.regions.size(), regions) << stars;
    std::set<std::string> names;
    // Kinds are dealt in rounds of six without a repeat, so 18 regions make three full rounds,
    // while 5 regions make one short round. Names may not repeat at all.
    for (size_t first = 0; first < regions; first += 6) {
      std::set<int> kinds;
      for (size_t r = first; r < std::min(first + 6, regions); ++r) {
        EXPECT_TRUE(kinds.insert(wilds.regions[r].kind).second);
        EXPECT_TRUE(names.insert(wilds.regions[r].name).second);
      }
    }
  }
}

TEST(Wilds, StayWhereTheyAreWhateverHappensInPlay) {
  Galaxy galaxy("", 31, 4, 330, 30, 1);
  const int systems = int(galaxy.systems.size());
  const std::vector<int> before = regionsOf(galaxy, systems);
  galaxy.systems[7].x += 500;
  galaxy.revealPocket(0);
  galaxy.revealPocket(Galaxy::birthId(12, 0));
  EXPECT_EQ(regionsOf(galaxy, systems), before);

  const Wilds wilds(galaxy);
  // Stars that joined later still fall into some region.
  for (int i = systems; i < int(galaxy.systems.size()); ++i)
    EXPECT_GE(wilds.kindAt(galaxy.systems[size_t(i)]), 0);
  Galaxy::StarSys& gone = galaxy.systems[12];
  gone.absorbed = true;
  EXPECT_EQ(wilds.kindAt(gone), -1);
  EXPECT_EQ(wilds.nameAt(gone), "");
  EXPECT_EQ(wilds.line(gone), "");
}

TEST(Wilds, TellTheirEffect) {
  const Galaxy galaxy("", 1, 0, 330, 30, 1);
  const Wilds wilds(galaxy);
  for (const auto& sys : galaxy.systems) {
    if (wilds.kindAt(sys) != 4) continue;
    EXPECT_EQ(wilds.line(sys), std::string(wilds.nameAt(sys)) + " · ash wastes: +30% fuel, 10% less room");
  }
  EXPECT_EQ(Wilds::cap1("the Elishgo Deep"), "The Elishgo Deep");
  EXPECT_EQ(Wilds::cap1(""), "");
  // The factors behind the text above: 1.3 is +30% fuel and 0.9 is 10% less room.
  EXPECT_EQ(Wilds::out(4, 3), 1.3);
  EXPECT_EQ(Wilds::out(4, 2), 1);
  EXPECT_EQ(Wilds::cap(4), 0.9);
  EXPECT_EQ(Wilds::grow(1), 1.15);
  // Kinds run from 0 to 5; a kind outside them changes nothing, so each factor is 1.
  for (const int outside : {-1, 6})
    EXPECT_EQ(Wilds::out(outside, 0) * Wilds::grow(outside) * Wilds::cap(outside), 1);
}

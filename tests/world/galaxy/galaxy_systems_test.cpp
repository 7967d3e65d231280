// Stars, belts and moons of single systems.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/galaxy/moon_spacing.h"

namespace {

using Intervals = std::vector<Galaxy::Interval>;

// The host is left at its default, the main star. The name matters for moons: "Ka b I" is then a
// numbered moon of this world.
Galaxy::Planet world(int type, double orbit, double mass) {
  Galaxy::Planet planet;
  planet.type = type;
  planet.orbit = orbit;
  planet.mass = mass;
  planet.name = "Ka b";
  return planet;
}

Galaxy::Moon moon(const std::string& name, double orbit, double mass, int tag = 0) {
  Galaxy::Moon result;
  result.name = name;
  result.orbit = orbit;
  result.mass = mass;
  result.tag = tag;
  return result;
}

Galaxy::StarSys sunLike() {
  Galaxy::StarSys sys;
  sys.kind = 2;
  sys.mass = 20000;
  return sys;
}

TEST(GalaxyStars, LabelsCountStars) {
  struct Case {
    int kind, companions, special;
    const char* label;
  };
  // Kind 4 is a pair by itself, so one companion makes it three stars, while kind 5 with four
  // companions makes five. A special star or a black hole is named for what it is, however many
  // companions it has.
  for (const auto& [kind, companions, special, label] : {Case{0, 0, -1, "Red dwarf"},
                                                         {0, 1, -1, "Binary stars"},
                                                         {4, 0, -1, "Binary stars"},
                                                         {4, 1, -1, "Trinary stars"},
                                                         {5, 4, -1, "5 stars"},
                                                         {5, 4, 3, "White dwarf"},
                                                         {7, 2, -1, "Black hole"}}) {
    Galaxy::StarSys sys;
    sys.kind = kind;
    sys.special = special;
    sys.companions.resize(size_t(companions));
    EXPECT_EQ(Galaxy::kindLabel(sys), label);
  }
}

// A system of this mass has its zone at 150, and a living world at 220 moves it to 200. Each star
// listens only to its own worlds: the companion stays at 150 until worlds with host 0 are added.
TEST(GalaxyStars, HabitableZoneFollowsTheLivingWorld) {
  Galaxy::StarSys sys = sunLike();
  EXPECT_DOUBLE_EQ(Galaxy::habitableZone(sys), 150);
  sys.planets.push_back(world(10, 220, 5));
  EXPECT_DOUBLE_EQ(Galaxy::habitableZone(sys), 200);
  sys.companions.resize(1);
  sys.companions[0].mass = 20000;
  EXPECT_DOUBLE_EQ(Galaxy::habitableZone(sys, 0), 150);
  for (const double orbit : {90.0, 160.0}) {
    sys.planets.push_back(world(10, orbit, 5));
    sys.planets.back().host = 0;
  }
  EXPECT_DOUBLE_EQ(Galaxy::habitableZone(sys, 0), 120);
  // A companion that doesn't exist gives the zone of the main star.
  EXPECT_DOUBLE_EQ(Galaxy::habitableZone(sys, 1), 200);  // no such companion
}

// A cut from 5 to 25 shortens both intervals, and one from 22 to 24 splits the second. An interval
// that is covered entirely disappears instead of staying behind empty, and a cut that only touches
// the ends changes nothing.
TEST(GalaxyBelts, CutLeavesWhatIsFree) {
  const Intervals free{{0, 10}, {20, 30}};
  EXPECT_EQ(Galaxy::cut(free, 5, 25), (Intervals{{0, 5}, {25, 30}}));
  EXPECT_EQ(Galaxy::cut(free, 22, 24), (Intervals{{0, 10}, {20, 22}, {24, 30}}));
  EXPECT_EQ(Galaxy::cut(free, -1, 10), (Intervals{{20, 30}}));
  EXPECT_EQ(Galaxy::cut(free, 10, 20), free);
}

TEST(GalaxyBelts, RichnessAddsUpToTwo) {
  struct Case {
    const char* extras;
    double rich;
  };
  // Without a fifth field the count decides: 30 gives 0.5 and 120 gives 1.5. A fifth field
  // replaces that, and one that isn't a number adds nothing. The last case would come to 2.4 and
  // is held at 2.
  for (const auto& [extras, rich] : {Case{"", 0},
                                     {"dust/1/2/60", 0},
                                     {"belt/100/200/30", 0.5},
                                     {"belt/100/200/120", 1.5},
                                     {"belt/100/200/30/0.75;dust/1/2/60;belt/300/400/45/x", 0.75},
                                     {"belt/100/200/30/1.2;belt/300/400/45/1.2", 2}}) {
    Galaxy::StarSys sys;
    sys.extras = extras;
    EXPECT_DOUBLE_EQ(Galaxy::beltRich(sys), rich) << extras;
  }
}

TEST(GalaxyBelts, GiveWayToWorlds) {
  Galaxy::StarSys sys = sunLike();
  sys.extras = "oort/1/2/3;belt/100.50/200/30/0.75/more;belt/400/480/30/1;belt/x/9/9";
  sys.planets.push_back(world(0, 150, 0.2));  // too light to matter
  Galaxy::refitBelts(sys);
  // Belts that needn't change keep their exact text, as "100.50" shows; only a belt that is cut
  // has its limits written anew.
  EXPECT_EQ(sys.extras, "oort/1/2/3;belt/100.50/200/30/0.75/more;belt/400/480/30/1;belt/x/9/9");

  // The giant at 200 keeps 130 to 270 free, so the first belt now ends at 130. The one at 440
  // keeps 370 to 510 free, which covers the belt from 400 to 480 and removes it. Entries that
  // aren't belts, or can't be read, pass through untouched.
  sys.planets.push_back(world(7, 200, 60));  // clears 70 to both sides
  sys.planets.push_back(world(7, 440, 60));
  Galaxy::refitBelts(sys);
  EXPECT_EQ(sys.extras, "oort/1/2/3;belt/100.5/130.0/30/0.75/more;belt/x/9/9");
}

// Only the giant pushes here: the two light worlds at 100 and 101 stay as close as they were. The
// world at 310 moves out beyond 450, and the one at 620 moves by the same factor, so it is still
// twice as far out.
TEST(GalaxyMoons, GiantsPushOuterWorldsAway) {
  Galaxy::StarSys sys = sunLike();
  for (const auto& planet :
       {world(0, 100, 1), world(0, 101, 1), world(7, 300, 60), world(0, 310, 1), world(0, 620, 1)}) {
    sys.planets.push_back(planet);
  }
  Galaxy::spaceGiants(sys);
  EXPECT_EQ(sys.planets[1].orbit, 101);
  EXPECT_EQ(sys.planets[2].orbit, 300);
  EXPECT_GT(sys.planets[3].orbit, 450);
  EXPECT_DOUBLE_EQ(sys.planets[4].orbit, 2 * sys.planets[3].orbit);

  // Spacing from a chosen world works for light ones too: the neighbour at 101 has to move beyond
  // 1.25 times 100.
  Galaxy::spaceFrom(sys, sys.planets[0]);
  EXPECT_GT(sys.planets[1].orbit, 125);
}

// The giant has room for two moons and loses the lightest, so the third is renamed "Ka b II"; its
// mass of 0.03 shows which one it is. The tagged twin keeps its own name. At orbit 60 there is no
// room left, and only the tagged moon remains.
TEST(GalaxyMoons, ThoseWithoutRoomGoAndTheOthersAreNumberedAnew) {
  Galaxy::StarSys sys = sunLike();
  Galaxy::Planet giant = world(7, 450, 40);
  giant.moons = {moon("Ka b I", 9, 0.02), moon("Ka b II", 10, 0.01), moon("Ka b III", 11, 0.03)};
  Galaxy::Planet tagged = giant;
  tagged.moons[2].tag = 8;
  tagged.moons[2].name = "Ka b Twin";
  Galaxy::Planet cramped = giant;
  cramped.orbit = 60;
  cramped.moons[1].tag = 8;
  Galaxy::Planet hosted = cramped;
  // The system has no companions, so this host doesn't exist. Such a world is left alone and keeps
  // all three moons.
  hosted.host = 0;
  sys.planets = {giant, tagged, cramped, hosted};
  Galaxy::fitMoons(sys);

  const auto names = [&](size_t planet) {
    std::vector<std::string> result;
    for (const Galaxy::Moon& left : sys.planets[planet].moons) result.push_back(left.name);
    return result;
  };
  EXPECT_EQ(names(0), (std::vector<std::string>{"Ka b I", "Ka b II"}));
  EXPECT_EQ(sys.planets[0].moons[1].mass, 0.03);
  EXPECT_EQ(names(1), (std::vector<std::string>{"Ka b I", "Ka b Twin"}));
  EXPECT_EQ(names(2), (std::vector<std::string>{"Ka b II"}));  // tagged moons stay, room or not
  EXPECT_EQ(names(3).size(), 3u);
}

TEST(GalaxyMoons, PlansThatHoldAreKept) {
  const MoonSpacing::Host planet{7, 40, MoonSpacing::sizeOf(7, 40), false};
  const std::vector moons{moon("", 12, 0.01), moon("", 20, 0.01), moon("", 30, 0.01)};
  EXPECT_EQ(MoonSpacing::moonDists(planet, moons, 100), (std::vector<double>{12, 20, 30}));
  // A plan that is well spaced is kept even when no room is given.
  EXPECT_EQ(MoonSpacing::moonDists(planet, moons, 0), (std::vector<double>{12, 20, 30}));

  // Packed too closely: spread out, in order, up to 0.34 of the room.
  const std::vector crowded{moon("", 14, 0.01), moon("", 12, 0.01), moon("", 13, 0.01)};
  const std::vector<double> spread = MoonSpacing::moonDists(planet, crowded, 100);
  EXPECT_DOUBLE_EQ(spread[0], 34);
  EXPECT_LT(spread[1], spread[2]);
  EXPECT_LT(spread[2], spread[0]);
}

}  // namespace

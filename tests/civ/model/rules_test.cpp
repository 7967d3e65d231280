/*
 * Pins down the rules of the civilization game that are plain functions of their arguments: the
 * texts for numbers and prices, the wording for robots, the people a world holds, its operations,
 * the lengths of research and the headers of saves. Most tests walk through a table of inputs and
 * expected results, with rows on both sides of each limit. No game is set up, so a failure here
 * points at the rule itself.
 */
#include "civ/model/rules.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

using Rules = CivRules;

// The format is chosen before rounding: 9.96 is below 10 and keeps its decimal as 10.0, while 10
// has none, and 999999 stays in thousands as 1000k. Ties go to the even digit, so 12.5 gives 12
// and 13.5 gives 14. The tie is judged on the scaled value: 0.35 is stored slightly too low, but
// times ten it is 3.5 and gives 0.4.
TEST(Rules, NumbersAsPlayersReadThem) {
  const struct {
    double value;
    std::string_view text;
  } cases[] = {
      {0, "0.0"},        {-0.0, "0.0"},     {9.94, "9.9"},
      {9.96, "10.0"},    {10, "10"},        {12.5, "12"},
      {13.5, "14"},      {0.25, "0.2"},     {0.35, "0.4"},
      {999.6, "1000"},   {1050, "1.0k"},    {1150, "1.2k"},
      {9999.6, "10.0k"}, {12345, "12k"},    {999999, "1000k"},
      {1000000, "1.0M"}, {2345678, "2.3M"}, {-1500, "-1.5k"},
      {-12345, "-12k"},  {1e-9, "0.0"},     {std::nan(""), "NaN"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(Rules::fmt(value), text) << value;

  EXPECT_EQ(Rules::fixed(99.999, 2), "100.00");
  // 0.005 * 100 = 0.5 is a tie as well and goes to the even 0.
  EXPECT_EQ(Rules::fixed(0.005, 2), "0.00");
  EXPECT_EQ(Rules::fixed(1e22, 1), "10000000000000000000000.0");
  // Population is counted in millions, so 12345 is 12.345 billion, and the tie at the third
  // decimal goes down to the even 4.
  EXPECT_EQ(Rules::fmtPop(850), "850M");
  EXPECT_EQ(Rules::fmtPop(12345), "12.34B");
  // Zero counts as a gain and has a plus sign.
  EXPECT_EQ(Rules::fmtRate(0), "+0.0");
  EXPECT_EQ(Rules::fmtRate(-3), "-3.0");
  EXPECT_EQ(Rules::fmt1(9.96), "10.0");
  // Unlike fmt(), which takes 12.5 to 12, this one rounds the half up.
  EXPECT_EQ(Rules::fmt1(10.5), "11");
}

// Only whole words in the known spellings are replaced: Seafood, FOOD and farm_1 stay, while the
// dot in food·food separates two words. Some phrases have a wording of their own, such as
// Hydroponic farms with a capital.
TEST(Rules, RobotsSayEnergyForFood) {
  const struct {
    std::string_view common, robotic;
  } cases[] = {
      {"Food is on its way to your worlds. Farms are the lasting fix: tap a world and upgrade its Farm",
       "Energy is on its way to your worlds. Power plants are the lasting fix: tap a world and upgrade its "
       "Power "
       "plant"},
      {"+15% food. Focus sunlight onto farmland", "+15% energy. Focus sunlight onto the power grid"},
      {"STARVING (40% fed)", "POWERING DOWN (40% powered)"},
      {"Hydroponic farms", "Power plants"},
      {"hydroponic farms", "hydroponic power plants"},
      {"food·food", "energy·energy"},
      {"Seafood, feed, FOOD, great farm_1, Harvest", "Seafood, feed, FOOD, great farm_1, Harvest"},
      {"", ""},
  };
  std::string reworded;
  for (const auto& [common, robotic] : cases) {
    EXPECT_EQ(Rules::say(ROBOTIC, common, reworded), robotic);
    // Compares addresses, not letters: for other species the text must come back as it was passed,
    // without a copy.
    EXPECT_EQ(Rules::say(AQUATIC, common, reworded).data(), common.data());
  }
  const Tech& farms = Rules::TECHS[Tech::VERTICAL_FARMS];
  EXPECT_EQ(Rules::techName(ROBOTIC, farms), "Stacked Reactors");
  EXPECT_EQ(Rules::techName(TERRESTRIAL, farms), "Vertical Farms");
  EXPECT_EQ(Rules::techDesc(AQUATIC, farms, reworded), farms.desc);
}

TEST(Rules, PricesSkipWhatIsFree) {
  EXPECT_EQ(Rules::costText(Rules::KIND_COST[Rules::COLONY_STARSHIP], 80),
            "100 cr  40 food  150 struct  200 volat");
  EXPECT_EQ(Rules::matsText(Rules::KIND_MATS[Rules::ASCENSION_GATE]), "4.0k titan  1.0k rare  1.5k he3");
  // The dot stands only between two parts that both have something to show; the next two lines
  // leave out one part, then both.
  EXPECT_EQ(Rules::fullCostText({30, 0, 50}, {30, 0, 0, 0, 5}), "30 cr  50 struct  ·  30 iron  5 water");
  EXPECT_EQ(Rules::fullCostText({}, {1}), "1 iron");
  EXPECT_EQ(Rules::fullCostText({}, {}), "");
}

// The two rows of BIO worlds differ only in their factor: a moon holds 0.3 of 3700 * 0.338 =
// 1250.6, about 375, and a mass of 1000 raises it no further than 1.4 times, about 1751. Types
// outside the table, here 11 and -1, hold nobody instead of being read out of bounds.
TEST(Rules, PeopleThatAWorldHolds) {
  const struct {
    int species, type;
    bool moon;
    double mass, cap;
  } cases[] = {
      {TERRESTRIAL, World::TERRAN, false, 4, 1230.25},
      {AQUATIC, World::OCEAN, false, 0, 3533.5},
      {ROBOTIC, World::ROCKY, false, 0, 495.3804},
      {ROBOTIC, World::BIO, true, 0, 0.3 * 3700 * (0.52 * 0.4 + 0.13)},
      {ROBOTIC, World::BIO, false, 1000, 1.4 * 3700 * (0.52 * 0.4 + 0.13)},
      {ROBOTIC, World::COMET, false, 1, 0},
      {TERRESTRIAL, 11, false, 1, 0},
      {TERRESTRIAL, -1, false, 1, 0},
  };
  for (const auto& c : cases) {
    EXPECT_NEAR(Rules::baseCap(c.species, c.type, std::nullopt, c.moon, c.mass), c.cap, 1e-3) << c.type;
  }
  EXPECT_NEAR(Rules::baseCap(AQUATIC, World::OCEAN, Rules::Zones{0, 0, 1}, false, 4), 370, 1e-9);

  // The result is the part of the first species. Beside robots the aquatic one keeps all of the
  // first zone but a fifth of the second, 0.1 of 0.5; two of the same species halve each zone.
  const Rules::Zones shared = Rules::sharedZones(AQUATIC, ROBOTIC, {0.5, 0.5, 0});
  EXPECT_EQ(shared, (Rules::Zones{0.5, 0.1 / 0.5 * 0.5, 0}));
  EXPECT_EQ(Rules::sharedZones(ROBOTIC, ROBOTIC, {0.5, 0.2, 0.3}), (Rules::Zones{0.25, 0.1, 0.15}));
}

TEST(Rules, OperationsOfAWorld) {
  // The order of the list is checked too: the operation of the ground comes before that of the
  // rings.
  EXPECT_EQ(Rules::opsFor(World::DESERT, true), (std::vector<int>{Rules::DEEP_CORE_BORE, Rules::RING_MINER}));
  EXPECT_EQ(Rules::opsFor(World::OCEAN, true), std::vector<int>{Rules::RING_MINER});
  EXPECT_TRUE(Rules::opsFor(World::OCEAN, false).empty());
  EXPECT_EQ(Rules::studiesUseful(World::LAVA, true), 0b0111);
  EXPECT_EQ(Rules::studyOf(Rules::SUBSURFACE_RADAR), 3);
  // -1 marks a kind that is no study.
  EXPECT_EQ(Rules::studyOf(Rules::COLONY_STARSHIP), -1);
  EXPECT_EQ(Rules::opCost(Rules::DEEP_CORE_BORE, 3), (Rules::Cost{280, 0, 240, 0, 0}));
}

// Collectors alone stop at stage 2. Logistics opens stage 3 from 8 collectors at the latest, and
// shells open stage 4 only on top of logistics: 15 collectors give 2, 3 or 4. Shells without
// logistics change nothing.
TEST(Rules, SwarmsGrowWithResearch) {
  const struct {
    int collectors, bare, withLogistics, withShells;
  } cases[] = {{0, 0, 0, 0}, {1, 1, 1, 1},  {3, 1, 1, 1}, {4, 2, 2, 2},
               {8, 2, 3, 3}, {15, 2, 3, 4}, {40, 2, 3, 4}};
  for (const auto& c : cases) {
    EXPECT_EQ(Rules::swarmStage(c.collectors, false, false), c.bare);
    EXPECT_EQ(Rules::swarmStage(c.collectors, false, true), c.bare);
    EXPECT_EQ(Rules::swarmStage(c.collectors, true, false), c.withLogistics);
    EXPECT_EQ(Rules::swarmStage(c.collectors, true, true), c.withShells);
  }
}

// Days are whole numbers and compared exactly. The solo time is half for many techs and three
// quarters for others, where 450 * 0.75 = 337.5 is rounded up to 338. The shortest ones and the
// ages aren't shortened.
TEST(Rules, ResearchDays) {
  const struct {
    int tech;
    double days, solo;
  } cases[] = {
      {Tech::CHEMICAL_ROCKETS, 2, 2},
      {Tech::TRANSFER_AUTOPILOT, 30, 30},
      {Tech::NUCLEAR_THERMAL_ROCKETS, 480, 225},
      {Tech::JUMP_DRIVE, 720, 360},
      {Tech::SPACE_ELEVATOR, 540, 405},
      {Tech::CRYOGENIC_TANKS_I, 450, 338},
      {Tech::FUSION_TORCH, 860, 430},
      {Tech::GENE_ADAPTATION, 720, 360},
      {Tech::STELLAR_DESTABILISER, 2880, 1440},
      {Tech::ASCENSION_GATE, 3600, 1800},
      {Tech::ORBITAL_AGE, 3, 3},
      {Tech::INTERPLANETARY_AGE, 12, 12},
      {Tech::INTERSTELLAR_AGE, 26, 26},
      {Tech::ASCENDANT_AGE, 58, 58},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Rules::researchDays(Rules::TECHS[c.tech]), c.days) << Rules::TECHS[c.tech].name;
    EXPECT_EQ(Rules::soloDays(Rules::TECHS[c.tech]), c.solo) << Rules::TECHS[c.tech].name;
  }
}

// Up to 1.5 the speed counts in full; beyond that it gains less and less and approaches 2. The
// last check allows 2 itself, since rounding may reach the limit.
TEST(Rules, SpeedOfResearchIsBounded) {
  EXPECT_EQ(Rules::softSpeed(1.5), 1.5);
  EXPECT_NEAR(Rules::softSpeed(3), 1.975, 1e-3);
  EXPECT_LE(Rules::softSpeed(1000), 2);
}

// A save of version 24 needs only a new header, while older ones such as 9 and 22 have to be
// upgraded. The newline belongs to the header, or civ240 would pass for civ24.
TEST(Rules, HeadersOfOlderSaves) {
  EXPECT_EQ(Rules::direct("civ24\nhome\t1\n"), "civ25\nhome\t1\n");
  for (const char* other : {"civ24", "civ240\n", "civ22\n", "civ25\n", ""})
    EXPECT_EQ(Rules::direct(other), other);

  EXPECT_EQ(Rules::upgradeVersion("civ9\nres\t"), 9);
  EXPECT_EQ(Rules::upgradeVersion("civ22\n"), 22);
  // Besides the versions that can't be upgraded, 13 and 23, this refuses a missing newline, a
  // leading zero, a space after the number and a capital letter.
  for (const char* other : {"civ9", "civ09\n", "civ13\n", "civ23\n", "civ14 \n", "Civ14\n", ""}) {
    EXPECT_EQ(Rules::upgradeVersion(other), -1) << other;
  }
}

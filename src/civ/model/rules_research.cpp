/*
 * Works out how long each technology takes to research, and holds the goals, the ages and the test
 * for which technologies count as buffs. Tables written as rows are cut by column into the arrays
 * that CivRules exposes, so a row's place becomes its index. The first call of researchDays
 * computes the days of the whole tree from tier and cost, then overwrites some from a table of
 * fixed values. soloDays starts from that figure and shortens it for part of the tree.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <string_view>

#include "civ/model/rules.h"
#include "civ/model/rules_columns.h"

using std::string_view;

// clang-format off
namespace {

using enum CivRules::Goal;
using Goals = std::span<const CivRules::Goal>;

struct GoalRow { string_view goal, hint; };
// A row's place becomes its index in GOALS and GOAL_HINTS, both sized for 14 rows, so a row put in
// the middle would shift those after it.
constexpr GoalRow ALL_GOALS[] = {
    {"Put a station into a stable orbit",           "Open Launch, drag back from your homeworld and release when the path turns green"},
    {"Drop a mining rig onto a moon or planet",     "Tap your station, then Drop. Moons and rocky planets are rich in structurals"},
    {"Research a new technology",                   "Open Research and spend science on any technology"},
    {"Settle a second planet",                      "Drop a Settlement Pod from a station onto another planet. Every home system has a sister world (★ in its panel) you can settle right away. Moons don't count"},
    {"Build a spaceport away from your homeworld",  "Drop a Spaceport onto any of your colonies to launch from there"},
    {"Research the Jump Drive",                     "Research Ion Drives and Nuclear Thermal Rockets first"},
    {"Settle another star system",                  "Open the Galaxy map, pick a nearby star and send a Colony Starship"},
    {"Reach a population of 10 billion",            "Grow settlements: arcologies, ring habitats and terraforming raise caps"},
    {"Hold colonies in 4 star systems",             "Keep expanding with colony starships"},
    {"Complete the Ascension Gate",                 "Every branch but Research leads to it. Build a Dyson sphere, launch the Gate inside it and feed it exotics and structurals"},
    {"Reach a population of 2 billion",             "Settle more worlds and raise their caps. Two good worlds with Arcologies get you there"},
    {"Reach a population of 5 billion",             "Ring habitats, terraforming and colonies in other systems"},
    {"Set up your home system",                     "Station in orbit, homeworld Farm at level 3, plus one of each on your homeworld's moons: a mining rig and a telescope base (they can share a moon, but mine dust dims the telescope). Unlocks the Transfer Autopilot"},
    {"Keep a war front steadily supplied",          "Only in a war: send convoys (3 or more ships on one route) to the front, or to your world nearest it, at least twice in 60 days. Steady supply strengthens your side of the siege"},
};

constexpr CivRules::Goal TO_ORBITAL[] = {GOAL_STATION};
constexpr CivRules::Goal TO_INTERPLANETARY[] = {GOAL_MINING_RIG, GOAL_SECOND_PLANET};
constexpr CivRules::Goal TO_INTERSTELLAR[] = {GOAL_SPACEPORT, GOAL_JUMP_DRIVE, GOAL_2_BILLION};
constexpr CivRules::Goal TO_ASCENDANT[] = {GOAL_SECOND_SYSTEM, GOAL_5_BILLION};

// Rows stand in tier order. The goals are only a view, so the lists they point to must outlive the
// table. No technology opens the first age, hence its -1, which must not be used as an index.
struct AgeRow { string_view name; int tech; Goals goals; int techs; };
constexpr AgeRow AGES[] = {
    {"Planetary Age",      -1,                       {},                 0},
    {"Orbital Age",        Tech::ORBITAL_AGE,        TO_ORBITAL,         0},
    {"Interplanetary Age", Tech::INTERPLANETARY_AGE, TO_INTERPLANETARY, 10},
    {"Interstellar Age",   Tech::INTERSTELLAR_AGE,   TO_INTERSTELLAR,   20},
    {"Ascendant Age",      Tech::ASCENDANT_AGE,      TO_ASCENDANT,      25},
};

// Most early technologies and the Ascension Gate are paced by hand, the others by their cost.
struct FixedDays { int tech; double days; };
// These days replace the computed ones for the same id. The ids index an array of Tech::COUNT
// entries without a check, so they must stay below 427.
constexpr FixedDays FIXED_DAYS[] = {
    {  1,  150}, {  2,  240}, {  3,  120}, {  4,  480}, {  5,  720}, {  9,  200}, { 10,  360}, { 11,  540},
    { 12,  660}, { 14, 3600}, { 15,   45}, { 16,  180}, { 17,  450}, { 18,  420}, { 20,  150}, { 21,  240},
    { 22,  240}, { 23,  300}, { 24,  540}, { 25,  660}, { 26,  600}, { 29,  120}, { 30,  200}, { 31,  480},
    { 32,  540}, { 33,  540}, { 34,  450}, { 37,  420}, { 38,   30}, { 39,   60}, { 40,   75}, { 41,   45},
    { 42,  420}, { 43,  420}, { 44,  450}, { 45,  420}, { 46,  390}, { 55,   60}, { 56,   50}, { 57,   75},
    { 58,  420}, { 59,  450}, { 60,  420}, { 61,  420}, { 71,   45}, { 72,   60}, { 73,   70}, { 74,  360},
    { 75,  390}, { 76,  450}, { 77,  360}, { 86,   60}, { 87,   50}, { 88,   60}, { 89,  540}, { 90,  420},
    { 91,  480}, { 92,  480}, { 93,  450}, {102,   50}, {103,   60}, {104,   70}, {105,  420}, {106,  420},
    {107,  480}, {108,  480}, {352,  150}, {353,  120}, {354,   60}, {355,   60}, {356,   75}, {357,  600},
    {358,  540}, {359,  450}, {360,  420}, {361,  420}, {362,  420}, {363,  450}, {407,   90},
};

constexpr Bonus BUFFS[] = {FX_CREDITS, FX_SCIENCE, FX_POP_CAP, FX_POP_GROWTH, FX_UPKEEP, FX_SCIENCE_PER_DAY,
                        FX_CREDITS_PER_DAY, FX_RESEARCH_SPEED, FX_RESEARCH_SLOTS, FX_RESEARCH_COST};
constexpr int BUFF_TECHS[] = {Tech::AUTOMATION, Tech::ARCOLOGIES, Tech::GENE_ADAPTATION, Tech::QUANTUM_COMPUTING,
                              Tech::CROP_GENETICS, Tech::INTERPLANETARY_COMMERCE, Tech::VERTICAL_FARMS,
                              Tech::ADVANCED_MEDICINE, Tech::SYNTHETIC_FOOD};

// The cheapest and the dearest technology of an age, but for its unlocker and the Ascension Gate.
struct CostRange { double least = 1e18, most = 0; };

}  // namespace
// clang-format on

constexpr CivRules::Texts<Tech::BRANCHES> CivRules::BRANCH_NAMES{"Spacecraft", "Stations", "Orbiters",
                                                                 "Industry",   "Biology",  "Research"};

// clang-format off
constexpr std::array<int, 33> CivRules::PATH{
    Tech::TRANSFER_AUTOPILOT, Tech::SURVEY_SATELLITES,
    Tech::ORBITAL_AGE,
    Tech::HYDROPONICS, Tech::ORBITAL_LAB, Tech::ION_DRIVES, Tech::REUSABLE_BOOSTERS, Tech::HABITAT_DOMES,
    Tech::GAS_HARVESTER,
    Tech::INTERPLANETARY_AGE,
    Tech::NUCLEAR_THERMAL_ROCKETS, Tech::JUMP_DRIVE, Tech::CRYO_SLEEP, Tech::ORBITAL_SHIPYARD,
    Tech::ARCOLOGIES, Tech::AUTOMATION, Tech::EXOTIC_MATTER_REFINING, Tech::ADVANCED_MEDICINE,
    Tech::INTERSTELLAR_AGE,
    Tech::FUSION_TORCH, Tech::RING_HABITAT, Tech::DYSON_COLLECTOR, Tech::QUANTUM_COMPUTING,
    Tech::GENE_ADAPTATION, Tech::TERRAFORMING_ARRAY, Tech::ANTIMATTER_CATAPULT,
    Tech::ASCENDANT_AGE,
    Tech::MATRIOSHKA_SHELLS, Tech::COMPUTRONIUM, Tech::GRAVITY_DRIVE, Tech::UPLIFTED_BIOSPHERES,
    Tech::STELLAR_ENGINEERING, Tech::ASCENSION_GATE,
};
// clang-format on

constexpr CivRules::Texts<14> CivRules::GOALS = column(ALL_GOALS, &GoalRow::goal);
constexpr CivRules::Texts<14> CivRules::GOAL_HINTS = column(ALL_GOALS, &GoalRow::hint);

constexpr CivRules::Texts<Tech::TIERS> CivRules::ERA_NAMES = column(AGES, &AgeRow::name);
constexpr std::array<int, Tech::TIERS> CivRules::AGE_TECH = column(AGES, &AgeRow::tech);
constexpr std::array<Goals, Tech::TIERS> CivRules::AGE_GOALS = column(AGES, &AgeRow::goals);
constexpr std::array<int, Tech::TIERS> CivRules::AGE_TECHS = column(AGES, &AgeRow::techs);

static bool contains(const auto& list, auto value) {
  return std::ranges::find(list, value) != std::end(list);
}

// A technology counts by its effect or by its own id. BUFF_TECHS brings in single technologies
// whatever their effect, while a new one with an effect in BUFFS counts without being listed.
bool CivRules::isBuff(const Tech& tech) {
  return contains(BUFFS, tech.effect) || contains(BUFF_TECHS, tech.id);
}

// Leaves out the unlocker and the Gate because lateDays measures the others against both ends, and
// one extreme price would squeeze the rest together.
static CostRange costsOf(int tier) {
  CostRange range;
  for (const Tech& tech : CivRules::TECHS) {
    if (tech.tier != tier || CivRules::isAge(tech.id) || tech.id == Tech::ASCENSION_GATE) continue;
    range.least = std::min(range.least, tech.cost);
    range.most = std::max(range.most, tech.cost);
  }
  return range;
}

// Days grow with the root of the cost: 40 science gives 3 days, 4000 gives 3 * sqrt(100) = 30. A
// free technology is taken as costing 1, and the floor lifts its result to 2 days.
static double unlockerDays(const Tech& tech) {
  return std::max(2.0, CivRules::halfUp(3 * std::sqrt(std::max(1.0, tech.cost) / 40)));
}

// In tier 1 a cost of 75 gives 40 days and each further point adds 2, so 100 gives 90. In tier 2
// the days are the cost plus 5, but at least 360, which is where tier 1 has to stop.
static double earlyDays(const Tech& tech) {
  return tech.tier == 1 ? std::clamp(CivRules::halfUp(2 * (tech.cost - 75) + 40), 30.0, 360.0)
                        : std::clamp(CivRules::halfUp(tech.cost + 5), 360.0, 720.0);
}

// 720 days for the cheapest of the Interstellar Age to 1440 for the dearest, twice as long in the next age.
static double lateDays(const Tech& tech, const CostRange& costs) {
  const double low = std::log(costs.least), high = std::log(costs.most);
  // Taken on logarithms, so equal ratios of cost give equal steps. With costs from 1000 to 4000, a
  // cost of 2000 has share 0.5 and takes 720 + 360 = 1080 days in tier 3. The two ends must
  // differ, or this divides by zero.
  const double share = (std::log(tech.cost) - low) / (high - low);
  const double shortest = tech.tier == 3 ? 720 : 1440;
  return 10 * CivRules::halfUp((shortest + shortest * share) / 10);
}

static std::array<double, Tech::COUNT> allResearchDays() {
  const CostRange interstellar = costsOf(3), ascendant = costsOf(4);
  // Starts without values; the loop fills it because TECHS holds Tech::COUNT rows whose id equals
  // their index.
  std::array<double, Tech::COUNT> days;
  for (const Tech& tech : CivRules::TECHS) {
    // The age test comes first, or an unlocker with a later tier would be paced like an ordinary
    // technology of that tier.
    days[tech.id] = tech.tier == 0 || CivRules::isAge(tech.id) ? unlockerDays(tech)
                    : tech.tier <= 2                           ? earlyDays(tech)
                    : tech.tier == 3                           ? lateDays(tech, interstellar)
                                                               : lateDays(tech, ascendant);
  }
  // Comes after the loop, so that a fixed value wins over the formulas, even for an unlocker.
  for (const FixedDays& fixed : FIXED_DAYS) days[fixed.tech] = fixed.days;
  return days;
}

double CivRules::researchDays(const Tech& tech) {
  static const std::array<double, Tech::COUNT> DAYS = allResearchDays();
  return DAYS[tech.id];
}

// The three named technologies must be tested before the tier rule can catch them. Early
// technologies and unlockers keep their full days. Of the rest, tier 2 takes three quarters, 480
// becoming 360, and later tiers take half in whole tens, 1080 becoming 540.
double CivRules::soloDays(const Tech& tech) {
  const double days = researchDays(tech);
  if (tech.id == Tech::NUCLEAR_THERMAL_ROCKETS) return 225;
  if (tech.id == Tech::JUMP_DRIVE) return 360;
  if (tech.id == Tech::ASCENSION_GATE) return days / 2;
  if (tech.tier < 2 || isAge(tech.id)) return days;
  return tech.tier == 2 ? halfUp(0.75 * days) : 10 * halfUp(0.5 * days / 10);
}

// Speeds up to 1.5 count in full; beyond that the gain fades and the result nears 2 without
// passing it. At 1.5 both branches give 1.5 with slope 1, so there is no jump or kink. A speed of
// 2 gives about 1.82, one of 3 about 1.98.
double CivRules::softSpeed(double speed) {
  return speed <= 1.5 ? speed : 2 - 0.5 * std::exp(-2 * (speed - 1.5));
}

/*
 * Holds the basic constants of the civilization game: resources, species, craft, payloads and
 * their prices. Each thing is written as one row, and column() turns the rows into the separate
 * arrays that CivRules declares, all at compile time. A row's position is its index, so the rows
 * must follow the enums Resource, Kind and Payload. Static assertions compare the two craft tables
 * by name and check that the launch menu is complete.
 */
#include "civ/model/rules.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

#include "civ/model/rules_columns.h"

using std::string_view;

// clang-format off
namespace {

using Cost = CivRules::Cost;
using Mats = CivRules::Mats;
using Zones = CivRules::Zones;
using BranchFactors = CivRules::BranchFactors;

// One row for each Resource, in the order of that enum. Science has price 0, and Cost has no place
// for it.
struct ResourceRow { string_view name, brief; uint32_t color; double price; };
constexpr ResourceRow RESOURCES[] = {
    {"Credits",     "CR",     0xFFFFD166,  1},
    {"Food",        "FOOD",   0xFF8BE38B,  2},
    {"Structurals", "STRUCT", 0xFFB8C4D6,  3},
    {"Volatiles",   "VOLAT",  0xFFFF9B5A,  3},
    {"Exotics",     "EXO",    0xFFD58BFF, 15},
    {"Science",     "SCI",    0xFF66C8FF,  0},
};

struct SpeciesRow { string_view name; Zones zoneFit; BranchFactors branchCost; string_view polity, otherPolity, desc; };
// The row number is the species index, 0 to 2. The Aquatic can use all of a world's ocean but a
// tenth of its land, while the Robotic can use no ocean at all.
constexpr SpeciesRow SPECIES[] = {
    //               sea   land rock    craft stat orbind   biol  res
    {"Aquatic",     {1,    0.1, 0.1 }, {1.15, 1,   1, 1,    0.85, 1  }, "Concord",    "Tide-Houses", "Live in the seas. Ocean worlds and the hidden seas under ice are home"},
    {"Terrestrial", {0.05, 1,   0.25}, {0.9,  0.9, 1, 1,    1,    1.1}, "Dominion",   "Republic",    "Live on land. Continents and living worlds suit you best"},
    {"Robotic",     {0,    0.4, 1   }, {1,    1,   1, 0.85, 1.2,  0.9}, "Collective", "Network",     "Machines that live on bare rock. Barren worlds need no domes"},
};

// tech is the index of the technology that unlocks the craft. The -1 of the empty first row stands
// for none.
struct CraftRow { string_view name, prefix; double mass, upkeep; int tech; string_view desc; };
// The empty row stands for NO_KIND, so a Kind indexes the arrays directly, without subtracting
// one. A new craft needs a row at the end here and in CRAFT_PRICES, a new last Kind, and larger
// array sizes; the loop bound in the launch menu check has to move to it as well.
constexpr CraftRow CRAFT[] = {
    {"",                     "",          0,    0,   -1,                             ""},
    {"Orbital Station",      "Station",   1,    0.4, Tech::ORBITAL_STATION,          "Reaches orbit, then drops colonies, mining rigs and spaceports onto the body below"},
    {"Survey Satellite",     "Survey",    0.3,  0.3, Tech::SURVEY_SATELLITES,        "Orbiter: maps the deposits of its world and moons at once, then the whole star system in 10 days. +1 science/day"},
    {"Orbital Lab",          "Lab",       1,    1,   Tech::ORBITAL_LAB,              "Station: zero-g research, +3 science/day"},
    {"Comm Relay",           "Relay",     0.4,  0.5, Tech::COMM_RELAYS,              "Orbiter: +20% credits from every colony in its star system"},
    {"Gas Harvester",        "Harvester", 1.5,  1.2, Tech::GAS_HARVESTER,            "Station: must orbit a gas or ice giant, skims fuel from its atmosphere, and helium-3 from giants beyond your home system"},
    {"Solar Mirror",         "Mirror",    0.6,  0.6, Tech::SOLAR_MIRRORS,            "Orbiter: around a settled world, +30% food there"},
    {"Ring Habitat",         "Ring",      3,    2,   Tech::RING_HABITAT,             "Station: around a settled world, +400M population cap there"},
    {"Terraforming Array",   "Terra",     1,    2,   Tech::TERRAFORMING_ARRAY,       "Orbiter: around a settled world, raises its population cap by 60%"},
    {"Dyson Collector",      "Dyson",     4,    0,   Tech::DYSON_COLLECTOR,          "Megastructure: must orbit a star, +30 credits and +6 science/day at a Sun-like star (brighter stars give more)"},
    {"Ascension Gate",       "Gate",      8,    0,   Tech::ASCENSION_GATE,           "Megaproject: orbit a star inside a Dyson sphere, then feed it exotics, and five times as many structurals, to ascend"},
    {"Colony Starship",      "Ark",       2,    0.4, Tech::JUMP_DRIVE,               "Interstellar colony ship. Burn into a stable orbit, then drop colonies"},
    {"Hyperspectral Imager", "Prism",     0.35, 0.3, Tech::HYPERSPECTRAL_SCANNERS_I, "Sensor: reads a world's chemistry from its light. Studies lava, gas, ice-giant and toxic worlds"},
    {"Orbital Imager",       "Imager",    0.35, 0.3, Tech::ORBITAL_IMAGING,          "Sensor: maps terrain and heat from orbit. Studies lava, toxic and rocky worlds"},
    {"Ring Surveyor",        "Ringscan",  0.4,  0.3, Tech::RING_SURVEYS_I,           "Sensor: catalogues ring particles. Must orbit a ringed world"},
    {"Subsurface Radar",     "Radar",     0.45, 0.3, Tech::DEEP_RADAR,               "Sensor: sees beneath ice and rock. Studies icy and rocky worlds"},
    {"Star Base",            "Starbase",  6,    3,   Tech::STAR_BASE,                "Command base around a star: port, launch site, satellites"},
    {"Defence Platform",     "Defence",   0.9,  0.8, Tech::ORBITAL_DEFENCES,         "Orbiter: guards the world it circles. In a war it fights like three warships there"},
};

// Serves craft and payloads alike. cost follows Resource without science, and mats follows
// Material: an Orbital Station takes 30 credits and 50 structurals, plus 30 iron and 5 water.
struct PriceRow { string_view name; Cost cost; Mats mats; };
// Names are repeated from CRAFT so that the two tables can be compared. Zeros hold the places of
// unused entries; dropping one in the middle would shift the later amounts to other resources.
constexpr PriceRow CRAFT_PRICES[] = {
    //                        credits food struct volat   exo    iron titan silic rare water he3
    {"",                     {    0,    0,     0,    0,    0}, {   0,    0,    0,   0,   0,    0}},
    {"Orbital Station",      {   30,    0,    50,    0,    0}, {  30,    0,    0,   0,   5,    0}},
    {"Survey Satellite",     {   10,    0,    15,    0,    0}, {   8,    0,    4,   0,   0,    0}},
    {"Orbital Lab",          {   50,    0,    60,    0,    0}, {  30,    0,   20,   0,   5,    0}},
    {"Comm Relay",           {   20,    0,    25,    0,    0}, {  12,    0,    6,   0,   0,    0}},
    {"Gas Harvester",        {   60,    0,    80,    0,    0}, {  40,   10,    0,   0,   0,    0}},
    {"Solar Mirror",         {   40,    0,    40,    0,    0}, {   0,    0,   30,   0,   0,    0}},
    {"Ring Habitat",         {  300,   80,   300,    0,    0}, { 150,   40,   60,  10,  40,    0}},
    {"Terraforming Array",   {  150,    0,   150,    0,   20}, {  60,    0,    0,   0,  60,    0}},
    {"Dyson Collector",      {  600,    0,   500,    0,   60}, {   0,    0,  300,  30,   0,    0}},
    {"Ascension Gate",       {40000,    0, 25000, 5000, 3000}, {   0, 4000,    0,1000,   0, 1500}},
    {"Colony Starship",      {  100,   40,   150,  120,    0}, {  80,    0,    0,   0,  30,    0}},
    {"Hyperspectral Imager", {   15,    0,    20,    0,    0}, {   8,    0,    4,   0,   0,    0}},
    {"Orbital Imager",       {   15,    0,    20,    0,    0}, {   8,    0,    4,   0,   0,    0}},
    {"Ring Surveyor",        {   20,    0,    25,    0,    0}, {  10,    0,    6,   0,   0,    0}},
    {"Subsurface Radar",     {   25,    0,    30,    0,    0}, {  12,    0,    6,   0,   0,    0}},
    {"Star Base",            {  900,  200,   800,    0,   10}, { 400,   90,    0,  20,  80,    0}},
    {"Defence Platform",     {   60,    0,   140,    0,    0}, {  80,   20,    0,   0,   0,    0}},
};
// In the order of Payload. No second table repeats these names, so nothing but care keeps the rows
// in step with the enum.
constexpr PriceRow PAYLOADS[] = {
    {"Mining Rig",           {   20,   10,    40,    0,    0}, {  20,    0,    0,   0,   0,    0}},
    {"Settlement Pod",       {   60,   40,    80,    0,    0}, {  30,    0,    0,   0,  20,    0}},
    {"Spaceport",            {  100,    0,   120,   30,    0}, {  60,   10,   20,   0,  10,    0}},
    {"Telescope Base",       {   70,    0,    90,   10,    0}, {  20,    0,   20,   0,   0,    0}},
};

}  // namespace
// clang-format on

static consteval CivRules::Texts<6> withEnergy(CivRules::Texts<6> words, string_view energy) {
  // words is a copy, so the table passed in keeps its own word for food.
  words[CivRules::FOOD] = energy;
  return words;
}

// The header declares these as plain const, so other files can't use them in constant expressions.
// Being constexpr here lets the assertions below read them, and has them ready before any code
// runs at start-up.
constexpr CivRules::Texts<6> CivRules::RES_NAMES = column(RESOURCES, &ResourceRow::name);
constexpr CivRules::Texts<6> CivRules::RES_SHORT = column(RESOURCES, &ResourceRow::brief);
// Must follow RES_NAMES, whose value is needed at compile time. Only the entry for food differs.
constexpr CivRules::Texts<6> CivRules::ROBOT_RES_NAMES = withEnergy(RES_NAMES, "Energy");
constexpr CivRules::Texts<6> CivRules::ROBOT_RES_SHORT = withEnergy(RES_SHORT, "NRG");
constexpr std::array<uint32_t, 6> CivRules::RES_COLORS = column(RESOURCES, &ResourceRow::color);
constexpr std::array<double, 6> CivRules::BASE_PRICE = column(RESOURCES, &ResourceRow::price);

// Same order as the numbers in zoneFit.
constexpr CivRules::Texts<3> CivRules::ZONE_NAMES{"Ocean", "Land", "Rock"};
constexpr CivRules::Texts<3> CivRules::SPECIES_NAMES = column(SPECIES, &SpeciesRow::name);
constexpr CivRules::Texts<3> CivRules::SPECIES_DESC = column(SPECIES, &SpeciesRow::desc);
// Read as [species][zone]: ZONE_FIT[0][1] is the 0.1 of the Aquatic on land.
constexpr std::array<Zones, 3> CivRules::ZONE_FIT = column(SPECIES, &SpeciesRow::zoneFit);
// Read as [species][branch]: BRANCH_COST[2][3] is the Robotic 0.85.
constexpr std::array<BranchFactors, 3> CivRules::BRANCH_COST = column(SPECIES, &SpeciesRow::branchCost);
constexpr CivRules::Texts<3> CivRules::POLITY = column(SPECIES, &SpeciesRow::polity);
constexpr CivRules::Texts<3> CivRules::POLITY_ALT = column(SPECIES, &SpeciesRow::otherPolity);
// Rival 7 takes entry 1, the same as rival 1.
constexpr std::array<uint32_t, 6> CivRules::RIVAL_COLORS{0xFF4DD0E1, 0xFFFF6B6B, 0xFFB388FF,
                                                         0xFFFF9E40, 0xFFF48FB1, 0xFF64B5F6};

constexpr CivRules::Texts<18> CivRules::KIND_NAMES = column(CRAFT, &CraftRow::name);
// The amounts in these texts are only words. Changing one changes no rule, so text and rule must
// be edited together.
constexpr CivRules::Texts<18> CivRules::KIND_DESC = column(CRAFT, &CraftRow::desc);
constexpr CivRules::Texts<18> CivRules::CRAFT_PREFIX = column(CRAFT, &CraftRow::prefix);
constexpr std::array<double, 18> CivRules::KIND_MASS = column(CRAFT, &CraftRow::mass);
constexpr std::array<double, 18> CivRules::KIND_UPKEEP = column(CRAFT, &CraftRow::upkeep);
constexpr std::array<int, 18> CivRules::KIND_TECH = column(CRAFT, &CraftRow::tech);
constexpr std::array<Cost, 18> CivRules::KIND_COST = column(CRAFT_PRICES, &PriceRow::cost);
constexpr std::array<Mats, 18> CivRules::KIND_MATS = column(CRAFT_PRICES, &PriceRow::mats);
// Catches a row added, renamed or moved in one craft table only, which would give craft the prices
// of others. It compares the tables with each other, not with Kind, whose order has to be kept by
// hand.
static_assert(column(CRAFT_PRICES, &PriceRow::name) == CivRules::KIND_NAMES);

constexpr std::array<int, 16> CivRules::LAUNCH_ORDER{
    ORBITAL_STATION,  SURVEY_SATELLITE,   HYPERSPECTRAL_IMAGER, ORBITAL_IMAGER,
    RING_SURVEYOR,    SUBSURFACE_RADAR,   ORBITAL_LAB,          COMM_RELAY,
    GAS_HARVESTER,    SOLAR_MIRROR,       RING_HABITAT,         STAR_BASE,
    DEFENCE_PLATFORM, TERRAFORMING_ARRAY, DYSON_COLLECTOR,      ASCENSION_GATE};
static_assert([] {
  for (int kind = CivRules::ORBITAL_STATION; kind <= CivRules::DEFENCE_PLATFORM; kind++) {
    // The comparison on the right counts as 1, or as 0 for the Colony Starship, so a kind that is
    // missing or listed twice stops the build. Kinds 1 to 17 without the starship make 16, which
    // fills the array and leaves no place for NO_KIND.
    if (std::ranges::count(CivRules::LAUNCH_ORDER, kind) != (kind != CivRules::COLONY_STARSHIP)) return false;
  }
  return true;
}());

// The three payload arrays come from the same rows, so name, cost and materials can't drift apart.
constexpr CivRules::Texts<4> CivRules::PAYLOAD_NAMES = column(PAYLOADS, &PriceRow::name);
constexpr std::array<Cost, 4> CivRules::PAYLOAD_COST = column(PAYLOADS, &PriceRow::cost);
constexpr std::array<Mats, 4> CivRules::PAYLOAD_MATS = column(PAYLOADS, &PriceRow::mats);
// In the order of Material: 220 iron, 30 titanium, 120 silicates, no rare metals, 80 water, no
// helium-3. The iron is enough for seven Orbital Stations at 30 each. Ring Habitat, Dyson
// Collector, Ascension Gate and Star Base need rare metals, so this stock alone can't pay for
// them.
constexpr Mats CivRules::START_MATS{220, 30, 120, 0, 80, 0};

/*
 * Describes kinds of worlds and stars, Dyson swarm stages, studies and mining operations, and
 * answers questions about them. The tables are cut by column into the arrays of CivRules, so their
 * rows must stay in the order of the numbers that index them. World functions go through rowOf,
 * which gives even an unknown type a row. From a world's type and ring, opsFor tells the possible
 * operations, and studiesUseful gathers the studies those operations ask for.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

#include "civ/model/rules.h"
#include "civ/model/rules_columns.h"

using std::string_view;

// clang-format off
namespace {

using enum CivRules::Material;
using enum CivRules::Operation;
using Cost = CivRules::Cost;
using Output = CivRules::Output;
using Zones = CivRules::Zones;
using Deposits = std::array<double, 4>;

// Marks a world type without an operation of its own. It must be tested for before use, as
// operation numbers index the OP_ arrays.
constexpr int NO_OPERATION = -1;

// Zones are shares of sea, land and rock, while fit holds one factor for each species. The mass
// stands in when a world's own is not given.
struct WorldRow { Zones zones; double mass; std::array<double, 3> fit; Deposits deposits; int op; };
// The place of a row is the world type. rowOf reads up to World::BIO, so a new type needs its row
// here at the same place.
constexpr WorldRow WORLDS[] = {
    // sea  land  rock   mass  aqua. terr. robot.  fert stru volat exo     operation
    {{0,    0,    1   }, 1.2, {0.3,  0.3,  0.2 }, {0,   1.2, 0.2,  0.1 }, DEEP_CORE_BORE},    // Rocky world
    {{0,    0.6,  0.4 }, 2,   {0.1,  0.1,  0.25}, {0.1, 1,   0.25, 0.2 }, DEEP_CORE_BORE},    // Desert world
    {{0.95, 0.03, 0.02}, 4,   {1,    1,    0.8 }, {0.9, 0.4, 0.8,  0   }, NO_OPERATION},      // Ocean world
    {{0.6,  0.27, 0.13}, 1.4, {1,    1,    0.85}, {1.1, 0.9, 0.5,  0.05}, NO_OPERATION},      // Terran world
    {{0.35, 0,    0.65}, 1.2, {0.35, 0.25, 0.15}, {0,   0.4, 1.4,  0.1 }, ICE_CORE_DRILL},    // Ice world
    {{0,    0,    1   }, 1.2, {0.12, 0.12, 0.15}, {0,   1.5, 0.1,  0.8 }, MAGMA_TAP},         // Lava world
    {{0,    0.4,  0.6 }, 4,   {0.08, 0.08, 0.12}, {0,   0.7, 0.6,  0.6 }, CHEM_REFINERY},     // Toxic world
    {{0,    0,    0   }, 1.2, {0,    0,    0   }, {0,   0,   2,    0.2 }, HELIUM_3_SCOOP},    // Gas giant
    {{0,    0,    0   }, 1.2, {0,    0,    0   }, {0,   0,   1.6,  0.4 }, DEUTERIUM_SKIMMER}, // Ice giant
    {{0,    0,    1   }, 1.2, {0,    0,    0   }, {0,   0.6, 1.2,  0.3 }, NO_OPERATION},      // Comet
    {{0.35, 0.52, 0.13}, 4,   {1,    1,    1   }, {1.4, 0.9, 0.5,  0.05}, NO_OPERATION},      // Bio world
};

struct StarRow { double hab, light; string_view note; };
constexpr StarRow STARS[] = {
    {0.85, 0.35, "dim, flare-prone light"},      // Red dwarf
    {1.15, 0.65, "long, steady calm"},           // Orange dwarf
    {1.1,  1,    "gentle, familiar light"},      // Sun-like star
    {0.75, 3,    "harsh ultraviolet glare"},     // Blue giant
    {0.95, 1.5,  "two suns, uneven seasons"},    // Binary stars
    {0.7,  0.3,  "faint, cooling ember"},        // White dwarf
    {0.45, 0.5,  "lethal radiation beams"},      // Pulsar
    {0.6,  0.15, "no warmth, only tides"},       // Black hole
    {0.5,  2,    "a furnace of falling stars"},  // Supermassive black hole
};

struct StageRow { int collectors; string_view name, gives; };
// Collector counts must rise from row to row, because swarmStage steps down from the highest stage
// allowed and stops at the first one reached. The empty first row stands for no stage.
constexpr StageRow STAGES[] = {
    { 0, "",             ""},
    { 1, "Dyson rings",  "credits and science"},
    { 4, "Dyson swarm",  "power hub: ion drives leave without water, sites build 1.5× faster, mines dig 25% more"},
    { 8, "Dyson frame",  "star lifting: helium-3 and exotics from the star"},
    {15, "Dyson sphere", "beamed power to your systems 3 jumps out, double science here, twice the lifting, no flares, room for the Gate"},
};

struct StudyRow { string_view name; int craft; double days; };
constexpr StudyRow STUDIES[] = {
    {"Hyperspectral scan", CivRules::HYPERSPECTRAL_IMAGER, 20},
    {"Orbital imaging",    CivRules::ORBITAL_IMAGER,       25},
    {"Ring survey",        CivRules::RING_SURVEYOR,        30},
    {"Subsurface radar",   CivRules::SUBSURFACE_RADAR,     35},
};
// Bit n stands for row n of STUDIES, so the two must be changed together.
enum StudyBit : int { SCAN = 1 << 0, IMAGING = 1 << 1, SURVEY = 1 << 2, RADAR = 1 << 3 };

// An operation that yields no special material has NO_MATERIAL as its key and 0 a day. The studies
// are a set of StudyBit flags, joined with |.
struct OperationRow { string_view name, brief; int studies; Output out; Cost cost; int key; double keyDay; string_view desc; };
constexpr OperationRow OPERATIONS[] = {
    //                                                    cr   food stru vola exo   sci    price              also yields
    {"Magma Tap",         "Magma Tap",  SCAN | IMAGING,  {0,   0,   1.6, 0.5, 0,    0  }, {80, 0, 60, 10, 0}, RARE_METALS, 0.05, "Taps rivers of molten rock for rare metals. Eruptions can knock it offline"},
    {"Ice Core Drill",    "Ice Drill",  RADAR,           {0,   0.6, 0,   1.2, 0,    0  }, {70, 0, 50,  0, 0}, NO_MATERIAL, 0,    "Bores through the ice shell for water: fuel from electrolysis, food for greenhouses"},
    {"Deuterium Skimmer", "Deuterium",  SCAN,            {0,   0,   0,   2,   0,    0.4}, {90, 0, 60,  0, 0}, NO_MATERIAL, 0,    "Skims heavy hydrogen from the ice giant's clouds: the best fuel there is"},
    {"Helium-3 Scoop",    "Helium-3",   SCAN,            {1,   0,   0,   1.4, 0,    0  }, {80, 0, 50,  0, 0}, NO_MATERIAL, 0,    "Scoops helium-3 from the gas giant's upper atmosphere for sale, fuel and fusion builds. Your home system's giants hold too little to stockpile"},
    {"Chem Refinery",     "Refinery",   SCAN | IMAGING,  {1.5, 0,   0,   0,   0,    0.6}, {90, 0, 70, 10, 0}, NO_MATERIAL, 0,    "Processes the toxic atmosphere into valuable chemicals"},
    {"Ring Miner",        "Ring Miner", SURVEY,          {0,   0,   1.3, 0,   0.08, 0  }, {80, 0, 50, 10, 0}, RARE_METALS, 0.03, "Mines the ring's ice and rock with tethered drones. Rings sometimes hold exotics"},
    {"Deep Core Bore",    "Deep Bore",  IMAGING | RADAR, {0,   0,   1,   0,   0.04, 0  }, {70, 0, 60,  0, 0}, TITANIUM,    0.15, "Drills deep into the crust for metal veins the surface rigs can't reach"},
};

}  // namespace
// clang-format on

constexpr std::array<Deposits, 11> CivRules::TYPE_DEP = column(WORLDS, &WorldRow::deposits);

constexpr std::array<double, 9> CivRules::STAR_HAB = column(STARS, &StarRow::hab);
constexpr CivRules::Texts<9> CivRules::STAR_HAB_NOTE = column(STARS, &StarRow::note);
constexpr std::array<double, 9> CivRules::STAR_LIGHT = column(STARS, &StarRow::light);

constexpr std::array<int, 5> CivRules::STAGE_AT = column(STAGES, &StageRow::collectors);
constexpr CivRules::Texts<5> CivRules::STAGE_NAME = column(STAGES, &StageRow::name);
constexpr CivRules::Texts<5> CivRules::STAGE_GIVES = column(STAGES, &StageRow::gives);
// The swarm card cuts these six characters off.
static_assert(std::ranges::all_of(CivRules::STAGE_NAME, [](string_view name) {
  // Stage 0 has no name and is let through; cutting six characters from any other name must leave
  // a plain word such as "swarm".
  return name.empty() || name.starts_with("Dyson ");
}));

constexpr std::array<int, 4> CivRules::STUDY_KIND = column(STUDIES, &StudyRow::craft);
constexpr CivRules::Texts<4> CivRules::STUDY_NAMES = column(STUDIES, &StudyRow::name);
constexpr std::array<double, 4> CivRules::STUDY_DAYS = column(STUDIES, &StudyRow::days);

constexpr CivRules::Texts<7> CivRules::OP_NAMES = column(OPERATIONS, &OperationRow::name);
constexpr CivRules::Texts<7> CivRules::OP_SHORT = column(OPERATIONS, &OperationRow::brief);
constexpr CivRules::Texts<7> CivRules::OP_DESC = column(OPERATIONS, &OperationRow::desc);
constexpr std::array<int, 7> CivRules::OP_STUDIES = column(OPERATIONS, &OperationRow::studies);
constexpr std::array<Output, 7> CivRules::OP_OUT = column(OPERATIONS, &OperationRow::out);
constexpr std::array<Cost, 7> CivRules::OP_COST = column(OPERATIONS, &OperationRow::cost);
constexpr std::array<double, 3> CivRules::OP_LEVEL_MUL{1, 1.8, 2.4};
constexpr std::array<int, 7> CivRules::OP_KEY = column(OPERATIONS, &OperationRow::key);
constexpr std::array<double, 7> CivRules::OP_KEY_DAY = column(OPERATIONS, &OperationRow::keyDay);

// An unknown type counts as a comet: bare rock where nobody lives.
static const WorldRow& rowOf(int type) {
  return WORLDS[type >= 0 && type <= World::BIO ? type : World::COMET];
}

Zones CivRules::defaultZones(int type) { return rowOf(type).zones; }

// Multiplies a size factor by 3700 and by how well the species can use the ground. A mass of 4
// gives size 1, and the limits 0.3 and 1.4 keep tiny and huge worlds within reach of each other.
// Gas giants, ice giants and comets always give 0, because their fit is 0 for each species.
double CivRules::baseCap(int species, int type, const std::optional<Zones>& zones, bool moon, double mass) {
  const WorldRow& world = rowOf(type);
  // Zero or less means that the mass is not known. The 0.03 of a moon gives a root of about 0.2,
  // which the lower limit then raises to 0.3.
  if (mass <= 0) mass = moon ? 0.03 : world.mass;
  // Not cbrt, whose last bit may differ.
  const double size = std::clamp(std::pow(mass * 0.25, 0.3333333333333333), 0.3, 1.4);

  // Zones given by the caller replace those of the type, but the type's fit for the species still
  // applies.
  const Zones& share = zones ? *zones : world.zones;
  const Zones& fit = ZONE_FIT[species];
  const double usable = share[OCEAN] * fit[OCEAN] + share[LAND] * fit[LAND] + share[ROCK] * fit[ROCK];
  // Floating-point products can change in the last bit when regrouped, so the brackets are part of
  // the result.
  return size * 3700 * (usable * world.fit[species]);
}

// Gives species a its part of each zone, in proportion to how well both species fit there. With
// fits of 0.6 and 0.2, a zone of 0.4 yields 0.4 * 0.75 = 0.3; calling with a and b swapped yields
// the other 0.1. Where neither fits, each gets half.
Zones CivRules::sharedZones(int a, int b, const Zones& zones) {
  Zones shared;
  for (int zone : {OCEAN, LAND, ROCK}) {
    const double mine = ZONE_FIT[a][zone], both = mine + ZONE_FIT[b][zone];
    shared[zone] = zones[zone] * (both > 0 ? mine / both : 0.5);
  }
  return shared;
}

// The technologies set the highest stage, then the collectors decide how much of it is reached.
// Nine collectors give stage 2 without swarm logistics and stage 3 with it; Matrioshka shells
// change nothing then, as stage 4 needs 15. The shells alone do not lift the limit of 2.
int CivRules::swarmStage(int collectors, bool swarmLogistics, bool matrioshkaShells) {
  int stage = !swarmLogistics ? 2 : !matrioshkaShells ? 3 : 4;
  while (stage > 0 && collectors < STAGE_AT[stage]) stage--;
  return stage;
}

// Turns a kind of craft into the index of the study it carries out, or -1 if it does none.
int CivRules::studyOf(int kind) {
  for (int study = 0; study < 4; study++) {
    if (STUDY_KIND[study] == kind) return study;
  }
  return -1;
}

// The world's own operation comes first and the ring miner last. The list is empty for a world
// that has neither.
std::vector<int> CivRules::opsFor(int type, bool ringed) {
  std::vector<int> ops;
  if (rowOf(type).op != NO_OPERATION) ops.push_back(rowOf(type).op);
  if (ringed) ops.push_back(RING_MINER);
  return ops;
}

// A study needed by two operations counts once. A ringed gas giant gives SCAN | SURVEY, which is 1
// | 4 = 5; a world without operations gives 0.
int CivRules::studiesUseful(int type, bool ringed) {
  int studies = 0;
  for (int op : opsFor(type, ringed)) studies |= OP_STUDIES[op];
  return studies;
}

// The price doubles with each level, so the 80, 60 and 10 of the Magma Tap become 320, 240 and 40
// at level 3. Levels start at 1; a lower one would shift by a negative number, which is undefined.
Cost CivRules::opCost(int op, int level) {
  Cost cost = OP_COST[op];
  for (double& amount : cost) amount *= 1 << (level - 1);
  return cost;
}

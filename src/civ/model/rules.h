// What holds for every civilization: the constant tables of the civilization game, and the functions that
// need nothing else. Civ derives from CivRules, so all of it resolves as Civ::KIND_NAMES, and what only asks
// for rules includes only this header. Saves and peers hold indexes into these tables: rows keep their
// places.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "civ/model/tech.h"
#include "store/number_text.h"
#include "world/kinds.h"

struct CivRules : TechTree, NumberText {
  using Tech = ::Tech;
  template <size_t N>
  using Texts = std::array<std::string_view, N>;

  // Resources, species and zones. A robot's food is energy.
  enum Resource : int { CREDITS, FOOD, STRUCTURALS, VOLATILES, EXOTICS, SCIENCE };
  enum Material : int { NO_MATERIAL = -1, IRON, TITANIUM, SILICATES, RARE_METALS, WATER, HELIUM_3 };
  enum Zone : int { OCEAN, LAND, ROCK };
  using Cost = std::array<double, 5>;    // by resource; science buys only research
  using Output = std::array<double, 6>;  // a day, by resource
  using Mats = std::array<double, 6>;    // by material
  using Zones = std::array<double, 3>;   // shares of a world's surface

  static const Texts<6> RES_NAMES, RES_SHORT;
  static const Texts<6> ROBOT_RES_NAMES, ROBOT_RES_SHORT;
  static const std::array<uint32_t, 6> RES_COLORS;  // ARGB
  static const std::array<double, 6> BASE_PRICE;    // credits a unit

  static const Texts<3> SPECIES_NAMES, SPECIES_DESC;
  static const Texts<3> ZONE_NAMES;
  static const std::array<Zones, 3> ZONE_FIT;  // by species, how much of each zone it can use

  static const Texts<3> POLITY, POLITY_ALT;           // a rival's name ends in one of them, by species
  static const std::array<uint32_t, 6> RIVAL_COLORS;  // ARGB, by rival id modulo 6

  // Craft, and what they drop.
  enum Kind : int {
    NO_KIND,
    ORBITAL_STATION,
    SURVEY_SATELLITE,
    ORBITAL_LAB,
    COMM_RELAY,
    GAS_HARVESTER,
    SOLAR_MIRROR,
    RING_HABITAT,
    TERRAFORMING_ARRAY,
    DYSON_COLLECTOR,
    ASCENSION_GATE,
    COLONY_STARSHIP,
    HYPERSPECTRAL_IMAGER,
    ORBITAL_IMAGER,
    RING_SURVEYOR,
    SUBSURFACE_RADAR,
    STAR_BASE,
    DEFENCE_PLATFORM,
  };
  enum Payload : int { MINING_RIG, SETTLEMENT_POD, SPACEPORT, TELESCOPE_BASE };

  static const Texts<18> KIND_NAMES, KIND_DESC;
  static const Texts<18> CRAFT_PREFIX;              // first word of a new craft's name
  static const std::array<double, 18> KIND_MASS;    // scales launch fuel
  static const std::array<double, 18> KIND_UPKEEP;  // credits a day
  static const std::array<int, 18> KIND_TECH;       // the technology that unlocks it, or -1
  static const std::array<Cost, 18> KIND_COST;
  static const std::array<Mats, 18> KIND_MATS;
  static const std::array<int, 16> LAUNCH_ORDER;  // of the launch menu; starships leave from the galaxy map

  static const Texts<4> PAYLOAD_NAMES;
  static const std::array<Cost, 4> PAYLOAD_COST;
  static const std::array<Mats, 4> PAYLOAD_MATS;

  static const Mats START_MATS;  // in the home system at founding

  static std::string costText(const Cost& cost, double fuel = 0);  // 30 cr  50 struct
  static std::string matsText(const Mats& mats);                   // 30 iron  5 water
  static std::string fullCostText(const Cost& cost, const Mats& mats, double fuel = 0);

  // Worlds.
  static const std::array<std::array<double, 4>, 11> TYPE_DEP;  // fertility, structurals, volatiles, exotics

  static constexpr bool habitable(int type) { return World::isMild(type); }
  static constexpr bool solid(int type) { return !World::isGiant(type); }
  static Zones defaultZones(int type);
  // Millions of people before technologies; without zones or mass (0) it takes those usual for the type.
  static double baseCap(int species, int type, const std::optional<Zones>& zones, bool moon, double mass);
  // What species a has of a world that it shares with species b.
  static Zones sharedZones(int a, int b, const Zones& zones);

  // Stars, by star kind, and the swarms of collectors around them, by stage.
  static const std::array<double, 9> STAR_HAB;  // factor on the population caps of its colonies
  static const Texts<9> STAR_HAB_NOTE;
  static const std::array<double, 9> STAR_LIGHT;  // factor on a collector's earnings

  static const std::array<int, 5> STAGE_AT;  // collectors it takes
  static const Texts<5> STAGE_NAME, STAGE_GIVES;
  static int swarmStage(int collectors, bool swarmLogistics, bool matrioshkaShells);

  // Studies of worlds, and the operations they open.
  enum Operation : int {
    MAGMA_TAP,
    ICE_CORE_DRILL,
    DEUTERIUM_SKIMMER,
    HELIUM_3_SCOOP,
    CHEM_REFINERY,
    RING_MINER,
    DEEP_CORE_BORE,
  };
  static const std::array<int, 4> STUDY_KIND;  // the craft that does it
  static const Texts<4> STUDY_NAMES;
  static const std::array<double, 4> STUDY_DAYS;

  static const Texts<7> OP_NAMES, OP_SHORT, OP_DESC;
  static const std::array<int, 7> OP_STUDIES;  // bit s: needs study s
  static const std::array<Output, 7> OP_OUT;   // at level 1
  static const std::array<Cost, 7> OP_COST;
  static const std::array<double, 3> OP_LEVEL_MUL;  // on the output, by level - 1
  static const std::array<int, 7> OP_KEY;           // material it yields outside the home system
  static const std::array<double, 7> OP_KEY_DAY;

  static int studyOf(int kind);                           // -1 for a craft that studies nothing
  static std::vector<int> opsFor(int type, bool ringed);  // the world's own first
  static int studiesUseful(int type, bool ringed);        // bits as in OP_STUDIES
  static Cost opCost(int op, int level);

  // Research.
  using BranchFactors = std::array<double, Tech::BRANCHES>;
  static const Texts<Tech::BRANCHES> BRANCH_NAMES;
  static const std::array<BranchFactors, 3> BRANCH_COST;  // on the science price, by species
  static const std::array<int, 33> PATH;                  // the main road to the Ascension Gate

  static constexpr bool isAge(int tech) { return tech >= Tech::ORBITAL_AGE && tech <= Tech::ASCENDANT_AGE; }
  static bool isBuff(const Tech& tech);  // worth recommending by itself
  static double researchDays(const Tech& tech);
  static double soloDays(const Tech& tech);  // in a game of one player
  static double softSpeed(double speed);     // research never runs twice as fast

  // Ages and goals.
  enum Goal : int {
    GOAL_STATION,
    GOAL_MINING_RIG,
    GOAL_RESEARCH,
    GOAL_SECOND_PLANET,
    GOAL_SPACEPORT,
    GOAL_JUMP_DRIVE,
    GOAL_SECOND_SYSTEM,
    GOAL_10_BILLION,
    GOAL_4_SYSTEMS,
    GOAL_GATE,
    GOAL_2_BILLION,
    GOAL_5_BILLION,
    GOAL_HOME_SYSTEM,
    GOAL_WAR_FRONT,
  };
  static const Texts<14> GOALS, GOAL_HINTS;

  static const Texts<Tech::TIERS> ERA_NAMES;
  static const std::array<int, Tech::TIERS> AGE_TECH;  // the technology that opens it, or -1
  static const std::array<std::span<const Goal>, Tech::TIERS> AGE_GOALS;
  static const std::array<int, Tech::TIERS> AGE_TECHS;  // it needs of the age before

  // Wording.
  static const Texts<6>& resNames(int species);
  static const Texts<6>& resShort(int species);
  static uint32_t resColor(int species, int resource);
  static std::string_view techName(int species, const Tech& tech);

  // In the species' own words: robots say energy for food. The result is text itself when nothing changes,
  // else it lies in reworded, which must not hold text.
  static std::string_view say(int species, std::string_view text, std::string& reworded);
  static std::string_view techDesc(int species, const Tech& tech, std::string& reworded);

  static std::string_view moodName(double score);  // of a relation

  // Older saves.
  static constexpr std::string_view SAVE_HEADER = "civ25\n";
  static std::string direct(std::string save);  // puts the current header where the rest can be read as it is
  static int upgradeVersion(std::string_view save);  // of a save that must be converted first, else -1
};

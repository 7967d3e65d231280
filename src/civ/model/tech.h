// The technologies of the research tree, and what each one changes.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <string_view>

// What a technology improves. Its amount is a share of the quantity unless a unit is given. Civ sums the
// amounts in mods and multiplies (1 - amount) in keeps; upkeep, launch volatiles, build structurals and
// research cost are read from keeps, all others from mods.
enum Bonus : int {
  FX_NONE = -1,  // its rules ask for the technology itself
  FX_CREDITS = 0,
  FX_FOOD = 1,
  FX_STRUCTURALS = 2,
  FX_VOLATILES = 3,
  FX_EXOTICS = 4,
  FX_SCIENCE = 5,
  FX_POP_CAP = 6,
  FX_POP_GROWTH = 7,
  FX_UPKEEP = 8,
  FX_LAUNCH_VOLATILES = 9,
  FX_CRAFT_DV = 10,   // dv
  FX_LAUNCH_DV = 11,  // dv
  FX_BUILD_STRUCTURALS = 12,
  FX_SCIENCE_PER_DAY = 13,  // science a day
  FX_CREDITS_PER_DAY = 14,  // credits a day
  FX_MINE_LEVELS = 15,      // levels
  FX_FARM_LEVELS = 16,      // levels
  FX_LAB_SCIENCE = 17,
  FX_MARKET_PRICE = 18,
  FX_DYSON_OUTPUT = 19,
  FX_RESEARCH_SPEED = 20,
  FX_RESEARCH_SLOTS = 21,  // slots
  FX_RESEARCH_COST = 22,
};
constexpr int FX_COUNT = 23;

// Up to seven ids inline, so that the whole tree is constant data.
struct TechIds {
  std::array<int16_t, 7> ids{};
  int8_t count = 0;

  constexpr TechIds() = default;
  constexpr TechIds(std::same_as<int> auto... list) : ids{int16_t(list)...}, count(sizeof...(list)) {}
  constexpr const int16_t* begin() const { return ids.data(); }
  constexpr const int16_t* end() const { return ids.data() + count; }
};

enum Species : int { EVERY_SPECIES = -1, AQUATIC = 0, TERRESTRIAL = 1, ROBOTIC = 2 };

struct Tech {
  static constexpr int COUNT = 427, BRANCHES = 6, TIERS = 5, FAMILIES = 87;

  // Those that rules ask for by themselves: Tech::JUMP_DRIVE.
  enum Id : int {
#define TECH(id, NAME) NAME = id,
#include "civ/model/techs/names.inc"
#undef TECH
  };

  int id, tier;  // the tier is the age that opens it
  std::string_view name;
  double cost, exoCost;  // science and exotics
  Bonus effect;
  double effectValue;
  TechIds prereqs;
  std::string_view desc;
  Species species = EVERY_SPECIES;  // the only one that has it
  int branch = 0;                   // told by the file that holds the row
};

// Base of CivRules, so that the tables resolve as Civ::TECHS. Ids are the save and network format.
struct TechTree {
  static const std::array<Tech, Tech::COUNT> TECHS;  // by id

  // A family is an upgrade line of three levels, told by names that end in I, II and III.
  static const std::array<int, Tech::COUNT> FAM_OF;                       // -1 outside every family
  static const std::array<std::array<int, 3>, Tech::FAMILIES> FAM_RANKS;  // ids of levels I, II, III
  static const std::array<std::string_view, Tech::FAMILIES> FAM_NAME;
};

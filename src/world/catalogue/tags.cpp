/*
 * Answers what a tag is called, how it is described and which effect it has, and finds the tag of
 * a world or moon by name. Tags up to 18 are looked up in ROWS; from FIRST_UNIQUE on, uniqueOf
 * maps them to Notables::UNIQUE, whose rows point back to the built-in tag they borrow from. A tag
 * outside both ranges gets empty texts.
 */
#include "world/catalogue/tags.h"

#include <array>

#include "world/catalogue/notables.h"

namespace Tag {

namespace {

struct Row {
  std::string_view name, description;
  std::string_view unique;  // how a unique object of this effect is described, where that differs
};

// Indexed by tag, so the rows must keep the order of the enum; the empty first row is NONE. The
// sister worlds have a third text without the sister and upkeep parts: a unique object with the
// effect HARBOUR reads "Settled: +40% credits".
constexpr std::array<Row, FIRST_UNIQUE> ROWS{{
    {},
    {"Time-bent world", "Each settlement here: +30% research speed", {}},
    {"Nursery crust", "Mines here produce double", {}},
    {"Diamond world", "Mines produce credits · can't be settled", {}},
    {"Eden world", "+50% population cap, extra fertility", {}},
    {"Precursor ruins", "First colony or mine: +500 science, +50 exotics, then +4 science/day", {}},
    {"Strange-matter world", "Mines yield exotics without the tech · can't be settled", {}},
    {"Swarm moon", "Mines: +50% structurals, double volatiles", {}},
    {"Twin world", "Settled: +30% credits, full population cap", {}},
    {"Dorod irodi", "Dyson collectors in this system produce double", {}},
    {"Glass giant", "Gas harvesters here collect triple exotics", {}},
    {"Earth", "+50% population cap, +25% research speed", {}},
    {"Tidal sea world", "Sister world · farms grow 40% more food · no upkeep", "Farms grow 40% more food"},
    {"Meadow world", "Sister world · +40% population cap · no upkeep", "+40% population cap"},
    {"Ore-veined world", "Sister world · mines and settlers dig 60% more structurals · no upkeep",
     "Mines and settlers dig 60% more structurals"},
    {"Harbour world", "Sister world · +40% credits · no upkeep", "Settled: +40% credits"},
    {"Glacier world", "Sister world · double volatiles from mines and settlers · no upkeep",
     "Double fuel from mines and settlers"},
    {"Garden world", "Sister world · rich soil, settlers feed themselves · no upkeep",
     "Rich soil, settlers feed themselves"},
    {"Stargazer world", "Sister world · +3 science/day once settled · no upkeep",
     "+3 science/day once settled"},
}};

// Tag 19 is row 0 and tag 80 row 61. Null for all others, built-in tags included, which is how the
// callers tell the two groups apart.
const Notables::Unique* uniqueOf(int tag) {
  const int row = tag - FIRST_UNIQUE;
  return row >= 0 && row < int(Notables::UNIQUE.size()) ? &Notables::UNIQUE[size_t(row)] : nullptr;
}

bool builtIn(int tag) { return tag > NONE && tag < FIRST_UNIQUE; }

}  // namespace

int effect(int tag) {
  const auto* unique = uniqueOf(tag);
  return unique ? unique->effect : tag;
}

std::string_view name(int tag) {
  if (const auto* unique = uniqueOf(tag)) return unique->name;
  return builtIn(tag) ? ROWS[size_t(tag)].name : std::string_view();
}

std::string_view description(int tag) {
  if (builtIn(tag)) return ROWS[size_t(tag)].description;
  if (!uniqueOf(tag)) return {};
  // The effect indexes ROWS unchecked, so a row of UNIQUE has to name a tag from 0 to 18.
  const Row& row = ROWS[size_t(effect(tag))];
  return row.unique.empty() ? row.description : row.unique;
}

int of(const World::StarSys& sys, std::string_view name) {
  for (const auto& world : sys.planets) {
    // The first match wins, a world before its own moons and these before the next world. A match
    // tagged NONE also gives 0, so the result can't tell a plain world from a missing name.
    if (world.name == name) return world.tag;
    for (const auto& moon : world.moons) {
      if (moon.name == name) return moon.tag;
    }
  }
  return NONE;
}

}  // namespace Tag

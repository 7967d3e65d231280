// Studies of worlds, and the industry that they open.
#include <algorithm>

#include "civ/rules/civ.h"

// One key serves both doneKeys, for finished studies, and studies, for days spent, so a change of
// its form must suit both. Study 2 begins with "st2:".
std::string Civ::studyKey(int study, int sys, std::string_view world) {
  return "st" + std::to_string(study) + ":" + key(sys, world);
}

bool Civ::studied(int sys, std::string_view world, int study) const {
  return doneKeys.contains(studyKey(study, sys, world));
}

double Civ::studyProgress(int sys, std::string_view world, int study) const {
  // A finished study reports its full length, whatever studies still holds for it.
  if (studied(sys, world, study)) return STUDY_DAYS[size_t(study)];
  const auto at = studies.find(studyKey(study, sys, world));
  return at == studies.end() ? 0 : at->second;
}

bool Civ::opReady(int sys, std::string_view world, int op) const {
  // Bit n of the mask stands for study n: a mask of 5 asks for studies 0 and 2, and a mask of 0
  // for none.
  for (int study = 0; study < int(STUDY_DAYS.size()); ++study)
    if ((OP_STUDIES[size_t(op)] >> study & 1) && !studied(sys, world, study)) return false;
  return true;
}

WorldOp* Civ::worldOp(int sys, std::string_view world, int op) {
  for (WorldOp& o : worldOps)
    if (o.sys == sys && o.kind == op && o.world == world) return &o;
  return nullptr;
}

const CraftRec* Civ::crew(int sys, std::string_view world) const {
  return findCraft(sys, [world](const CraftRec& c) {
    return c.kind == ORBITAL_STATION && c.placed && c.world == world && c.dormantDays <= 0;
  });
}

// Builds the first level or raises the one that stands. An empty string means success, anything
// else is the reason for refusal. All checks come before pay, so a refusal costs nothing and
// leaves worldOps as it was.
std::string Civ::buildOp(int sys, std::string_view world, int op) {
  if (!opReady(sys, world, op)) return "Study this world first";
  if (!crew(sys, world)) return "Needs a powered Orbital Station in orbit";
  WorldOp* built = worldOp(sys, world, op);
  const int level = built ? built->level + 1 : 1;
  if (level > int(OP_LEVEL_MUL.size())) return std::string(OP_NAMES[size_t(op)]) + " is at its top level";
  const Cost cost = opCost(op, level);
  if (!afford(cost)) return missing(cost);

  pay(cost);
  if (!built) {
    built = &worldOps.emplace_back();
    built->sys = sys;
    built->world = world;
    built->kind = op;
  }
  built->level = level;
  return {};
}

// Telescopes on the moons of several planets of a system work as one.
std::map<int, int> Civ::observatories() const {
  // A set, so that two telescopes around one planet count once. Moons of two planets give the
  // system an entry of 2; with a single planet it gets no entry at all.
  std::map<int, std::set<std::string>> planets;
  for (const Colony& c : colonies) {
    if (!c.telescope || !worlds) continue;
    if (std::string planet = worlds->parentOf(c.sys, c.world); !planet.empty())
      planets[c.sys].insert(std::move(planet));
  }
  std::map<int, int> arrays;
  for (const auto& [sys, around] : planets)
    if (around.size() >= 2) arrays[sys] = int(around.size());
  return arrays;
}

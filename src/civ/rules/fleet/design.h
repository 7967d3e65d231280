// Named ship designs: a kind and its three parts. At least one of every kind is always there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet/ship_parts.h"

struct Civ;
struct Vessel;

struct Design {
  static constexpr int WARSHIP = 4;  // after the kinds of vessel
  static constexpr size_t MOST = 16;

  std::string name;
  int kind = 0, hull = 0, weapon = 0;
  int drive = Drive::AUTOMATIC;

  double power() const;
  double tough() const;
  double cargo() const;
  double mass() const;
  std::string parts() const;  // Iron · Railgun · power 1

  static bool valid(int kind, int hull, int weapon, int drive);
  static std::string_view kindName(int kind);
  static CivRules::Cost cost(int kind, int weapon);
  static CivRules::Mats mats(const Civ& civ, int kind, int hull, int weapon);

  static std::vector<Design>& list(Civ& civ);  // puts back a default where a kind has none
  static Design* find(Civ& civ, std::string_view name);
  static Design* firstOf(Civ& civ, int kind);
  static Design* of(Civ& civ, const Vessel& vessel);  // it was built from

  // Why not, or empty.
  static std::string partsBlock(const Civ& civ, int kind, int hull, int weapon, int drive);
  static std::string add(Civ& civ, std::string_view name, int kind, int hull, int weapon, int drive);
  static std::string change(const Civ& civ, Design& design, int hull, int weapon, int drive);

  static std::string cleanName(std::string_view text);
  static std::string autoName(Civ& civ, int kind, int hull, int weapon, int drive);
};

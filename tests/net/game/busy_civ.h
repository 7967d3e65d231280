// A civilization in full swing, and random deeds of its players that can be counted afterwards.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "civ/rules/civ.h"
#include "world/galaxy/galaxy.h"
#include "world/random.h"

class BusyCiv {
 public:
  BusyCiv();

  std::shared_ptr<Civ> open(const std::string& text) const;  // as another player's copy

  const std::shared_ptr<Galaxy> galaxy;
  std::string text;  // 60 colonies, 100 craft
};

// What there is of everything that players can add to: levels, craft, lines, technologies begun.
using Tally = std::map<std::string, int>;
Tally tallyOf(const Civ& civ);
double materialsOf(const Civ& civ);  // in all

struct Deed {
  std::string what;  // in the tally; empty for trades
  int by = 1;
  Civ::Output paid{};
  double materials = 0;
  std::string steered{}, removed{};  // craft
};
std::optional<Deed> randomDeed(Civ& civ, Random& random);

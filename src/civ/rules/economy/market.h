// Trades of the player's: with the galactic market through the home port, or with a merchant who is docked.
#pragma once

#include "civ/rules/outcome.h"

struct Civ;
struct Trader;

struct Deal {
  int resource = 0;
  double amount = 0;
  bool buys = false;
};

namespace Market {

// Without a merchant it is the market.
bool possible(const Civ& civ, const Trader* merchant, const Deal& deal);
Outcome trade(Civ& civ, Trader* merchant, const Deal& deal);

}  // namespace Market

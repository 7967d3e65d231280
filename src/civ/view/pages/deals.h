// The buttons that trade, with the market or a merchant: ten commands for each resource, of which the first
// four sell and buy.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "civ/rules/civ.h"
#include "civ/rules/economy/market.h"

namespace Deals {

constexpr int BUTTONS = 4;  // of a resource

inline std::optional<Deal> of(int command, int first) {
  constexpr std::array<Deal, BUTTONS> DEALS{{{0, 10, false}, {0, 50, false}, {0, 10, true}, {0, 50, true}}};
  const int resource = (command - first) / 10, button = (command - first) % 10;
  if (command < first || resource < Civ::FOOD || resource > Civ::EXOTICS || button >= BUTTONS) return {};
  Deal deal = DEALS[size_t(button)];
  deal.resource = resource;
  return deal;
}

inline std::string label(const Deal& deal) { return (deal.buys ? "Buy " : "Sell ") + Civ::fmt(deal.amount); }
inline Icon::Id icon(const Deal& deal) { return deal.buys ? Icon::PLUS : Icon::MINUS; }

}  // namespace Deals

// What the player asks of the supply lines: materials for a system, a level to keep there, and haste.
#pragma once

#include <string_view>

#include "civ/rules/outcome.h"
#include "civ/rules/supply/supply.h"

namespace SupplyOrders {

constexpr double ONE_ORDER = 50;  // by one tap
Outcome order(Civ& civ, int system, int material, double amount);
Outcome keep(Civ& civ, int system, int material, double level);  // below 1: no level
Outcome rush(Civ& civ, Supply::Load& load, std::string_view called = "it");

}  // namespace SupplyOrders

// What the player decides about his people's knowledge and way of life, and what a home system needs before
// the last of the early technologies opens.
#pragma once

#include <string>

#include "civ/rules/outcome.h"

struct Civ;

namespace ResearchOrders {

constexpr int HOME_FARM_LEVEL = 3;  // that a home system needs

Outcome toggle(Civ& civ, int tech);  // starts it, or cancels it when it is under way
Outcome follow(Civ& civ, int decision, int option);

std::string homeSetup(const Civ& civ);  // what the home system still lacks, as one line of marks

}  // namespace ResearchOrders

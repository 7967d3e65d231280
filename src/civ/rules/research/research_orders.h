// What the player decides about their people's knowledge and way of life.
#pragma once

#include "civ/rules/outcome.h"

struct Civ;

namespace ResearchOrders {

Outcome toggle(Civ& civ, int tech);  // starts it, or cancels it when it is under way
Outcome follow(Civ& civ, int decision, int option);

}  // namespace ResearchOrders

// Colony starships: where in the galaxy they can go, from where, and what keeps them out.
#pragma once

#include <string>
#include <vector>

#include "civ/rules/outcome.h"

struct Civ;

namespace Starships {

int source(const Civ& civ, int to);              // the nearest port or base; -1 when none is in reach
std::vector<int> reach(const Civ& civ);          // jumps to every system from there; -1 beyond reach
std::string closedWhy(const Civ& civ, int sys);  // to the player's ships, or empty
Outcome send(Civ& civ, int to);

}  // namespace Starships

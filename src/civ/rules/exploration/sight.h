// What the player's colonies, craft and telescopes see of the galaxy.
#pragma once

#include <numbers>
#include <vector>

#include "civ/rules/outcome.h"
#include "world/galaxy/galaxy.h"

struct Civ;

namespace Sight {

std::vector<int> distances(const Civ& civ);  // jumps to what the player has, by system; 99 without a way
bool sees(const Civ& civ, const Galaxy::StarSys& sys);
void renew(Civ& civ, int shown);  // adds what is seen now, and the system on show, to what has been seen

double laneLength(const Galaxy& galaxy);  // the mean

// ---- telescope arrays, by their level: how far they reach on the map
constexpr double CONE = std::numbers::pi / 15;  // half-angle that a focused one sees
double wide(const Galaxy& galaxy, int level);
double deep(const Galaxy& galaxy, int level);
Outcome aim(Civ& civ, int target);
Outcome switchMode(Civ& civ, int target);  // between all around and one direction; target -1: the latest one

}  // namespace Sight

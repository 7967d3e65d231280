// A pirate base, and the raiders it sends out to prey on freight until the fleet storms it.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet_records.h"
#include "civ/rules/outcome.h"
#include "civ/rules/records.h"

namespace Pirates {

extern const std::array<std::string_view, 3> STATE;
constexpr double FULL_LOOT = 80;  // a raider turns home with it

std::vector<const Raider*> in(const Civ& civ, int system);
int platforms(const Civ& civ, int system);  // defence platforms of the player's
double baseDef(const Civ& civ);
std::vector<int> path(const Civ& civ, int from, int to);
std::string cardLine(const Civ& civ, int system);  // empty where there is nothing to tell
double bounty(const Base& base);                   // and plunder, for who storms it
std::string assaultBlock(const Civ& civ);          // empty when the base can be stormed
Outcome assault(Civ& civ);
void endBase(Civ& civ);  // another one is built in time

void day(Civ& civ, double days);

// ---- encounters
void raidLoad(Civ& civ, int raider, Supply::Load& load, int system);
bool raidShip(Civ& civ, int raider, Vessel& vessel, int system);  // whether it is seized
void sunk(Civ& civ, std::string_view who);                        // pays the bounty

}  // namespace Pirates

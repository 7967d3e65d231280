// Rivals' ships, hop by hop along the lanes: supplies for their colonies, settlers, and parts of a star
// fortress. A colony that nothing reaches stops growing, shrinks and breaks away.
#pragma once

#include <string>
#include <string_view>

#include "civ/rules/records.h"
#include "world/random.h"

struct Civ;

namespace RivalSupply {

void day(Civ& civ, Rival& rival, Random& random, double days);
bool settle(Civ& civ, const Rival& rival, const RCol& colony);  // sends a ship for it
bool targeted(const Civ& civ, int system, std::string_view world);
double growMul(const RCol& colony);
double hop(const Rival& rival, const Ship& ship);  // days
std::string status(const Civ& civ, const Rival& rival);

}  // namespace RivalSupply

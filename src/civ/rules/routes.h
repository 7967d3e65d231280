// The lanes as they stand open to the player's ships, and whom the player fights.
#pragma once

#include <cstdint>
#include <vector>

struct Civ;
struct Rival;

namespace Routes {

Rival* atWar(Civ& civ);  // the first that the player fights
const Rival* atWar(const Civ& civ);
std::vector<uint8_t> closedLanes(const Civ& civ);  // by system
std::vector<int> route(const Civ& civ, int from, int to);
int jumps(const Civ& civ, int from, int to);   // -1 when there is no way
std::vector<bool> cutFreight(const Civ& civ);  // of all freight lines, those without a way

}  // namespace Routes

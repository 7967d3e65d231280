// A pirate base, and the raiders it sends out to prey on freight until the fleet storms it.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct Civ;
struct Vessel;

namespace Supply {
struct Load;
}

namespace Pirates {

struct Raider {
  enum State : int { HEADING_OUT, LYING_IN_WAIT, HEADING_HOME };

  int id = 0;
  int at = 0, next = -1;
  double hopDays = 0;
  int target = -1;
  int state = HEADING_OUT;
  double waitDays = 0;
  double loot = 0;

  int position() const;  // it enters the next system in the middle of a hop
};

struct Base {
  int system = -1;
  double health = 0;  // 0 to 1
  double raidTimer = 0, cooldown = 0;
  double hoard = 0;
  double regroupDays = 0;  // of the player's fleet
  int raiderSeq = 0, raidersSunk = 0, stormed = 0;

  bool there() const { return system >= 0; }
};

extern const std::array<std::string_view, 3> STATE;

std::vector<const Raider*> in(const Civ& civ, int system);
int platforms(const Civ& civ, int system);  // defence platforms of the player's
double baseDef(const Civ& civ);
std::vector<int> path(const Civ& civ, int from, int to);
std::string cardLine(const Civ& civ, int system);  // empty where there is nothing to tell
std::string assaultBlock(const Civ& civ);          // empty when the base can be stormed
std::string assault(Civ& civ);                     // what came of it

void day(Civ& civ, double days);

// ---- encounters
void raidLoad(Civ& civ, int raider, Supply::Load& load, int system);
bool raidShip(Civ& civ, int raider, Vessel& vessel, int system);  // whether it is seized
void sunk(Civ& civ, std::string_view who);                        // pays the bounty

}  // namespace Pirates

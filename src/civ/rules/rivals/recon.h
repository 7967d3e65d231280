// One warship sent to chart an enemy's territory, and what it brings home.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "world/random.h"

struct Civ;
struct Rival;

namespace Recon {

using Holdings = std::map<int, int>;  // weight by system: 150 the home system, 110 any other

struct Mission {
  enum State : int { OUTBOUND, RETURNING };

  std::string key, target;
  double startDay = 0, length = 0, daysLeft = 0;
  double shipStrength = 1;
  int state = OUTBOUND;
  uint32_t color = 0;
  int homeSys = -1;
  double chartDay = 0;
  std::string charts;
};

struct Intel {
  std::string key, name;
  uint32_t color = 0;
  int homeSys = -1;
  double takenDay = 0, expiresDay = 0;
  bool partial = false;
  Holdings holdings;

  bool expired(double day) const { return day >= expiresDay; }
  double remainingDays(double day) const { return expired(day) ? 0 : expiresDay - day; }
  bool outdated(double day) const { return !expired(day) && day - takenDay >= 180; }
};

const Mission* active(const Civ& civ, std::string_view key);  // or null
std::string botKey(int rival);
std::string botBlock(const Civ& civ, const Rival& rival);  // why not, or empty
std::string launchBot(Civ& civ, Rival& rival);
const Intel* activeBotIntel(const Civ& civ, const Rival& rival);
bool botVisibleUnderFog(const Rival& rival);

double missionDays(const Civ& civ, const Holdings& targets);
double interceptChance(const Civ& civ, double enemyPower);
double botEnemyPower(const Civ& civ, const Rival& rival);
double vsEnemyPower(const Civ& opponent);
void returnShip(Civ& civ, double strength);
void tickBots(Civ& civ, Random& random, double days);

Holdings botHoldings(const Civ& civ, const Rival& rival);
Holdings playerHoldings(const Civ& civ);
Holdings partly(const Holdings& holdings, int homeSys, Random& random);  // what a caught ship has charted
std::string encodeHoldings(const Holdings& holdings);
Holdings parseHoldings(std::string_view text, int systems);  // 0: any system

}  // namespace Recon

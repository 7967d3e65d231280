// One warship sent to chart an enemy's territory, and what it brings home.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/records.h"
#include "world/random.h"

struct Civ;

namespace Recon {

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

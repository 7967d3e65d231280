// One warship sent to chart an enemy's territory, and what it brings home. Computer rivals are charted here;
// for the players of a versus game their host uses the same pieces.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/records.h"
#include "world/random.h"

struct Civ;

namespace Recon {

constexpr double PAUSE = 30, RETURN_DAYS = 15, KEPT = 360;  // days
constexpr double CREDITS = 120, VOLATILES = 60, STRUCTURALS = 40;
constexpr double RETURNS = 0.55;  // the chance of a caught ship to come home damaged

const Mission* active(const Civ& civ, std::string_view key);  // or null
std::string botKey(int rival);
std::string botBlock(const Civ& civ, const Rival& rival);  // why not, or empty
std::string launchBot(Civ& civ, Rival& rival);
const Intel* activeBotIntel(const Civ& civ, const Rival& rival);
bool botVisibleUnderFog(const Rival& rival);

std::string priceText();
std::string unready(const Civ& civ);  // what it lacks for a mission, or empty
std::string daysText(std::string_view what, double days);
Mission prepare(const Civ& civ, std::string_view key, std::string_view target, const Holdings& theirs);
void turnBack(Mission& mission, uint32_t color, int homeSys, double day, const Holdings& theirs,
              Random& random);
void keep(std::vector<Intel>& all, Intel intel);  // instead of the last on the same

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

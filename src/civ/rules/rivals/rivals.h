// The other civilizations of the galaxy: where they begin, how they grow and spread.
#pragma once

#include <array>
#include <set>
#include <string_view>

#include "civ/rules/records.h"
#include "world/galaxy/galaxy.h"
#include "world/random.h"

struct Civ;

namespace Rivals {

// Once, with a history as long as the game; not where others have their homes.
void place(Civ& civ, const std::set<int>& taken = {});
void tick(Civ& civ, double days, double offset = 0);

int count(const Galaxy& galaxy);
bool livable(const Galaxy::StarSys& sys);
double capOf(const Civ& civ, const Rival& rival, const RCol& world);
CivRules::Zones zonesOf(const Civ& civ, int system, std::string_view world, int type, double mass);
void fall(Civ& civ, Rival& rival);  // once its last world is gone, however that came
void settledNews(Civ& civ, const Rival& rival, const RCol& colony);
std::vector<int> systemsOf(const Civ& civ, int rival);                  // one entry a colony
RCol* colony(Civ& civ, int rival, int system, std::string_view world);  // of this people, or null
const RCol* colony(const Civ& civ, int rival, int system, std::string_view world);

}  // namespace Rivals

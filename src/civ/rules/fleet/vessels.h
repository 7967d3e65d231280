// Dockyards, and the vessels that fly runs from them and back: freighters earn, tankers bring volatiles,
// miners ore, and escorts keep them safe. Vessels that leave together fly as a convoy.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet_records.h"
#include "civ/rules/records.h"

namespace Logistics {

extern const std::array<int, 6> DOCK_CAP;  // vessels away at once, by level
extern const std::array<std::string_view, 4> V_NAME;
extern const std::array<CivRules::Cost, 4> V_COST;
extern const std::array<CivRules::Mats, 4> V_MATS;
extern const std::array<double, 4> V_MASS;
extern const std::array<std::string_view, 3> SUPPLY_NAME;
extern const std::array<double, 3> SUPPLY_MUL;  // on the player's side of a siege

// ---- dockyards. Texts say why not, or are empty.
Dock* dockAt(Civ& civ, int system, std::string_view world);
const Dock* dockAt(const Civ& civ, int system, std::string_view world);
std::string dockBlock(const Civ& civ, const Colony* colony, bool orbital);
CivRules::Cost dockCost(int level, bool orbital);
std::string buildDock(Civ& civ, const Colony* colony, bool orbital);
int capacity(const Civ& civ);
int inFlight(const Civ& civ);

// ---- vessels
std::string shipBlock(const Civ& civ, int kind);
std::string buildDesign(Civ& civ, const Dock& dock, const Design* design);
std::string refitBlock(const Civ& civ, const Vessel& vessel, int hull, int weapon);
struct Price {
  CivRules::Cost cost{};
  CivRules::Mats mats{};
};
Price refitCost(const Civ& civ, const Vessel& vessel, int hull, int weapon);
std::string refit(Civ& civ, Vessel& vessel, int hull, int weapon);
std::string refitDesignBlock(const Civ& civ, const Vessel& vessel, const Design* design);
std::string refitDesign(Civ& civ, Vessel& vessel, const Design* design);
CivRules::Mats inTransit(const Civ& civ);
std::string status(const Civ& civ, const Vessel& vessel);
std::vector<int> destinations(const Civ& civ, const Vessel& vessel);
double safeRun(const Civ& civ, const Vessel& vessel, int group,
               int escorts);  // chance of no raid there and back
double climbFuel(const Civ& civ, const Vessel& vessel);

// ---- the day
void day(Civ& civ, double days);

// ---- convoys
struct Guns {
  double belt, raid;
};
const Vessel* forming(const Civ& civ, const Vessel& vessel);  // that it can still join
int groupSize(const Civ& civ, const Vessel& vessel);
int groupEscorts(const Civ& civ, const Vessel& vessel);
Guns groupGuns(const Civ& civ, const Vessel& vessel);
void join(Civ& civ, Vessel& vessel);
void delivered(Civ& civ, const Vessel& vessel);
bool struck(Civ& civ, Vessel& vessel);  // at the end of a leg; whether it is lost

// ---- supplying the war's front
void supplyDay(Civ& civ);
int supplyLevel(const Civ& civ);
double supplyMul(const Civ& civ, const Rival& rival);
std::string supplyText(const Civ& civ);  // empty without a front

}  // namespace Logistics

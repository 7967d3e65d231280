// War between the player and a rival: one front, one siege, and everybody else's opinion.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet_records.h"
#include "civ/rules/records.h"
#include "world/random.h"

struct Civ;

namespace War {

struct Cause {
  std::string_view name, brief;
  int strength;  // how just others find it, 0 to 2
  double reputation, weariness, judge;
};
enum : int { LAND_GRAB, ROOM, OUR_WORLDS, BROKEN_TREATY, THEIR_ATTACK, BLOCKADE, DEFENCE };
extern const std::array<Cause, 7> CAUSES;
constexpr int NO_LIMIT = 99;

enum Stance : int { EMBARGO = -2, CONDEMN, NEUTRAL, SUPPORT, AID };
extern const std::array<std::string_view, 5> ST_NAME;  // by stance + 2

// ---- state
int embargoes(const Civ& civ);
double unrest(const Civ& civ);  // that war-weariness brings

// ---- declaring
std::string declareBlock(const Civ& civ, const Rival& rival);
std::string reasonBlock(const Civ& civ, const Rival& rival, int cause);
int goalFor(const Civ& civ, const Rival& rival, int cause);
std::string declare(Civ& civ, Rival& rival, int cause);
void start(Civ& civ, Rival& rival, bool byPlayer);
std::string causeText(const Rival& rival);

// ---- fighting
void day(Civ& civ, Rival& rival, Random& random, double days);
void civDay(Civ& civ, double days);
void pickFront(Civ& civ, Rival& rival);
std::string offerPeace(Civ& civ, Rival& rival);
bool theyAccept(const Civ& civ, const Rival& rival);
void makePeace(Civ& civ, Rival& rival);
void end(Civ& civ, Rival& rival);  // the front is gone, and the player's backers ask their favours

// ---- claims on worlds taken from the player
bool claimed(const Rival& rival, int system, std::string_view world);
void addClaim(Rival& rival, int system, std::string_view world);
void dropClaim(Rival& rival, int system, std::string_view world);
int claimsHeld(const Civ& civ, const Rival& rival);

// ---- fleets. The player's is a number of ships and their mean strength.
std::string fleetBlock(const Civ& civ);
std::string buildBlock(Civ& civ, const Design* design);
CivRules::Cost cost(const Civ& civ, const Design& design);
std::string buildShip(Civ& civ, const Design* design);
std::string scrapShip(Civ& civ);
constexpr double SHIP_VOLATILES = 0.3;  // a day, beside its upkeep
int ships(const Civ& civ);              // whole ones: battles leave parts
double shipUpkeep(const Civ& civ);
double yourMul(const Civ& civ);
double yourStrength(const Civ& civ);
double lentShips(const Civ& civ);
double theirMul(const Rival& rival);
double theirStrength(const Rival& rival);
double theirLevy(const Civ& civ, const Rival& rival);  // ships that its people can raise
double theirPotential(const Civ& civ, const Rival& rival);
int platformsOver(const Civ& civ, int sys, std::string_view world);  // the player's
double yourWorldDef(const Civ& civ, const Colony& colony);
double theirWorldDef(const Rival& rival, const RCol& colony);

// ---- bystanders
int stanceFor(const Civ& civ, const Rival& bystander, const Rival& enemy, int cause);
std::array<int, 5> preview(const Civ& civ, const Rival& enemy, int cause);
std::string previewText(const std::array<int, 5>& counts);
void react(Civ& civ, const Rival& enemy, int cause);
void setStance(Civ& civ, Rival& rival, int stance, bool announce);
void favours(Civ& civ, const Rival& enemy);  // asked by those who backed the player

}  // namespace War

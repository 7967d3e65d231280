// How others see the player, and what they agree on.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "civ/rules/records.h"
#include "world/random.h"

struct Civ;

namespace Diplomacy {

enum Offer : int {
  NO_OFFER,
  TRADE_PACT,
  COHABITATION,
  TAKE_MIGRANTS,
  RENT_ROOM,
  PEACE,
  FAVOUR,
  PASSAGE_RIGHTS,
  BUY_PASSAGE,
};
extern const std::array<std::string_view, 9> OFFER_NAMES;

// ---- relations
void mood(Rival& rival, double by);
void rep(Civ& civ, double by);  // losses count more for some doctrines
std::string moodNeed(const Rival& rival, double need);
double target(const Civ& civ, const Rival& rival);
bool crowded(const Civ& civ, const Rival& rival);
int hurtBy(const Civ& civ, const Rival& rival);  // the player's gates
std::string wants(const Civ& civ, const Rival& rival);
void daily(Civ& civ, Rival& rival, Random& random, double days);

// ---- agreements. Blocks tell why not; signing returns the same text, empty when done.
std::string tradeBlock(const Civ& civ, const Rival& rival);
std::string cohabBlock(const Civ& civ, const Rival& rival);
std::string leaseBlock(const Civ& civ, const Rival& rival);
std::string passageBlock(const Rival& rival);
std::string buyPassBlock(const Civ& civ, const Rival& rival);
std::string signTrade(Civ& civ, Rival& rival);
std::string signCohab(Civ& civ, Rival& rival);
std::string signLease(Civ& civ, Rival& rival);
std::string signPassage(Rival& rival);
std::string buyPass(Civ& civ, Rival& rival);
void endTrade(Civ& civ, Rival& rival);
void endCohab(Civ& civ, Rival& rival);
void endLease(Civ& civ, Rival& rival, bool atFault);
void giveUpLease(Civ& civ, Rival& rival);  // by the player's own wish
void endTenancy(Rival& rival);             // on the player's world
void endPassage(Rival& rival);
double rentFor(double room);  // a month
struct Lease {
  const RCol* world = nullptr;
  double room = 50;     // less isn't worth a lease
  bool beyond = false;  // there is room, but no ship of the player's gets there
};
// Their world with the most room for the player's people, of those in reach.
Lease leaseTarget(const Civ& civ, const Rival& rival);

// ---- gestures
constexpr double CHARTS_PRICE = 150, GIFT_PRICE = 100;  // credits
constexpr double INSTITUTE_GAIN = 0.08;                 // on all research
std::string chartsBlock(const Civ& civ, const Rival& rival);
std::string instituteBlock(const Civ& civ, const Rival& rival);
std::string giftBlock(const Civ& civ);
std::string shareCharts(Civ& civ, Rival& rival);
std::string buildInstitute(Civ& civ, Rival& rival);
std::string gift(Civ& civ, Rival& rival);
double instituteCr(const Civ& civ);
double instituteMetal(const Civ& civ);

// ---- people who move
Colony* roomiest(Civ& civ);
const Colony* crowdedColony(const Civ& civ);
int migrantsNow(const Civ& civ, const Rival& rival);
int emigrantsNow(const Civ& civ, const Rival& rival);
double emigrantsPay(const Civ& civ, double people);  // credits
std::string welcomeBlock(const Civ& civ, const Rival& rival);
std::string emigrateBlock(const Civ& civ, const Rival& rival);
std::string welcomeMigrants(Civ& civ, Rival& rival);
std::string sendEmigrants(Civ& civ, Rival& rival);
void move(Civ& civ, Rival& rival, Colony& colony, double people);
struct Room {
  const Colony* colony = nullptr;
  double room = 0;
};
Room tenantTarget(const Civ& civ, const Rival& rival);  // where they would rent

// ---- their offers
void propose(Rival& rival, int kind, int system = -1, std::string_view world = {}, double amount = 0);
void clearOffer(Rival& rival, int kind = -1);  // of this kind; -1 any
std::string offerText(const Civ& civ, const Rival& rival);
std::string accept(Civ& civ, Rival& rival);  // why not, or empty
void decline(Civ& civ, Rival& rival);

}  // namespace Diplomacy

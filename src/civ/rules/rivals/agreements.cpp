// What the player and a rival can sign, and gestures of good will.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/launches/starships.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"

namespace Diplomacy {

namespace {

bool isolated(const Civ& civ) { return Doctrine::is(civ, Doctrine::FOREIGN_POLICY, Doctrine::ISOLATION); }
constexpr std::string_view ISOLATED = "Your doctrine of Isolation forbids it";

// Granted on signing and taken back by giveUpLease, so leasing and leaving again earns no
// attitude.
constexpr double LEASE_GOOD_WILL = 3;

// Added to the attitude asked for by cohabitation and the institute: 20 becomes 30, and 25 becomes
// 35.
double secrecy(const Civ& civ) { return Doctrine::is(civ, Doctrine::KNOWLEDGE, Doctrine::SECRECY) ? 10 : 0; }

// Rounds up, so a remainder of 0.2 days still reads as one day and not as none.
std::string daysMore(double days) { return count(int(std::ceil(days)), "more day"); }

std::string creditsNeed(const Civ& civ, double credits) {
  return civ.res[Civ::CREDITS] < credits ? "Needs " + Civ::fmt(credits) + " credits" : "";
}

// Room that a people would have beside another on a world.
double roomFor(const Civ& civ, int species, int other, int sys, const std::string& world, int type, bool moon,
               double mass) {
  // The first species is the one moving in, the other the one already there. Only the zones they
  // share count towards the room.
  return Civ::baseCap(species, type,
                      Civ::sharedZones(species, other, Rivals::zonesOf(civ, sys, world, type, mass)), moon,
                      mass);
}

}  // namespace

// Picks the roomiest world of this rival that the player can reach. The flag beyond matters only
// while no world was found, when leaseBlock uses it to tell "too far" from "no room". The result
// points into civ.rivalColonies, so use it before that list changes.
Lease leaseTarget(const Civ& civ, const Rival& r) {
  Lease best;
  // Stays empty without a galaxy, which is why inGalaxy has to be asked before reach is indexed.
  const std::vector<int> reach = civ.galaxy ? Starships::reach(civ) : std::vector<int>();
  for (const RCol& c : civ.rivalColonies) {
    if (c.rival != r.id || civ.colony(c.sys, c.world)) continue;
    if (civ.needsDomes(c.type) && !civ.has(Tech::HABITAT_DOMES)) continue;
    const double room = roomFor(civ, civ.species, r.species, c.sys, c.world, c.type, c.moon, c.mass);
    if (room <= best.room) continue;
    if (civ.hasColonyIn(c.sys) || (civ.inGalaxy(c.sys) && reach[size_t(c.sys)] >= 0))
      best = {&c, room};
    else
      best.beyond = true;
  }
  return best;
}

// 1000 of room costs 25, while 200 would cost 5 and is raised to the minimum of 10.
double rentFor(double room) { return std::max(10.0, Civ::halfUp(room / 40)); }

Room tenantTarget(const Civ& civ, const Rival& r) {
  // The starting value is a threshold: a world must offer more than 120 of room to attract tenants
  // at all.
  Room best{nullptr, 120};
  for (const Colony& c : civ.colonies) {
    if (!c.active || civ.rivalAt(c.sys, c.world)) continue;
    // Peoples other than robots need tech level 3 before they take a world that isn't habitable.
    if (r.species != ROBOTIC && !Civ::habitable(c.type) && r.techLevel < 3) continue;
    const double room = roomFor(civ, r.species, civ.species, c.sys, c.world, c.type, c.moon, c.mass);
    if (room > best.room) best = {&c, room};
  }
  return best;
}

// ---- may it be signed

std::string tradeBlock(const Civ& civ, const Rival& r) {
  // This and the other block functions return the first reason against signing, and an empty text
  // when nothing stands in the way. The order of the tests therefore decides what the player
  // reads.
  if (r.trade) return "Already trading";
  if (isolated(civ)) return std::string(ISOLATED);
  if (r.tradeFreeze > 0)
    return "They embargo you over your war" + (Routes::atWar(civ) && r.stance == War::EMBARGO
                                                   ? " until it ends"
                                                   : " for " + daysMore(r.tradeFreeze));
  return r.atWar ? "You are at war" : moodNeed(r, -10);
}

std::string cohabBlock(const Civ& civ, const Rival& r) {
  if (r.cohabit) return "Already signed";
  if (isolated(civ)) return std::string(ISOLATED);
  return r.atWar ? "You are at war" : moodNeed(r, 20 + secrecy(civ));
}

std::string leaseBlock(const Civ& civ, const Rival& r) {
  if (r.leaseSys >= 0) return "You already lease room on " + r.leaseWorld;
  if (isolated(civ)) return std::string(ISOLATED);
  if (r.cohabit) return "The treaty already lets you settle their worlds";
  // War and attitude are settled before the search through the rival's worlds.
  if (std::string why = r.atWar ? "You are at war" : moodNeed(r, 0); !why.empty()) return why;
  const Lease lease = leaseTarget(civ, r);
  if (lease.world) return {};
  return lease.beyond ? "Your ships can't reach those of their worlds that have room"
                      : "None of their worlds has room for your people";
}

std::string passageBlock(const Rival& r) {
  if (r.passage) return "Already agreed";
  if (r.atWar) return "You are at war";
  // The lowest bar of the treaties: −25 is enough here, against −10 for trade, 0 for a lease and
  // 20 for cohabitation.
  return r.tradeFreeze > 0 ? "They embargo you" : moodNeed(r, -25);
}

std::string buyPassBlock(const Civ& civ, const Rival& r) {
  if (r.passage) return "Passage rights already open their gates";
  if (r.atWar) return "You are at war";
  if (r.passageDays > 0) return "Your pass runs " + daysMore(r.passageDays);
  if (Chokes::gatesOf(civ, r).empty()) return "They hold no gates or wormhole ports";
  // Below −50 no sum helps, so this comes before the price.
  if (r.mood < -50)
    return "They won't sell you passage at any price (attitude " + Civ::fixed(Civ::halfUp(r.mood), 0) + ")";
  const double price = Chokes::passPrice(civ, r);
  return civ.res[Civ::CREDITS] < price ? "You need " + Civ::fmt(price) + " credits" : "";
}

// ---- signing

std::string signTrade(Civ& civ, Rival& r) {
  // Signing asks the block function again, so the rules hold even if the caller didn't check. The
  // same pattern runs through the other signing functions: a text means nothing was changed.
  if (std::string why = tradeBlock(civ, r); !why.empty()) return why;
  r.trade = true;
  mood(r, 4);
  clearOffer(r, TRADE_PACT);
  return {};
}

std::string signCohab(Civ& civ, Rival& r) {
  if (std::string why = cohabBlock(civ, r); !why.empty()) return why;
  r.cohabit = true;
  mood(r, 6);
  rep(civ, 2);
  clearOffer(r, COHABITATION);
  return {};
}

std::string signLease(Civ& civ, Rival& r) {
  if (std::string why = leaseBlock(civ, r); !why.empty()) return why;
  // The world can't be null here, because leaseBlock ran the same search and let it through.
  // System and name are stored instead of the pointer, which may not outlast the colony list.
  const Lease lease = leaseTarget(civ, r);
  r.leaseSys = lease.world->sys;
  r.leaseWorld = lease.world->world;
  r.leaseRent = rentFor(lease.room);
  mood(r, LEASE_GOOD_WILL);
  return {};
}

std::string signPassage(Rival& r) {
  if (std::string why = passageBlock(r); !why.empty()) return why;
  r.passage = true;
  mood(r, 3);
  return {};
}

std::string buyPass(Civ& civ, Rival& r) {
  if (std::string why = buyPassBlock(civ, r); !why.empty()) return why;
  // Taken before the pass and the attitude change, so the price is the one that was just checked.
  civ.res[Civ::CREDITS] -= Chokes::passPrice(civ, r);
  r.passageDays = 360;
  mood(r, 2);
  return {};
}

void endTrade(Civ& civ, Rival& r) {
  // Without a pact there is nothing to break, and calling again costs no attitude or reputation.
  // Breaking one costs 8 attitude, twice what signing gave.
  if (!r.trade) return;
  r.trade = false;
  mood(r, -8);
  rep(civ, -2);
}

void endCohab(Civ& civ, Rival& r) {
  if (!r.cohabit) return;
  r.cohabit = false;
  mood(r, -20);
  rep(civ, -8);
}

void endLease(Civ& civ, Rival& r, bool atFault) {
  if (r.leaseSys < 0) return;
  r.leaseSys = -1;
  r.leaseWorld.clear();
  r.leaseRent = 0;
  // The lease is cleared in either case; only a player at fault pays in attitude and reputation.
  if (!atFault) return;
  mood(r, -15);
  rep(civ, -5);
}

void giveUpLease(Civ& civ, Rival& r) {
  // endLease has the same test, but without this one the good will would be taken back where no
  // lease exists.
  if (r.leaseSys < 0) return;
  endLease(civ, r, false);
  mood(r, -LEASE_GOOD_WILL);
}

void endTenancy(Rival& r) {
  r.rentSys = -1;
  r.rentWorld.clear();
  r.rentIncome = 0;
}

void endPassage(Rival& r) {
  if (!r.passage) return;
  r.passage = false;
  mood(r, -8);
}

// ---- gestures

std::string chartsBlock(const Civ& civ, const Rival& r) {
  if (r.chartsShared) return "Charts already shared";
  // Attitude is named before money, so the player doesn't save up for an offer that would be
  // turned down.
  const std::string why = moodNeed(r, 0);
  return why.empty() ? creditsNeed(civ, CHARTS_PRICE) : why;
}

std::string shareCharts(Civ& civ, Rival& r) {
  if (std::string why = chartsBlock(civ, r); !why.empty()) return why;
  civ.res[Civ::CREDITS] -= CHARTS_PRICE;
  r.chartsShared = true;
  mood(r, 5);
  // Without a galaxy the charts are still paid for and count as shared; there are just no systems
  // to mark.
  if (!civ.galaxy) return {};
  // Reveals the systems within 2 hops of any system of the rival. A negative distance means out of
  // range.
  const std::vector<int> near = civ.galaxy->hops(Rivals::systemsOf(civ, r.id), 2);
  for (size_t sys = 0; sys < near.size(); ++sys)
    if (near[sys] >= 0) civ.seen.insert(int(sys));
  return {};
}

static double openScience(const Civ& civ) {
  // Open science halves both prices, to 200 credits and 125 structurals.
  return Doctrine::is(civ, Doctrine::KNOWLEDGE, Doctrine::OPEN_SCIENCE) ? 0.5 : 1;
}
double instituteCr(const Civ& civ) { return 400 * openScience(civ); }
double instituteMetal(const Civ& civ) { return 250 * openScience(civ); }

std::string instituteBlock(const Civ& civ, const Rival& r) {
  if (r.institute) return "Already built";
  if (!r.trade) return "Needs a trade pact first";
  if (std::string why = moodNeed(r, 25 + secrecy(civ)); !why.empty()) return why;
  // If either resource is short, the text names both prices.
  if (civ.res[Civ::CREDITS] >= instituteCr(civ) && civ.res[Civ::STRUCTURALS] >= instituteMetal(civ))
    return {};
  return "Needs " + Civ::fmt(instituteCr(civ)) + " credits and " + Civ::fmt(instituteMetal(civ)) +
         " structurals";
}

std::string buildInstitute(Civ& civ, Rival& r) {
  if (std::string why = instituteBlock(civ, r); !why.empty()) return why;
  civ.res[Civ::CREDITS] -= instituteCr(civ);
  civ.res[Civ::STRUCTURALS] -= instituteMetal(civ);
  r.institute = true;
  mood(r, 8);
  rep(civ, 2);
  return {};
}

std::string giftBlock(const Civ& civ) { return creditsNeed(civ, GIFT_PRICE); }

// The friendlier they are, and the more often it happens, the less a gift says.
std::string gift(Civ& civ, Rival& r) {
  if (std::string why = giftBlock(civ); !why.empty()) return why;
  civ.res[Civ::CREDITS] -= GIFT_PRICE;
  // At attitude 0 or below a first gift adds 8. At 50, within the cooldown, it adds 0.35 × 8 × 0.5
  // = 1.4, and at 100 nothing. The cooldown has to be read before it is restarted below.
  mood(r, (r.giftCooldown > 0 ? 0.35 : 1) * 8 * (1 - std::max(0.0, r.mood) / 100));
  r.giftCooldown = 30;
  return {};
}

}  // namespace Diplomacy

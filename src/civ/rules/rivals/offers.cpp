// What rivals propose, and people who move between worlds.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"

namespace Diplomacy {

const std::array<std::string_view, 9> OFFER_NAMES{
    "",      "Trade pact",        "Cohabitation treaty", "Take in migrants", "A lease on your world",
    "Peace", "A favour returned", "Passage rights",      "A year's passage"};

// Overwrites any offer that still stands, so a rival has one open at a time. What amount means
// depends on the kind: people for TAKE_MIGRANTS, credits a month for RENT_ROOM, credits the player
// pays for FAVOUR and receives for BUY_PASSAGE.
void propose(Rival& r, int kind, int system, std::string_view world, double amount) {
  r.proposalKind = kind;
  r.proposalSys = system;
  r.proposalWorld = world;
  r.proposalValue = amount;
  r.proposalDays = 30;
  ++r.proposals;
}

// A negative kind clears whatever stands; otherwise the offer goes only if it is of that kind.
// That lets move drop a request for migrants without wiping out, say, an offer of peace.
void clearOffer(Rival& r, int kind) {
  if (kind >= 0 && r.proposalKind != kind) return;
  r.proposalKind = NO_OFFER;
  r.proposalSys = -1;
  r.proposalWorld.clear();
  r.proposalValue = r.proposalDays = 0;
}

std::string offerText(const Civ& civ, const Rival& r) {
  const std::string they = "The " + r.name, amount = Civ::fmt(r.proposalValue);
  switch (r.proposalKind) {
    case TRADE_PACT:
      return they + " propose a trade pact: about " + Civ::fmt(civ.tradeIncome(r)) +
             " credits a day for you, and warmer relations.";
    case COHABITATION:
      return they +
             " propose a cohabitation treaty: each of you may settle the other's worlds, sharing them zone "
             "by zone.";
    case TAKE_MIGRANTS:
      return they + " are crowded at home and ask you to take in " + Civ::fmtPop(r.proposalValue) +
             " of their people on " + r.proposalWorld + ". They would share the work and your gratitude.";
    case RENT_ROOM:
      return they + " ask to rent room on " + r.proposalWorld + " for " + amount +
             " credits a month. Their people would live beside yours, taking part of its room, and share its "
             "output.";
    case PEACE:
      return they +
             " are tired of the war and offer peace: the fighting stops, and a truce holds for a year.";
    case FAVOUR:
      return they + " backed you in the war. Now they ask for " + amount +
             " credits in return. Paying keeps a friend and your good name; refusing does neither.";
    case PASSAGE_RIGHTS:
      return "Your gates stand in the " + r.name +
             "'s way, and theirs in yours. They propose passage rights: each of you opens its gates and "
             "wormhole ports to the other, whatever either has set.";
    case BUY_PASSAGE:
      return "Your gates stand in the " + r.name + "'s way. They offer " + amount +
             " credits for a year's passage: their ships go through your gates and ports freely, without "
             "tolls.";
    default: return {};
  }
}

// ---- answers

static std::string takeMigrants(Civ& civ, Rival& r) {
  Colony* c = civ.colony(r.proposalSys, r.proposalWorld);
  // The world named in the offer may be lost or inactive by now, so the roomiest one takes its
  // place.
  if (!c || !c->active) c = roomiest(civ);
  if (!c) return "None of your worlds has room for them now";
  // Rounded down, and no more than fits: an offer of 50 to a world with pop 62.5 and cap 100
  // becomes 37.
  const double people = std::floor(std::min(r.proposalValue, std::max(0.0, c->cap - c->pop)));
  if (people <= 0) return "There's no room left on " + c->world;
  move(civ, r, *c, people);
  return {};
}

static std::string takeTenants(Civ& civ, Rival& r) {
  const Colony* c = civ.colony(r.proposalSys, r.proposalWorld);
  // The offer can outlive the facts: the world must still be the player's, and no rival may live
  // on it yet. Failing here changes nothing.
  if (!c || civ.rivalAt(c->sys, c->world)) return "That world isn't free for them any more";
  r.rentSys = c->sys;
  r.rentWorld = c->world;
  r.rentIncome = r.proposalValue;
  RCol theirs;
  theirs.rival = r.id;
  theirs.sys = c->sys;
  theirs.world = c->world;
  theirs.type = c->type;
  theirs.moon = c->moon;
  theirs.mass = c->mass;
  theirs.pop = 15;
  theirs.cap = 1;  // until their next day
  civ.rivalColonies.push_back(std::move(theirs));
  mood(r, 6);
  rep(civ, 1);
  return {};
}

// Returns why the offer can't be taken, or an empty string once it is done. A failure leaves the
// offer open: with 150 credits, a favour of 200 changes nothing. Clearing comes last because it
// zeroes the proposalValue that the cases read.
std::string accept(Civ& civ, Rival& r) {
  std::string why;
  switch (r.proposalKind) {
    case TRADE_PACT:
      r.trade = true;
      mood(r, 5);
      break;
    case COHABITATION:
      r.cohabit = true;
      mood(r, 6);
      rep(civ, 2);
      break;
    case TAKE_MIGRANTS: why = takeMigrants(civ, r); break;
    case RENT_ROOM: why = takeTenants(civ, r); break;
    case PEACE: War::makePeace(civ, r); break;
    case FAVOUR:
      if (civ.res[Civ::CREDITS] < r.proposalValue)
        return "You need " + Civ::fmt(r.proposalValue) + " credits";
      civ.res[Civ::CREDITS] -= r.proposalValue;
      mood(r, 10);
      rep(civ, 2);
      break;
    case PASSAGE_RIGHTS:
      r.passage = true;
      mood(r, 5);
      break;
    case BUY_PASSAGE:
      civ.res[Civ::CREDITS] += r.proposalValue;
      r.passageGrant = 360;
      mood(r, 4);
      break;
    default: return "Nothing to answer";
  }
  if (why.empty()) clearOffer(r);
  return why;
}

void decline(Civ& civ, Rival& r) {
  if (r.proposalKind == NO_OFFER) return;
  // Refusing costs 20 mood for a favour, 5 for migrants and 3 for the rest. This and the next line
  // read the kind, so the offer is cleared after them.
  mood(r, r.proposalKind == FAVOUR ? -20 : r.proposalKind == TAKE_MIGRANTS ? -5 : -3);
  if (r.proposalKind == FAVOUR) rep(civ, -3);
  clearOffer(r);
}

// ---- people who move. Only room for more than 30 million counts.

Colony* roomiest(Civ& civ) {
  Colony* best = nullptr;
  // Starting at 30 makes the limit and the search one test: with 30, 31 and 45 free, the 30 never
  // counts and the 45 wins. The result is null when no world qualifies, and on a tie the first one
  // stays.
  double most = 30;
  for (Colony& c : civ.colonies) {
    if (!c.active || !c.connected || c.hungry || c.cap - c.pop <= most) continue;
    best = &c;
    most = c.cap - c.pop;
  }
  return best;
}

// The cast picks the overload above, which writes nothing, so const callers share one search.
static const Colony* roomiest(const Civ& civ) { return roomiest(const_cast<Civ&>(civ)); }

static const RCol* theirRoomiest(const Civ& civ, const Rival& r) {
  const RCol* best = nullptr;
  double most = 30;
  for (const RCol& c : civ.rivalColonies) {
    if (c.rival != r.id || c.cap - c.pop <= most) continue;
    best = &c;
    most = c.cap - c.pop;
  }
  return best;
}

// Goes by fullness, not headcount: 95 of 100 beats 184 of 200. Testing the cap first keeps the
// division from zero.
const Colony* crowdedColony(const Civ& civ) {
  const Colony* best = nullptr;
  double fullest = 0.9;
  for (const Colony& c : civ.colonies) {
    if (!c.active || c.cap <= 0 || c.pop < 60 || c.pop / c.cap <= fullest) continue;
    best = &c;
    fullest = c.pop / c.cap;
  }
  return best;
}

// The smallest of three limits, cut to a whole number: 8% of the rival's people, 400, and half the
// free room. A rival of 2000 could send 160, but a world with 200 free takes 100.
int migrantsNow(const Civ& civ, const Rival& r) {
  const Colony* c = roomiest(civ);
  return c ? int(std::min({0.08 * civ.rivalPop(r.id), 400.0, (c->cap - c->pop) / 2})) : 0;
}

// The crowded world holds at least 60 and theirs has over 30 free, so at least 6 go whenever both
// worlds exist.
int emigrantsNow(const Civ& civ, const Rival& r) {
  const Colony* from = crowdedColony(civ);
  const RCol* to = theirRoomiest(civ, r);
  return from && to ? int(std::min({0.1 * from->pop, 300.0, (to->cap - to->pop) / 2})) : 0;
}

double emigrantsPay(const Civ& civ, double people) {
  return 0.2 * people * (Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::DIASPORA) ? 2 : 1);
}

// Checks shared by both directions. Arrivals and departures set the same cooldown, so taking
// people in also holds up sending them out. Rounding up counts a part of a day as a whole one.
static std::string moveBlock(const Civ& civ, const Rival& r) {
  if (r.emigrationCooldown > 0)
    return "People moved recently · again in " + wholeDays(std::ceil(r.emigrationCooldown));
  return Doctrine::is(civ, Doctrine::FOREIGN_POLICY, Doctrine::ISOLATION)
             ? "Your doctrine of Isolation forbids it"
             : "";
}

// Returns the first reason that applies, or empty when migrants may come. The room check is what
// lets welcomeMigrants use roomiest without testing for null.
std::string welcomeBlock(const Civ& civ, const Rival& r) {
  if (std::string why = moveBlock(civ, r); !why.empty()) return why;
  if (Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::CLOSED_DOORS))
    return "Your doctrine of Closed Doors forbids it";
  if (!crowded(civ, r)) return "They have room enough at home";
  return roomiest(civ) ? moodNeed(r, -5) : "None of your worlds has room to spare";
}

std::string emigrateBlock(const Civ& civ, const Rival& r) {
  if (std::string why = moveBlock(civ, r); !why.empty()) return why;
  if (!crowdedColony(civ)) return "None of your worlds is crowded";
  return theirRoomiest(civ, r) ? moodNeed(r, 5) : "They have no room to take anyone";
}

std::string welcomeMigrants(Civ& civ, Rival& r) {
  if (std::string why = welcomeBlock(civ, r); !why.empty()) return why;
  move(civ, r, *roomiest(civ), migrantsNow(civ, r));
  return {};
}

// They come from the fullest worlds, a third of a world's people at most.
void move(Civ& civ, Rival& r, Colony& colony, double people) {
  if (people <= 0) return;
  double left = people;
  // Up to four draws, each from the world that is fullest at that moment. To find 50 people in
  // worlds at 100 of 100 and 90 of 100, the first gives 30 and drops to 70, then the second gives
  // the other 20. Worlds under 40 people are left alone.
  for (int i = 0; i < 4 && left > 0.5; ++i) {
    RCol* from = nullptr;
    double fullest = 0;
    for (RCol& c : civ.rivalColonies) {
      const double full = c.pop / std::max(1.0, c.cap);
      if (c.rival != r.id || c.pop < 40 || full <= fullest) continue;
      from = &c;
      fullest = full;
    }
    if (!from) break;
    const double taken = std::min(left, 0.3 * from->pop);
    from->pop -= taken;
    left -= taken;
  }
  // Only people really taken arrive: if 50 were wanted and 41 found, 41 settle.
  colony.pop += people - left;
  r.emigrationCooldown = 180;
  const bool welcoming = Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::WELCOMING);
  mood(r, welcoming ? 15 : 10);
  rep(civ, welcoming ? 3 : 1);
  clearOffer(r, TAKE_MIGRANTS);
  civ.tell(Civ::fmtPop(people - left) + " " + r.name + " migrants settled on " + colony.world);
}

std::string sendEmigrants(Civ& civ, Rival& r) {
  if (std::string why = emigrateBlock(civ, r); !why.empty()) return why;
  // The number and the world are fixed before any pop changes, since the searches read pop: a
  // later lookup could find another world, or none.
  const double people = emigrantsNow(civ, r);
  auto* from = const_cast<Colony*>(crowdedColony(civ));
  const_cast<RCol*>(theirRoomiest(civ, r))->pop += people;
  from->pop -= people;
  const double paid = emigrantsPay(civ, people);
  civ.res[Civ::CREDITS] += paid;
  r.emigrationCooldown = 180;
  mood(r, Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::DIASPORA) ? 10 : 4);
  civ.tell(Civ::fmtPop(people) + " of your people left " + from->world + " to join the " + r.name +
           " · they paid " + Civ::fmt(paid) + " credits");
  return {};
}

}  // namespace Diplomacy

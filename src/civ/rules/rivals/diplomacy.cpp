// How a rival's mood moves from day to day, and what it comes to ask.
#include "civ/rules/rivals/diplomacy.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/arms.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/rivals.h"

namespace Diplomacy {

// A mood stays within -100 and 100, whatever the size of a shock.
void mood(Rival& r, double by) { r.mood = std::clamp(r.mood + by, -100.0, 100.0); }

// Only losses are scaled by the doctrine's factor; gains count in full. The result stays between 0
// and 100.
void rep(Civ& civ, double by) {
  civ.reputation = std::clamp(civ.reputation + (by < 0 ? by * Doctrine::repLoss(civ) : by), 0.0, 100.0);
}

std::string moodNeed(const Rival& r, double need) {
  if (r.mood >= need) return {};
  const auto sign = [](double value) {
    const std::string text = Civ::fixed(value, 0);
    return text[0] == '-' ? text : "+" + text;
  };
  // The present mood is rounded down, so that 19.6 against a need of 20 reads "+19" and not a
  // puzzling "+20".
  return "Needs an attitude of " + sign(need) + " or better (now " + sign(std::floor(r.mood)) + ")";
}

// The mood that a rival drifts towards, before agreements and tensions are added in
// RelationDay::run. A reputation of 50 is neutral and every 5 points shift it by one: 80 gives +6,
// 20 gives -6.
double target(const Civ& civ, const Rival& r) {
  return r.trust + (civ.reputation - 50) / 5 + Doctrine::attitude(civ) - Arms::chill(civ);
}

// Full means more than nine tenths of the summed capacity. A rival without colonies has no people
// and no room, and 0 > 0 is false, so it isn't crowded.
bool crowded(const Civ& civ, const Rival& r) {
  double room = 0;
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == r.id) room += c.cap;
  return civ.rivalPop(r.id) > 0.9 * room;
}

// Adds up the worlds with a longer way, gate by gate, so a world behind two of the player's gates
// counts twice. Rivals with free passage aren't hurt at all.
int hurtBy(const Civ& civ, const Rival& r) {
  if (!civ.galaxy || Chokes::exempt(r)) return 0;
  int uses = 0;
  for (const Chokes::Burden& b : Chokes::yoursOn(civ, r)) uses += b.longer;
  return uses;
}

// The first reason that applies wins, so the order ranks them: war hides everything else, and want
// of room comes before swarms and trade.
std::string wants(const Civ& civ, const Rival& r) {
  if (r.atWar) return "They are at war with you";
  if (crowded(civ, r)) return "Their worlds are full: they want room for their people";
  if (r.swarmCount > 0)
    return r.species == ROBOTIC ? "They covet the power of your Dyson swarm"
                                : "Your Dyson swarm darkens a star near them: it frightens them";
  if (!r.trade) return "They would welcome trade";
  if (!r.cohabit && r.mood >= 20) return "They are open to sharing worlds";
  return r.borderCount > 0 ? "They want you to keep your distance from their borders" : "They are content";
}

// ---- the day

namespace {

class RelationDay {
 public:
  RelationDay(Civ& civ, Rival& r, Random& random, double days) : civ(civ), r(r), random(random), days(days) {}

  void run() {
    r.giftCooldown = std::max(0.0, r.giftCooldown - days);
    r.emigrationCooldown = std::max(0.0, r.emigrationCooldown - days);
    // The cooldowns above run even before first contact; moods, agreements and offers wait for it.
    if (!r.met) return;
    double goal = target(civ, r) + (r.trade ? 12 : 0) + (r.cohabit ? 10 : 0) + (r.institute ? 6 : 0) +
                  (r.leaseSys >= 0 || r.rentSys >= 0 ? 4 : 0);
    // Both calls also change state: they may shock the mood at once and they store today's counts.
    // Call each just once a day.
    goal -= borders() + swarms();
    // The mood closes 1% of its gap to the goal each day: from 10 towards 30 it gains 0.2. The cap
    // of 1 keeps a step of more than 100 days from overshooting.
    mood(r, std::min(1.0, 0.01 * days) * (goal - r.mood));
    const double most = Doctrine::repCap(civ);
    // Agreements mend reputation slowly, a point in 250 days. The check against the cap comes
    // first, so a reputation already above it isn't pulled down.
    if ((r.trade || r.cohabit) && civ.reputation < most)
      civ.reputation = std::min(most, civ.reputation + 0.004 * days);
    endAgreements();
    if (r.proposalKind != NO_OFFER)
      ageProposal();
    else if (!r.atWar)
      consider();
  }

 private:
  void tell(const std::string& rest) { civ.tell("The " + r.name + rest); }

  // How much the player's colonies at their borders weigh on them. Worlds that both live on are no border.
  double borders() {
    // Counts systems, not colonies, within one jump of a world that is the rival's alone. Each
    // weighs on the goal for as long as it stays, and each new one also gives a single shock.
    if (!civ.galaxy) return 0;
    std::vector<int> theirs;
    for (const RCol& c : civ.rivalColonies)
      if (c.rival == r.id && !civ.colony(c.sys, c.world)) theirs.push_back(c.sys);
    const std::vector<int> near = civ.galaxy->hops(theirs, 1);
    std::set<int> systems;
    for (const Colony& c : civ.colonies)
      if (civ.inGalaxy(c.sys) && near[size_t(c.sys)] >= 0 && !Rivals::colony(civ, r.id, c.sys, c.world))
        systems.insert(c.sys);
    const int now = int(systems.size());
    const double care = Doctrine::border(civ);
    if (now > r.borderCount && !r.atWar) {
      mood(r, -6 * care * (now - r.borderCount));
      tell(" are uneasy: your colonies are reaching their borders");
    }
    // Stored in wartime too, so colonies founded during a war cause no late shock once peace
    // comes.
    r.borderCount = now;
    return 5 * care * now;
  }

  // Weighs the grown swarms within three jumps of the rival. One past stage 3 and one below give a
  // weight of 3 and a tension of 14, or 21 for robots, whose shock is then -10.5.
  double swarms() {
    const auto mature = civ.megaSwarms();
    const std::vector<int> theirs = Rivals::systemsOf(civ, r.id);
    const std::vector<int> near =
        civ.galaxy && !mature.empty() ? civ.galaxy->hops(theirs, 3) : std::vector<int>();
    int weight = 0;
    double tension = 0;
    std::string star;
    for (const auto& [sys, stage] : mature) {
      if (!civ.inGalaxy(sys) || near[size_t(sys)] < 0) continue;
      weight += stage > 3 ? 2 : 1;
      tension += stage > 3 ? 10 : 4;
      star = civ.systemName(sys);
    }
    if (r.species == ROBOTIC) tension *= 1.5;
    // The first count is only remembered, so swarms that stood before contact cause no shock. As
    // late stages weigh double, a swarm that grows past stage 3 raises the weight too.
    if (weight > r.swarmCount && r.swarmCounted) {
      mood(r, -0.5 * tension);
      tell(r.species == ROBOTIC
               ? " covet the power of your swarm at " + star + ": they want a share of that star"
               : " are alarmed: your swarm at " + star + " is darkening a star near their worlds");
    }
    r.swarmCount = weight;
    r.swarmCounted = true;
    return tension;
  }

  void endAgreements() {
    // Room is rented as long as its owner and its tenants live there.
    if (r.leaseSys >= 0 && !Rivals::colony(civ, r.id, r.leaseSys, r.leaseWorld)) endLease(civ, r, false);
    // A tenancy needs both the player's colony and the rival's on that world; when either is gone,
    // it ends.
    if (r.rentSys >= 0 &&
        !(civ.colony(r.rentSys, r.rentWorld) && Rivals::colony(civ, r.id, r.rentSys, r.rentWorld)))
      endTenancy(r);
    if (r.trade && r.mood < -30) {
      r.trade = false;
      tell(" ended the trade pact");
    }
    if (r.cohabit && r.mood < -5) {
      r.cohabit = false;
      r.brokeTreatyDays = 365;
      tell(
          " withdrew from the cohabitation treaty · those already sharing worlds stay. A broken treaty: for "
          "a year, grounds for war");
    }
    // Debt is tested before mood: then the player is at fault, and the rival's withdrawal isn't
    // marked as a broken treaty. The messages name leaseWorld, so they go out before endLease.
    if (r.leaseSys >= 0 && civ.inDebt) {
      tell(" ended your lease on " + r.leaseWorld + ": the rent went unpaid");
      endLease(civ, r, true);
    } else if (r.leaseSys >= 0 && r.mood < -20) {
      r.brokeTreatyDays = 365;
      tell(" ended your lease on " + r.leaseWorld + ". A broken treaty: for a year, grounds for war");
      endLease(civ, r, false);
    }
  }

  // An offer left to lapse costs 2 mood. An unpaid favour costs 15 more, and some reputation.
  void ageProposal() {
    r.proposalDays -= days;
    if (r.proposalDays > 0) return;
    if (r.proposalKind == FAVOUR) {
      mood(r, -15);
      rep(civ, -2);
      tell(" feel used: you never repaid their help in the war");
    }
    mood(r, -2);
    clearOffer(r);
  }

  void consider() {
    r.nextProposalDays -= days;
    if (r.nextProposalDays > 0) return;
    const bool full = crowded(civ, r);
    const double dice = random.nextDouble();
    // The next wait is set before any choice, so a day that yields no offer still uses up its
    // turn. Crowded rivals return after 45 to 105 days, others after 90 to 210.
    r.nextProposalDays = full ? 45 + 60 * dice : 90 + 120 * dice;
    if (Doctrine::is(civ, Doctrine::FOREIGN_POLICY, Doctrine::ISOLATION)) return;
    const bool welcome = !Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::CLOSED_DOORS);
    if (full && r.mood >= -5 && r.emigrationCooldown <= 0 && welcome && askForRoom()) return;

    if (const int hurt = hurtBy(civ, r); hurt >= 1 && r.mood >= -45) {
      // A rival with gates of its own and a tolerable mood offers passage for passage; otherwise
      // it offers credits, from 120 for one world to 320 for six or more.
      if (r.mood >= -15 && !Chokes::gatesOf(civ, r).empty())
        propose(r, PASSAGE_RIGHTS);
      else
        propose(r, BUY_PASSAGE, -1, {}, 80 + 40 * std::min(hurt, 6));
    } else if (r.trade && !r.cohabit && r.mood >= 30) {
      propose(r, COHABITATION);
    } else if (!r.trade && r.mood >= 0) {
      propose(r, TRADE_PACT);
    }
  }

  // Returns false when nothing was proposed, so that consider can go on to other offers. Renting
  // needs a mood of 0 and a coin toss; otherwise they ask to send migrants, but not for fewer than
  // 20.
  bool askForRoom() {
    const Room tenancy = r.rentSys < 0 ? tenantTarget(civ, r) : Room();
    const Colony* open = roomiest(civ);
    if (tenancy.colony && r.mood >= 0 && random.nextBoolean()) {
      propose(r, RENT_ROOM, tenancy.colony->sys, tenancy.colony->world, rentFor(tenancy.room));
      return true;
    }
    const int migrants = migrantsNow(civ, r);
    if (!open || migrants < 20) return false;
    propose(r, TAKE_MIGRANTS, open->sys, open->world, migrants);
    return true;
  }

  Civ& civ;
  Rival& r;
  Random& random;
  const double days;
};

}  // namespace

void daily(Civ& civ, Rival& rival, Random& random, double days) {
  if (!rival.eliminated) RelationDay(civ, rival, random, days).run();
}

}  // namespace Diplomacy

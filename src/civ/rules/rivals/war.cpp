// Wars: how they begin, where they are fought, and how they end.
#include "civ/rules/rivals/war.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/lost_world.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"
#include "store/text.h"

namespace War {

// Indexed by cause, so the rows must keep the order of the cause constants. The first number picks
// one of the three verdicts in declare, the second is the reputation lost, the third scales how
// fast the player's people tire. The last row serves wars that rivals start.
const std::array<Cause, 7> CAUSES{{{"No reason: a land grab", "a land grab", 0, 20, 1.5, -30},
                                   {"Our people need room", "room for your people", 1, 10, 1, 5},
                                   {"Taking back our worlds", "taking back your worlds", 1, 10, 1, 5},
                                   {"They broke a treaty", "a broken treaty", 2, 3, 0.7, 30},
                                   {"They attacked us", "their attack on you", 2, 3, 0.7, 30},
                                   {"They blockade us", "their blockade", 1, 6, 0.85, 18},
                                   {"Defending ourselves", "defence", 2, 0, 0.7, 40}}};

// ---- state

int embargoes(const Civ& civ) {
  // Goes by the running trade freeze, not by the rival's stance.
  return int(std::count_if(civ.rivals.begin(), civ.rivals.end(),
                           [](const Rival& r) { return !r.eliminated && r.tradeFreeze > 0; }));
}

// Weariness 0.5 gives 0.4; the cap is reached at 0.875.
double unrest(const Civ& civ) { return std::min(0.7, 0.8 * civ.warWeariness); }

// ---- declaring

std::string declareBlock(const Civ& civ, const Rival& r) {
  if (r.eliminated) return "They are gone";
  if (r.atWar) return "You are already at war";
  // Rounded up, so that a truce with a few hours left still shows one day.
  if (r.truceDays > 0) return "A truce holds for " + count(int(std::ceil(r.truceDays)), "more day");
  return civ.warFleet < 1 ? "You have no warships to fight with" : "";
}

// An empty answer means that the cause may be used. DEFENCE falls to the default and stays barred,
// since start sets it for wars that rivals begin.
std::string reasonBlock(const Civ& civ, const Rival& r, int cause) {
  switch (cause) {
    case LAND_GRAB: return {};
    case ROOM: return civ.overcrowded || civ.crowdShare() >= 0.05 ? "" : "Your worlds aren't crowded";
    case OUR_WORLDS: return claimsHeld(civ, r) ? "" : "They hold none of your former worlds";
    case BROKEN_TREATY: return r.brokeTreatyDays > 0 ? "" : "They haven't broken a treaty with you";
    case THEIR_ATTACK: return r.attackedDays > 0 ? "" : "They haven't attacked you";
    case BLOCKADE: return r.blockadeGrievance > 0 ? "" : "They haven't closed a gate on you";
    default: return "-";
  }
}

int goalFor(const Civ& civ, const Rival& r, int cause) {
  switch (cause) {
    case ROOM: return 2;
    // As many worlds as they hold of the player's claims at this moment; later losses don't raise
    // the goal.
    case OUR_WORLDS: return std::max(1, claimsHeld(civ, r));
    case BROKEN_TREATY:
    case THEIR_ATTACK:
    case BLOCKADE: return 1;
    default: return NO_LIMIT;
  }
}

// Returns why it can't be done, or nothing on success. Both checks come before the first change,
// so a refusal leaves everything as it was.
std::string declare(Civ& civ, Rival& r, int cause) {
  if (std::string why = declareBlock(civ, r); !why.empty()) return why;
  if (std::string why = reasonBlock(civ, r, cause); !why.empty()) return why;
  r.trade = r.cohabit = false;
  Diplomacy::endLease(civ, r, false);
  r.mood = -100;
  const bool dominion = Doctrine::is(civ, Doctrine::DESTINY, Doctrine::DOMINION);
  // A land grab costs 20 reputation, or 10 under DOMINION.
  Diplomacy::rep(civ, -CAUSES[size_t(cause)].reputation * (dominion ? 0.5 : 1));
  // Cause, goal and count must be set before start, which fills them in only for wars begun by a
  // rival and whose choice of front reads the cause.
  r.warCause = cause;
  r.warGoal = goalFor(civ, r, cause);
  r.warTaken = 0;

  static constexpr std::array<std::string_view, 3> JUDGED{
      "With no reason given, your reputation falls hard",
      "Some will understand; your reputation suffers a little", "Most see it as just"};
  civ.tell("You declared war on the " + r.full() + " (" + std::string(CAUSES[size_t(cause)].brief) + "). " +
           std::string(JUDGED[size_t(CAUSES[size_t(cause)].strength)]));
  start(civ, r, true);
  react(civ, r, cause);
  return {};
}

// Shared by both sides' declarations. When the player begins the war, the caller must have set
// cause, goal and worlds taken.
void start(Civ& civ, Rival& r, bool byPlayer) {
  if (!byPlayer) {
    r.warCause = DEFENCE;
    r.warGoal = NO_LIMIT;
    r.warTaken = 0;
  }
  // An offer made in peacetime must not outlive the peace.
  Diplomacy::clearOffer(r);
  r.atWar = true;
  r.passage = false;
  r.passageDays = r.passageGrant = 0;
  // Must precede pickFront, which uses it to tell attacker from defender.
  r.playerStarted = byPlayer;
  r.warDays = 0;
  // Strength left from an earlier war is kept if it exceeds a fresh levy.
  r.warStrength = std::max(r.warStrength, theirLevy(civ, r));
  pickFront(civ, r);
}

std::string causeText(const Rival& r) {
  if (!r.playerStarted) return "They attacked you. Others see you as the defender";
  return "Your cause: " + std::string(CAUSES[size_t(r.warCause)].brief) +
         " · goal: " + (r.warCause == LAND_GRAB ? "no limit" : "up to " + count(r.warGoal, "world")) +
         " · taken " + std::to_string(r.warTaken);
}

// ---- claims

static std::string claim(int system, std::string_view world) { return Civ::key(system, world); }

bool claimed(const Rival& r, int system, std::string_view world) {
  // Semicolons around both sides make only whole entries match: "b" is not found in "a;bc".
  return (";" + r.claims + ";").find(";" + claim(system, world) + ";") != std::string::npos;
}

void addClaim(Rival& r, int system, std::string_view world) {
  if (!claimed(r, system, world)) r.claims += (r.claims.empty() ? "" : ";") + claim(system, world);
}

// Rebuilds the list without the entry, dropping empty pieces too. An unknown world changes
// nothing.
void dropClaim(Rival& r, int system, std::string_view world) {
  std::string rest;
  for (std::string_view entry : splitText(r.claims, ";"))
    if (!entry.empty() && entry != claim(system, world))
      rest += (rest.empty() ? "" : ";") + std::string(entry);
  r.claims = rest;
}

int claimsHeld(const Civ& civ, const Rival& r) {
  // Counts worlds that this rival holds now; a claim on a world in other hands adds nothing.
  return int(std::count_if(civ.rivalColonies.begin(), civ.rivalColonies.end(),
                           [&r](const RCol& c) { return c.rival == r.id && claimed(r, c.sys, c.world); }));
}

// ---- the front

// The nearest world to take. The player's home comes last: it is fought for only when nothing else is left.
void pickFront(Civ& civ, Rival& r) {
  // Cleared first, so that a negative frontSys means no target was found. considerWar relies on
  // this to call a war off.
  r.frontSys = -1;
  r.frontWorld.clear();
  r.siege = 0;
  if (!civ.galaxy) return;
  std::vector<int> sources = Rivals::systemsOf(civ, r.id);
  // Distances run from the attacker's worlds: the player's active colonies if the player began the
  // war, else the rival's.
  if (r.playerStarted) {
    sources.clear();
    for (const Colony& c : civ.colonies)
      if (c.active) sources.push_back(c.sys);
  }
  if (sources.empty()) return;
  const std::vector<int> away = civ.galaxy->hops(sources, 9999);
  // Higher than any distance plus the burden on the home world, so the first reachable world wins.
  std::pair<int, double> best{1 << 30, 0};
  const auto consider = [&](int sys, const std::string& world, int burden, double weight) {
    if (!civ.inGalaxy(sys) || away[size_t(sys)] < 0) return;
    // Fewest jumps first, then the lower weight. Of two rival worlds equally near, the less
    // populous is chosen; on a full tie the earlier one stays.
    const std::pair<int, double> score{away[size_t(sys)] + burden, weight};
    if (score >= best) return;
    best = score;
    r.frontSys = sys;
    r.frontWorld = world;
  };
  r.defending = !r.playerStarted;
  // The home world one jump away scores 100001 and so loses to a colony twelve jumps away.
  if (r.defending) {
    for (const Colony& c : civ.colonies)
      if (c.active) consider(c.sys, c.world, civ.isHome(c) ? 100000 : 0, 0);
    return;
  }
  // In a war to regain worlds, only claimed ones are targets while the rival holds some; after
  // that, the rest of its worlds are.
  const bool ours = r.warCause == OUR_WORLDS && claimsHeld(civ, r) > 0;
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == r.id && (!ours || claimed(r, c.sys, c.world))) consider(c.sys, c.world, 0, c.pop);
}

namespace {

// This and besiegedColony split on defending, so at most one of them finds a world. Null also
// means that the world at the front has changed hands or vanished.
RCol* besiegedRival(Civ& civ, const Rival& r) {
  return r.defending ? nullptr : Rivals::colony(civ, r.id, r.frontSys, r.frontWorld);
}

Colony* besiegedColony(Civ& civ, const Rival& r) {
  Colony* c = r.defending && r.frontSys >= 0 ? civ.colony(r.frontSys, r.frontWorld) : nullptr;
  // A colony that isn't active can't be besieged.
  return c && c->active ? c : nullptr;
}

// Both sides' weariness stays between 0 and 1; a negative amount lets them recover.
void tire(double& weariness, double by) { weariness = std::clamp(weariness + by, 0.0, 1.0); }

// More than the cause covered.
void overreach(Civ& civ, const Rival& enemy) {
  Diplomacy::rep(civ, -6);
  bool backers = false;
  for (Rival& r : civ.rivals) {
    // Rivals who haven't met the player don't judge, and an embargo is already the harshest
    // stance.
    if (&r == &enemy || !r.met || r.eliminated || r.stance == EMBARGO) continue;
    // Must be read before the stance is overwritten, as the message depends on it.
    backers = backers || r.stance > NEUTRAL;
    // Each time it goes one step further: first they condemn, and the next time those who
    // condemned impose an embargo.
    if (r.stance == CONDEMN) {
      setStance(civ, r, EMBARGO, false);
    } else {
      r.stance = CONDEMN;
      r.lentShips = 0;
      Diplomacy::mood(r, -10);
    }
  }
  civ.tell("You have taken more than your cause covered (" + count(enemy.warGoal, "world") +
           "). Your reputation falls" +
           (backers ? ", and those who backed you now condemn you" : ", and the galaxy turns against you"));
}

void takeFromRival(Civ& civ, Rival& r, const RCol& lost) {
  // A copy, because lost refers into the list that the next step erases from.
  const RCol world = lost;
  std::erase_if(civ.rivalColonies, [&world](const RCol& c) {
    return c.rival == world.rival && c.sys == world.sys && c.world == world.world;
  });
  if (r.rentSys == world.sys && r.rentWorld == world.world) Diplomacy::endTenancy(r);
  Colony* yours = civ.colony(world.sys, world.world);  // it may hold machines only
  // Three outcomes: an active colony of yours simply stays, a world your kind can live on gets
  // settlers, and otherwise the rival is gone but you gain no active colony.
  const bool shared = yours && yours->active, settled = !shared && civ.canSettle(world.type);
  if (settled) {
    // An inactive colony already there is revived with what it has rather than entered twice.
    if (!yours) {
      yours = &civ.colonies.emplace_back();
      yours->sys = world.sys;
      yours->sysName = civ.systemName(world.sys);
      yours->world = world.world;
      yours->type = world.type;
      yours->moon = world.moon;
      yours->mass = world.mass;
    }
    yours->pop = 20;
    yours->active = true;
  }
  ++civ.worldsTaken;
  ++r.warTaken;
  // Read before the claim is dropped, since the message tells a return from a conquest.
  const bool ours = claimed(r, world.sys, world.world);
  dropClaim(r, world.sys, world.world);
  tire(r.weariness, 0.15);
  // A victory eases the player's people a little, while the loss wears the rival down.
  tire(civ.warWeariness, -0.05);
  civ.tell((ours ? "You took back " : "You took ") + world.world + " from the " + r.name +
           ". Its people fled" +
           (shared    ? "; your own people stay"
            : settled ? "; your settlers move in"
                      : ", but your kind can't live there"));
  // With a goal of 2 the third world is the first to cost, and each further one costs again. A
  // land grab has no such limit.
  if (r.playerStarted && r.warCause != LAND_GRAB && r.warTaken > r.warGoal) overreach(civ, r);
  // The war goes on at the next world; a rival without worlds falls instead.
  if (civ.rivalWorlds(r.id)) return pickFront(civ, r);

  civ.tell("The " + r.full() + " is no more");
  Rivals::fall(civ, r);
}

// The home world is never handed over. It loses a tenth of its people, down to no less than 1, and
// one level each of farm and mine.
void holdHome(Civ& civ, Rival& r, Colony& home) {
  home.pop = std::max(1.0, home.pop * 0.9);
  home.farmLevel = std::max(0, home.farmLevel - 1);
  home.mineLevel = std::max(0, home.mineLevel - 1);
  tire(civ.warWeariness, 0.12);
  // The assault is thrown back but not broken: the siege has to climb from 0.3 to 1 again.
  r.siege = 0.3;
  civ.tell("The " + r.name + " broke through to " + home.world +
           "! Your homeworld holds, but they burned what they could reach before falling back");
}

void loseToRival(Civ& civ, Rival& r, const Colony& lost) {
  // Copied because the original is erased from civ.colonies in the next step, while its data is
  // needed to the end.
  const Colony world = lost;
  std::erase_if(civ.colonies,
                [&world](const Colony& c) { return c.sys == world.sys && c.world == world.world; });
  // Craft placed on the lost world go to the back, and the others keep their order.
  const auto taken =
      std::stable_partition(civ.craft.begin(), civ.craft.end(), [&world](const Civ::CraftPtr& c) {
        return !(c->placed && c->sys == world.sys && c->world == world.world);
      });
  // Moved to lostCraft before the emptied tail is erased, so the craft live on there.
  std::move(taken, civ.craft.end(), std::back_inserter(civ.lostCraft));
  civ.craft.erase(taken, civ.craft.end());
  loseWorld(civ, world.sys, world.world);

  // The rival may already have a colony on this world; then the people are added to it.
  RCol* theirs = Rivals::colony(civ, r.id, world.sys, world.world);
  if (!theirs) {
    theirs = &civ.rivalColonies.emplace_back();
    theirs->rival = r.id;
    theirs->sys = world.sys;
    theirs->world = world.world;
    theirs->type = world.type;
    theirs->moon = world.moon;
    theirs->mass = world.mass;
    theirs->cap = std::max(1.0, world.cap);
  }
  // 30% of the people stay under the new rule, but at least 15: a colony of 100 adds 30, one of 40
  // adds 15.
  theirs->pop += std::max(15.0, 0.3 * world.pop);
  ++civ.worldsLost;
  // This claim is what later lets the player declare war to take the world back.
  addClaim(r, world.sys, world.world);
  tire(civ.warWeariness, 0.2);
  tire(r.weariness, -0.05);
  civ.tell("The " + r.name + " took " + world.world +
           "! Your people there fled or live under their rule now");
  // The old front is now the rival's own world, so the next target must be found.
  pickFront(civ, r);
}

// A besieged colony loses people, and sooner or later a farm or a mine.
void suffer(Colony& c, Random& random, double days) {
  // About 4% in ten days, never below 1.
  c.pop = std::max(1.0, c.pop * (1 - 0.004 * days));
  // A 1% chance a day for each. A level of 0 skips the draw, so building levels affect the random
  // stream.
  if (c.farmLevel > 0 && random.nextDouble() < 0.01 * days) --c.farmLevel;
  if (c.mineLevel > 0 && random.nextDouble() < 0.01 * days) --c.mineLevel;
}

void fight(Civ& civ, Rival& r, Random& random, double days) {
  // The besieged world may have gone since the last day, so the front is chosen anew before
  // anything is counted.
  if (!besiegedRival(civ, r) && !besiegedColony(civ, r)) pickFront(civ, r);
  RCol* theirs = besiegedRival(civ, r);
  Colony* ours = besiegedColony(civ, r);
  const double patience = Doctrine::weariness(civ);
  // The rival raises 1.2% of a full levy a day for as long as the war lasts.
  r.warStrength += theirLevy(civ, r) * 0.012 * days;
  tire(civ.warWeariness, 0.002 * days * CAUSES[size_t(r.warCause)].weariness * patience);
  tire(r.weariness, 0.002 * days);
  // Without a front both sides still tire and the rival still arms, but there are no losses.
  if (!theirs && !ours) return;

  // Supply scales the fleet alone. The defences of a world count only for the side that is
  // besieged.
  const double yours =
      yourStrength(civ) * Logistics::supplyMul(civ, r) + (ours ? yourWorldDef(civ, *ours) : 0);
  const double enemy = theirStrength(r) + (theirs ? theirWorldDef(r, *theirs) : 0);
  const double attacker = r.playerStarted ? yours : enemy, defender = r.playerStarted ? enemy : yours;

  // Losses follow the other side's strength: 50 against plain ships of power 1 sink 0.3 a day.
  // Better ships and multipliers lower that, and no more can be lost than there are.
  const double lost = std::min(civ.warFleet, enemy * 0.006 * days / (yourMul(civ) * civ.fleetPower));
  // Uses strengths taken before either loss, so neither side gains by striking first.
  const double killed = std::min(r.warStrength, yours * 0.006 * days / theirMul(r));
  civ.warFleet -= lost;
  r.warStrength -= killed;
  tire(civ.warWeariness, 0.03 * lost * patience);
  tire(r.weariness, 0.03 * killed);

  if (attacker > 0.05) {
    // The siege advances while the attacker has over 45% of the combined strength. Equal sides
    // gain 0.0025 a day, some 400 days in all; three to one gains 0.015, about 67 days.
    r.siege += (attacker / std::max(1e-6, attacker + defender) - 0.45) * 0.05 * days;
    if (ours) suffer(*ours, random, days);
    if (theirs) theirs->pop = std::max(1.0, theirs->pop * (1 - 0.004 * days));
  } else {
    // An attacker with next to nothing left loses ground, and the world suffers no more that day.
    r.siege -= 0.02 * days;
  }
  r.siege = std::clamp(r.siege, 0.0, 1.0);
  if (r.siege < 1) return;
  // Just one of the two worlds is set here. Each call may erase it and choose another front, so
  // neither pointer may be used afterwards.
  if (theirs)
    takeFromRival(civ, r, *theirs);
  else if (civ.isHome(*ours))
    holdHome(civ, r, *ours);
  else
    loseToRival(civ, r, *ours);
}

// Whether a rival at peace attacks.
void considerWar(Civ& civ, Rival& r, Random& random, double days) {
  // The added 1 keeps a player without a fleet from causing a division by zero.
  const double odds = theirPotential(civ, r) / (yourStrength(civ) + 1);
  // Two motives: a blockade of over 90 days with poor relations and a slight edge, or crowding
  // with worse relations and a clear edge.
  const bool blockaded = r.blockadeDays > 90 && r.mood < -40 && odds > 1.1;
  const bool greedy = r.mood < -60 && Diplomacy::crowded(civ, r) && odds > 1.5;
  if (!r.met || r.truceDays > 0 || (!blockaded && !greedy)) return;
  // After 150 days of blockade the mean wait is 100 days; from 190 days on it stays at 60.
  const double wait = blockaded ? std::max(60.0, 250 - r.blockadeDays) : 250;
  if (random.nextDouble() >= days / wait) return;

  start(civ, r, false);
  // No world of the player can be reached, so the war is dropped before anyone is told.
  if (r.frontSys < 0) {
    r.atWar = false;
    return;
  }
  // For two years the player may name this attack as a cause for war; civDay counts it down.
  r.attackedDays = 730;
  civ.tell(Message::CRISIS, "The " + r.full() + " declare war on you" +
                                (blockaded ? " to break your blockade" : "") +
                                "! Their fleet is heading for " + r.frontWorld +
                                ". Build warships and defence platforms, or sue for peace");
  // Comes after the front is known to exist, so others don't react to a war that is called off.
  react(civ, r, DEFENCE);
}

}  // namespace

void day(Civ& civ, Rival& r, Random& random, double days) {
  if (r.eliminated) {
    r.atWar = false;
    return;
  }
  r.truceDays = std::max(0.0, r.truceDays - days);
  if (!r.atWar) {
    // In peace the fleet raised for war melts away by 0.2% a day and weariness fades.
    r.warStrength = std::max(0.0, r.warStrength * (1 - 0.002 * days));
    tire(r.weariness, -0.008 * days);
    considerWar(civ, r, random, days);
    return;
  }
  r.warDays += days;
  // War keeps relations at -60 or worse, whatever else would improve them.
  r.mood = std::min(r.mood, -60.0);
  fight(civ, r, random, days);
  // The fighting may have ended the war, and then there is no peace left to propose.
  if (!r.atWar) return;
  // Once quite weary, they offer peace with a chance of 3% a day, unless another offer is pending.
  if (r.weariness > 0.55 && r.proposalKind == Diplomacy::NO_OFFER && random.nextDouble() < 0.03 * days)
    Diplomacy::propose(r, Diplomacy::PEACE);
}

// ---- peace

bool theyAccept(const Civ& civ, const Rival& r) {
  // An attacker who after 90 days has hardly begun the siege gives up the hope of winning.
  const bool stalled = !r.playerStarted && r.siege < 0.15 && r.warDays > 90;
  // One reason is enough: they are tired, they have under 60% of the player's strength, or their
  // attack has stalled.
  return r.weariness > 0.35 || theirStrength(r) < 0.6 * yourStrength(civ) || stalled;
}

// Returns the reason for a refusal, or nothing once peace is made.
std::string offerPeace(Civ& civ, Rival& r) {
  if (!r.atWar) return "You are not at war";
  if (!theyAccept(civ, r))
    return "The " + r.name +
           " refuse: they think the war is going their way. Win at the front, or wear them down";
  makePeace(civ, r);
  return {};
}

// Clears the war itself but grants no truce and tells nobody; makePeace adds that.
void end(Civ& civ, Rival& r) {
  r.atWar = false;
  r.frontSys = -1;
  r.frontWorld.clear();
  r.siege = 0;
  favours(civ, r);
}

void makePeace(Civ& civ, Rival& r) {
  end(civ, r);
  r.truceDays = 365;
  // Lifts relations above the -60 at which a crowded rival would attack again.
  r.mood = std::max(r.mood, -45.0);
  Diplomacy::clearOffer(r, Diplomacy::PEACE);
  // Peace with one rival shortens every embargo to 100 days at most, the other rivals' included.
  for (Rival& other : civ.rivals) other.tradeFreeze = std::min(other.tradeFreeze, 100.0);
  civ.tell("Peace with the " + r.full() + " · a truce holds for a year");
}

// ---- what wars mean for the player's days

static void checkFreight(Civ& civ) {
  const std::vector<bool> cut = Routes::cutFreight(civ);
  for (size_t i = 0; i < cut.size(); ++i) {
    Freight& f = civ.freight[i];
    // Only a change is reported, so a line that stays cut isn't announced daily.
    if (cut[i] == f.cut) continue;
    f.cut = cut[i];
    // Lacks its first letter because the two messages begin it differently.
    const std::string line =
        "reight line from " + civ.systemName(f.fromSys) + " to " + civ.systemName(f.toSys);
    civ.tell(f.cut ? "A f" + line + " is cut: every route crosses closed lanes"
                   : "The f" + line + " runs again");
  }
}

static void sendAid(Civ& civ, Rival& r, double days) {
  r.aid -= days;
  // Aid arrives when the countdown runs out, then again every 45 days.
  if (r.aid > 0) return;
  r.aid = 45;
  civ.res[Civ::CREDITS] += 80;
  civ.res[Civ::STRUCTURALS] += 60;
  civ.res[Civ::FOOD] += 40;
  civ.tell("Aid from the " + r.name + ": " + Civ::fmt(80) + " credits, " + Civ::fmt(60) +
           " structurals and " + Civ::fmt(40) + " food for the war");
}

void civDay(Civ& civ, double days) {
  checkFreight(civ);
  const bool war = Routes::atWar(civ);
  // The people recover only when no war is going on.
  if (!war) tire(civ.warWeariness, -0.008 * days);
  for (Rival& r : civ.rivals) {
    // Grievances fade day by day, and at 0 reasonBlock no longer accepts them as a cause.
    for (double* grievance : {&r.brokeTreatyDays, &r.attackedDays, &r.blockadeGrievance})
      *grievance = std::max(0.0, *grievance - days);
    if (r.tradeFreeze > 0) {
      // An embargo laid over a war doesn't run down while the player is at war. Skipping the rest
      // also keeps the stance.
      if (war && r.stance == EMBARGO) {
        r.lentShips = 0;
        continue;
      }
      r.tradeFreeze = std::max(0.0, r.tradeFreeze - days * Doctrine::embargo(civ));
      // Reached once, since the next day the freeze is no longer above 0.
      if (r.tradeFreeze == 0 && !r.eliminated)
        civ.tell("The " + r.name + " end their embargo · you can trade with them again");
    }
    // Stances are taken towards a war and lapse with it, which also ends aid and lent ships below.
    if (!war) r.stance = NEUTRAL;
    if (r.stance != AID)
      r.lentShips = 0;
    else if (!r.eliminated)
      sendAid(civ, r, days);
  }
}

}  // namespace War

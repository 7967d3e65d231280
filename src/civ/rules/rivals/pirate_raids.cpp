// A raider meets cargo: the defence fights first, then the raider takes what it can.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/supply/supply.h"
#include "store/text.h"

namespace Pirates {

namespace {

// Looked up by id each time, because fight may erase from civ.raiders and leave pointers stale.
// Null when the raider is sunk or already heading home, so one stopped by earlier cargo raids
// nothing more that day.
Raider* raiding(Civ& civ, int id) {
  for (Raider& r : civ.raiders)
    if (r.id == id && r.state != Raider::HEADING_HOME) return &r;
  return nullptr;
}

void loot(Raider& r, double amount) {
  r.loot += amount;
  if (r.loot >= FULL_LOOT) r.state = Raider::HEADING_HOME;
}

// Whether the raider is stopped. It may be gone afterwards.
bool fight(Civ& civ, int raider, int system, const std::string& defender, double strength,
           const Vessel* vessel, std::vector<int> guns) {
  // Without defenders no dice are rolled and no clash is noted.
  if (strength <= 0) return false;
  // One roll decides both questions. A single platform gives strength 3, so stopped is 3 / 5 =
  // 0.6: below 0.36 the raider is destroyed, from there to 0.6 it is driven off, and above that
  // the raid goes on.
  const double dice = civ.dice.fleet.nextDouble(), stopped = strength / (strength + 2);
  if (dice >= stopped) return false;
  const bool destroyed = dice < 0.6 * stopped;
  if (destroyed) {
    std::erase_if(civ.raiders, [raider](const Raider& r) { return r.id == raider; });
    sunk(civ, defender + " near " + civ.systemName(system));
  } else {
    // Not null here: both callers have found the raider hunting, and this branch erased nothing.
    raiding(civ, raider)->state = Raider::HEADING_HOME;
    civ.tell(defender + " drove off a pirate raider near " + civ.systemName(system) + " · the cargo is safe");
  }
  Clash::add(civ, system, Clash::BY_PIRATES, destroyed ? Clash::DESTROYED : Clash::DRIVEN_OFF, vessel,
             std::move(guns))
      .raider = raider;
  return true;
}

double share(Civ& civ) { return 0.3 + (0.7 - 0.3) * civ.dice.fleet.nextDouble(); }

}  // namespace

// Pays and counts, but doesn't remove the raider; that is left to the caller.
void sunk(Civ& civ, std::string_view who) {
  civ.res[Civ::CREDITS] += 60;
  ++civ.pirates.raidersSunk;
  civ.tell(std::string(who) + " destroyed a pirate raider · +" + Civ::fmt(60) + " credits bounty");
}

void raidLoad(Civ& civ, int raider, Supply::Load& load, int system) {
  if (!raiding(civ, raider)) return;
  const bool escorted = Supply::escorted(civ, load.from, load.to);
  const std::string run = Supply::runName(civ, load), place = civ.systemName(system);
  const auto guns = Clash::platformsOnly(civ, system, escorted);
  if (fight(civ, raider, system, escorted ? "The escort on the " + run : "Defence platforms",
            3 * platforms(civ, system) + (escorted ? 1.5 : 0), nullptr, guns))
    return;

  // A route gives up about a third of what it carries.
  Supply::RouteLog& log = Supply::routeLog(civ, load.from, load.to);
  // Two limits apply: a random 30 to 70% of the load, and what keeps the route's total loss within
  // 35% of what it sent. With 200 sent and 60 lost, 10 more may go, even if the share came to 20.
  const double taken =
      std::min(Civ::halfUp(load.amount * share(civ)), std::floor(std::max(0.0, 0.35 * log.sent - log.lost)));
  const auto clash = [&](Clash::Outcome outcome) {
    Clash::add(civ, system, Clash::BY_PIRATES, outcome, nullptr, guns).raider = raider;
  };
  if (taken < 1) {
    civ.tell("A pirate raider chased a freighter on the " + run + " near " + place + " · it got away");
    return clash(Clash::GOT_AWAY);
  }
  clash(Clash::PLUNDERED);
  load.amount -= taken;
  load.eventKind = Supply::Load::PIRATES;
  load.eventDone = true;
  log.lost += taken;
  civ.supplyLost += taken;
  loot(*raiding(civ, raider), taken);
  civ.tell("Pirates near " + place + " plundered a freighter on the " + run + " · " + Civ::fmt(taken) + " " +
           lower(Materials::KEY_NAMES[size_t(load.material)]) +
           " stolen · escort the line, or storm their base at " + civ.systemName(civ.pirates.system));
}

// True means the ship is lost, and the caller must remove it from civ.vessels.
bool raidShip(Civ& civ, int raider, Vessel& v, int system) {
  if (!raiding(civ, raider)) return false;
  const int escorts = Logistics::groupEscorts(civ, v), size = Logistics::groupSize(civ, v);
  const std::string place = civ.systemName(system);
  // With no escorts and fewer than three ships, platforms are the sole source of strength in the
  // fight below, hence the name.
  const std::string defender = escorts    ? v.name + "'s escorts"
                               : size < 3 ? "Defence platforms"
                                          : v.name + "'s convoy";
  const auto guns = Clash::gunsOf(civ, v, system);
  if (fight(civ, raider, system, defender, 3 * platforms(civ, system) + 1.5 * escorts + (size >= 3 ? 0.5 : 0),
            &v, guns))
    return false;
  const auto clash = [&](Clash::Outcome outcome) {
    Clash::add(civ, system, Clash::BY_PIRATES, outcome, &v, guns).raider = raider;
  };

  const double gun = Weapon::armed(civ, v.weapon) ? Weapon::FIGHT[size_t(v.weapon)] : 1;
  // Only a group of one or two without escorts can be seized. The 0.04 shrinks with hull and gun:
  // a toughness of 2 and a gun of 1 make it 0.02.
  if (size <= 2 && !escorts && civ.dice.fleet.nextDouble() < 0.04 / Hull::TOUGH[size_t(v.hull)] / gun) {
    ++civ.vesselsLost;
    loot(*raiding(civ, raider), 30);
    civ.tell("Pirates near " + place + " seized " + v.name +
             " · ships in convoys, with escorts, are far safer");
    clash(Clash::SEIZED);
    return true;
  }

  double taken = 0;
  std::string tail = " · its goods are gone, the run earns half";
  // A freighter yields a fixed 20 once; while it is damaged, further raids get nothing from it.
  // Other ships lose 30 to 70% of their cargo.
  if (v.kind == Vessel::FREIGHTER) {
    taken = v.damaged ? 0 : 20;
    v.damaged = true;
  } else {
    taken = Civ::halfUp(v.cargo * share(civ));
    v.cargo -= taken;
    tail = taken > 0 ? " · " + Civ::fmt(taken) + " of its cargo taken" : " · its hold was empty";
  }
  loot(*raiding(civ, raider), taken);
  clash(Clash::PLUNDERED);
  civ.tell("Pirates near " + place + " plundered " + v.name + tail);
  return false;
}

}  // namespace Pirates

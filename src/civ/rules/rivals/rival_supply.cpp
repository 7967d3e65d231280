/*
 * Runs a rival's shipping for one tick. day() ages the colonies outside the supply centre,
 * launches supply and construction ships when their timers run out, then moves the rival's ships,
 * which may be lost on reaching a system, unload or go on. Two clocks matter for a colony:
 * supplyDays counts down to the next sending, while unsuppliedDays counts up and goes back to 0
 * when a supply ship arrives. settle() launches the settlers, whose landing adds a colony that
 * day() then supplies like the others.
 */
#include "civ/rules/rivals/rival_supply.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"

namespace RivalSupply {

namespace {

// Indexed by a ship's kind in meet(), so the order must follow the values of the kinds.
constexpr std::array<std::string_view, 3> KIND{"supply ship", "settler ship", "construction ship"};
// Supply is sent about every 60 days, so one lost ship leaves a gap of some 120 and halts growth,
// while breaking away takes several losses in a row.
constexpr double HUNGRY = 90, SHRINKING = 180, GONE = 360;  // days without supply

int hullOf(const Rival& r) {
  return r.techLevel >= 4 ? Hull::RARE_METAL : r.techLevel >= 2 ? Hull::TITANIUM : Hull::IRON;
}
int weaponOf(const Rival& r) { return r.techLevel >= 3 ? Weapon::RAILGUN : Weapon::POINT_DEFENCE; }
int driveOf(const Rival& r) {
  return r.techLevel >= 4   ? Drive::ANTIMATTER
         : r.techLevel >= 3 ? Drive::FUSION
         : r.techLevel >= 2 ? Drive::NUCLEAR
                            : Drive::CHEMICAL;
}

// The rival's supply centre: the capital's system while it holds any world there, otherwise the
// system of its most populous colony, so that supply goes on after the capital is lost. Gives -1
// if it has no colony.
int capital(const Civ& civ, const Rival& r) {
  const RCol* largest = nullptr;
  for (const RCol& c : civ.rivalColonies) {
    if (c.rival != r.id) continue;
    if (c.sys == r.capitalSys) return c.sys;
    if (!largest || c.pop > largest->pop) largest = &c;
  }
  return largest ? largest->sys : -1;
}

bool building(const Civ& civ, const Rival& r) {
  return !r.fortressBuilt && r.techLevel >= 3 && civ.rivalWorlds(r.id) >= 3;
}

// Counts jumps outward from the target, not from the ship, so one table leads there from anywhere
// by stepping to a count one lower. Closed systems and wormholes are left out, and what can't be
// reached has a negative count.
std::vector<int> toward(const Civ& civ, const Rival& r, int target) {
  const auto closed = Chokes::to(civ, r);
  return civ.galaxy->hops(std::array{target}, 9999, closed.systems, closed.wormholes);
}

// From a count of 3 it picks a neighbour with 2, trying lanes before the wormhole. Gives -1 both
// at the target, whose count is 0, and where no way leads there, so callers compare the two
// systems first.
int nextHop(const Galaxy& galaxy, const std::vector<int>& counts, int from) {
  if (from < 0 || from >= int(counts.size()) || counts[size_t(from)] <= 0) return -1;
  const int nearer = counts[size_t(from)] - 1;
  for (int n : galaxy.neighbours(from))
    if (counts[size_t(n)] == nearer) return n;
  const int far = galaxy.wormTo(from);
  return far >= 0 && counts[size_t(far)] == nearer ? far : -1;
}

// The ship keeps the hull, weapon and drive of its launch day. Gives null, with no ship added,
// when no way is open. The pointer goes into civ.rivalShips and holds only until that vector
// changes.
Ship* launch(Civ& civ, const Rival& r, int kind, int from, int to, const std::string& world) {
  Ship s;
  s.rival = r.id;
  s.kind = kind;
  s.at = from;
  s.to = to;
  s.world = world;
  s.hull = hullOf(r);
  s.weapon = weaponOf(r);
  s.drive = driveOf(r);
  if (from != to) {
    s.next = nextHop(*civ.galaxy, toward(civ, r, to), from);
    if (s.next < 0) return nullptr;
    s.hopDays = hop(r, s);
  }
  s.id = ++civ.rivalShipSeq;
  return &civ.rivalShips.emplace_back(std::move(s));
}

void finish(Civ& civ, Rival& r) {
  r.fortressProgress = 1;
  r.fortressBuilt = true;
  if (r.met)
    civ.tell("The " + r.name + " finished a star fortress at " + r.capitalWorld +
             ": their homeworld is far harder to take, and their reach grows");
}

// Whether the ship is lost in the system that it has reached.
bool meet(Civ& civ, const Rival& r, const Ship& s, Random& random) {
  const double tough = Hull::TOUGH[size_t(s.hull >= 0 ? s.hull : hullOf(r))] *
                       Weapon::FIGHT[size_t(s.weapon >= 0 ? s.weapon : weaponOf(r))];
  const std::string ship = std::string(KIND[size_t(s.kind)]) + " of the " + r.name,
                    place = civ.systemName(s.at);
  for (Pirates::Raider& raider : civ.raiders) {
    if (raider.position() != s.at || raider.state == Pirates::Raider::HEADING_HOME) continue;
    // A tough of 2 gives each raider here a chance of 1 in 3, a tough of 4 one of 1 in 4.
    if (random.nextDouble() >= 1 / (2 + 0.5 * tough)) continue;
    raider.loot += 20;
    if (r.met) civ.tell("Pirates near " + place + " took a " + ship);
    return true;
  }
  if (!r.atWar) return false;
  // The chance of loss is defence / (tough + defence): a defence of 6 against a tough of 2
  // destroys three ships of four.
  const double defence = 3 * Pirates::platforms(civ, s.at) * Doctrine::platform(civ) +
                         (civ.hasColonyIn(s.at) ? 0.25 * War::yourStrength(civ) : 0);
  if (defence <= 0 || random.nextDouble() >= defence / (tough + defence)) return false;
  civ.tell("Your forces at " + place + " destroyed a " + ship);
  return true;
}

void settleWorld(Civ& civ, const Rival& r, const Ship& s) {
  const Colony* c = civ.colony(s.at, s.world);
  // The world may have been taken while the ship was under way. The ship is used up all the same,
  // as move() ends its run after unload().
  if (civ.rivalAt(s.at, s.world) || (c && !(r.cohabit && c->active))) return;
  RCol colony;
  colony.rival = r.id;
  colony.sys = s.to;
  colony.world = s.world;
  colony.type = s.type;
  colony.moon = s.moon;
  colony.mass = s.mass;
  colony.cap = Rivals::capOf(civ, r, colony);
  colony.pop = 15;
  colony.supplyDays = 60;
  Rivals::settledNews(civ, r, colony);
  civ.rivalColonies.push_back(std::move(colony));
}

void unload(Civ& civ, Rival& r, const Ship& s) {
  switch (s.kind) {
    case Ship::CONSTRUCTION_RUN:
      if (r.fortressBuilt) return;
      r.fortressProgress += 0.1;
      if (r.fortressProgress >= 1) finish(civ, r);
      return;
    case Ship::SETTLER_SHIP: return settleWorld(civ, r, s);
    default:
      // The delivery ends the shortage but leaves supplyDays alone, which only times the next
      // sending.
      for (RCol& c : civ.rivalColonies)
        if (c.rival == r.id && c.sys == s.at && c.world == s.world) c.unsuppliedDays = 0;
  }
}

// Whether its run is over. The way is found anew at every system, so closures on the way count.
bool move(Civ& civ, Rival& r, Ship& s, Random& random, double days) {
  if (s.next >= 0) {
    // Days left over from a hop are dropped, so a ship makes at most one hop per call, however
    // long the tick.
    s.hopDays -= days;
    if (s.hopDays > 0) return false;
    s.at = s.next;
    s.next = -1;
    if (meet(civ, r, s, random)) return true;
  }
  if (s.at == s.to) {
    unload(civ, r, s);
    return true;
  }
  s.next = nextHop(*civ.galaxy, toward(civ, r, s.to), s.at);
  // A ship with no open way left from here is given up.
  if (s.next < 0) return true;
  s.hopDays = hop(r, s);
  return false;
}

// Whether the colony stays.
bool outlast(Civ& civ, const Rival& r, RCol& c, double days) {
  // day() has already added this tick's days, so this is the value before them. The news comes
  // only on the tick that crosses the limit, such as from 88 to 93.
  const double before = c.unsuppliedDays - days;
  const std::string world = "The " + r.name + " world " + c.world + " (" + civ.systemName(c.sys) + ")";
  if (c.unsuppliedDays > GONE) {
    if (r.met)
      civ.tell(world + " broke away: no supply reached it for a year" +
               (r.cutByPlayer ? ". Your closed gate cut it off" : ""));
    return false;
  }
  if (c.unsuppliedDays > SHRINKING) c.pop = std::max(1.0, c.pop * (1 - 0.002 * days));
  if (r.met && before <= HUNGRY && c.unsuppliedDays > HUNGRY)
    civ.tell(world + " has had no supply for 90 days and has stopped growing" +
             (r.cutByPlayer ? ": your closed gate cuts it off" : ""));
  return true;
}

}  // namespace

// 8 days for a chemical drive; other drives scale this by their own travel time against the
// chemical one.
double hop(const Rival& r, const Ship& s) {
  const int drive = s.drive >= 0 ? s.drive : driveOf(r);
  return 8 * Drive::days(drive, {1, 0}) / Drive::days(Drive::CHEMICAL, {1, 0});
}

double growMul(const RCol& c) { return c.unsuppliedDays > HUNGRY ? 0 : 1; }

bool targeted(const Civ& civ, int system, std::string_view world) {
  return std::any_of(civ.rivalShips.begin(), civ.rivalShips.end(), [&](const Ship& s) {
    return s.kind == Ship::SETTLER_SHIP && s.to == system && s.world == world;
  });
}

// One settler ship per rival at a time. It starts from the colony with the fewest jumps to the new
// world and carries the type, moon and mass that settleWorld() needs on landing.
bool settle(Civ& civ, const Rival& r, const RCol& colony) {
  const bool underWay = std::any_of(civ.rivalShips.begin(), civ.rivalShips.end(), [&r](const Ship& s) {
    return s.rival == r.id && s.kind == Ship::SETTLER_SHIP;
  });
  if (underWay) return false;
  const std::vector<int> away = toward(civ, r, colony.sys);
  int from = -1;
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == r.id && civ.inGalaxy(c.sys) && away[size_t(c.sys)] >= 0 &&
        (from < 0 || away[size_t(c.sys)] < away[size_t(from)]))
      from = c.sys;
  Ship* ship = from < 0 ? nullptr : launch(civ, r, Ship::SETTLER_SHIP, from, colony.sys, colony.world);
  if (!ship) return false;
  ship->type = colony.type;
  ship->moon = colony.moon;
  ship->mass = colony.mass;
  return true;
}

void day(Civ& civ, Rival& r, Random& random, double days) {
  const int centre = capital(civ, r);
  if (centre < 0) return;
  const bool builds = building(civ, r);
  bool outlying = false;
  // Backwards, because a colony that breaks away is erased on the spot, and those shifted down
  // have had their turn already.
  for (size_t i = civ.rivalColonies.size(); i-- > 0;) {
    RCol& c = civ.rivalColonies[i];
    if (c.rival != r.id) continue;
    if (c.sys == centre) {
      c.unsuppliedDays = 0;
      continue;
    }
    outlying = true;
    c.unsuppliedDays += days;
    c.supplyDays -= days;
    if (c.supplyDays <= 0) {
      // 51 to 69 days. The timer starts anew even if a ship is still coming or no way is open, so
      // a blocked colony waits that long for the next try.
      c.supplyDays = 60 * (0.85 + 0.3 * random.nextDouble());
      const bool coming = std::any_of(civ.rivalShips.begin(), civ.rivalShips.end(), [&](const Ship& s) {
        return s.rival == r.id && s.kind == Ship::SUPPLY_RUN && s.to == c.sys && s.world == c.world;
      });
      if (!coming) launch(civ, r, Ship::SUPPLY_RUN, centre, c.sys, c.world);
    }
    // This timer runs only while a fortress is being built, with 34 to 46 days between loads. Ten
    // loads finish it.
    if (builds && (c.cycleDays -= days) <= 0) {
      c.cycleDays = 40 * (0.85 + 0.3 * random.nextDouble());
      launch(civ, r, Ship::CONSTRUCTION_RUN, c.sys, centre, {});
    }
    if (!outlast(civ, r, c, days)) civ.rivalColonies.erase(civ.rivalColonies.begin() + long(i));
  }
  // With all worlds in the centre's system there is no one to send parts, so the fortress grows by
  // itself in 600 days.
  if (builds && !outlying) r.fortressProgress += days / 600;
  if (builds && r.fortressProgress >= 1) finish(civ, r);

  // The loop walks the ships, so it only gathers the ids of those that are done; they are erased
  // afterwards.
  std::vector<int> over;
  for (Ship& s : civ.rivalShips)
    if (s.rival == r.id && move(civ, r, s, random, days)) over.push_back(s.id);
  std::erase_if(civ.rivalShips,
                [&over](const Ship& s) { return std::find(over.begin(), over.end(), s.id) != over.end(); });
}

std::string status(const Civ& civ, const Rival& r) {
  const auto ships = std::count_if(civ.rivalShips.begin(), civ.rivalShips.end(),
                                   [&r](const Ship& s) { return s.rival == r.id; });
  const auto cut = std::count_if(civ.rivalColonies.begin(), civ.rivalColonies.end(), [&r](const RCol& c) {
    return c.rival == r.id && c.unsuppliedDays > HUNGRY;
  });
  std::string text = "Supply: " + count(int(ships), "ship") + " under way";
  if (cut) text += " · " + count(int(cut), "world") + " cut off";
  if (r.fortressBuilt)
    text += " · star fortress built";
  else if (building(civ, r))
    text += " · star fortress " + whole(100 * std::min(r.fortressProgress, 1.0)) + "%";
  return text;
}

}  // namespace RivalSupply

/*
 * Chooses where a colony starship leaves from, tells the player why a system is closed, and sends
 * the ship. source and reach start from the same list of ports, so the map and the order agree on
 * the places of departure. send relies on source for a port in range and asks closedWhy only when
 * there is none. It makes all its checks before it pays.
 */
#include "civ/rules/launches/starships.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"

// Where they can leave from: linked ports and working star bases.
static std::vector<int> ports(const Civ& civ) {
  const std::set<int> linked = civ.linkedSystems();
  std::vector<int> systems;
  for (const Colony& c : civ.colonies)
    if (c.spaceport && linked.contains(c.sys)) systems.push_back(c.sys);
  // Star bases need no link. A system with several ports or bases is listed more than once, which
  // costs source time but doesn't change its answer.
  for (const Civ::CraftPtr& c : civ.craft)
    if (Civ::baseActive(*c)) systems.push_back(c->sys);
  return systems;
}

// least starts at the jump range and shrinks with each better port. With a range of 2, a first
// port 2 jumps away is taken, another at 2 doesn't replace it, and one at 1 does. On a tie the
// earlier port in the list stays, so spaceports come before star bases.
int Starships::source(const Civ& civ, int to) {
  // Must stay above any jump range, or a system without a route would pass as reachable.
  constexpr int NO_WAY = 99;
  int source = -1, least = civ.jumpRange();
  for (const int sys : ports(civ)) {
    if (sys == to || sys == source) continue;
    const auto way = Routes::route(civ, sys, to);
    // A route includes both its ends: three systems are two jumps.
    const int jumps = way.empty() ? NO_WAY : int(way.size()) - 1;
    if (jumps < least || (jumps == least && source < 0)) source = sys, least = jumps;
  }
  return source;
}

std::vector<int> Starships::reach(const Civ& civ) {
  const int range = civ.has(Tech::JUMP_DRIVE) ? civ.jumpRange() : 0;
  return civ.galaxy->hops(ports(civ), range, Routes::closedLanes(civ), Chokes::toYou(civ).wormholes);
}

// War and embargo are looked for first, through rival colonies in the system; a closed gate is
// named only if neither applies.
std::string Starships::closedWhy(const Civ& civ, int sys) {
  for (const RCol& c : civ.rivalColonies) {
    const Rival* r = c.sys == sys ? civ.rival(c.rival) : nullptr;
    if (r && !r->eliminated && (r->atWar || r->tradeFreeze > 0))
      return "The " + r->name + " closed this system to your ships (" + (r->atWar ? "war" : "embargo") + ")";
  }
  const Rival* holder = Chokes::rivalHolder(civ, sys);
  if (!holder || Chokes::theirs(civ, *holder, sys) != Chokes::CLOSED) return {};
  const auto chokes = Chokes::of(*civ.galaxy);
  const Chokes::Choke* choke = chokes->at(sys);
  if (!choke || !choke->gate) return {};
  return "The " + holder->name + " closed the gate at " + civ.systemName(sys) + " to you";
}

Outcome Starships::send(Civ& civ, int to) {
  constexpr int SHIP = Civ::COLONY_STARSHIP;
  if (!civ.has(Tech::JUMP_DRIVE)) return refused("Research the Jump Drive first");
  const int from = source(civ, to);
  if (from < 0) {
    std::string closed = closedWhy(civ, to);
    return refused(!closed.empty() ? std::move(closed)
                                   : "Too far (or the way is closed): needs a linked spaceport within " +
                                         count(civ.jumpRange(), "jump"));
  }
  const Civ::Cost cost = civ.kindCost(SHIP);
  const Civ::Mats mats = civ.kindMats(SHIP);
  if (!civ.afford(cost)) return refused(civ.missing(cost));
  // Materials come from the port of departure, not from a common stock.
  if (!civ.affordMats(from, mats)) return refused(civ.needMats(from, mats));
  const std::vector<int> way = Routes::route(civ, from, to);
  const double toll = Chokes::routeToll(civ, way);
  // The toll has to fit into what the ship's price leaves. With 500 credits, a price of 400 and a
  // toll of 150, only 100 remain and the order is refused.
  if (toll > 0 && toll > civ.res[Civ::CREDITS] - cost[Civ::CREDITS])
    return refused("The wormhole toll on this route is " + whole(toll) + " credits: not enough credits");
  civ.pay(cost);
  civ.payMats(from, mats);
  civ.res[Civ::CREDITS] -= toll;

  Starship ship;
  ship.from = from;
  ship.to = to;
  // source has ruled out an empty route, for which this unsigned subtraction would wrap around.
  // Three systems at 28 days a jump take 56 days.
  ship.daysLeft = ship.daysTotal = civ.starshipDaysPerJump() * double(std::max<size_t>(1, way.size() - 1));
  ship.name = civ.newCraftName(SHIP);
  ship.toName = civ.systemName(to);
  std::string text = ship.name + " departed for " + ship.toName + " · arrives in " + whole(ship.daysTotal) +
                     " days" + (civ.galaxy->viaWorm(way) ? " · through a wormhole" : "") +
                     (toll > 0 ? " · toll " + whole(toll) + " cr" : "");
  // The text is complete by now, as the move takes the ship's names away.
  civ.starships.push_back(std::move(ship));
  return {Outcome::DEPARTED, std::move(text)};
}

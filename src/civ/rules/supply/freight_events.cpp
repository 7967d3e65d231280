// What may happen to a load on its way: fixed when it leaves, played once it gets there.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/routes.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace Supply {

// Takes all three draws before anything is decided, so the number drawn here doesn't depend on the
// outcome. Time and place are filled in even when no event is chosen; eventKind then keeps the
// value it had.
void roll(Civ& civ, Load& load) {
  const Risk r = risk(civ, load.from, load.to);
  double dice = civ.dice.fleet.nextDouble();
  const double when = civ.dice.fleet.nextDouble();
  const double size = civ.dice.fleet.nextDouble();
  const std::vector<int> way = hops(civ, load.from, load.to);
  // Stays between 0.2 and 0.8 of the trip: 10 days and a draw of 0.25 give 6.5.
  load.eventAt = load.tripDays * (1 - (0.2 + 0.6 * when));
  // The cast cuts off the fraction, so 0.6 over four systems picks index 2, and the min holds the
  // index to the last one. The way must have at least one system, or size() - 1 wraps round.
  load.eventSystem = way[std::min(way.size() - 1, size_t(size * double(way.size())))];

  // One draw serves all the tests, so at most one event comes of it. With rock at 0.02 and raid at
  // 0.05, a draw of 0.04 drops to 0.02, then to -0.03: a raid.
  const auto hit = [&dice](double chance) { return (dice -= chance) < 0; };
  // The size is a share of the load for raids and derelicts, but days of delay for storms and
  // engine failures. A negative system leaves the drawn one in place.
  const auto set = [&load](int kind, double size, int system = -1) {
    load.eventKind = kind;
    load.eventSize = size;
    if (system >= 0) load.eventSystem = system;
  };
  if (hit(r.rock)) return set(Load::ROCK, 1, r.belt);
  if (hit(r.raid)) return set(Load::RAID, 0.3 + 0.4 * size, r.enemy);
  if (hit(r.storm)) return set(Load::STORM, Civ::halfUp(3 * size) + 3);
  if (hit(r.engine)) return set(Load::ENGINE, Civ::halfUp(5 * size) + 5);
  if (hit(r.derelict)) return set(Load::DERELICT, 0.25);
}

// A route loses at most a tenth of what it has carried lately.
static void lose(Civ& civ, Load& load, const std::string& run, const std::string& place,
                 const std::string& material) {
  const bool rock = load.eventKind == Load::ROCK, enemy = enemyIn(civ, load.eventSystem);
  RouteLog& log = routeLog(civ, load.from, load.to);
  const double claim = rock ? load.amount : Civ::halfUp(load.amount * load.eventSize);
  // With 500 sent and 30 already lost, 20 more may go, so a raid that claims 40 takes 20. The max
  // covers a route that is past its tenth.
  const double loss = std::min(claim, std::floor(std::max(0.0, 0.1 * log.sent - log.lost)));
  if (loss < 1) {
    civ.tell(rock ? "A freighter on the " + run + " swerved past a rock in the belt at " + place +
                        " · nothing lost"
                  : std::string(enemy ? "Raiders" : "Pirates") + " chased a freighter on the " + run +
                        " near " + place + " · it got away");
    return;
  }
  load.amount -= loss;
  // Uses up part of the route's allowance, so the next loss on it is capped lower.
  log.lost += loss;
  civ.supplyLost += loss;
  const std::string gone = Civ::fmt(loss) + " " + material;
  if (rock) {
    civ.tell("A rock in the belt at " + place + " struck a freighter on the " + run + " · " + gone + " lost" +
             (civ.has(Tech::OBSTACLE_AVOIDANCE) ? "" : " · Obstacle Avoidance cuts strikes"));
    return;
  }
  const Rival* foe = Routes::atWar(civ);
  civ.tell((enemy && foe ? foe->name + " raiders" : "Pirates out of wild space") + " hit a freighter near " +
           place + " on the " + run + " · " + gone + " stolen · escorts and defence platforms help");
}

void happen(Civ& civ, Load& load) {
  load.eventDone = true;
  const std::string run = runName(civ, load), place = civ.systemName(load.eventSystem);
  const std::string material = lower(Materials::KEY_NAMES[size_t(load.material)]);
  const std::string late = whole(load.eventSize) + " days late";
  switch (load.eventKind) {
    case Load::STORM:
      load.daysLeft += load.eventSize;
      civ.tell("A solar storm near " + place + ": a freighter on the " + run + " sheltered with " +
               Civ::fmt(load.amount) + " " + material + " · " + late);
      break;
    case Load::ENGINE:
      load.daysLeft += load.eventSize;
      civ.tell("Engine failure on the " + run +
               ": the freighter drifted until salvage crews reached it · ship and cargo recovered, " + late);
      break;
    case Load::DERELICT: {
      const double found = Civ::halfUp(load.amount * load.eventSize);
      load.amount += found;
      civ.tell("A freighter on the " + run + " came across a derelict near " + place + " · " +
               Civ::fmt(found) + " more " + material + " aboard");
      break;
    }
    // Rocks and raids end up here, and so would a load whose kind was never set.
    default: lose(civ, load, run, place, material);
  }
}

}  // namespace Supply

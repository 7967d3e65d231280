/*
 * Carries out the player's orders for the works on a world, and clears up when worlds vanish.
 * Upgrades of mines and farms go through their refusals first and pay only when none is left, so a
 * refused one takes nothing. Docks and operations are handed on to Logistics and Civ, whose empty
 * answer means success; what stood there before is read ahead of the call, since the message
 * depends on it.
 */
#include "civ/rules/economy/colony_works.h"

#include <algorithm>
#include <set>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/lost_world.h"
#include "civ/rules/words.h"
#include "world/catalogue/tags.h"

// Deep veins never quite give out, and diamonds aren't counted.
bool ColonyWorks::workedOut(const Civ& civ, const Colony& c) {
  const int tag = Tag::effect(civ.tagOf(c.sys, c.world));
  if (!civ.worlds || civ.inexhaustible(c.sys, c.world) || tag == Tag::DIAMOND) return false;
  // Rich worlds count as endless only outside the home system.
  if (c.sys != civ.homeSys && civ.worlds->world(c.sys, c.world, c.type).rich) return false;
  const Worlds::Seams reserves = civ.worlds->reserves(c.sys, c.world, c.type);
  // The third seam counts only for those who can refine it. A world with nothing else left is
  // worked out until that technology arrives, and can then be deepened again.
  const bool refines = civ.has(Tech::EXOTIC_MATTER_REFINING) || tag == Tag::STRANGE;
  for (size_t seam = 0; seam < (refines ? 3u : 2u); ++seam)
    if (civ.leftOf(c.sys, c.world, reserves, seam) > 0) return false;
  return true;
}

Outcome ColonyWorks::upgradeMine(Civ& civ, int sys, std::string_view world) {
  Colony* c = civ.colony(sys, world);
  if (!c || c->mineLevel < 1) return refused("There is no mine to upgrade");
  if (c->mineLevel >= civ.maxMine(*c)) return refused("The mine is at its top level");
  if (workedOut(civ, *c)) return refused(c->world + " has nothing left to mine");
  const Civ::Cost cost = Civ::mineUpgradeCost(c->mineLevel);
  if (!civ.afford(cost)) return refused(civ.missing(cost));
  civ.pay(cost);
  ++c->mineLevel;
  return {Outcome::DONE, c->world + " mine upgraded to level " + std::to_string(c->mineLevel)};
}

Outcome ColonyWorks::upgradeFarm(Civ& civ, int sys, std::string_view world) {
  Colony* c = civ.colony(sys, world);
  if (!c || !civ.canFarm(*c)) return refused("Nothing can be farmed there");
  const std::string farm(civ.farmNameOf(*c));
  if (c->farmLevel >= civ.maxFarm(*c)) return refused(farm + " is at its top level");
  const Civ::Cost cost = Civ::farmCost(c->farmLevel);
  const Civ::Mats mats = civ.farmMats(*c, c->farmLevel);
  if (!civ.afford(cost)) return refused(civ.missing(cost));
  // needMats also orders what is missing. Asking after the price is met keeps freight from being
  // sent for a farm that can't be paid for.
  if (!civ.affordMats(sys, mats)) return refused(farm + ": " + civ.needMats(sys, mats));
  civ.pay(cost);
  civ.payMats(sys, mats);
  ++c->farmLevel;
  // Worked out after the level has risen, so the message tells the new yield.
  const double yield = civ.farmYield(*c, civ.worlds->deposits(sys, c->world, c->type));
  return {Outcome::DONE, farm + " on " + c->world + " now level " + std::to_string(c->farmLevel) + " · +" +
                             Civ::fmt(yield) + " food/day"};
}

Outcome ColonyWorks::buildDock(Civ& civ, int sys, std::string_view world, bool orbital) {
  // Afterwards a dock stands there in either case, and a new one couldn't be told from a raised
  // one.
  const bool raises = Logistics::dockAt(civ, sys, world);
  if (std::string why = Logistics::buildDock(civ, civ.colony(sys, world), orbital); !why.empty())
    return refused(std::move(why));
  const Dock& dock = *Logistics::dockAt(civ, sys, world);
  return {Outcome::DONE,
          (raises ? "Dockyard raised to Lv" + std::to_string(dock.level) + " on "
                  : std::string(dock.orbital ? "Orbital dockyard" : "Dockyard") + " built on ") +
              dock.body + " · your dockyards send up to " + count(Logistics::capacity(civ), "ship") +
              " · build ships in the Fleet tab"};
}

Outcome ColonyWorks::buildOperation(Civ& civ, int sys, std::string_view world, int operation) {
  const WorldOp* built = civ.worldOp(sys, world, operation);
  const int level = built ? built->level + 1 : 1;
  // An operation at level 3 would ask for the cost of a fourth level; the limit keeps the lookup
  // at 3.
  if (const std::string why = civ.buildOp(sys, world, operation); !why.empty())
    return refused(why + " · costs " + Civ::costText(Civ::opCost(operation, std::min(level, 3))));
  const std::string name(Civ::OP_NAMES[size_t(operation)]), on(world);
  return {Outcome::BUILT, level == 1 ? name + " built on " + on
                                     : name + " upgraded to Lv" + std::to_string(level) + " on " + on};
}

std::vector<std::string> ColonyWorks::loseColonies(Civ& civ, int sys,
                                                   const std::function<bool(std::string_view)>& exists) {
  std::vector<std::string> lost;
  std::erase_if(civ.colonies, [&](const Colony& c) {
    if (c.sys != sys || civ.isHome(c) || exists(c.world)) return false;
    lost.push_back(c.world);
    return true;
  });
  // A set, so that a world with both a colony and operations is lost once. Names are gathered
  // before loseWorld runs, which keeps its changes out of the loops above.
  std::set<std::string> gone(lost.begin(), lost.end());
  for (const WorldOp& o : civ.worldOps)
    if (o.sys == sys && !exists(o.world)) gone.insert(o.world);
  for (const std::string& world : gone) loseWorld(civ, sys, world);
  // Names colonies only: a world that held just operations is cleared but not reported.
  return lost;
}

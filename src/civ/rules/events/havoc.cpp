/*
 * Holds the harm that events do to one system: thinning people, darkening or losing craft, and
 * clearing all plans for a star that is gone. Each function does one part, and the caller puts
 * them together. abandon() clears plans and stores but leaves colonies and craft in their lists;
 * loseCraft() takes the craft.
 */
#include "civ/rules/events/havoc.h"

#include <algorithm>
#include <iterator>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/pirates.h"

namespace Havoc {

bool playerIn(const Civ& civ, int sys) {
  return civ.hasColonyIn(sys) ||
         std::ranges::any_of(civ.craft, [sys](const Civ::CraftPtr& c) { return c->sys == sys; });
}

bool present(const Civ& civ, int sys) { return playerIn(civ, sys) || civ.rivalIn(sys); }

// Whoever has 1 or more keeps at least 1, and fewer stay as they are: 10 at 0.05 gives 1 instead
// of 0.5, and 0.4 stays 0.4.
void thin(double& people, double kept) { people = std::max(people * kept, std::min(people, 1.0)); }

int thinPlayer(Civ& civ, int sys, double kept) {
  int hurt = 0;
  for (Colony& c : civ.colonies) {
    if (c.sys != sys) continue;
    thin(c.pop, kept);
    ++hurt;
  }
  return hurt;
}

void thinOthers(Civ& civ, int sys, double kept) {
  for (RCol& c : civ.rivalColonies)
    if (c.sys == sys) thin(c.pop, kept);
}

int darken(Civ& civ, int sys, double days) {
  int struck = 0;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys != sys || Civ::flareProof(c->kind)) continue;
    c->dormantDays = std::max(c->dormantDays, civ.flareDays(days));
    ++struck;
  }
  return struck;
}

int loseCraft(Civ& civ, int sys) {
  // A partition, as remove_if would leave emptied pointers in the tail that is moved to lostCraft.
  // Those that stay keep their order.
  const auto lost = std::stable_partition(civ.craft.begin(), civ.craft.end(),
                                          [sys](const Civ::CraftPtr& c) { return c->sys != sys; });
  const auto count = int(civ.craft.end() - lost);
  std::move(lost, civ.craft.end(), std::back_inserter(civ.lostCraft));
  civ.craft.erase(lost, civ.craft.end());
  return count;
}

void abandon(Civ& civ, int sys) {
  const auto there = [sys](const auto& item) { return item.sys == sys; };
  const auto in = [sys](const auto& item) { return item.system == sys; };
  const auto between = [sys](const auto& item) { return item.from == sys || item.to == sys; };
  std::erase_if(civ.sysMods, there);
  std::erase_if(civ.worldOps, there);
  std::erase_if(civ.hzRigs, there);
  std::erase_if(civ.slugs, there);
  std::erase_if(civ.tugs, there);
  std::erase_if(civ.brokenAway, there);
  std::erase_if(civ.docks, in);
  std::erase_if(civ.sites, in);
  std::erase_if(civ.strands, in);
  std::erase_if(civ.launchPlans, in);
  std::erase_if(civ.freight, [sys](const Freight& f) { return f.fromSys == sys || f.toSys == sys; });
  std::erase_if(civ.supplyReqs, [sys](const Supply::Req& r) { return r.system == sys || r.source == sys; });
  std::erase_if(civ.supplyLoads, between);
  civ.supplyKeep.erase(sys);
  civ.matStock.erase(sys);
  civ.matRate.erase(sys);
  for (Vessel& v : civ.vessels) {
    // A vessel under way turns to its home; one that isn't loses its target.
    if (v.target == sys) v.target = v.away() ? v.home : -1;
    if (v.rerouted == sys) v.rerouted = -1;
  }
  if (civ.pirates.system == sys) Pirates::endBase(civ);
}

}  // namespace Havoc

/*
 * Clears away what depended on a lost world: first the works and agreements on the world itself,
 * then, once no foothold is left, what is tied to its system. A colony still on record would count
 * as a foothold and stop the second step.
 */
#include "civ/rules/lost_world.h"

#include "civ/rules/civ.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"

void loseWorld(Civ& civ, int sys, std::string_view world) {
  std::erase_if(civ.worldOps, [=](const WorldOp& o) { return o.sys == sys && o.world == world; });
  for (Rival& r : civ.rivals) {
    if (r.leaseSys == sys && r.leaseWorld == world) Diplomacy::endLease(civ, r, false);
    if (r.rentSys == sys && r.rentWorld == world) Diplomacy::endTenancy(r);
  }

  // Water can win an outpost back.
  if (civ.hasColonyIn(sys) || Supply::hub(civ, sys) || Strand::outpostIn(civ, sys)) return;
  std::erase_if(civ.sites, [sys](const Sites::Site& s) { return s.system == sys; });
  // A request goes whether the system was to receive or to supply.
  std::erase_if(civ.supplyReqs, [sys](const Supply::Req& r) { return r.system == sys || r.source == sys; });
  std::erase_if(civ.freight, [sys](const Freight& f) { return f.fromSys == sys || f.toSys == sys; });
  civ.supplyKeep.erase(sys);
}

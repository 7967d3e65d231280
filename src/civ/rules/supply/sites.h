// Construction sites, where craft too large to launch out of stock are put together as material comes in.
#pragma once

#include <string>
#include <vector>

#include "civ/rules/fleet_records.h"
#include "civ/rules/outcome.h"

namespace Sites {

bool isSiteKind(int kind);
Site* at(Civ& civ, int system, int kind);  // the furthest along
const Site* ready(const Civ& civ, int system, int kind);
std::vector<const Site*> in(const Civ& civ, int system);

Outcome start(Civ& civ, int system, int kind);
Outcome cancel(Civ& civ, int id);
std::string status(const Civ& civ, const Site& site);
bool stalled(const Civ& civ, const Site& site);  // nothing here to go on with; asked of one that isn't ready

void order(Civ& civ);  // asks for what the sites still miss
void day(Civ& civ, double days);

}  // namespace Sites

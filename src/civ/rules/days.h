// What time brings to a civilization. The game and all trials of it go through these two, and so live the
// same days: first the midnights that a step passes, then the step itself. Merchants and the events of the
// sky come from whoever shows them.
#pragma once

struct Civ;

namespace Days {

void midnight(Civ& civ);           // neighbours and fleets live from day to day
void pass(Civ& civ, double days);  // the economy, research and surveys never rest

}  // namespace Days

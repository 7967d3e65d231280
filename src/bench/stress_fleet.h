// A hundred and twenty craft about the bodies of the shown system, the same at each call.
#pragma once

#include <vector>

#include "civ/view/civ_view.h"

std::vector<Civ::CraftPtr> launchStressFleet(CivView& view);
void removeFleet(CivView& view, std::vector<Civ::CraftPtr>& fleet);

// Others who have played in a galaxy with its owner, each with a civilization of their own. They may return
// whenever it is hosted for them again.
#pragma once

#include <set>
#include <string>

#include "store/context.h"

class SimView;

std::string homesText(const SharedPreferences& prefs, int slot);  // as readHomes takes it
std::set<int> homesAway(SimView& sim);                            // systems of the open galaxy

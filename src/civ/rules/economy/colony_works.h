// What the player builds from the panels of worlds: deeper mines, larger farms, dockyards and
// operations.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/outcome.h"

struct Civ;
struct Colony;

namespace ColonyWorks {

bool workedOut(const Civ& civ, const Colony& colony);  // a deeper mine would bring nothing up
Outcome upgradeMine(Civ& civ, int sys, std::string_view world);
Outcome upgradeFarm(Civ& civ, int sys, std::string_view world);
Outcome buildDock(Civ& civ, int sys, std::string_view world,
                  bool orbital);  // or raises the one that is there
Outcome buildOperation(Civ& civ, int sys, std::string_view world, int operation);

// Removes the colonies of a system whose worlds are gone, and names them. Works on such worlds go, too.
std::vector<std::string> loseColonies(Civ& civ, int sys, const std::function<bool(std::string_view)>& exists);

}  // namespace ColonyWorks

// Short texts on craft and the operations on worlds, for panels, pages and messages.
#pragma once

#include <string>

#include "civ/rules/civ.h"
#include "gfx/color.h"

struct Orbit;

namespace PanelTexts {

// " · ACTIVE" or why not, to follow what the craft is for; empty while it is on its way.
std::string craftStatus(const Civ& civ, const CraftRec& craft, const Orbit* orbit);
std::string dv(double value);
std::string dvNeeded(double value);  // rounded up, lest a craft that has too little seem to have enough
std::string operationOutput(const Civ& civ, const WorldOp& operation);  // +3 struct +0.05 exo/day
std::string operationLine(const Civ& civ, const WorldOp& operation);
Argb operationColor(const WorldOp& operation);  // by whether it runs

}  // namespace PanelTexts

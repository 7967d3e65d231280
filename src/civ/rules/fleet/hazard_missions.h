// Surveys and mining rigs for the deadly stars, sent across open space from crewed star bases.
#pragma once

#include <string>
#include <vector>

#include "civ/rules/outcome.h"
#include "world/catalogue/hazard.h"
#include "world/galaxy/galaxy.h"

struct Civ;

namespace Hazard {

double field(const Galaxy& galaxy);  // radius of the dead zone around a magnetar
std::string why(const Civ& civ, const Galaxy::StarSys& target, bool rig);  // not, or empty
Outcome send(Civ& civ, const Galaxy::StarSys& target, bool rig);
int source(const Civ& civ, const Galaxy::StarSys& target);  // the base's system, or -1
int days(const Civ& civ, const Galaxy::StarSys& from, const Galaxy::StarSys& to);
Cost cost(const Civ& civ, const Galaxy::StarSys& target, bool rig);
int rigsAt(const Civ& civ, int system);
double arriveLoss(const Civ& civ, int kind);
// Nearest to the crewed star bases first, or to home without any.
std::vector<const Galaxy::StarSys*> byDistance(const Civ& civ);

}  // namespace Hazard

// Craft that fly on screen while a merge changes their records.
#pragma once

#include <vector>

#include "civ/view/flight/flight.h"
#include "net/game/diff.h"
#include "world/bodies/body.h"

Names liveCraft(const Civ& civ);

// How far a body is from where its record has it; whoever moves it there does so little by little.
struct Offset {
  BodyPtr body;
  double x, y;
};

// Gives and takes bodies as the records now say. Unless this player steers the system, a body that is on the
// way of its record stays on its own.
std::vector<Offset> followRecords(CivView& view, bool steers);

// Whether two states about the same body belong to nearly the same way.
bool samePath(const FlightState& live, const FlightState& recorded);

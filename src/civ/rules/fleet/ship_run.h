// What one run of a vessel takes and brings: from its dockyard to a system and back.
#pragma once

#include "civ/rules/civ.h"

struct ShipRun {
  int jumps = -1;    // 0 inside its home system; -1 when there is no way
  double days = 0;   // one way
  double fuel = 0;   // there and back, with the climb from the dock
  double safe = -1;  // chance to come back alone; -1 when there is no way
  double credits = 0;

  static ShipRun to(const Civ& civ, const Vessel& vessel, int system);  // as it flies now

  static int jumpsTo(const Civ& civ, const Vessel& vessel, int system);
  static Drive::Trip trip(int jumps) { return {jumps, jumps ? 0.0 : 1.0}; }
  static int driveOf(const Civ& civ, const Vessel& vessel, int setting, int jumps);  // -1: it can't leave
  static double fuelFor(const Civ& civ, const Vessel& vessel, int drive, int jumps);
  static double creditsOf(const Vessel& vessel, int drive, int jumps);
};

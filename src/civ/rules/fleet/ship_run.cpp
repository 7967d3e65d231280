/*
 * Reckons a run without changing the vessel or the stock. The jumps come first, as without a way
 * the rest keeps its defaults; then the drive, on which days, fuel and credits depend.
 */
#include "civ/rules/fleet/ship_run.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/fleet/vessels.h"
#include "civ/rules/routes.h"

int ShipRun::jumpsTo(const Civ& civ, const Vessel& v, int system) {
  if (system < 0) return -1;
  return system == v.home ? 0 : Routes::jumps(civ, v.home, system);
}

int ShipRun::driveOf(const Civ& civ, const Vessel& v, int setting, int jumps) {
  // Twice the mass pays for the way there and back.
  return Drive::pick(civ, setting, v.home, trip(jumps), 2 * v.mass());
}

double ShipRun::fuelFor(const Civ& civ, const Vessel& v, int drive, int jumps) {
  return std::ceil(Drive::fuel(civ, drive, trip(jumps), 2 * v.mass()));
}

double ShipRun::creditsOf(const Vessel& v, int drive, int jumps) {
  if (jumps < 0 || v.kind != Vessel::FREIGHTER) return 0;
  // Uses the bare drive's days, so better engines don't cut the pay. Two jumps on a chemical drive
  // bring 4 × 27 = 108 times the cargo factor.
  return (jumps ? 4 : 2) * Drive::days(drive, trip(jumps)) * v.cargoFactor();
}

ShipRun ShipRun::to(const Civ& civ, const Vessel& v, int system) {
  ShipRun run;
  run.jumps = jumpsTo(civ, v, system);
  if (run.jumps < 0) return run;
  // When no drive can leave, the figures are for the one that is set, or for chemical on
  // automatic.
  const int flies = driveOf(civ, v, v.drive, run.jumps), drive = flies < 0 ? std::max(0, v.drive) : flies;
  // A copy, so that the odds can be asked for another target while the ship keeps its own.
  Vessel there = v;
  there.target = system;
  run.days = Drive::days(drive, trip(run.jumps));
  run.fuel = fuelFor(civ, v, drive, run.jumps) + Logistics::climbFuel(civ, v);
  run.safe = Logistics::safeRun(civ, there, 1, 0);
  run.credits = creditsOf(v, drive, run.jumps);
  return run;
}

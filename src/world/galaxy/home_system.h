// The home system of a civilization: its records are made fit for the people who start there. Galaxies are
// never saved, so this runs after each regeneration and on every peer, and its draws and roundings are as
// fixed as those of the galaxy.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "world/galaxy/galaxy.h"

// Gives the home a living world with two moons at least, neighbours at a distance, and a sister world. The
// world's name may be empty, to have one chosen; species 0 is Aquatic. Null when the system has no worlds.
Galaxy::Planet* ensureHome(Galaxy::StarSys& sys, std::string_view worldName, int species);
Galaxy::Planet* sisterOf(Galaxy::StarSys& sys);  // null when there is none yet

// Orbits for a planet's moons, the innermost first: as many as fit, but one always. The first form keeps
// neighbours so many mutual Hill radii apart; the second packs them into the innermost stable part, whatever
// their masses, and may return two for one.
std::vector<double> moonBand(std::span<const double> masses, double planetRadius, double hillRadius,
                             double planetMass, double spacing);
std::vector<double> moonBand(int moons, double planetRadius, double hillRadius);

// Where moons fit: far enough out to stay whole and clear of each other, near enough to stay at all.
#pragma once

#include <span>
#include <vector>

#include "world/galaxy/galaxy.h"

namespace MoonSpacing {

struct Host {  // what a planet's moons need to know of it
  int type = 0;
  double mass = 0, radius = 0;
  bool ringed = false;
};

double sizeOf(int type, double mass);
double moonNeed(const Host& planet, const Galaxy::Moon& moon);  // smallest possible distance
double moonStep(const Host& planet, const Galaxy::Moon& inner, const Galaxy::Moon& outer);
// One distance for each moon, in order; NaN for a moon that finds no room.
std::vector<double> moonDists(const Host& planet, std::span<const Galaxy::Moon> moons, double hillRadius);

}  // namespace MoonSpacing

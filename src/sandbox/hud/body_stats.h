// What the body panel says about a body: size, kind, motion, climate, what it is made of.
#pragma once

#include <string>
#include <vector>

#include "sandbox/scene/scene.h"
#include "world/galaxy/galaxy.h"

// The system is that of the scene, null when there is none. A civilization's worlds move slower than their
// orbits say, by the rate.
std::vector<std::string> bodyStats(const Scene& scene, Body& body, const Galaxy::StarSys* sys,
                                   double orbitRate);

// From the light that decides a world's climate: one that circles both stars of a pair counts from their
// common centre.
double climateDistance(const Scene& scene, const Body& world, const Body& star, const Galaxy::StarSys* sys);
double habitableZoneOf(const Body& star, const Galaxy::StarSys* sys);
std::string fmtPeriod(double time);  // "12.0 hours", "1.5 years"

// What makes a black hole a supermassive one, and how it drags things in.
#pragma once

#include <algorithm>
#include <cmath>

#include "world/bodies/body.h"

constexpr double PULL_ZONE = 10, FALL_ZONE = 3;  // in radii of the hole

// The share of its sideways motion that a body loses at a distance, in a time.
inline double dragged(const Body& hole, double r, double dt) {
  const double depth = 1 - r / (PULL_ZONE * hole.radius);
  return std::min(0.5, std::sqrt(hole.mass / (r * r * r)) * 0.16 * depth * depth * dt);
}

inline bool isSupermassive(const Body& body) { return body.blackHole && body.mass >= 400000; }

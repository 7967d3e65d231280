#pragma once

#include <array>
#include <cstddef>

#include "world/vec2.h"

// A way that coasts in the pull of a mass at the origin, in equal steps of time.
struct CoastArc {
  static constexpr size_t STEPS = 72;
  using Point = Vec2d;
  std::array<Point, STEPS + 1> points{};

  // That comes closest to the goal without a dive into the core; a straight line when there is none.
  static CoastArc search(Point start, Point goal, double mass, double coreRadius);
};

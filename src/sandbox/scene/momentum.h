// What pieces carry together.
#pragma once

#include "world/vec2.h"

struct Momentum {
  Vec2d sum;
  double mass = 0;
  void add(double m, Vec2d v) { sum = sum + v * m, mass += m; }
};

// Gravity as it is defined, pair by pair over the bodies themselves: what the packed sweep must equal to the
// last bit, and what it is measured against.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "sandbox/scene/scene.h"

// Small bodies leave each other alone, unless both are clustered.
inline bool inert(const Body& a, const Body& b) {
  return a.small && b.small && !(a.mutualCollide && b.mutualCollide);
}

// Writes the accelerations and returns the bound on the square of the next sub-step.
inline double plainGravity(const std::vector<BodyPtr>& bodies) {
  double bound = 0.02 * 0.02;
  for (const auto& body : bodies) body->ax = body->ay = 0;
  for (size_t i = 0; i < bodies.size(); ++i) {
    Body& a = *bodies[i];
    if (a.fallInto) continue;
    for (size_t j = i + 1; j < bodies.size(); ++j) {
      Body& b = *bodies[j];
      if (b.fallInto || inert(a, b)) continue;
      const double dx = b.x - a.x, dy = b.y - a.y;
      const double s2 = dx * dx + dy * dy + Scene::SOFTENING2, s = std::sqrt(s2), q = 1 / (s2 * s);
      a.ax += dx * (b.mass * q);
      a.ay += dy * (b.mass * q);
      b.ax -= dx * (a.mass * q);
      b.ay -= dy * (a.mass * q);
      if (Body::freshBurst(a, b)) continue;
      bound = std::min(bound, 0.02 * 0.02 * (s2 * s) / (a.mass + b.mass));
      const double wx = b.vx - a.vx, wy = b.vy - a.vy, w2 = wx * wx + wy * wy;
      if (w2 <= 1e-12) continue;
      const double gap = std::max(s - a.radius - b.radius, (a.radius + b.radius) / 2);
      bound = std::min(bound, 0.1 * 0.1 * gap * gap / w2);
    }
  }
  return bound;
}

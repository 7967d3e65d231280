// A contact of two bodies, with what its outcome depends on.
#pragma once

#include "world/body.h"

struct Impact {
  BodyPtr heavy, light;
  double mass;                                             // of both
  double x, y, vx, vy;                                     // their centre of mass
  double nx, ny;                                           // unit vector from the heavy to the light body
  double dvx, dvy, speed;                                  // of the light body relative to the heavy one
  double escape;                                           // the speed at which they would part for good
  double force;                                            // speed in units of escape
  double slant;                                            // sine of the angle of impact, 0 head-on
  double approach() const { return dvx * nx + dvy * ny; }  // negative while they close in
};

Impact impactOf(const BodyPtr& a, const BodyPtr& b);

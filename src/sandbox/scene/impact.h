// A contact of two bodies, with what its outcome depends on.
#pragma once

#include "world/bodies/body.h"
#include "world/vec2.h"

struct Impact {
  BodyPtr heavy, light;  // a black hole counts as the heavy one
  double mass;           // of both
  Vec2d at, velocity;    // of their centre of mass
  Vec2d n;               // unit vector from the heavy to the light body
  Vec2d dv;              // of the light body relative to the heavy one
  double speed;          // its length
  double escape;         // the speed at which they would part for good
  double force;          // speed in units of escape
  double slant;          // sine of the angle of impact, 0 head-on
};

Impact impactOf(const BodyPtr& a, const BodyPtr& b);

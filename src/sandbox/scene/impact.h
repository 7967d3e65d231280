// A contact of two bodies, with what its outcome depends on.
#pragma once

#include "world/bodies/body.h"

struct Vector {
  double x = 0, y = 0;

  friend Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y}; }
  friend Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y}; }
  friend Vector operator*(Vector a, double k) { return {a.x * k, a.y * k}; }
  friend double dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y; }
  friend double cross(Vector a, Vector b) { return a.x * b.y - a.y * b.x; }
  Vector left() const { return {-y, x}; }
};

struct Impact {
  BodyPtr heavy, light;  // a black hole counts as the heavy one
  double mass;           // of both
  Vector at, velocity;   // of their centre of mass
  Vector n;              // unit vector from the heavy to the light body
  Vector dv;             // of the light body relative to the heavy one
  double speed;          // its length
  double escape;         // the speed at which they would part for good
  double force;          // speed in units of escape
  double slant;          // sine of the angle of impact, 0 head-on
};

Impact impactOf(const BodyPtr& a, const BodyPtr& b);

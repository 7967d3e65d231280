// How one small body moves about a single mass at the origin, everything else left out: for forecasts, and
// for aiming at where a world will be. It costs a few multiplications a step, where the scene moves every
// body.
#pragma once

struct OrbitState {
  double x = 0, y = 0, vx = 0, vy = 0;

  friend OrbitState operator+(const OrbitState& a, const OrbitState& b) {
    return {a.x + b.x, a.y + b.y, a.vx + b.vx, a.vy + b.vy};
  }
  friend OrbitState operator-(const OrbitState& a, const OrbitState& b) {
    return {a.x - b.x, a.y - b.y, a.vx - b.vx, a.vy - b.vy};
  }
  double distance() const;
  double speed() const;
};

// The longest step that follows the path from here.
double keplerStep(const OrbitState& state, double mass);

// Time may run backward. False when the body fell into the mass; its state is then the last one outside.
bool kepler(OrbitState& state, double mass, double time);

/*
 * Moves a body in steps of half a kick, a drift and another half kick, which keeps its orbital
 * energy from drifting away. keplerStep sizes each step anew, shorter where the body is close or
 * fast.
 */
#include "world/kepler.h"

#include <algorithm>
#include <cmath>

double OrbitState::distance() const { return std::hypot(x, y); }
double OrbitState::speed() const { return std::hypot(vx, vy); }

double keplerStep(const OrbitState& s, double mass) {
  const double r = s.distance();
  return std::min(std::max(0.004 * r / (s.speed() + 1e-9), 1e-4), 0.02 * std::sqrt(r * (r * r) / mass));
}

bool kepler(OrbitState& s, double mass, double time) {
  constexpr double CORE = 1e-3;  // far inside any star
  const double way = time < 0 ? -1 : 1;
  const auto kick = [&s, mass](double dt) {
    const double r = s.distance(), pull = -mass / (r * (r * r)) * dt;
    s.vx += pull * s.x;
    s.vy += pull * s.y;
  };
  double left = std::fabs(time);
  while (left > 1e-9) {
    const double h = std::min(keplerStep(s, mass), left);
    // Checked before the state changes. Written as negations, both tests also fail on NaN, and the
    // second ends the loop when a step is too small to reduce the time left.
    if (!(s.distance() > CORE) || !(left - h < left)) return false;
    kick(way * h / 2);
    s.x += way * h * s.vx;
    s.y += way * h * s.vy;
    kick(way * h / 2);
    left -= h;
  }
  return true;
}

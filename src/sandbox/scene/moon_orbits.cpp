/*
 * Lets moons circle a world for 200 turns of the innermost, in coordinates centred on that world.
 * Each step moves them by half, applies pulls and friction, then moves them by the other half. It
 * works on copies, and writes them back only if every moon stayed near its first distance.
 */
#include "sandbox/scene/moon_orbits.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "sandbox/scene/scene.h"

namespace {

struct Moon {
  double mass;
  Vec2d at, v;  // about the world
};

Vec2d pullOf(double mass, Vec2d way) {
  const double s2 = dot(way, way) + Scene::SOFTENING2;
  return way * (mass / (s2 * std::sqrt(s2)));
}

// The angular speed of a circular orbit, the root of mass over distance cubed.
double paceAt(double mass, Vec2d at) {  // in radians
  const double r2 = dot(at, at);
  return std::sqrt(mass / (r2 * std::sqrt(r2)));
}

}  // namespace

void settleMoons(const Body& world, std::span<const BodyPtr> bodies, Vec2d star, double starMass) {
  constexpr int ORBITS = 200, STEPS = 40;  // of the innermost, and in each of them
  constexpr double FRICTION = 0.04;        // for each radian, at first; it fades away
  constexpr double LEAST = 0.7;            // of the square of a distance
  std::vector<Moon> moons;
  double pace = 0;
  for (const BodyPtr& b : bodies) {
    moons.push_back({b->mass, {b->x - world.x, b->y - world.y}, {b->vx - world.vx, b->vy - world.vy}});
    pace = std::max(pace, paceAt(world.mass, moons.back().at));
  }
  const std::vector<Moon> before = moons;
  const double step = 2 * std::numbers::pi / (STEPS * pace), year = paceAt(starMass + world.mass, star);
  for (int left = ORBITS * STEPS; left > 0; --left) {
    const double drag = FRICTION * pace * step * left / (ORBITS * STEPS);
    // The star is turned back by the time still to go, so it ends where the caller put it. The
    // half puts it at the middle of the step, where the pulls act.
    const Vec2d x = Vec2d::polar(-year * step * (left - 0.5)), sun = x * star.x + x.normal() * star.y;
    for (Moon& m : moons) m.at = m.at + m.v * (step / 2);
    // The world is itself pulled, and the coordinates move with it, so its acceleration is taken
    // off each moon's.
    Vec2d onWorld = pullOf(starMass, sun);
    for (const Moon& m : moons) onWorld = onWorld + pullOf(m.mass, m.at);
    for (Moon& m : moons) {
      Vec2d pull = pullOf(starMass, sun - m.at) - pullOf(world.mass, m.at) - onWorld;
      for (const Moon& other : moons) pull = pull + pullOf(other.mass, other.at - m.at);
      m.v = m.v + pull * step;
      // Friction acts only on motion towards or away from the world, so orbits get rounder without
      // being braked along their path.
      m.v = m.v - m.at * (drag * dot(m.v, m.at) / dot(m.at, m.at));
    }
    for (Moon& m : moons) m.at = m.at + m.v * (step / 2);
  }
  for (size_t i = 0; i < moons.size(); ++i) {
    const double moved = dot(moons[i].at, moons[i].at) / dot(before[i].at, before[i].at);
    // Distances may change to between about 0.84 and 1.2 times the first. Written as a negation,
    // the test also rejects NaN.
    if (!(moved > LEAST && moved < 1 / LEAST)) return;  // no orbits for them here: all stay as they were
  }
  for (size_t i = 0; i < moons.size(); ++i) {
    Body& b = *bodies[i];
    b.x = world.x + moons[i].at.x;
    b.y = world.y + moons[i].at.y;
    b.vx = world.vx + moons[i].v.x;
    b.vy = world.vy + moons[i].v.y;
  }
}

#include "sandbox/scene/moon_orbits.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "sandbox/scene/scene.h"

namespace {

struct Moon {
  double mass;
  Vec2d at, v, pull;  // about the world
};

Vec2d pullOf(double mass, Vec2d way) {
  const double s2 = dot(way, way) + Scene::SOFTENING2;
  return way * (mass / (s2 * std::sqrt(s2)));
}

double paceAt(double mass, Vec2d at) {  // in radians
  const double r2 = dot(at, at);
  return std::sqrt(mass / (r2 * std::sqrt(r2)));
}

Vec2d turned(Vec2d v, double angle) {
  const Vec2d x = Vec2d::polar(angle);
  return x * v.x + x.normal() * v.y;
}

void findPulls(std::vector<Moon>& moons, double worldMass, Vec2d star, double starMass) {
  Vec2d onWorld = pullOf(starMass, star);
  for (const Moon& m : moons) onWorld = onWorld + pullOf(m.mass, m.at);
  for (Moon& m : moons) {
    m.pull = pullOf(starMass, star - m.at) - pullOf(worldMass, m.at) - onWorld;
    for (const Moon& other : moons) m.pull = m.pull + pullOf(other.mass, other.at - m.at);
  }
}

}  // namespace

void settleMoons(Body& world, std::span<const BodyPtr> bodies, Vec2d star, double starMass) {
  constexpr int ORBITS = 600, STEPS = 50;  // of the innermost; in each
  constexpr double FRICTION = 0.045;       // at first, for each radian; it fades away
  std::vector<Moon> moons;
  double pace = 0;
  for (const BodyPtr& b : bodies) {
    moons.push_back({b->mass, {b->x - world.x, b->y - world.y}, {b->vx - world.vx, b->vy - world.vy}, {}});
    pace = std::max(pace, paceAt(world.mass, moons.back().at));
  }
  const std::vector<Moon> before = moons;
  const double year = paceAt(starMass + world.mass, star), step = 2 * std::numbers::pi / (STEPS * pace);
  findPulls(moons, world.mass, star, starMass);
  for (int i = 1; i <= ORBITS * STEPS; ++i) {
    const double friction = FRICTION * pace * step * (1 - double(i) / (ORBITS * STEPS));
    for (Moon& m : moons) {
      m.v = m.v + m.pull * (step / 2);
      m.v = m.v - m.at * (friction * dot(m.v, m.at) / dot(m.at, m.at));
      m.at = m.at + m.v * step;
    }
    findPulls(moons, world.mass, turned(star, year * step * i), starMass);
    for (Moon& m : moons) m.v = m.v + m.pull * (step / 2);
  }

  Vec2d shift, recoil;
  double mass = world.mass;
  for (size_t i = 0; i < moons.size(); ++i) {
    Moon& m = moons[i];
    const double moved = dot(m.at, m.at) / dot(before[i].at, before[i].at);
    if (!(moved > 0.7 && moved < 1.4)) return;  // no orbit for it here: all stay as they were
    m.at = turned(m.at, -year * step * ORBITS * STEPS);
    m.v = turned(m.v, -year * step * ORBITS * STEPS);
    shift = shift + m.at * m.mass;
    recoil = recoil + m.v * m.mass;
    mass += m.mass;
  }
  world.x -= shift.x / mass;
  world.y -= shift.y / mass;
  world.vx -= recoil.x / mass;
  world.vy -= recoil.y / mass;
  for (size_t i = 0; i < moons.size(); ++i) {
    Body& b = *bodies[i];
    b.x = world.x + moons[i].at.x;
    b.y = world.y + moons[i].at.y;
    b.vx = world.vx + moons[i].v.x;
    b.vy = world.vy + moons[i].v.y;
  }
}

#include "sandbox/scene/moon_orbits.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>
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

// Moons on their way round a world, which itself goes round a star.
class Course {
 public:
  Course(std::vector<Moon> all, double mass, Vec2d starAt, double massOfStar)
      : moons(std::move(all)), worldMass(mass), star(starAt), starMass(massOfStar) {
    double pace = 0;
    for (const Moon& m : moons) pace = std::max(pace, paceAt(worldMass, m.at));
    year = paceAt(starMass + worldMass, star);
    step = 2 * std::numbers::pi / (STEPS * pace);
    findPulls();
  }

  // For so many orbits of the innermost. The friction, for each radian, takes what moves them in and out; it
  // fades away. False when the square of a distance has changed by more than this factor, below 1.
  bool follow(int orbits, double friction, double least) {
    const std::vector<Moon> before = moons;
    const double drag = friction * 2 * std::numbers::pi / STEPS;
    for (int i = 0; i < orbits * STEPS; ++i) {
      const double slowed = drag * (1 - double(i) / (orbits * STEPS));
      for (Moon& m : moons) {
        m.v = m.v + m.pull * (step / 2);
        m.v = m.v - m.at * (slowed * dot(m.v, m.at) / dot(m.at, m.at));
        m.at = m.at + m.v * step;
      }
      time += step;
      findPulls();
      for (Moon& m : moons) m.v = m.v + m.pull * (step / 2);
      if (i % STEPS == 0 && !kept(before, least)) return false;
    }
    return kept(before, least);
  }

  // As they would be had the world stood still meanwhile.
  std::vector<Moon> turnedBack() const {
    std::vector<Moon> result = moons;
    for (Moon& m : result) {
      m.at = turned(m.at, -year * time);
      m.v = turned(m.v, -year * time);
    }
    return result;
  }

 private:
  static constexpr int STEPS = 40;  // in an orbit of the innermost

  void findPulls() {
    const Vec2d now = turned(star, year * time);
    Vec2d onWorld = pullOf(starMass, now);
    for (const Moon& m : moons) onWorld = onWorld + pullOf(m.mass, m.at);
    for (Moon& m : moons) {
      m.pull = pullOf(starMass, now - m.at) - pullOf(worldMass, m.at) - onWorld;
      for (const Moon& other : moons) m.pull = m.pull + pullOf(other.mass, other.at - m.at);
    }
  }

  bool kept(const std::vector<Moon>& before, double least) const {
    for (size_t i = 0; i < moons.size(); ++i) {
      const double moved = dot(moons[i].at, moons[i].at) / dot(before[i].at, before[i].at);
      if (!(moved > least && moved < 1 / least)) return false;
    }
    return true;
  }

  std::vector<Moon> moons;
  const double worldMass;
  const Vec2d star;
  const double starMass;
  double year, step, time = 0;
};

}  // namespace

void settleMoons(Body& world, std::span<const BodyPtr> bodies, Vec2d star, double starMass) {
  constexpr int SETTLING = 200, TRIAL = 250, TRIES = 6;
  constexpr double FRICTION = 0.02, OTHER_PLACE = 2.4;
  std::vector<Moon> moons;
  for (const BodyPtr& b : bodies) {
    moons.push_back({b->mass, {b->x - world.x, b->y - world.y}, {b->vx - world.vx, b->vy - world.vy}, {}});
  }
  for (int tries = 1;; ++tries) {
    Course course(moons, world.mass, star, starMass);
    if (course.follow(SETTLING, FRICTION, 0.7)) {
      std::vector<Moon> settled = course.turnedBack();
      if (moons.size() == 1 || course.follow(TRIAL, 0, 0.8)) {
        moons = std::move(settled);
        break;
      }
    }
    if (tries == TRIES) return;  // no orbits for them here: all stay as they were
    for (size_t i = 1; i < moons.size(); ++i) {
      moons[i].at = turned(moons[i].at, OTHER_PLACE * double(i));
      moons[i].v = turned(moons[i].v, OTHER_PLACE * double(i));
    }
  }

  Vec2d shift, recoil;
  double mass = world.mass;
  for (const Moon& m : moons) {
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

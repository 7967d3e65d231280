// Black holes drag what comes near, capture what comes nearer, and swallow what they touch.
#include <algorithm>
#include <cmath>

#include "sandbox/scene/impact.h"
#include "sandbox/scene/scene.h"
#include "world/bodies/black_hole.h"

namespace {

// How what falls in shows, by its kind.
struct Meal {
  double shortest;  // fall
  double stream;    // particles shed on the way
  float glow;
  int sparks;
};
const Meal& mealOf(const Body& b) {
  static constexpr Meal STAR{14.4, 260, 1.6f, 70}, SMALL{4.8, 8, 0.12f, 6}, WORLD{9.6, 70, 0.6f, 25};
  // A star counts as one even if it is also small.
  return b.isStar ? STAR : b.small ? SMALL : WORLD;
}

bool silent(const Body& b) { return b.small || b.moon; }

}  // namespace

void Scene::blackHoles(double dt) {
  // Gathered anew on each step, before anything moves. A hole that is itself falling into another
  // is left out and captures nothing.
  holes.clear();
  for (const auto& body : bodies) {
    if (body->blackHole && body->alive && !body->fallInto) holes.push_back(body);
  }
  for (const auto& body : bodies) {
    Body& b = *body;
    if (!b.alive) continue;
    if (b.fallInto) {
      fall(b, dt);
      continue;
    }
    if (b.blackHole || b.passing || (b.craftKind && hooks.railed(b))) continue;
    for (const auto& hole : holes) {
      const double dx = b.x - hole->x, dy = b.y - hole->y, r = std::sqrt(dx * dx + dy * dy);
      // A body of more than half the hole's mass is left alone: a hole of 5000 takes bodies up to
      // 2500. The tiny lower limit on r keeps the divisions by r below from failing.
      if (b.mass > 0.5 * hole->mass || r < 1e-9 || r >= PULL_ZONE * hole->radius) continue;
      if (r < FALL_ZONE * hole->radius + (b.isStar ? 1.2 : 1) * b.radius)
        startFall(body, hole, dx, dy, r);
      else
        drag(b, *hole, dx / r, dy / r, r, dt);
      // One hole acts on a body in a step: the first in list order whose zone it is in, which need
      // not be the nearest.
      break;
    }
  }
}

// Takes from the sideways motion, so that the orbit shrinks.
void Scene::drag(Body& b, Body& hole, double nx, double ny, double r, double dt) {
  const double k = dragged(hole, r, dt);
  // Splits off the part of the relative motion along the line to the hole, which stays as it is.
  // Of the rest the share k is taken, and the hole gets the same momentum. With k 0.01, a sideways
  // speed of 2 and masses 10 and 1000, the body loses 0.02 and the hole gains 0.0002.
  const double ux = b.vx - hole.vx, uy = b.vy - hole.vy, radial = ux * nx + uy * ny;
  const double dvx = k * (ux - radial * nx), dvy = k * (uy - radial * ny);
  b.vx -= dvx;
  b.vy -= dvy;
  hole.vx += dvx * b.mass / hole.mass;
  hole.vy += dvy * b.mass / hole.mass;
}

void Scene::swallow(const Impact& hit) {
  Body& hole = *hit.heavy;
  hole.vx = hit.velocity.x;
  hole.vy = hit.velocity.y;
  hole.mass = hit.mass;
  hole.updateRadius();
  remove(*hit.light, hit.heavy);
  // Both jets start 2.5 radii from the hole on the side of the impact and leave at a right angle
  // to it.
  const double speed = std::sqrt(hole.mass / (3 * hole.radius)), out = 2.5 * hole.radius;
  const auto jet = [&](int count, Argb color) {
    spray(count, color, hole.x + hit.n.x * out, hole.y + hit.n.y * out, hole.vx, hole.vy, -hit.n.y, hit.n.x,
          0.6 * speed, 1.1 * speed, 2);
  };
  jet(50, 0xFFFFA040);
  jet(25, 0xFFB070FF);
  addFx(0xFFFFB060, true, hole.x, hole.y, 6 * hole.radius, 0.7f, hit.heavy);
}

void Scene::startFall(const BodyPtr& body, const BodyPtr& holePtr, double dx, double dy, double r) {
  Body &b = *body, &hole = *holePtr;
  b.fallInto = holePtr;
  b.fallT = b.fallEmit = 0;
  b.fallR0 = r;
  b.fallAngle = std::atan2(dy, dx);
  // The sign of the cross product keeps the sense in which the body was already going round. A
  // straight plunge gives 0 and counts as 1.
  b.fallDir = dx * (b.vy - hole.vy) - dy * (b.vx - hole.vx) >= 0 ? 1 : -1;
  // About half a circular orbit at this distance, since a full one takes 6.28 over the same root.
  // With a hole of 10000 at distance 10 that is 1.01, which a world's shortest fall raises to 9.6.
  b.fallTime = std::max(3.2 / std::sqrt(hole.mass / (r * r * r)), mealOf(b).shortest);
  // The hole takes on the common speed now, while the mass follows in consume(), which therefore
  // leaves the speed alone.
  hole.vx = (hole.mass * hole.vx + b.mass * b.vx) / (hole.mass + b.mass);
  hole.vy = (hole.mass * hole.vy + b.mass * b.vy) / (hole.mass + b.mass);
  hooks.bodyStruck(b);
  if (b.isStar) {
    hooks.toast(b.name + " is being torn apart by " + hole.name + "!");
    addFx(0xFFFFE0B0, true, b.x, b.y, 4 * b.radius, 0.8f, body);
  } else if (!silent(b)) {
    hooks.toast(hole.name + " is pulling in " + b.name);
  }
}

void Scene::fall(Body& b, double dt) {
  const Body& hole = *b.fallInto;
  // The hole went first: the body is free again with its last speed and gets back the radius that
  // the fall had shrunk.
  if (!hole.alive) {
    b.fallInto = nullptr;
    b.updateRadius();
    return;
  }
  b.fallT += dt;
  const double p = b.fallT / b.fallTime;
  if (p >= 1) return consume(b);

  // Closes in from the starting distance to 0.9 hole radii. From 10 towards a hole of radius 2, r
  // is 4.9 at half time.
  const double inner = 0.9 * hole.radius, r = inner + (b.fallR0 - inner) * std::pow(1 - p, 1.4);
  const double rate = std::sqrt(hole.mass / (r * r * r)), speed = r * rate;
  b.fallAngle += b.fallDir * rate * dt;
  const double c = std::cos(b.fallAngle), s = std::sin(b.fallAngle);
  b.x = hole.x + r * c;
  b.y = hole.y + r * s;
  b.vx = hole.vx - b.fallDir * speed * s;
  b.vy = hole.vy + b.fallDir * speed * c;
  // The full radius is worked out anew on each step; otherwise the shrinking below would pile up.
  const double whole = b.updateRadius();  // it may have exploded on its way
  b.radius = (1 - 0.8 * p) * whole;

  // A stream that lags behind the body and drifts inward.
  for (b.fallEmit += mealOf(b).stream * dt / b.fallTime; b.fallEmit >= 1; --b.fallEmit) {
    const double offset = whole * (rng.nextDouble() - 0.5);
    const double lagX = 0.75 + 0.2 * rng.nextDouble();
    const double lagY = 0.75 + 0.2 * rng.nextDouble();
    const float life = float(0.6 + 0.6 * rng.nextDouble());
    const Argb color = rng.nextInt(3) == 0 ? 0xFFFFC070 : Color::lighten(b.color) | 0xFF000000;
    addParticle(color, b.x + c * offset, b.y + s * offset,
                hole.vx + (b.vx - hole.vx) * lagX - 0.15 * speed * c,
                hole.vy + (b.vy - hole.vy) * lagY - 0.15 * speed * s, life);
  }
}

void Scene::consume(Body& b) {
  Body& hole = *b.fallInto;
  const Meal& meal = mealOf(b);
  hole.mass += b.mass;
  hole.updateRadius();
  // The cap holds the glow at 2.5 when meals follow closely: two stars at once would make 3.2.
  hole.feedGlow = std::min(hole.feedGlow + meal.glow, 2.5f);
  remove(b, b.fallInto);
  const double speed = std::sqrt(hole.mass / (3 * hole.radius));
  spray(meal.sparks, 0xFFFFC070, hole.x, hole.y, hole.vx, hole.vy, 0, 1, 0.2 * speed, 0.6 * speed, 1.2);
  if (b.isStar) {
    addFx(0xFFFFE0B0, true, hole.x, hole.y, 14 * hole.radius, 1.2f, b.fallInto);
    blastParticles(hole.x, hole.y, 30 * hole.radius, 0.3 * std::sqrt(hole.mass / (10 * hole.radius)));
  } else {
    addFx(0xFFFFB060, false, hole.x, hole.y, 5 * hole.radius, 0.5f, b.fallInto);
  }
  if (!silent(b)) hooks.toast(hole.name + " swallowed " + b.name);
}

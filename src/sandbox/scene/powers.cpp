// What the player does to bodies that are already there, and the announcing of what became of them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "sandbox/scene/momentum.h"
#include "sandbox/scene/names.h"
#include "sandbox/scene/scene.h"
#include "world/catalogue/materials.h"

// Sorts out the cases first: a black hole refuses, a body no longer in the scene is ignored, a
// star goes to supernova. Anything else is replaced by fragments, which wait in pendingBodies
// until the prune near the end swaps them in for the body.
void Scene::detonate(const BodyPtr& body) {
  Body& b = *body;
  if (b.blackHole) return hooks.toast("Nothing escapes a black hole — not even an explosion.");
  if (std::find(bodies.begin(), bodies.end(), body) == bodies.end()) return;
  if (b.isStar) return supernova(body);

  const double radius = std::max(b.radius, 0.05), escape = std::sqrt(2 * b.mass / radius) + 1;
  const int room = std::max(0, MAX_BODIES - int(bodies.size()));
  // A mass of 8 asks for 10 pieces, and from 64 on it stays at 14. A full scene gives none: the
  // body still bursts into light and vanishes, and the loops over fragments, with their divisions
  // by the total, don't run.
  const int count = std::min(int(std::clamp(2 * Body::cbrt(b.mass) + 6, 6.0, 14.0)), room);
  const int group = groupCounter++;
  std::vector<double> weights(static_cast<size_t>(count));
  double total = 0;
  // The 0.1 keeps a piece from getting next to no mass. Dividing by total later makes the weights
  // shares of 0.8 of the body's mass; the other fifth is gone.
  for (double& w : weights) total += w = rng.nextDouble() + 0.1;

  std::vector<BodyPtr> fragments;
  Momentum debris;
  for (double w : weights) {
    const double angle = rng.nextDouble() * std::numbers::pi * 2;
    const double k = rng.nextDouble() * 1.3 + 0.9;
    const double c = std::cos(angle), s = std::sin(angle);
    auto f = std::make_shared<Body>("Debris", vary(b.color), false, 0, 0, 0, 0, 0.8 * b.mass * w / total,
                                    newSeed());
    f->setType(b.type == World::LAVA ? World::LAVA : World::ROCKY);
    const double distance = b.radius + f->radius + 0.3;
    f->x = b.x + c * distance;
    f->y = b.y + s * distance;
    f->vx = c * escape * k;
    f->vy = s * escape * k;
    f->small = true;
    f->spawnGroup = group;
    Materials::inherit(*f, b);
    debris.add(f->mass, {f->vx, f->vy});
    fragments.push_back(std::move(f));
  }
  for (const auto& f : fragments) {  // the cloud as a whole moves on with the body
    // Random throws don't cancel out, so their mean velocity is taken off before the body's own is
    // added. The pieces keep their speeds relative to each other.
    f->vx += b.vx - debris.sum.x / debris.mass;
    f->vy += b.vy - debris.sum.y / debris.mass;
  }

  for (int i = 0; i < 3; ++i) {
    spray(50, i == 2 ? 0xFFFFB050 : b.color, b.x, b.y, b.vx, b.vy, std::cos(2.1 * i), std::sin(2.1 * i),
          0.5 * escape, 2.2 * escape, 2.5);
  }
  addFx(0xFFFFE0B0, true, b.x, b.y, 6 * b.radius + 8, 0.9f);
  addFx(0xFFFFA060, false, b.x, b.y, 14 * b.radius + 30, 1.3f);
  b.alive = false;
  hooks.bodyGone(b, nullptr);
  pendingBodies.insert(pendingBodies.end(), fragments.begin(), fragments.end());
  prune();
  hooks.toast(b.name + " was blown apart!");
}

// Leaves the body where it is and changes just its velocity, to that of a circle around the centre
// that centreAround finds, which may be a close pair of stars.
void Scene::stabilize(const BodyPtr& body) {
  Body& b = *body;
  const BodyPtr a = dominantAttractor(&b, b.x, b.y);
  if (!a || body == heaviest()) return hooks.toast("There's nothing for " + b.name + " to orbit.");
  const Centre c = centreAround(*a, &b, b.x, b.y);
  const double dx = b.x - c.x, dy = b.y - c.y, r = std::max(std::hypot(dx, dy), 1e-6);
  // The sign of the cross product of offset and relative velocity tells which way the body already
  // goes round, and it keeps that way. One falling straight in gives 0 and counts as positive.
  const double sense = (b.vy - c.vy) * dx - (b.vx - c.vx) * dy >= 0 ? 1 : -1;
  const double v = sense * circularSpeed(c.mass + b.mass, r);
  // At right angles to the offset: with the centre at rest, an offset of (3, 4) and v = 5 give a
  // velocity of (-4, 3).
  b.vx = c.vx - v * dy / r;
  b.vy = c.vy + v * dx / r;
  addFx(0xFF7CFFB0, false, b.x, b.y, 4 * b.radius + 6, 0.6f, body);
  addFx(0x887CFFB0, false, c.x, c.y, r, 0.9f, a);
  hooks.toast(b.name + " now circles " + c.name);
}

void Scene::shockwave(double x, double y, double reach) {
  const BodyPtr heavy = heaviest();
  // Scaled to the orbital speed at the rim, so the push matters in light and heavy systems alike.
  // A heaviest mass of 1000 and a reach of 10 give 22; a body of mass 2000 halfway out then gets
  // 22 * 0.5 / 2 = 5.5. reach must be above zero.
  const double peak = 2.2 * std::sqrt((heavy ? heavy->mass : 1000) / reach);
  for (const auto& body : bodies) {
    const double dx = body->x - x, dy = body->y - y, d = std::hypot(dx, dy);
    if (!(d >= 1e-6 && d <= reach)) continue;
    const double kick = peak * (1 - d / reach) / (body->mass / 2000 + 1);
    body->vx += dx / d * kick;
    body->vy += dy / d * kick;
  }
  blastParticles(x, y, reach, peak);
  addFx(0xFF80D0FF, false, x, y, reach, 0.8f);
  addFx(0xFFFFFFFF, false, x, y, 0.6 * reach, 0.5f);
}

void Scene::spawnComets(double x, double y, double vx, double vy, double spread) {
  const int room = MAX_BODIES - int(bodies.size());
  if (room < 1) return hooks.toast("Too many bodies — try Reset");
  const double speed = std::hypot(vx, vy);
  for (int i = std::min(5, room); i > 0; --i) {
    // Each draw has its own statement because C++ leaves the order of evaluating arguments open;
    // drawn inside the call below, the same seed could give other comets.
    const double gx = rng.nextGaussian();
    const double gy = rng.nextGaussian();
    const double f = rng.nextDouble() * 0.08 + 0.96;
    const std::string name = "Comet " + newBodyName(rng);
    const double gvx = rng.nextGaussian();
    const double gvy = rng.nextGaussian();
    const double mass = rng.nextDouble() * 0.03 + 0.02;
    auto comet =
        std::make_shared<Body>(name, Body::hsv(205, 0.1f, 0.85f), false, x + spread * gx, y + spread * gy,
                               vx * f + 0.02 * speed * gvx, vy * f + 0.02 * speed * gvy, mass, newSeed());
    comet->setType(World::COMET);
    comet->small = true;
    bodies.push_back(std::move(comet));
  }
  addFx(0xFF9FD8FF, false, x, y, 3 * spread, 0.6f);
}

void Scene::announceEvents() {
  for (size_t i = 0; i < bodies.size(); ++i) {
    // An index and a copied pointer, not an iterator, so that the loop holds even if handling an
    // event adds to bodies.
    const BodyPtr body = bodies[i];
    Body& b = *body;
    if (b.event == Body::Event::NONE) continue;
    const Body::Event event = b.event;
    const std::string text = b.eventText;
    // Cleared before the hooks and effects run, so one event is told once; the text has to be
    // copied out first.
    b.clearEvent();
    hooks.toast(text);
    hooks.announced(text);
    switch (event) {
      case Body::Event::SUPERNOVA: supernovaBlast(body, false, 500, 5); break;
      case Body::Event::COLLAPSED:
        addFx(0xFFB070FF, false, b.x, b.y, 10 * b.radius + 20, 1.4f, body);
        addFx(0xFFFFFFFF, true, b.x, b.y, 4 * b.radius + 6, 0.8f, body);
        blastParticles(b.x, b.y, 30 * b.radius + 60, 6);
        break;
      case Body::Event::IGNITED:
        addFx(0xFFFFE0A0, true, b.x, b.y, 6 * b.radius, 1, body);
        addFx(b.color, false, b.x, b.y, 14 * b.radius, 1.4f, body);
        break;
      default: addFx(0xFFAAD8FF, false, b.x, b.y, 5 * b.radius + 4, 0.8f, body);
    }
  }
}

// Rings that expand from a blast: their edge kicks what it passes, and a lethal one wipes out life. The
// blasts themselves and their nebulae age here too.
#include <algorithm>
#include <cmath>

#include "sandbox/scene/effects.h"
#include "sandbox/scene/scene.h"

// Returns the stored ring itself, so a caller can still set duration on it, as mergeStars does.
Shock& Scene::addShock(Argb color, bool lethal, double x, double y, double maxRadius, double strength,
                       const BodyPtr& source) {
  auto ring = std::make_shared<Shock>();
  ring->color = color;
  ring->lethal = lethal;
  ring->x = x;
  ring->y = y;
  ring->maxRadius = maxRadius;
  ring->strength = strength;
  ring->source = source;
  shocks.push_back(ring);
  return *ring;
}

void Scene::wipeLife(const BodyPtr& body) {
  Body& world = *body;
  world.setType(World::DESERT);
  world.color = Body::planetColor(1, rng);
  world.look.reset();
  hooks.toast("Life on " + world.name + " was wiped out by the blast");
  addFx(0xFFFF9050, true, world.x, world.y, 4 * world.radius + 3, 0.8f, body);
}

void Scene::updateShocks(double pace) {
  const bool civ = hooks.civActive();
  std::erase_if(shocks, [&](const ShockPtr& ring) {
    Shock& s = *ring;
    const double old = s.radius;
    // With civ the ring takes duration * 60 calls to reach maxRadius, otherwise 150 at pace 1. The
    // cap keeps the falloff below from turning negative.
    s.radius = std::min(s.maxRadius,
                        old + (civ ? s.maxRadius / (double(s.duration) * 60) : s.maxRadius / 150 * pace));
    const BodyPtr source = s.source.lock();
    for (const auto& body : bodies) {
      Body& b = *body;
      if (b.blackHole || body == source) continue;
      const double dx = b.x - s.x, dy = b.y - s.y, r = std::hypot(dx, dy);
      // Only the band swept in this call counts, so a ring passes a resting body once. The test
      // also drops a body at the centre, where dx / r has no direction, and a NaN distance.
      if (!(r > old && r <= s.radius && r >= 1e-6)) continue;
      // Falls linearly to zero at maxRadius, and a mass of 3000 halves it: strength 3 at half way
      // gives 3 * 0.5 / 2 = 0.75.
      const double kick = s.strength * (1 - r / s.maxRadius) / (b.mass / 3000 + 1);
      b.vx += dx / r * kick;
      b.vy += dy / r * kick;
      if (s.lethal && !b.isStar && (b.type == World::TERRAN || b.type == World::BIO) && r < 0.7 * s.maxRadius)
        wipeLife(body);
    }
    return s.radius >= s.maxRadius;
  });

  std::erase_if(blasts, [this](Blast& b) {
    b.age += FRAME_SECONDS;
    // The rings were moved above, so a blast copies this call's radius. Its fade starts once its
    // ring has left the list.
    if (std::find(shocks.begin(), shocks.end(), b.shock) != shocks.end())
      b.radius = b.shock->radius;
    else
      b.fade += FRAME_SECONDS;
    return b.fade > 1.2f * b.timeScale && b.age > 4 * b.timeScale;
  });
  std::erase_if(remnants, [](Remnant& r) {
    r.age += FRAME_SECONDS;
    if (r.radius < r.targetRadius)
      r.radius += (r.targetRadius - r.radius) * 0.035;
    else
      r.radius *= 1.0006;
    return r.age > r.life;
  });
  for (const auto& body : bodies) {
    float& glow = body->novaGlow;
    // Multiplying alone would never quite end the glow, hence the cut to zero below 0.01.
    if (glow > 0) glow = glow < 0.01f ? 0 : glow * (civ ? body->glowDecay : 0.985f);
  }
}

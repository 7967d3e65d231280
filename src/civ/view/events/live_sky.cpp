#include "civ/view/events/live_sky.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "sandbox/scene/system_scene.h"

static bool clearOf(const Body& star, const Body& b) {
  constexpr double NEAREST = 1.8;
  return b.alive && !b.fallInto && !b.isStar && !b.craftKind && !b.small && !b.visitorKind &&
         std::hypot(b.x - star.x, b.y - star.y) >= NEAREST * star.radius;
}

const Sky* LiveSky::look(const Civ& civ, const Galaxy::StarSys& system, const Scene& scene) {
  const BodyPtr star = scene.anchorBody();
  if (!star || !star->isStar) return nullptr;
  std::vector<BodyPtr> wanted{star};
  for (const BodyPtr& b : scene.bodies)
    if (clearOf(*star, *b)) wanted.push_back(b);
  ephemeris.follow(scene, wanted, nullptr);

  // The star comes first, wherever the ephemeris has it.
  const std::vector<BodyPtr>& bodies = ephemeris.bodies;
  const auto starAt = size_t(std::ranges::find(bodies, star) - bodies.begin());
  sky = {};
  sky.sys = system.index;
  sky.edge = sysRadius(system);
  for (const BodyPtr& b : bodies) sky.masses.push_back(b->mass);
  std::swap(sky.masses[0], sky.masses[starAt]);
  for (const BodyPtr& b : wanted) {
    if (b == star) continue;
    const auto at = size_t(std::ranges::find(bodies, b) - bodies.begin());
    sky.worlds.push_back(
        {b->name, b->radius, civ.colony(system.index, b->name) != nullptr, at == 0 ? starAt : at});
  }
  sky.placesAt = [this, starAt](double time) {
    ephemeris.at(time, found);
    std::swap(found[0], found[starAt]);
    places.clear();
    for (const Ephemeris::Place& p : found) places.push_back({p.x, p.y, p.vx, p.vy});
    return Sky::Places(places);
  };
  return &sky;
}

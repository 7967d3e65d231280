/*
 * Builds a Sky from the live scene, so that flight rules can ask where stars and worlds are now
 * and later. look() lets the ephemeris follow the star and the worlds clearOf() admits, then gives
 * each its place in the lists, with the star at 0.
 */
#include "civ/view/events/live_sky.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "sandbox/scene/system_scene.h"

static bool clearOf(const Body& star, const Body& b) {
  // With a star of radius 10, a world at distance 17 is left out and one at 18 is kept.
  constexpr double NEAREST = 1.8;
  return b.alive && !b.fallInto && b.isWorld() && !b.visitorKind &&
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
  // Not the visitors: they would bend their own ways.
  for (const BodyPtr& b : bodies) sky.masses.push_back(b->visitorKind ? 0 : b->mass);
  std::swap(sky.masses[0], sky.masses[starAt]);
  // Repeats the swap made in the masses: with the star at 2, the bodies at 2, 0 and 1 get places
  // 0, 2 and 1.
  const auto placeOf = [&](const BodyPtr& b) {
    const auto at = size_t(std::ranges::find(bodies, b) - bodies.begin());
    return at == starAt ? 0 : at == 0 ? starAt : at;
  };
  for (const BodyPtr& b : bodies)
    if (b->isStar) sky.stars.push_back({b->radius, placeOf(b)});
  std::ranges::stable_sort(sky.stars, {}, &Sky::Star::body);
  for (const BodyPtr& b : wanted)
    if (b != star)
      sky.worlds.push_back({b->name, b->radius, civ.colony(system.index, b->name) != nullptr, placeOf(b)});
  // Holds this and reuses the buffers, so each call overwrites the places of the last.
  sky.placesAt = [this, starAt](double time) {
    ephemeris.at(time, found);
    std::swap(found[0], found[starAt]);
    places.clear();
    for (const Ephemeris::Place& p : found) places.push_back({p.x, p.y, p.vx, p.vy});
    return Sky::Places(places);
  };
  return &sky;
}

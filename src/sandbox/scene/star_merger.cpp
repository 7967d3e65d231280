/*
 * Joins two colliding stars and chooses the spectacle and the outcome from what they were: two
 * neutron stars, two white dwarfs with a joint mass of at least 4000, or any other pair. The pair
 * is classed before unite joins it; particles, flashes and rings are then sized by the joint mass.
 * The heavier body carries the result on, except after a Type Ia, which removes it.
 */
#include <algorithm>
#include <cmath>
#include <string>

#include "sandbox/scene/impact.h"
#include "sandbox/scene/scene.h"

void Scene::mergeStars(const Impact& hit) {
  Body &p = *hit.heavy, &s = *hit.light;
  const bool civ = hooks.civActive();
  const bool kilonova = p.starState == Body::NEUTRON_STAR && s.starState == Body::NEUTRON_STAR;
  const bool dwarfs = p.starState == Body::WHITE_DWARF && s.starState == Body::WHITE_DWARF;
  const bool typeIa = dwarfs && hit.mass >= 4000;
  unite(hit);

  const double x = p.x, y = p.y, escape = std::sqrt(2 * hit.mass / p.radius);
  const Argb sprays[]{0xFFFFFFFF, p.color, 0xFFFFB060};
  for (int i = 0; i < 3; ++i) {
    spray(60, sprays[i], x, y, p.vx, p.vy, std::cos(2.1 * i), std::sin(2.1 * i), 0.3 * escape, 0.9 * escape,
          3);
  }
  blastParticles(x, y, 15 * p.radius, 0.4 * escape);

  // A mass of 20000 gives size 1 and reach 600. Below 7200 the floor of 360 takes over, or 468 for
  // a kilonova.
  const double size = std::sqrt(hit.mass / 20000), reach = std::max(600 * size, 360.0) * (kilonova ? 1.3 : 1);
  if (!typeIa) {
    Shock& ring =
        addShock(kilonova ? 0xFFFFD27A : 0xFFFF8A5A, kilonova, x, y, reach, kilonova ? 3 : 1.6, hit.heavy);
    if (civ) ring.duration = 12;
    addRemnant(kilonova ? 3 : 2, x, y, 0.4 * reach);
  }
  const float slow = civ ? 3.5f : 1;
  addFx(0xFFFFFFFF, true, x, y, 20 * p.radius + 40, 2.2f * slow);
  addFx(kilonova ? 0xFFFFD27A : 0xFFFFA060, true, x, y, 0.6 * reach, 3 * slow);
  addFx(0xFFFFFFFF, false, x, y, 0.35 * reach, 1.4f * slow);
  addFx(p.color, false, x, y, 10 * p.radius, 1.6f);
  addFx(0xFF9FC8FF, false, x, y, 18 * p.radius, 2.2f);
  p.novaGlow = 1;
  if (civ) p.glowDecay = 0.997f;
  p.look.reset();

  const std::string both = p.name + " and " + s.name;
  if (typeIa) {
    hooks.toast("Type Ia SUPERNOVA! " + both + " merged past the limit a white dwarf can bear");
    // A mass of 5000 gives size 0.5, so the blast gets the floor of 400 and 2 + 3 = 5. It comes
    // before remove because it still takes the body.
    supernovaBlast(hit.heavy, true, std::max(600 * size, 400.0), 2 + 6 * size);
    remove(p);
  } else if (kilonova) {
    hooks.toast("KILONOVA! " + both + " collided, forging gold and platinum");
    if (hit.mass < 12000) return;
    p.starState = Body::COLLAPSING;
    p.updateRadius();
    hooks.toast("The wreck was too heavy to stand: it collapsed into a black hole");
  } else {
    hooks.toast("Stellar collision! " + both + " merged in a luminous red nova");
  }
}

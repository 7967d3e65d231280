#include "world/bodies/host.h"

#include <cmath>

const BodyPtr* anchorOf(std::span<const BodyPtr> bodies) {
  const BodyPtr *star = nullptr, *heaviest = nullptr;
  for (const BodyPtr& body : bodies) {
    if (!heaviest || body->mass > (*heaviest)->mass) heaviest = &body;
    if (body->isStar && !body->fallInto && (!star || body->mass > (*star)->mass)) star = &body;
  }
  return star ? star : heaviest;
}

// A star pulls harder at many a moon than its planet does, and yet the planet keeps it.
const BodyPtr* hostAt(std::span<const BodyPtr> bodies, const Body* excluded, double x, double y) {
  const BodyPtr* host = dominantAttractor(bodies, excluded, x, y);
  while (host) {
    const Body& outer = **host;
    const BodyPtr* inner = nullptr;
    double heaviest = excluded ? excluded->mass : 0;
    for (const auto& body : bodies) {
      // From a ninth of the outer one's mass on, the pull alone reaches further than this sphere.
      if (!body->alive || body.get() == excluded || body->mass <= heaviest || 9 * body->mass >= outer.mass) {
        continue;
      }
      const double hill =
          std::hypot(body->x - outer.x, body->y - outer.y) * Body::cbrt(body->mass / (3 * outer.mass));
      if (std::hypot(body->x - x, body->y - y) < hill) inner = &body, heaviest = body->mass;
    }
    if (!inner) break;
    host = inner;
  }
  return host;
}

#include "world/bodies/host.h"

#include <cmath>

const BodyPtr* anchorOf(std::span<const BodyPtr> bodies) {
  const BodyPtr *star = nullptr, *heaviest = nullptr;
  for (const BodyPtr& body : bodies) {
    if (!heaviest || body->mass > (*heaviest)->mass) heaviest = &body;
    if (body->isStar && !body->inert() && (!star || body->mass > (*star)->mass)) star = &body;
  }
  return star ? star : heaviest;
}

// Of those with at least that mass, by the mass over the squared distance; softened, so that a body right
// there doesn't win by its nearness alone.
static const BodyPtr* strongestPull(std::span<const BodyPtr> bodies, const Body* excluded, double least,
                                    double x, double y) {
  const BodyPtr* best = nullptr;
  double strongest = 0;
  for (const BodyPtr& body : bodies) {
    if (!body->alive || body->inert() || body.get() == excluded || body->mass < least) continue;
    const double dx = body->x - x, dy = body->y - y, pull = body->mass / (dx * dx + dy * dy + 1);
    if (pull > strongest) strongest = pull, best = &body;
  }
  return best;
}

// A star pulls harder at many a moon than its planet does, and yet the planet keeps it. Nor does a far planet
// circle its moon, or a far star its planet, though nothing else pulls harder there.
const BodyPtr* hostAt(std::span<const BodyPtr> bodies, const Body* excluded, double x, double y) {
  const bool star = excluded && excluded->isStar;
  const double least = star ? excluded->mass / 9 : excluded ? excluded->mass : 0;
  const BodyPtr* host = strongestPull(bodies, excluded, least, x, y);
  if (!host && star) host = strongestPull(bodies, excluded, 0, x, y);
  while (host) {
    const Body& outer = **host;
    const BodyPtr* inner = nullptr;
    double heaviest = excluded ? excluded->mass : 0;
    for (const auto& body : bodies) {
      // From a ninth of the outer one's mass on, the pull alone reaches further than this sphere.
      if (!body->alive || body->inert() || body.get() == excluded || body->mass <= heaviest ||
          9 * body->mass >= outer.mass)
        continue;
      const double hill =
          std::hypot(body->x - outer.x, body->y - outer.y) * Body::cbrt(body->mass / (3 * outer.mass));
      if (std::hypot(body->x - x, body->y - y) < hill) inner = &body, heaviest = body->mass;
    }
    if (!inner) break;
    host = inner;
  }
  return host;
}

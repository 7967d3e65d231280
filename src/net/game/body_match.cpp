/*
 * Pairs one list of bodies with another, finds the planet that a moon belongs to, and moves bodies
 * ahead under their own gravity. matchBodies() goes from the strictest likeness to the loosest,
 * planetOf() compares pulls, and carryOn() changes positions and speeds in place. The last two
 * soften distances by the same constant.
 */
#include "net/game/body_match.h"

#include <algorithm>
#include <cmath>

#include "sandbox/scene/gravity.h"
#include "sandbox/scene/scene.h"

std::vector<BodyPtr> matchBodies(std::span<const BodyPtr> theirs, std::vector<BodyPtr> own) {
  // One place for each of theirs, in the same order; it stays null where nothing fits.
  std::vector<BodyPtr> found(theirs.size());
  // Each pass goes through all of theirs before a looser one begins, so a likeness by name can't
  // take a body that another matches exactly. Erasing the chosen one keeps it from being used
  // twice.
  const auto pass = [&](auto&& choose) {
    for (size_t i = 0; i < theirs.size(); ++i) {
      if (found[i]) continue;
      const auto at = choose(*theirs[i]);
      if (at == own.end()) continue;
      found[i] = *at;
      own.erase(at);
    }
  };
  pass([&own](const Body& b) {
    return std::ranges::find_if(own,
                                [&b](const BodyPtr& o) { return o->seed == b.seed && o->name == b.name; });
  });
  pass([&own](const Body& b) {
    if (b.small) return own.end();
    return std::ranges::find_if(own, [&b](const BodyPtr& o) { return !o->small && o->name == b.name; });
  });
  pass([&own](const Body& b) {  // debris of one kind shares its name
    auto nearest = own.end();
    double least = INFINITY;
    // For a large body the loop doesn't run at all, and the end means no match.
    for (auto at = own.begin(); b.small && at != own.end(); ++at) {
      const Body& o = **at;
      const double distance = std::hypot(o.x - b.x, o.y - b.y);
      if (o.small && o.type == b.type && o.name == b.name && distance < least) nearest = at, least = distance;
    }
    return nearest;
  });
  return found;
}

BodyPtr planetOf(std::span<const BodyPtr> bodies, const Body& moon) {
  constexpr double REACH2 = 3600;
  if (!moon.moon) return nullptr;
  BodyPtr parent;
  double strongest = 0;
  for (const BodyPtr& b : bodies) {
    // The parent must have more than twice the moon's mass.
    if (b.get() == &moon || !b->alive || b->fallInto || !b->isPlanet() || b->mass <= 2 * moon.mass) continue;
    const double dx = b->x - moon.x, dy = b->y - moon.y, d2 = dx * dx + dy * dy;
    const double pull = b->mass / (d2 + Scene::SOFTENING2);
    // Within 60 units the strongest pull wins, not the nearest body: softening aside, mass 50 at
    // distance 10 gives 0.5 and beats mass 1000 at distance 50 with 0.4.
    if (d2 <= REACH2 && pull > strongest) parent = b, strongest = pull;
  }
  return parent;
}

void carryOn(std::span<const BodyPtr> bodies, double time) {
  if (std::abs(time) <= 1e-6) return;
  PairSweep sweep;
  const auto pull = [&] {
    // Bodies are added in list order, so ax[i] and ay[i] belong to bodies[i] in kick().
    sweep.clear(bodies.size());
    for (const BodyPtr& b : bodies)
      sweep.add(b->small ? PairSweep::SMALL : PairSweep::LARGE, b->x, b->y, b->mass, 0);
    gravityKernels().pairs(sweep);
  };
  pull();

  // The closest pair sets the pace.
  constexpr double LONGEST = 4e-4;
  double bound = LONGEST;
  for (size_t i = 0; i < bodies.size(); ++i) {
    for (size_t j = i + 1; j < bodies.size(); ++j) {
      const Body &a = *bodies[i], &b = *bodies[j];
      if (a.small && b.small) continue;
      const double dx = b.x - a.x, dy = b.y - a.y, d2 = dx * dx + dy * dy + Scene::SOFTENING2;
      // This is a step length squared, growing with distance cubed over mass. If that ratio is
      // 0.04, the bound is 1.6e-5 and the step 0.004, so a time of 0.09 takes 23 steps. The small
      // floor prevents division by zero mass.
      bound = std::min(bound, LONGEST * d2 * std::sqrt(d2) / std::max(a.mass + b.mass, 1e-9));
    }
  }
  const double steps =
      std::clamp(std::ceil(std::abs(time) / std::clamp(std::sqrt(bound), 0.002, 0.008)), 1.0, 256.0);
  // Has the sign of time, so a negative time runs the bodies backwards. Past 256 steps the steps
  // get longer instead.
  const double h = time / steps;
  const auto kick = [&] {
    for (size_t i = 0; i < bodies.size(); ++i) {
      bodies[i]->vx += sweep.ax[i] * h / 2;
      bodies[i]->vy += sweep.ay[i] * h / 2;
    }
  };
  // Half a kick, a full move, then half a kick with the pull at the new places. That pull also
  // serves the next step's first kick, which is why one was needed before the loop.
  for (int step = 0; step < int(steps); ++step) {
    kick();
    for (const BodyPtr& b : bodies) b->x += b->vx * h, b->y += b->vy * h;
    pull();
    kick();
  }
}

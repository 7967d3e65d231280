// What happens when bodies meet: mergers, glancing blows, worlds that shatter or are torn apart by tides.
#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "sandbox/impact.h"
#include "sandbox/scene.h"
#include "sandbox/tides.h"
#include "world/materials.h"

namespace {

struct Vector {
  double x = 0, y = 0;
};
Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y}; }
Vector operator*(Vector a, double k) { return {a.x * k, a.y * k}; }

// The direction of v with length 1, or the given one when v is too short to have a direction.
Vector unit(Vector v, Vector otherwise) {
  const double length = std::hypot(v.x, v.y);
  return length < 1e-9 ? otherwise : v * (1 / length);
}

// Sums of mass times velocity, not velocities: divide by mass to get the mean. Adding a negative
// mass takes a part out again.
struct Momentum {
  double x = 0, y = 0, mass = 0;
  void add(double m, double vx, double vy) { x += m * vx, y += m * vy, mass += m; }
};

double distance2(const Body& a, const Body& b) {
  const double dx = b.x - a.x, dy = b.y - a.y;
  return dx * dx + dy * dy;
}

// The dot product of relative velocity and relative position is negative while the distance
// shrinks.
bool closingIn(const Body& a, const Body& b) {
  return (b.vx - a.vx) * (b.x - a.x) + (b.vy - a.vy) * (b.y - a.y) < 0;
}

}  // namespace

Impact impactOf(const BodyPtr& a, const BodyPtr& b) {
  Impact hit;
  // A black hole is the heavy one whatever it weighs; otherwise the greater mass is, and at equal
  // masses a.
  const bool swap = a->blackHole != b->blackHole ? b->blackHole : b->mass > a->mass;
  hit.heavy = swap ? b : a;
  hit.light = swap ? a : b;
  const Body &p = *hit.heavy, &s = *hit.light;
  hit.mass = p.mass + s.mass;
  const auto mean = [&](double ofP, double ofS) { return (p.mass * ofP + s.mass * ofS) / hit.mass; };
  hit.x = mean(p.x, s.x);
  hit.y = mean(p.y, s.y);
  hit.vx = mean(p.vx, s.vx);
  hit.vy = mean(p.vy, s.vy);
  // From the heavy body to the light one, as the relative velocity below is that of the light body
  // seen from the heavy one. Bodies at the same place get an arbitrary direction.
  const Vector n = unit({s.x - p.x, s.y - p.y}, {1, 0});
  hit.nx = n.x;
  hit.ny = n.y;
  hit.dvx = s.vx - p.vx;
  hit.dvy = s.vy - p.vy;
  hit.speed = std::hypot(hit.dvx, hit.dvy);
  // With a gravitational constant of 1, for two bodies that touch. A force of 1 therefore means a
  // hit at just this speed.
  hit.escape = std::sqrt(2 * hit.mass / (p.radius + s.radius));
  hit.force = hit.speed / std::max(hit.escape, 1e-6);
  // The sine of the angle between motion and normal: 0 is head-on, 1 grazing. A relative velocity
  // of (3, 4) against the normal (1, 0) gives 4 / 5 = 0.8.
  hit.slant = hit.speed > 1e-9 ? std::fabs(hit.dvx * n.y - hit.dvy * n.x) / hit.speed : 0;
  return hit;
}

void Scene::handleCollisions() {
  for (const auto& [i, j] : sweep.near) {
    const BodyPtr &a = bodies[i], &b = bodies[j];
    // An earlier pair of this same pass may have removed one of the two. Craft pass through each
    // other.
    if (!a->alive || !b->alive || (a->craftKind && b->craftKind)) continue;
    const double d2 = distance2(*a, *b);
    if (a->craftKind || b->craftKind) {
      const BodyPtr &craft = a->craftKind ? a : b, &body = a->craftKind ? b : a;
      // A craft counts as a point, so it has to be inside the other body's radius.
      if (d2 < body->radius * body->radius && !hooks.railed(*craft)) crash(*craft, *body);
      continue;
    }
    // Bodies must overlap a little before they count as touching: radii of 6 and 4 meet at a
    // distance of 9. Within that, a pair that freshBurst recognises is left alone unless it is
    // closing in; beyond it, only tides are checked.
    const double contact = 0.9 * (a->radius + b->radius);
    if (d2 >= contact * contact)
      tidalCheck(*a, *b, d2);
    else if (!Body::freshBurst(*a, *b) || closingIn(*a, *b))
      collide(a, b);
  }
}

// The hooks come before the removal, while the craft is still in the scene.
void Scene::crash(Body& craft, Body& into) {
  addFx(0xFFFFA040, true, craft.x, craft.y, std::max(0.6 * into.radius, 0.6), 0.5f);
  hooks.toast(craft.name + " crashed into " + into.name);
  hooks.craftCrashed(craft, into);
  remove(craft);
}

// The order of the cases matters: a black hole swallows whatever it meets, even a star, then two
// stars merge, then come the glancing blows. What is left either shatters or merges, and a star
// hit by a world can only merge.
void Scene::collide(const BodyPtr& a, const BodyPtr& b) {
  const bool civ = hooks.civActive();
  if (civ && (a->visitorKind || b->visitorKind))
    hooks.visitorImpact(a->visitorKind ? *a : *b, a->visitorKind ? *b : *a);

  const Impact hit = impactOf(a, b);
  const Body &p = *hit.heavy, &s = *hit.light;
  if (p.blackHole) return swallow(hit);
  if (p.isStar && s.isStar) return mergeStars(hit);
  const bool worlds = !p.isStar && !s.isStar;
  if (worlds && hit.approach() < 0 && hit.slant > 0.65 && hit.force > 0.7 && s.mass > 0.01)
    return hitAndRun(hit);
  // Told before the outcome changes masses and velocities. The cases that returned above don't
  // reach it.
  if (civ) hooks.worldsCollide(*hit.heavy, *hit.light, hit.speed);
  // The light body must be big enough both in itself and against the heavy one: against a mass of
  // 100 it needs more than 0.2.
  if (worlds && hit.force > 1.3 && s.mass > 0.02 && s.mass > 0.002 * p.mass)
    shatter(hit);
  else
    merge(hit);
}

// The heavy body becomes the sum of both, at their centre of mass and with their mean velocity, so
// momentum is kept. Materials are absorbed while it still has its old mass; the radius follows the
// new one.
void Scene::unite(const Impact& hit) {
  Body& p = *hit.heavy;
  Materials::absorb(p, *hit.light);
  p.x = hit.x;
  p.y = hit.y;
  p.vx = hit.vx;
  p.vy = hit.vy;
  p.mass = hit.mass;
  p.updateRadius();
  p.accreted();
  remove(*hit.light, hit.heavy);
}

void Scene::merge(const Impact& hit) {
  const Body &p = *hit.heavy, &s = *hit.light;
  const bool worlds = !p.isStar && !s.isStar;
  unite(hit);
  // By now p has the mass of both, so hit.mass - s.mass is what it had before. Masses of 1 and 0.1
  // qualify: 0.1 is at least 0.08, and 1.1 at least 0.5. The random number is drawn only when all
  // else holds.
  if (worlds && !p.moon && !p.craftKind && hit.slant > 0.3 && s.mass >= 0.08 * (hit.mass - s.mass) &&
      hit.mass >= 0.5 && rng.nextDouble() < 0.6) {
    // The sign of the cross product of normal and relative velocity says which way round the blow
    // was, and the disc turns the same way.
    startMoonDisc(hit.heavy, hit.nx * hit.dvy - hit.ny * hit.dvx < 0 ? -1 : 1, hit.mass);
  }
  // Just outside the merged body's new radius, on the side where the light one came in.
  const double out = 1.15 * p.radius + 0.3, x = p.x + hit.nx * out, y = p.y + hit.ny * out;
  const int count = int(std::clamp(4 + 10 * hit.force + 4 * s.massRoot, 4.0, worlds ? 40.0 : 60.0));
  spray(count, worlds ? s.color : 0xFFFFC060, x, y, hit.vx, hit.vy, hit.nx, hit.ny, 0.25 * hit.escape,
        (worlds ? 0.9 : 0.5) * hit.escape, 1.4);
  addFx(worlds ? s.color : 0xFFFFD080, true, x, y, std::max(1.5 * p.radius, 4 * s.radius), 0.6f);
}

// The light body is gone. Part of both flies off in fragments, some of it as dust that moves on with the
// centre of mass.
void Scene::shatter(const Impact& hit) {
  Body &p = *hit.heavy, &s = *hit.light;
  // The heavy body loses nothing up to a force of 2 and at most 30%, and far less to a light body
  // under a tenth of its mass. With masses 1 and 0.5 and a force of 3, it gives 5% and the light
  // one 71%: 0.05 + 0.355 = 0.405 is ejected, below the cap of 0.9.
  const double fromP = std::clamp(0.05 * (hit.force - 2), 0.0, 0.3) * (s.mass > 0.1 * p.mass ? 1 : 0.3);
  const double fromS = std::clamp(0.2 + 0.3 * (hit.force - 1.3), 0.2, 1.0);
  const double ejected = std::min(fromP * p.mass + fromS * s.mass, 0.6 * hit.mass);
  const int count = burstSize(std::clamp(int(std::floor(3 + 1.5 * hit.force + 0.5)), 3, 10));
  // Copied before absorb gets to work on p.
  const Argb colors[]{p.color, s.color};

  Materials::absorb(p, s);
  p.mass = hit.mass - ejected;
  p.x = hit.x;
  p.y = hit.y;
  p.updateRadius();
  p.spawnGroup = groupCounter++;
  p.age = 0;
  remove(s, hit.heavy);
  hooks.bodyStruck(p);

  const Vector n{hit.nx, hit.ny}, u = hit.speed > 1e-9 ? Vector{hit.dvx, hit.dvy} * (1 / hit.speed) : n;
  // From the mass and radius that are left, not the escape speed of the impact.
  const double escape = std::sqrt(2 * p.mass / p.radius);
  std::vector<double> weights(static_cast<size_t>(count));
  double total = 0;
  for (double& weight : weights) {
    // The product of two random numbers favours small pieces, with few large ones. The 0.05 is
    // added to the weight before it enters the total, which keeps every weight above zero.
    weight = rng.nextDouble();
    weight *= rng.nextDouble();
    total += weight += 0.05;
  }
  std::vector<BodyPtr> fragments;
  Momentum debris;
  for (double weight : weights) {
    // At least 15% of what is ejected stays dust; pieces under 0.01 are skipped and add to it.
    const double mass = 0.85 * ejected * weight / total;
    if (mass < 0.01) continue;
    const double gx = rng.nextGaussian();
    const double gy = rng.nextGaussian();
    const Vector way = unit(Vector{gx, gy} * 0.6 + n * 0.8 + u * 0.7, n);
    const Argb color = vary(colors[rng.nextBoolean()]);
    const double speed = escape * (0.6 + 1.1 * rng.nextDouble());
    BodyPtr f = fragment("Debris", color, mass, p.spawnGroup);
    // Clear of the survivor's surface by half the fragment's radius and a bit more. The velocity
    // is still relative to the centre of mass here.
    const double out = 1.5 * f->radius + p.radius + 0.5;
    f->x = p.x + way.x * out;
    f->y = p.y + way.y * out;
    f->vx = way.x * speed;
    f->vy = way.y * speed;
    Materials::inherit(*f, p);
    debris.add(mass, f->vx, f->vy);
    fragments.push_back(std::move(f));
  }

  // The fragments leave with most of their own mean velocity taken out; the survivor's is what remains.
  const double dust = ejected - debris.mass;
  Momentum rest;
  // Everything but the dust, whose share of momentum leaves at the mean velocity. Once the
  // fragments are subtracted, the mass of rest is exactly p.mass, so the total momentum is kept.
  rest.add(hit.mass - dust, hit.vx, hit.vy);
  for (const auto& f : fragments) {
    // debris.mass is zero only when there are no fragments, and then this loop doesn't run.
    f->vx += hit.vx - 0.7 * debris.x / debris.mass;
    f->vy += hit.vy - 0.7 * debris.y / debris.mass;
    rest.add(-f->mass, f->vx, f->vy);
  }
  p.vx = rest.x / p.mass;
  p.vy = rest.y / p.mass;
  pendingBodies.insert(pendingBodies.end(), fragments.begin(), fragments.end());

  const double out = 1.2 * p.radius + 0.3, x = p.x + hit.nx * out, y = p.y + hit.ny * out;
  const int sparks = int(std::clamp(40 + 20 * hit.force, 40.0, 180.0));
  const Vector ahead = n * 0.7 + u * 0.5;
  spray(sparks / 2, colors[1], x, y, hit.vx, hit.vy, ahead.x, ahead.y, 0.8 * escape, 2 * escape, 2.5);
  spray(sparks / 2, colors[0], x, y, hit.vx, hit.vy, n.x, n.y, 0.7 * escape, 1.6 * escape, 2.5);
  spray(sparks / 4, 0xFFFFB050, x, y, hit.vx, hit.vy, n.x, n.y, 0.5 * escape, 2.2 * escape, 0.8);
  addFx(0xFFFFE0B0, true, x, y, 6 * p.radius + 10, 0.9f);
  addFx(0xFFFFA060, false, x, y, 12 * p.radius + 30, 1.2f);
}

// The light body bounces off and goes on, less what it loses.
void Scene::hitAndRun(const Impact& hit) {
  Body &p = *hit.heavy, &s = *hit.light;
  const Vector n{hit.nx, hit.ny}, t{-hit.ny, hit.nx};
  const double reduced = p.mass * s.mass / hit.mass, along = hit.dvx * t.x + hit.dvy * t.y;
  // Along the normal, 1 of the 1.25 stops the approach and 0.25 turns it round: closing at 4
  // becomes parting at 1. Along the tangent 15% of the sliding is lost. Both bodies get the same
  // impulse with opposite signs, so momentum is kept.
  const Vector impulse = n * (-1.25 * reduced * hit.approach()) + t * (-0.15 * reduced * along);
  s.vx += impulse.x / s.mass;
  s.vy += impulse.y / s.mass;
  p.vx -= impulse.x / p.mass;
  p.vy -= impulse.y / p.mass;

  // Pushes them apart to 0.97 of the summed radii, beyond the 0.9 at which they would touch again.
  // Radii of 6 and 4 at a distance of 8 are moved by 1.7 in all, the lighter body further, so the
  // centre of mass stays.
  const double overlap = std::max(0.97 * (p.radius + s.radius) - std::sqrt(distance2(p, s)), 0.0);
  s.x += n.x * overlap * p.mass / hit.mass;
  s.y += n.y * overlap * p.mass / hit.mass;
  p.x -= n.x * overlap * s.mass / hit.mass;
  p.y -= n.y * overlap * s.mass / hit.mass;
  p.spawnGroup = s.spawnGroup = groupCounter++;
  p.age = s.age = 0;

  // A force of 1.7 strips 20% of the light body; the cap is 40%.
  const double stripped = std::clamp(0.08 + 0.12 * (hit.force - 0.7), 0.05, 0.4) * s.mass;
  const int count = stripped < 0.02 ? 0 : burstSize(int(std::clamp(hit.force + 2, 2.0, 5.0)));
  const double x = p.x + n.x * p.radius, y = p.y + n.y * p.radius, sense = along < 0 ? -1 : 1;
  Momentum rest;  // of the light body, once dust and fragments are gone
  // Fragments carry 80% of what is stripped and the other 20% is dust. Without fragments all of it
  // is dust, which leaves at the light body's own velocity.
  rest.add(s.mass - (count ? 0.2 : 1) * stripped, s.vx, s.vy);
  for (int i = 0; i < count; ++i) {
    BodyPtr f = fragment("Debris", vary(s.color), 0.8 * stripped / count, s.spawnGroup);
    const double k = 0.4 + 0.8 * (rng.nextDouble() - 0.5);
    const double speed = (0.1 + 0.25 * rng.nextDouble()) * hit.speed;
    const Vector way = unit(n * k + t * sense, n);
    // Each fragment starts further out than the one before, so that they don't lie on one spot.
    const double out = (i + 2) * f->radius + 0.3;
    f->x = x + way.x * out;
    f->y = y + way.y * out;
    f->vx = s.vx + way.x * speed;
    f->vy = s.vy + way.y * speed;
    Materials::inherit(*f, s);
    rest.add(-f->mass, f->vx, f->vy);
    pendingBodies.push_back(std::move(f));
  }
  // Only now, as the sums above start from the full mass. What rest has left is this same mass, so
  // the division gives the velocity that keeps momentum.
  s.mass -= stripped;
  s.vx = rest.x / s.mass;
  s.vy = rest.y / s.mass;
  s.updateRadius();
  hooks.bodyStruck(p);
  hooks.bodyStruck(s);
  if (s.mass < 0.005) remove(s, hit.heavy);

  const int sparks = int(std::clamp(20 + 15 * hit.force, 20.0, 90.0));
  spray(sparks, s.color, x, y, hit.vx, hit.vy, t.x * sense, t.y * sense, 0.2 * hit.speed, 0.7 * hit.speed, 2);
  spray(sparks / 3, 0xFFFFB050, x, y, p.vx, p.vy, n.x, n.y, 0.1 * hit.speed, 0.4 * hit.speed, 0.8);
  addFx(0xFFFFE0B0, true, x, y, std::max(5 * s.radius, 1.5 * p.radius), 0.6f);
}

void Scene::tidalCheck(Body& a, Body& b, double d2) {
  Body &p = b.mass > a.mass ? b : a, &q = b.mass > a.mass ? a : b;
  const double frailty = Tides::frailty(q);
  // Only a body at least 30 times as massive tears another apart, and a frailty of 0 exempts it
  // altogether.
  if (frailty == 0 || p.mass < 30 * q.mass) return;
  const double limit = p.blackHole ? 8 * p.radius : Tides::strength(p) * frailty;
  if (d2 >= limit * limit) return;
  if (p.blackHole && !q.moon) hooks.toast(q.name + " was shredded by " + p.name);
  tearApart(q, p);
}

// Into a stream of shards along its path.
void Scene::tearApart(Body& victim, const Body& by) {
  const Vector out = unit({victim.x - by.x, victim.y - by.y}, {1, 0});
  const double dvx = victim.vx - by.vx, dvy = victim.vy - by.vy, speed = std::hypot(dvx, dvy);
  // A victim at rest against the other body has no path; its shards then line up across the line
  // between the two.
  const Vector u = unit({dvx, dvy}, {-out.y, out.x});
  // Either 0 or 4 to 9, so the division by count - 1 below never meets a zero.
  const int count = burstSize(int(std::clamp(2 * victim.massRoot + 4, 4.0, 9.0)));
  const int group = groupCounter++;
  for (int i = 0; i < count; ++i) {
    // Five shards lie at -1, -0.5, 0, 0.5 and 1. Offset and drift both grow with this, so the
    // stream keeps stretching, while the opposite drifts cancel out and leave the victim's mean
    // velocity.
    const double place = 2.0 * i / (count - 1) - 1;  // along the stream, -1 to 1
    BodyPtr f = fragment("Shard", vary(victim.color), 0.9 * victim.mass / count, group);
    const Vector offset = (u * 1.2 + out * 0.8) * (1.6 * place * victim.radius);
    const Vector drift = (u * 0.7 + out * 0.3) * (0.12 * place * std::max(speed, 0.5));
    f->x = victim.x + offset.x;
    f->y = victim.y + offset.y;
    f->vx = victim.vx + drift.x;
    f->vy = victim.vy + drift.y;
    Materials::inherit(*f, victim);
    pendingBodies.push_back(std::move(f));
  }
  remove(victim);
  for (const double way : {1.0, -1.0}) {
    spray(40, victim.color, victim.x, victim.y, victim.vx, victim.vy, way * u.x, way * u.y,
          0.2 + 0.05 * speed, 0.5 + 0.25 * speed, 2.5);
  }
  addFx(by.blackHole ? 0xFFB070FF : 0xFFFFC890, false, victim.x, victim.y, 6 * victim.radius + 4, 0.8f);
}

// All or nothing: a burst that doesn't fit whole gives no pieces. Bodies still pending count too,
// or several bursts in one step could pass the limit together.
int Scene::burstSize(int wanted) const {
  return bodies.size() + pendingBodies.size() + size_t(wanted) > MAX_BODIES ? 0 : wanted;
}

// Starts at the origin and at rest: the caller has to place it, give it a velocity and add it to
// pendingBodies.
BodyPtr Scene::fragment(std::string name, Argb color, double mass, int group) {
  auto f = std::make_shared<Body>(std::move(name), color, false, 0, 0, 0, 0, mass);
  f->small = true;
  f->spawnGroup = group;
  return f;
}

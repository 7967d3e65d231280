// What happens when bodies meet: mergers, glancing blows, worlds that shatter or are torn apart by tides.
#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "sandbox/scene/impact.h"
#include "sandbox/scene/momentum.h"
#include "sandbox/scene/scene.h"
#include "sandbox/scene/tides.h"
#include "world/catalogue/materials.h"

namespace {

Vec2d placeOf(const Body& b) { return {b.x, b.y}; }
Vec2d velocityOf(const Body& b) { return {b.vx, b.vy}; }
void place(Body& b, Vec2d at) { b.x = at.x, b.y = at.y; }
void setVelocity(Body& b, Vec2d v) { b.vx = v.x, b.vy = v.y; }

// Below a length of 1e-9 the direction would be noise or a division by zero, so the caller names a
// fallback for centres that coincide or bodies at rest to each other.
Vec2d unit(Vec2d v, Vec2d otherwise) {
  const double length = std::hypot(v.x, v.y);
  return length < 1e-9 ? otherwise : v * (1 / length);
}

double distance2(const Body& a, const Body& b) {
  const Vec2d d = placeOf(b) - placeOf(a);
  return dot(d, d);
}

// The distance shrinks when relative velocity points against relative place, so the sign of their
// dot product is enough.
bool closingIn(const Body& a, const Body& b) {
  return dot(velocityOf(b) - velocityOf(a), placeOf(b) - placeOf(a)) < 0;
}

constexpr double SHATTERING = 0.02;  // a lighter body breaks nothing

double fragmentRadius(double mass) { return Body::radiusOf(0, mass); }

// It belongs to the burst that its parent is marked with.
BodyPtr fragment(std::string name, Argb color, double mass, Vec2d at, Vec2d velocity, Body& parent,
                 int64_t seed) {
  auto f =
      std::make_shared<Body>(std::move(name), color, false, at.x, at.y, velocity.x, velocity.y, mass, seed);
  f->small = true;
  f->spawnGroup = parent.spawnGroup;
  Materials::inherit(*f, parent);
  return f;
}

// Both bodies lose a share that grows with force, the heavy one less so if the other has no more
// than a tenth of its mass. Masses 100 and 20 at force 4 give 0.1 * 100 + 1.0 * 20 = 30, under the
// cap of 0.6 * 120 = 72. The cap leaves the heavy body at least 40% of the joint mass.
double ejectedMass(const Impact& hit) {
  const double p = hit.heavy->mass, s = hit.light->mass;
  const double fromP = std::clamp(0.05 * (hit.force - 2), 0.0, 0.3) * (s > 0.1 * p ? 1 : 0.3);
  const double fromS = std::clamp(0.2 + 0.3 * (hit.force - 1.3), 0.2, 1.0);
  return std::min(fromP * p + fromS * s, 0.6 * hit.mass);
}

}  // namespace

Impact impactOf(const BodyPtr& a, const BodyPtr& b) {
  // A black hole takes the heavy place even against a greater mass. Between two of a kind the
  // greater mass does, and a keeps it when they are equal.
  const bool swap = a->blackHole != b->blackHole ? b->blackHole : b->mass > a->mass;
  Impact hit;
  hit.heavy = swap ? b : a;
  hit.light = swap ? a : b;
  const Body &p = *hit.heavy, &s = *hit.light;
  hit.mass = p.mass + s.mass;
  hit.at = (placeOf(p) * p.mass + placeOf(s) * s.mass) * (1 / hit.mass);
  hit.velocity = (velocityOf(p) * p.mass + velocityOf(s) * s.mass) * (1 / hit.mass);
  hit.n = unit(placeOf(s) - placeOf(p), {1, 0});
  hit.dv = velocityOf(s) - velocityOf(p);
  hit.speed = std::hypot(hit.dv.x, hit.dv.y);
  // Both the escape speed and the softened pulls of the sweep take the gravitational constant as
  // 1.
  hit.escape = std::sqrt(2 * hit.mass / (p.radius + s.radius));
  hit.force = hit.speed / std::max(hit.escape, 1e-6);
  // With n of length 1, the cross product over the speed is the sine of the angle between path and
  // line of centres.
  hit.slant = hit.speed > 1e-9 ? std::fabs(cross(hit.dv, hit.n)) / hit.speed : 0;
  return hit;
}

void Scene::handleCollisions() {
  // The pairs are indices into bodies, found before this loop. New fragments wait in
  // pendingBodies, so they don't join the list while it is walked. An earlier pair may have ended
  // one of these bodies, hence the test of alive.
  for (const auto& [i, j] : sweep.near) {
    const BodyPtr &a = bodies[i], &b = bodies[j];
    if (!a->alive || !b->alive || (a->craftKind && b->craftKind)) continue;
    const double d2 = distance2(*a, *b);
    if (a->craftKind || b->craftKind) {
      const BodyPtr &craft = a->craftKind ? a : b, &body = a->craftKind ? b : a;
      // Only the body's radius counts here; a craft is treated as a point.
      if (d2 < body->radius * body->radius && !hooks.railed(*craft)) crash(*craft, body);
      continue;
    }
    // Bodies must overlap a little before they count as touching: radii 2 and 1 meet at 2.7, not
    // at 3. Pairs farther apart get the tidal test instead. Those in contact for which freshBurst
    // holds are left alone while they move apart, or fragments would collide at once.
    const double contact = 0.9 * (a->radius + b->radius);
    if (d2 >= contact * contact)
      tidalCheck(*a, *b, d2);
    else if (!Body::freshBurst(*a, *b) || closingIn(*a, *b))
      collide(a, b);
  }
}

void Scene::crash(Body& craft, const BodyPtr& into) {
  addFx(0xFFFFA040, true, craft.x, craft.y, std::max(0.6 * into->radius, 0.6), 0.5f, into);
  craft.eventText = craft.name + " crashed into " + into->name;
  hooks.toast(craft.eventText);
  remove(craft);
}

// Most of what strikes a world flies off as vapour, and takes its push along. So each stays whole, even a
// small moon, and in its orbit: the harm is done to those who live there.
void Scene::strike(Body& visitor, const BodyPtr& struck) {
  constexpr double KEPT = 0.01;  // of the world's mass, at most
  constexpr double PUSH = 0.05;  // of the speed
  const Body& world = *struck;
  if (world.isStar || world.blackHole || world.small || world.craftKind) return;
  // The cap keeps the world the heavy body of the impact, and keeps the visitor from passing the
  // test for shatter, which asks for more than SHATTERING. A visitor of 0.5 on a world of 1 is cut
  // to 0.01, on a world of 5 to 0.02.
  visitor.mass = std::min({visitor.mass, KEPT * world.mass, SHATTERING});
  // Only velocity relative to the world is cut, so the visitor still shares the world's motion
  // along its orbit.
  setVelocity(visitor, velocityOf(world) + (velocityOf(visitor) - velocityOf(world)) * PUSH);
  const double flash = 2.5 * world.radius + 2;
  addFx(0xFFFFE0B0, true, visitor.x, visitor.y, flash, 0.9f, struck);
  addFx(0xFFFFA060, false, visitor.x, visitor.y, 2 * flash, 1.2f, struck);
}

void Scene::collide(const BodyPtr& a, const BodyPtr& b) {
  const bool civ = hooks.civActive(), visit = civ && (a->visitorKind || b->visitorKind);
  if (visit) {
    const BodyPtr &visitor = a->visitorKind ? a : b, &other = a->visitorKind ? b : a;
    hooks.visitorImpact(*visitor, *other);
    strike(*visitor, other);
  }

  // This must follow strike, which changes the visitor's mass and velocity; an Impact taken
  // earlier would hold the old ones.
  const Impact hit = impactOf(a, b);
  Body &p = *hit.heavy, &s = *hit.light;
  // The order of the tests matters. Testing p alone finds a black hole on either side, since
  // impactOf puts it first. A star that meets a world falls through to merge.
  if (p.blackHole) return swallow(hit);
  if (p.isStar && s.isStar) return mergeStars(hit);
  const bool worlds = !p.isStar && !s.isStar;
  // The bodies must still be approaching, so a pair that has just bounced doesn't bounce again
  // while it parts. A slant of 0.65 is an angle of about 40 degrees from head-on.
  const bool glancing = dot(hit.dv, hit.n) < 0 && hit.slant > 0.65 && hit.force > 0.7;
  if (worlds && glancing && s.mass > 0.01) return hitAndRun(hit);
  if (civ && !visit) hooks.worldsCollide(p, s, hit.speed);
  if (worlds && hit.force > 1.3 && s.mass > SHATTERING && s.mass > 0.002 * p.mass)
    shatter(hit);
  else
    merge(hit);
}

// Materials are mixed while both masses are still those from before the impact. Mass and momentum
// are kept, as the heavy body takes over the centre of mass and its velocity.
void Scene::unite(const Impact& hit) {
  Body& p = *hit.heavy;
  Materials::absorb(p, *hit.light);
  place(p, hit.at);
  setVelocity(p, hit.velocity);
  p.mass = hit.mass;
  p.updateRadius();
  p.accreted();
  remove(*hit.light, hit.heavy);
}

void Scene::merge(const Impact& hit) {
  const Body &p = *hit.heavy, &s = *hit.light;
  const bool worlds = !p.isStar && !s.isStar;
  // This has to be worked out before unite, which raises p.mass to the joint mass. With masses 1
  // and 0.085 the ratio passes now, but would fail afterwards against 0.08 * 1.085 = 0.0868.
  const bool stirred = hit.slant > 0.3 && s.mass >= 0.08 * p.mass && hit.mass >= 0.5;
  unite(hit);
  if (worlds && stirred && !p.moon && !p.craftKind && rng.nextDouble() < 0.6) {
    // The sign of the cross product tells which way round the light body came past, and the disc
    // turns that way.
    startMoonDisc(hit.heavy, cross(hit.n, hit.dv) < 0 ? -1 : 1, hit.mass);
  }
  // p already has its merged place and radius, so the spray starts just outside the new surface.
  // The Impact shares ownership of the light body, which is why s can still be read after its
  // removal.
  const Vec2d at = placeOf(p) + hit.n * (1.15 * p.radius + 0.3), v = hit.velocity;
  const int count = int(std::clamp(4 + 10 * hit.force + 4 * s.massRoot, 4.0, worlds ? 40.0 : 60.0));
  spray(count, worlds ? s.color : 0xFFFFC060, at.x, at.y, v.x, v.y, hit.n.x, hit.n.y, 0.25 * hit.escape,
        (worlds ? 0.9 : 0.5) * hit.escape, 1.4);
  addFx(worlds ? s.color : 0xFFFFD080, true, at.x, at.y, std::max(1.5 * p.radius, 4 * s.radius), 0.6f,
        hit.heavy);
}

// The light body is gone. Part of both flies off in fragments, and some as dust, which moves on with the
// centre of mass.
void Scene::shatter(const Impact& hit) {
  Body &p = *hit.heavy, &s = *hit.light;
  const Argb colors[]{p.color, s.color};
  const double ejected = ejectedMass(hit);
  // Force 2 asks for 3 + 3 = 6 fragments. The answer is 0 when the scene has no room, and then
  // everything ejected counts as dust.
  const int count = burstSize(std::clamp(int(std::floor(3 + 1.5 * hit.force + 0.5)), 3, 10));
  Materials::absorb(p, s);
  place(p, hit.at);
  p.mass = hit.mass - ejected;
  p.updateRadius();
  // The new group must be set before throwDebris, as each fragment copies it from its parent. The
  // debris also starts from the new place, mass and radius set above.
  p.spawnGroup = groupCounter++;
  p.age = 0;
  remove(s, hit.heavy);
  hooks.bodyStruck(p);

  Momentum debris;
  for (const BodyPtr& f : throwDebris(hit, count, 0.85 * ejected, colors)) {
    debris.add(f->mass, velocityOf(*f));
    pendingBodies.push_back(f);
  }
  // Dust is whatever the fragments don't carry: the 15% held back, and pieces that throwDebris
  // dropped as too light.
  const double dust = ejected - debris.mass;
  // Momentum is kept: the dust leaves at the velocity of the centre of mass, the fragments take
  // their own sum, and the heavy body gets the rest.
  setVelocity(p, (hit.velocity * (hit.mass - dust) - debris.sum) * (1 / p.mass));

  const double escape = std::sqrt(2 * p.mass / p.radius);
  const Vec2d u = unit(hit.dv, hit.n), at = placeOf(p) + hit.n * (1.2 * p.radius + 0.3), v = hit.velocity;
  const auto sparks = [&](int part, Argb color, Vec2d way, double slowest, double fastest, double life) {
    spray(int(std::clamp(40 + 20 * hit.force, 40.0, 180.0)) / part, color, at.x, at.y, v.x, v.y, way.x, way.y,
          slowest * escape, fastest * escape, life);
  };
  sparks(2, colors[1], hit.n * 0.7 + u * 0.5, 0.8, 2, 2.5);
  sparks(2, colors[0], hit.n, 0.7, 1.6, 2.5);
  sparks(4, 0xFFFFB050, hit.n, 0.5, 2.2, 0.8);
  addFx(0xFFFFE0B0, true, at.x, at.y, 6 * p.radius + 10, 0.9f, hit.heavy);
  addFx(0xFFFFA060, false, at.x, at.y, 12 * p.radius + 30, 1.2f, hit.heavy);
}

std::vector<BodyPtr> Scene::throwDebris(const Impact& hit, int count, double mass, const Argb (&colors)[2]) {
  Body& p = *hit.heavy;
  const double escape = std::sqrt(2 * p.mass / p.radius);
  const Vec2d ahead = hit.n * 0.8 + unit(hit.dv, hit.n) * 0.7;
  std::vector<double> weights(static_cast<size_t>(count));
  double total = 0;
  for (double& weight : weights) {
    // The product of two random numbers favours small values, so there are many light pieces and
    // few big ones. The added 0.05 keeps each weight, and so the total, above zero.
    weight = rng.nextDouble();
    weight *= rng.nextDouble();
    total += weight += 0.05;
  }

  std::vector<BodyPtr> fragments;
  Momentum all;
  for (const double weight : weights) {
    const double m = mass * weight / total;
    if (m < 0.01) continue;
    const double gx = rng.nextGaussian();
    const double gy = rng.nextGaussian();
    const Vec2d way = unit(Vec2d{gx, gy} * 0.6 + ahead, hit.n);
    const Argb color = vary(colors[rng.nextBoolean()]);
    const Vec2d v = way * (escape * (0.6 + 1.1 * rng.nextDouble()));
    // Each piece starts beyond the surface by more than its own radius, so it doesn't touch the
    // parent at birth.
    const Vec2d at = placeOf(p) + way * (1.5 * fragmentRadius(m) + p.radius + 0.5);
    fragments.push_back(fragment("Debris", color, m, at, v, p, newSeed()));
    all.add(m, v);
  }
  // Most of what they have in common is taken out again.
  for (const auto& f : fragments) {
    // Taking out 70% of the mean velocity leaves the cloud only a slight drift ahead of the centre
    // of mass. If no piece was heavy enough the loop is empty, and the division by a mass of zero
    // isn't reached.
    setVelocity(*f, velocityOf(*f) + hit.velocity - all.sum * (0.7 / all.mass));
  }
  return fragments;
}

// The light body bounces off and goes on, less what it loses.
void Scene::hitAndRun(const Impact& hit) {
  Body &p = *hit.heavy, &s = *hit.light;
  const Vec2d n = hit.n, t = n.normal();
  const double along = dot(hit.dv, t), sense = along < 0 ? -1 : 1;
  // Along n the approach is reversed at a quarter of its speed: -4 changes by +5 and becomes +1.
  // Along the surface 15% of the speed is lost to friction.
  const Vec2d bounce = n * (-1.25 * dot(hit.dv, n)) + t * (-0.15 * along);  // change of relative velocity
  // Each body gets the share of the other's mass, so the light one is moved more and total
  // momentum and centre of mass stay put.
  const double ofS = p.mass / hit.mass, ofP = s.mass / hit.mass;
  setVelocity(s, velocityOf(s) + bounce * ofS);
  setVelocity(p, velocityOf(p) - bounce * ofP);
  // Overlapping bodies are pushed to 0.97 of the sum of their radii, beyond the 0.9 at which
  // handleCollisions sees contact, so they don't collide again at once.
  const double overlap = std::max(0.97 * (p.radius + s.radius) - std::sqrt(distance2(p, s)), 0.0);
  place(s, placeOf(s) + n * (overlap * ofS));
  place(p, placeOf(p) - n * (overlap * ofP));
  p.spawnGroup = s.spawnGroup = groupCounter++;
  p.age = s.age = 0;

  // A share of the light body's mass: force 1.2 strips 0.08 + 0.06 = 14%. Of this, 80% goes into
  // fragments, if there are any, and the rest is dust.
  const double stripped = std::clamp(0.08 + 0.12 * (hit.force - 0.7), 0.05, 0.4) * s.mass;
  const int count = stripped < 0.02 ? 0 : burstSize(int(std::clamp(hit.force + 2, 2.0, 5.0)));
  const Vec2d at = placeOf(p) + n * p.radius;
  Momentum debris;
  for (int i = 0; i < count; ++i) {
    const double m = 0.8 * stripped / count;
    const Argb color = vary(s.color);
    const double lift = 0.4 + 0.8 * (rng.nextDouble() - 0.5);
    const double speed = (0.1 + 0.25 * rng.nextDouble()) * hit.speed;
    const Vec2d way = unit(n * lift + t * sense, n), v = velocityOf(s) + way * speed;
    pendingBodies.push_back(
        fragment("Debris", color, m, at + way * ((i + 2) * fragmentRadius(m) + 0.3), v, s, newSeed()));
    debris.add(m, v);
  }
  const double dust = stripped - debris.mass;
  // This needs the mass from before the loss. Dust leaves at the body's own velocity, fragments
  // with their own momentum, and the reduced mass carries what remains.
  const Vec2d rest = velocityOf(s) * (s.mass - dust) - debris.sum;
  s.mass -= stripped;
  setVelocity(s, rest * (1 / s.mass));
  s.updateRadius();
  hooks.bodyStruck(p);
  hooks.bodyStruck(s);
  if (s.mass < 0.005) remove(s, hit.heavy);

  const int sparks = int(std::clamp(20 + 15 * hit.force, 20.0, 90.0));
  spray(sparks, s.color, at.x, at.y, hit.velocity.x, hit.velocity.y, t.x * sense, t.y * sense,
        0.2 * hit.speed, 0.7 * hit.speed, 2);
  spray(sparks / 3, 0xFFFFB050, at.x, at.y, p.vx, p.vy, n.x, n.y, 0.1 * hit.speed, 0.4 * hit.speed, 0.8);
  addFx(0xFFFFE0B0, true, at.x, at.y, std::max(5 * s.radius, 1.5 * p.radius), 0.6f, hit.heavy);
}

void Scene::tidalCheck(Body& a, Body& b, double d2) {
  Body &p = b.mass > a.mass ? b : a, &q = b.mass > a.mass ? a : b;
  const double frailty = Tides::frailty(q);
  // A frailty of 0 exempts a body, and the other must have at least 30 times its mass, so near
  // equals don't tear each other apart.
  if (frailty == 0 || p.mass < 30 * q.mass) return;
  const double limit = Tides::reach(p, frailty);
  if (d2 >= limit * limit) return;
  if (p.blackHole && !q.moon) hooks.toast(q.name + " was shredded by " + p.name);
  tearApart(q, p);
}

// Into a stream of shards along its path.
void Scene::tearApart(Body& victim, const Body& by) {
  const Vec2d at = placeOf(victim), v = velocityOf(victim), dv = v - velocityOf(by);
  const Vec2d out = unit(at - placeOf(by), {1, 0}), u = unit(dv, out.normal());
  const double speed = std::hypot(dv.x, dv.y);
  const int count = burstSize(int(std::clamp(2 * victim.massRoot + 4, 4.0, 9.0)));
  // Set before the loop, since the shards copy their group from the victim.
  victim.spawnGroup = groupCounter++;
  for (int i = 0; i < count; ++i) {
    // Five shards lie at -1, -0.5, 0, 0.5 and 1. burstSize gives 0 or at least 4 here, so count -
    // 1 is never zero inside the loop.
    const double along = 2.0 * i / (count - 1) - 1;  // -1 to 1
    const Vec2d offset = (u * 1.2 + out * 0.8) * (1.6 * along * victim.radius);
    // Drifts are symmetrical about zero and the shards weigh the same, so together they keep the
    // victim's velocity. Those ahead move faster, which draws the stream out. A tenth of the mass
    // is lost.
    const Vec2d drift = (u * 0.7 + out * 0.3) * (0.12 * along * std::max(speed, 0.5));
    pendingBodies.push_back(fragment("Shard", vary(victim.color), 0.9 * victim.mass / count, at + offset,
                                     v + drift, victim, newSeed()));
  }
  remove(victim);
  for (const Vec2d way : {u, u * -1}) {
    spray(40, victim.color, at.x, at.y, v.x, v.y, way.x, way.y, 0.2 + 0.05 * speed, 0.5 + 0.25 * speed, 2.5);
  }
  addFx(by.blackHole ? 0xFFB070FF : 0xFFFFC890, false, at.x, at.y, 6 * victim.radius + 4, 0.8f);
}

// A burst is all or nothing. Pending bodies count too, or several bursts in one step could overrun
// the limit.
int Scene::burstSize(int wanted) const {
  return bodies.size() + pendingBodies.size() + size_t(wanted) > MAX_BODIES ? 0 : wanted;
}

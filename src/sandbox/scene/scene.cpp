/*
 * Keeps the list of bodies and does the orbital sums that tools and generators build on. A host
 * lookup feeds circledAt, which gathers a star with its close companions, and centreOf melts them
 * into one place, motion and mass; stabilize and growStar both work from that centre. New orbiters
 * go straight into bodies, so don't make them while iterating over it. Bodies are shared, so one
 * that has left the list lives on for whoever still holds it.
 */
#include "sandbox/scene/scene.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numbers>
#include <utility>

#include "world/bodies/host.h"

Scene::Scene(SceneHooks& hooks, int64_t seed) : hooks(hooks), rng(seed) {}

void Scene::remove(Body& body, const BodyPtr& heir) {
  body.alive = false;
  hooks.bodyGone(body, heir);
}

// The pointer is moved out before the erase, so the body outlives its slot and the hook finds it
// already off the list. index must be in range.
BodyPtr Scene::removeBody(size_t index) {
  BodyPtr body = std::move(bodies[index]);
  bodies.erase(bodies.begin() + ptrdiff_t(index));
  remove(*body);
  return body;
}

bool Scene::prune() {
  const size_t dead = std::erase_if(bodies, [](const BodyPtr& body) { return !body->alive; });
  if (!dead && pendingBodies.empty()) return false;
  // Newborns join after the dead are dropped and aren't checked themselves: one that died while
  // waiting goes at the next prune.
  std::move(pendingBodies.begin(), pendingBodies.end(), std::back_inserter(bodies));
  pendingBodies.clear();
  return true;
}

void Scene::clearScene() {
  bodies.clear();
  pendingBodies.clear();
  fx.clear();
  shocks.clear();
  storms.clear();
  remnants.clear();
  moonDiscs.clear();
  blasts.clear();
  particles.count = particles.next = 0;
  well = {};
  windStar = nullptr;
  time = 0;
  // Seeds count from 1 again, so a scene rebuilt the same way gets the same ones. rng is not
  // rewound.
  born = 0;
}

BodyPtr Scene::heaviest() const {
  const auto best = std::max_element(bodies.begin(), bodies.end(),
                                     [](const BodyPtr& a, const BodyPtr& b) { return a->mass < b->mass; });
  return best == bodies.end() ? nullptr : *best;
}

BodyPtr Scene::anchorBody() const {
  const BodyPtr* anchor = anchorOf(bodies);
  return anchor ? *anchor : nullptr;
}

BodyPtr Scene::dominantAttractor(const Body* excluded, double x, double y) const {
  const BodyPtr* best = hostAt(bodies, excluded, x, y);
  return best ? *best : nullptr;
}

// The attractor first, then the stars so close to it that what is at the place circles them all.
static std::vector<const Body*> circledAt(const std::vector<BodyPtr>& bodies, const Body& attractor,
                                          const Body* orbiting, double x, double y) {
  std::vector<const Body*> circled{&attractor};
  if (!attractor.isStar) return circled;
  // Seen from 100 away, companions up to 60 from the attractor count. Near the star the limit
  // shrinks, and a close orbit circles that star alone.
  const double close = Scene::CLOSE_PAIR * std::hypot(x - attractor.x, y - attractor.y);
  for (const auto& body : bodies) {
    const Body& star = *body;
    if (!star.isStar || !star.alive || star.inert() || &star == &attractor || &star == orbiting) continue;
    if (star.mass < 0.1 * attractor.mass) continue;
    if (std::hypot(star.x - attractor.x, star.y - attractor.y) > close) continue;
    circled.push_back(&star);
  }
  return circled;
}

// A running mean weighted by mass: 3 at x = 0 joined by 1 at x = 8 has a share of 1/4, so the
// centre moves to 2. The list must not be empty.
static Scene::Centre centreOf(const std::vector<const Body*>& circled) {
  const Body& attractor = *circled.front();
  Scene::Centre c{attractor.name, attractor.x, attractor.y, attractor.vx, attractor.vy, attractor.mass};
  for (size_t i = 1; i < circled.size(); ++i) {
    const Body& star = *circled[i];
    c.mass += star.mass;
    const double share = star.mass / c.mass;
    c.x += (star.x - c.x) * share;
    c.y += (star.y - c.y) * share;
    c.vx += (star.vx - c.vx) * share;
    c.vy += (star.vy - c.vy) * share;
    c.name = star.mass > attractor.mass ? star.name + " and " + c.name : c.name + " and " + star.name;
  }
  return c;
}

Scene::Centre Scene::centreAround(const Body& attractor, const Body* orbiting, double x, double y) const {
  return centreOf(circledAt(bodies, attractor, orbiting, x, y));
}

// Generated systems rely on how this rounds.
BodyPtr Scene::orbiter(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
                       double mass, double phase) {
  const Body& h = *host;
  // Uses both masses, as stabilize does. Retrograde just flips the sign; otherwise a body at phase
  // 0 sits at +x and moves toward +y.
  const double speed = circularSpeed(h.mass + mass, distance) * (retrograde ? -1 : 1);
  const double c = std::cos(phase), s = std::sin(phase);
  return bodies.emplace_back(std::make_shared<Body>(std::move(name), color, false, std::fma(c, distance, h.x),
                                                    std::fma(s, distance, h.y), std::fma(-s, speed, h.vx),
                                                    std::fma(c, speed, h.vy), mass, newSeed()));
}

BodyPtr Scene::orbiter(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
                       double mass, Random& dice) {
  const double phase = dice.nextDouble() * std::numbers::pi * 2;
  return orbiter(host, std::move(name), color, retrograde, distance, mass, phase);
}

BodyPtr Scene::moon(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
                    double mass, Random& dice) {
  BodyPtr body = orbiter(host, std::move(name), color, retrograde, distance, mass, dice);
  body->moon = true;
  // The constructor ran before the moon flag was set, so the radius is worked out again with it.
  body->updateRadius();
  return body;
}

void Scene::zeroMomentum() {
  double px = 0, py = 0, mass = 0;
  for (const auto& body : bodies) {
    px = std::fma(body->mass, body->vx, px);
    py = std::fma(body->mass, body->vy, py);
    mass += body->mass;
  }
  for (const auto& body : bodies) {
    // The same shift for everybody, so relative motion is untouched: masses 3 and 1 at speeds 4
    // and 0 share a mean of 3 and end at 1 and -3.
    body->vx -= px / mass;
    body->vy -= py / mass;
  }
}

// Records every orbit and its centre before the mass changes, then moves the bodies. In a single
// pass, hosts would be looked up among bodies already shifted.
void Scene::growStar(const BodyPtr& star, double gain) {
  struct Orbit {
    BodyPtr body;
    std::vector<const Body*> circled;  // a close pair that moves apart is still one centre
    Centre about;
  };
  std::vector<Orbit> orbits;
  for (const BodyPtr& b : bodies) {
    if (b == star || !b->alive || b->inert()) continue;
    const BodyPtr host = b->isStar ? star : dominantAttractor(b.get(), b->x, b->y);
    if (!host) continue;
    const auto circled = circledAt(bodies, *host, b.get(), b->x, b->y);
    orbits.push_back({b, circled, centreOf(circled)});
  }
  // What carries others comes before them.
  std::ranges::stable_sort(orbits, std::greater(), [](const Orbit& o) { return o.body->mass; });
  star->mass += gain;
  star->updateRadius();
  for (const auto& [body, circled, was] : orbits) {
    // Read afresh from the same stars or planet, which have moved by now if they are heavier; a
    // moon thus follows its planet.
    const Centre is = centreOf(circled);
    // For equal periods the radius grows with the cube root of the mass: a star going from 1000 to
    // 8000 puts a light planet twice as far out, at twice the speed. A moon whose planet kept its
    // mass gets 1 and is merely carried along.
    const double wider = Body::cbrt((is.mass + body->mass) / (was.mass + body->mass));
    body->x = is.x + wider * (body->x - was.x);
    body->y = is.y + wider * (body->y - was.y);
    body->vx = is.vx + wider * (body->vx - was.vx);
    body->vy = is.vy + wider * (body->vy - was.vy);
    body->clearTrail();  // else it leaps outward, too
  }
}

Argb Scene::vary(Argb color) {
  Color::Hsv hsv = Color::colorToHSV(color);
  // Hue stays. Saturation is scaled by 0.7 to 1.2 and value by 0.6 to 1, so the result is never
  // brighter; the cap catches saturation past 1.
  const double saturation = 0.7 + 0.5 * rng.nextDouble();
  const double value = 0.6 + 0.4 * rng.nextDouble();
  hsv.saturation = float(std::min(1.0, hsv.saturation * saturation));
  hsv.value = float(std::min(1.0, hsv.value * value));
  return Color::HSVToColor(hsv);
}

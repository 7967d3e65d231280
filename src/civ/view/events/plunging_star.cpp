#include "civ/view/events/plunging_star.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/events/stars_meet.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/sim_view.h"
#include "world/vec2.h"

namespace {

constexpr double FALL_FRAMES = 720, SWEEP_FRAMES = 360;
constexpr double TOUCH = 0.95;  // of both radii: before the scene takes it for a common collision

BodyPtr heaviestStar(const std::vector<BodyPtr>& bodies) {
  BodyPtr best;
  for (const BodyPtr& b : bodies)
    if (b->isStar && (!best || b->mass > best->mass)) best = b;
  return best;
}

// How far the system's worlds, comets included, reach from its star.
double edgeOf(const Scene& scene, const Body& star) {
  constexpr double LEAST = 200;
  double farthest = 0;
  for (const BodyPtr& b : scene.bodies)
    if (!b->isStar && !b->small && !b->craftKind)
      farthest = std::max(farthest, std::hypot(b->x - star.x, b->y - star.y));
  return std::max(LEAST, 1.25 * farthest);
}

// Places and velocities of a group, as one body.
struct Middle {
  double mass = 0, x = 0, y = 0, vx = 0, vy = 0;

  template <class Belongs>
  Middle(const std::vector<BodyPtr>& bodies, Belongs&& belongs) {
    for (const BodyPtr& b : bodies) {
      if (!b->alive || !b->isStar || !belongs(*b)) continue;
      mass += b->mass;
      x += b->mass * b->x, y += b->mass * b->y;
      vx += b->mass * b->vx, vy += b->mass * b->vy;
    }
    if (mass <= 0) return;
    for (double* sum : {&x, &y, &vx, &vy}) *sum /= mass;
  }
};

void shift(Body& b, double x, double y, double vx, double vy) {
  b.x += x, b.y += y;
  b.vx += vx, b.vy += vy;
}

}  // namespace

// ---- it comes

void PlungingStar::begin(const StarFate& fate, Galaxy::StarSys& shown, Galaxy::StarSys& other) {
  const bool sweeps = fate.kind == StarFate::SWEPT_PAST;
  if (sweeps && star) return;
  anchor = sim.scene.anchorBody();
  if (!anchor) return forget();
  star = nullptr;
  followers.clear();
  course = fate.kind;
  edge = edgeOf(sim.scene, *anchor);
  gain = StarsMet::KEPT * other.totalMass();
  const double angle =
      std::atan2(double(other.homeY) - double(shown.homeY), double(other.homeX) - double(shown.homeX));
  if (sweeps)
    sweepPast(other, angle, fate.sys % 2);
  else if (fate.kind == StarFate::CAPTURED)
    comeWithWorlds(shown, other, angle);
  else
    fallIn(other, angle);
  if (!star) return;
  sim.sceneEdited = true;
  const std::string_view does = sweeps                            ? " is sweeping past "
                                : fate.kind == StarFate::CAPTURED ? " is falling toward "
                                                                  : " is plunging into ";
  sim.toast(other.name + std::string(does) + shown.name + "!");
}

void PlungingStar::appear(const BodyPtr& body, Argb shock) {
  star = body;
  sim.scene.bodies.push_back(body);
  if (shock) sim.scene.addShock(shock, false, body->x, body->y, 0.5 * edge, 0);
}

void PlungingStar::fallIn(Galaxy::StarSys& other, double angle) {
  const BodyPtr body = heaviestStar(sim.systemBodies(other));
  if (!body) return;
  from = 1.1 * edge;
  orbit = 0;
  body->name = other.name;
  body->x = anchor->x + from * std::cos(angle);
  body->y = anchor->y + from * std::sin(angle);
  body->vx = anchor->vx;
  body->vy = anchor->vy;
  appear(body, 0xFFFFD8A8);
}

// The shown system's record has the captured star already, and the worlds that came along.
void PlungingStar::comeWithWorlds(Galaxy::StarSys& shown, Galaxy::StarSys& other, double angle) {
  const auto record = std::ranges::find(shown.companions, other.name, &Galaxy::Planet::name);
  const std::vector<BodyPtr> bodies = sim.systemBodies(other);
  const BodyPtr body = heaviestStar(bodies);
  if (!body || record == shown.companions.end()) return;
  const int place = int(record - shown.companions.begin());
  std::set<std::string> kept;
  for (const Galaxy::Planet& p : shown.planets)
    if (p.host == place) kept.insert(p.name);

  const Middle middle(bodies, [](const Body&) { return true; });
  body->x = middle.x, body->y = middle.y;
  body->vx = middle.vx, body->vy = middle.vy;
  body->mass = other.totalMass();
  body->updateRadius();
  body->name = other.name;
  orbit = record->orbit;
  from = std::max(1.1 * edge, 1.7 * orbit);
  const double x = anchor->x + from * std::cos(angle) - middle.x,
               y = anchor->y + from * std::sin(angle) - middle.y, vx = anchor->vx - middle.vx,
               vy = anchor->vy - middle.vy;
  for (const BodyPtr& b : bodies) {
    if (b->isStar || !StarsMeet::comesAlong(kept, b->name)) continue;
    shift(*b, x, y, vx, vy);
    sim.scene.bodies.push_back(b);
    followers.push_back(b);
  }
  shift(*body, x, y, vx, vy);
  appear(body, 0xFFFFE0B8);
}

void PlungingStar::sweepPast(Galaxy::StarSys& other, double angle, bool otherSide) {
  const BodyPtr body = heaviestStar(sim.systemBodies(other));
  if (!body) return;
  towards = angle;
  side = otherSide ? -1 : 1;
  t = -1;
  body->name = other.name;
  appear(body, 0);
  placeOnSweep();
}

// ---- on its way

bool PlungingStar::travels() const {
  const auto& bodies = sim.scene.bodies;
  return star && star->alive && anchor->alive && std::ranges::find(bodies, star) != bodies.end() &&
         std::ranges::find(bodies, anchor) != bodies.end();
}

void PlungingStar::frame() {
  if (!travels()) return forget();
  if (sim.paused) return;
  course == StarFate::SWEPT_PAST ? sweep() : approach();
}

std::vector<BodyPtr> PlungingStar::settled(std::vector<BodyPtr> bodies) const {
  if (!travels()) return bodies;
  const auto copyOf = [&bodies](const BodyPtr& body) -> Body& {
    BodyPtr& place = *std::ranges::find(bodies, body);
    return *(place = parseBodyLine(bodyLine(*body)));
  };
  if (course == StarFate::CAPTURED) {
    const OrbitState change = caught() - OrbitState{star->x, star->y, star->vx, star->vy};
    std::vector<BodyPtr> all = followers;
    all.push_back(star);
    for (const BodyPtr& b : all)
      if (b->alive) shift(copyOf(b), change.x, change.y, change.vx, change.vy);
    return bodies;
  }
  std::erase(bodies, star);
  if (course == StarFate::MERGED) {
    Body& merged = copyOf(anchor);
    merged.mass += gain;
    merged.updateRadius();
  }
  return bodies;
}

void PlungingStar::moveTo(double x, double y) {
  const double dx = x - star->x, dy = y - star->y;
  for (const BodyPtr& b : followers) shift(*b, dx, dy, anchor->vx - star->vx, anchor->vy - star->vy);
  star->x = x, star->y = y;
  star->vx = anchor->vx, star->vy = anchor->vy;
}

// Inward on a spiral, faster and faster.
void PlungingStar::approach() {
  const double dx = star->x - anchor->x, dy = star->y - anchor->y, d = std::hypot(dx, dy);
  if (course == StarFate::CAPTURED && d <= orbit) return enterOrbit();
  const double covered = 1 - std::min(1.0, d / from);
  const double angle = std::atan2(dy, dx) + (0.5 + 2 * covered) * 0.004;
  const double r = std::max(d - from / FALL_FRAMES * (0.6 + 3 * covered * covered), orbit);
  if (r < TOUCH * (star->radius + anchor->radius)) return merge();
  moveTo(anchor->x + r * std::cos(angle), anchor->y + r * std::sin(angle));
}

// What the galaxy's record says comes of it: the system's star gains less than the other one weighed, and is
// still of its kind and name.
void PlungingStar::merge() {
  const std::string name = anchor->name;
  const int state = anchor->starState;
  star->mass = gain;
  star->starState = Body::NORMAL;
  sim.scene.collide(anchor, star);
  if (Body& merged = anchor->alive ? *anchor : *star; merged.alive) {
    merged.name = name;
    merged.starState = state;
    merged.updateRadius();
    merged.clearEvent();
  }
  forget();
}

// On a circle about all that shines here, from where it comes.
OrbitState PlungingStar::caught() const {
  const double dx = star->x - anchor->x, dy = star->y - anchor->y,
               k = orbit / std::max(std::hypot(dx, dy), 1e-9);
  OrbitState at{anchor->x + k * dx, anchor->y + k * dy, anchor->vx, anchor->vy};
  const Middle centre(sim.scene.bodies, [this](const Body& b) { return &b != star.get(); });
  const double x = at.x - centre.x, y = at.y - centre.y, d = std::hypot(x, y);
  if (centre.mass <= 0 || d <= 0) return at;
  const double speed = std::sqrt((centre.mass + star->mass) / d);
  at.vx = centre.vx - speed * y / d;
  at.vy = centre.vy + speed * x / d;
  return at;
}

// The followers keep their ways about it.
void PlungingStar::enterOrbit() {
  const OrbitState change = caught() - OrbitState{star->x, star->y, star->vx, star->vy};
  for (const BodyPtr& b : followers) shift(*b, change.x, change.y, change.vx, change.vy);
  shift(*star, change.x, change.y, change.vx, change.vy);
  followers.clear();
  forget();
}

void PlungingStar::sweep() {
  t += (0.45 + 1.1 * (1 - std::fabs(t))) / SWEEP_FRAMES;
  t < 1 ? placeOnSweep() : leave();
}

void PlungingStar::placeOnSweep() {
  const auto way = Vec2d::polar(towards);
  const Vec2d aside = way.normal() * ((1 + 1.2 * t * t) * side * 0.7 * edge), along = way * (-t * 1.3 * edge);
  moveTo(anchor->x + along.x + aside.x, anchor->y + along.y + aside.y);
}

void PlungingStar::leave() {
  star->alive = false;
  sim.scene.prune();
  forget();
}

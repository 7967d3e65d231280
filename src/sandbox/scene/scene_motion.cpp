// Time: how a frame is cut into sub-steps, and what a sub-step does to the bodies.
#include <algorithm>
#include <cmath>
#include <functional>

#include "sandbox/scene/scene.h"
#include "sandbox/scene/tides.h"

namespace {

constexpr double SOFTENING = 0.1;
constexpr double LONGEST_STEP = 0.02, SHORTEST_STEP = 0.0001;
constexpr double TRAIL_STEP = 0.3;
constexpr double EDGE = 1e6;  // of the scene

bool escaped(const Body& b) {
  return !(std::fabs(b.x) <= EDGE && std::fabs(b.y) <= EDGE && std::isfinite(b.vx + b.vy + b.mass));
}

PairSweep::Kind kindOf(const Body& b) {
  if (!b.alive || b.inert()) return PairSweep::IDLE;
  if (!b.small) return PairSweep::LARGE;
  return b.mutualCollide ? PairSweep::CLUSTERED : PairSweep::SMALL;
}

// Two bodies can shorten the longest step only while their distance is less than the sum of the cube roots of
// their masses, or while they could close the gap between them within ten steps.
double reachOf(const Body& b, double frailty) {
  const double speed = std::sqrt(b.vx * b.vx + b.vy * b.vy);
  return SOFTENING +
         std::max({b.massRoot, b.radius + 10 * LONGEST_STEP * speed, Tides::strength(b) * frailty});
}

// The square of the longest step that follows a pair well: a fiftieth of the time scale of their orbit, a
// tenth of the time to close the gap.
double boundOf(const Body& a, const Body& b) {
  const double dx = b.x - a.x, dy = b.y - a.y, s2 = dx * dx + dy * dy + Scene::SOFTENING2, s = std::sqrt(s2);
  const double orbit = LONGEST_STEP * LONGEST_STEP * (s2 * s) / (a.mass + b.mass);
  const double wx = b.vx - a.vx, wy = b.vy - a.vy, w2 = wx * wx + wy * wy;
  if (w2 <= 1e-12) return orbit;
  const double gap = std::max(s - a.radius - b.radius, (a.radius + b.radius) / 2);
  return std::min(orbit, 0.1 * 0.1 * gap * gap / w2);
}

}  // namespace

void Scene::advance(double physicsStep, double budget, const std::function<void(double)>& afterStep) {
  prune();
  computeAccelerations();
  const int n = std::max(1, int(bodies.size())), most = std::max(8, int(budget) / (n * n));
  double left = physicsStep;
  for (lastSubsteps = 0; left > 1e-12; ++lastSubsteps) {
    const int stepsLeft = most - lastSubsteps;
    double h = left;
    if (stepsLeft >= 2) h = std::max({std::sqrt(stepBound), left / stepsLeft, SHORTEST_STEP});
    if (h >= 0.8 * left) h = left;
    step(h);
    recordTrails(h);
    if (afterStep) {
      afterStep(h);
      while (prune()) computeAccelerations();
    }
    left -= h;
  }
}

void Scene::step(double h) {
  kick(h / 2);
  drift(h);
  computeAccelerations();
  kick(h / 2);
  handleCollisions();
  blackHoles(h);
  while (prune()) computeAccelerations();
  time += h;
}

void Scene::kick(double h) {
  for (const auto& body : bodies) {
    body->vx += body->ax * h;
    body->vy += body->ay * h;
  }
}

void Scene::drift(double h) {
  for (const auto& body : bodies) {
    body->x += body->vx * h;
    body->y += body->vy * h;
    body->age += h;
  }
}

void Scene::recordTrails(double h) {
  trailClock += h;
  if (trailClock < TRAIL_STEP) return;
  trailClock = std::min(trailClock - TRAIL_STEP, TRAIL_STEP);
  for (const auto& body : bodies) body->recordTrail();
}

void Scene::computeAccelerations() {
  double frailty = 0;  // the greatest
  for (const auto& body : bodies) {
    if (body->alive && escaped(*body)) remove(*body);  // one NaN would spread to every body
    if (body->alive) frailty = std::max(frailty, Tides::frailty(*body));
  }
  sweep.clear(bodies.size());
  for (const auto& body : bodies) {
    const Body& b = *body;
    sweep.add(kindOf(b), b.x, b.y, b.mass, reachOf(b, frailty));
  }
  gravityKernels().pairs(sweep);
  for (size_t i = 0; i < bodies.size(); ++i) {
    bodies[i]->ax = sweep.ax[i];
    bodies[i]->ay = sweep.ay[i];
  }

  stepBound = LONGEST_STEP * LONGEST_STEP;
  for (const auto& [i, j] : sweep.near) {
    const Body &a = *bodies[i], &b = *bodies[j];
    if (!Body::freshBurst(a, b)) stepBound = std::min(stepBound, boundOf(a, b));
  }
  if (windStar && windStar->alive) blowWind();
  if (well.on) pullToWell();
}

void Scene::blowWind() {
  const Body& star = *windStar;
  for (const auto& body : bodies) {
    if (body->isStar) continue;
    const double dx = body->x - star.x, dy = body->y - star.y;
    const double s2 = star.radius * star.radius + dx * dx + dy * dy;
    const double k = windAccel(star, body->mass, s2) / std::sqrt(s2);
    body->ax += dx * k;
    body->ay += dy * k;
  }
}

void Scene::pullToWell() {
  for (const auto& body : bodies) {
    const double dx = well.x - body->x, dy = well.y - body->y, s2 = dx * dx + dy * dy + WELL_SOFTENING2;
    const double k = well.mass / (s2 * std::sqrt(s2));
    body->ax += dx * k;
    body->ay += dy * k;
  }
}

double Scene::circularSpeed(double centralMass, double distance) {
  const double s2 = std::fma(distance, distance, SOFTENING2);
  return std::sqrt(centralMass * distance * distance / (s2 * std::sqrt(s2)));
}

double Scene::windAccel(const Body& star, double mass, double distance2) {
  return star.mass / 20000 * 3 * 10000 / distance2 / (1 + 20 * mass);
}

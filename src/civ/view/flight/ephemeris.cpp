/*
 * Integrates a scene's natural bodies ahead of time with a fixed-step leapfrog and reads later
 * moments from the stored track by interpolation. A call to follow compares the live scene with
 * the track and starts a new one when they disagree; at then answers for times counted from that
 * call and lengthens the track as needed. So follow has to come before at, since it sets the
 * elapsed time from which at counts.
 */
#include "civ/view/flight/ephemeris.h"

#include <algorithm>
#include <cmath>

void Ephemeris::follow(const Scene& scene, std::span<const BodyPtr> wanted, const BodyPtr& mouth) {
  if (!holds(scene, wanted)) start(scene, wanted, mouth);
  // Set again because start moves the epoch to the present, which makes this 0; holds had measured
  // from the old one.
  elapsed = scene.time - epoch;
}

// Whether the bodies are still where it said they would be.
bool Ephemeris::holds(const Scene& scene, std::span<const BodyPtr> wanted) {
  elapsed = scene.time - epoch;
  // Half of LONGEST, 320, is the age at which a track is given up, so it doesn't grow for as long
  // as the scene runs; a negative age means that the scene's time went back.
  if (bodies.empty() || sceneBodies != scene.bodies.size() || elapsed < 0 || elapsed > LONGEST / 2)
    return false;
  for (const BodyPtr& w : wanted)
    if (std::ranges::find(bodies, w) == bodies.end()) return false;
  at(0, checked);
  for (size_t i = 0; i < bodies.size(); ++i) {
    const Body& b = *bodies[i];
    // Quick moons run ahead a little, and storms push rocks about: both hardly matter to the others.
    const bool minor = (b.moon || b.small) && std::ranges::find(wanted, bodies[i]) == wanted.end();
    const double slack = minor ? 0.1 : 0.02 * b.radius + 1e-3;
    if (!b.alive || b.inert() || std::fabs(b.x - checked[i].x) > slack ||
        std::fabs(b.y - checked[i].y) > slack)
      return false;
    // A planet that was pushed leaves its place only later.
    const bool steady = !b.moon && !b.small && !b.isStar && mass[i] > 0;
    if (steady && std::hypot(b.vx - checked[i].vx, b.vy - checked[i].vy) > PUSHED) return false;
  }
  return true;
}

void Ephemeris::start(const Scene& scene, std::span<const BodyPtr> wanted, const BodyPtr& mouth) {
  bodies.clear();
  for (const BodyPtr& b : scene.bodies)
    if (b->natural() && !b->inert()) bodies.push_back(b);
  // Rocks go last, and the lightest of them at the very end, so the cut to MOST drops those first.
  std::ranges::stable_sort(bodies, [](const BodyPtr& a, const BodyPtr& b) {
    return a->small != b->small ? b->small : a->mass > b->mass;
  });
  if (bodies.size() > MOST) bodies.resize(MOST);
  large = size_t(std::ranges::find_if(bodies, &Body::small) - bodies.begin());
  // Added after large is counted, so these feel the large bodies and pull on them, but not on
  // rocks or each other.
  for (const BodyPtr& w : wanted)
    if (std::ranges::find(bodies, w) == bodies.end()) bodies.push_back(w);

  sceneBodies = scene.bodies.size();
  epoch = scene.time;
  now.clear();
  mass.clear();
  for (const BodyPtr& b : bodies) {
    now.push_back({b->x, b->y, b->vx, b->vy});
    mass.push_back(b == mouth ? 0 : b->mass);
  }
  ax.resize(bodies.size());
  ay.resize(bodies.size());
  track = now;
  accelerate();
}

void Ephemeris::accelerate() {
  std::ranges::fill(ax, 0);
  std::ranges::fill(ay, 0);
  for (size_t i = 0; i < large; ++i) {  // small bodies leave each other alone
    for (size_t j = i + 1; j < now.size(); ++j) {
      const double dx = now[j].x - now[i].x, dy = now[j].y - now[i].y;
      const double d2 = dx * dx + dy * dy + Scene::SOFTENING2, k = 1 / (d2 * std::sqrt(d2));
      ax[i] += mass[j] * k * dx;
      ay[i] += mass[j] * k * dy;
      ax[j] -= mass[i] * k * dx;
      ay[j] -= mass[i] * k * dy;
    }
  }
  for (size_t i = 0; i < now.size(); ++i)
    if (mass[i] == 0) ax[i] = ay[i] = 0;
}

// Kick, drift, kick: the accelerations left by one step open the next, so each step computes them
// once.
void Ephemeris::extend() {
  const auto kick = [this] {
    for (size_t i = 0; i < now.size(); ++i) {
      now[i].vx += ax[i] * STEP / 2;
      now[i].vy += ay[i] * STEP / 2;
    }
  };
  kick();
  for (Place& p : now) {
    p.x += p.vx * STEP;
    p.y += p.vy * STEP;
  }
  accelerate();
  kick();
  track.insert(track.end(), now.begin(), now.end());
}

void Ephemeris::at(double time, std::vector<Place>& places) {
  const size_t n = bodies.size();
  // With 0.13 in all this is 2.6 steps: step 2 and s 0.6, so the track must reach step 3, four
  // sets of places. The sum must not be negative.
  const double steps = (elapsed + time) / STEP;
  const size_t step = size_t(steps);
  while (track.size() < (step + 2) * n) extend();
  const double s = steps - double(step), s2 = s * s, s3 = s2 * s;
  // Cubic between two places with their velocities.
  const double fromP = 2 * s3 - 3 * s2 + 1, toP = 3 * s2 - 2 * s3;
  const double fromV = (s3 - 2 * s2 + s) * STEP, toV = (s3 - s2) * STEP;
  // Taken only after extending, which may move the track's storage.
  const Place *a = &track[step * n], *b = a + n;
  places.resize(n);
  for (size_t i = 0; i < n; ++i) {
    places[i] = {fromP * a[i].x + fromV * a[i].vx + toP * b[i].x + toV * b[i].vx,
                 fromP * a[i].y + fromV * a[i].vy + toP * b[i].y + toV * b[i].vy,
                 a[i].vx + (b[i].vx - a[i].vx) * s, a[i].vy + (b[i].vy - a[i].vy) * s};
  }
}

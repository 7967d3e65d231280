// The mouth of a wormhole inside a star system: in the widest gap between its worlds, or beyond them.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "sandbox/map/galaxy_art.h"
#include "sandbox/sim_view.h"

namespace {

struct Centre {
  double x = 0, y = 0, vx = 0, vy = 0, mass = 0;
};

// The mean place and motion of the living stars, weighted by mass: mass 3 at x = 0 and mass 1 at x
// = 8 give x = 2. Without stars all stays 0, and the caller can tell by the mass.
Centre centreOfStars(const Scene& scene) {
  Centre c;
  for (const auto& b : scene.bodies) {
    if (!b->alive || !b->isStar || b->inert()) continue;
    c.x += b->mass * b->x;
    c.y += b->mass * b->y;
    c.vx += b->mass * b->vx;
    c.vy += b->mass * b->vy;
    c.mass += b->mass;
  }
  if (c.mass > 0) {
    for (double* value : {&c.x, &c.y, &c.vx, &c.vy}) *value /= c.mass;
  }
  return c;
}

double mouthDistance(const Scene& scene, const Galaxy::StarSys& sys, const Centre& centre) {
  double stars = 0;
  std::vector<double> worlds;
  for (const auto& b : scene.bodies) {
    if (!b->alive || b->inert()) continue;
    const double d = std::hypot(b->x - centre.x, b->y - centre.y);
    if (b->isStar)
      stars = std::max(stars, d + b->radius);
    else if (!b->craftKind && !b->small && !b->moon && !b->visitorKind && b->mass >= 0.02)
      worlds.push_back(d);
  }
  const double inner = Galaxy::innerOrbit(sys);
  if (worlds.empty()) {
    const double zone = Galaxy::habitableZone(sys);
    // With nothing to avoid, the farthest of three guesses: inner 10, zone 100 and outer orbit
    // 1000 give 30, 190 and min(750, 300), so 300.
    return std::max({3 * inner, 1.9 * zone, std::min(0.75 * sys.outerOrbit(), 3 * zone)});
  }
  std::ranges::sort(worlds);
  // Walks outwards and measures gaps as ratios, not differences. Only a gap above 1.9 counts, and
  // the mouth goes to its geometric mean, equally far from both sides in ratio. Starting from 10
  // with worlds at 15, 60 and 80, the gap from 15 to 60 wins and gives 30. Without such a gap it
  // lies beyond the last world, at 1.45 * 80 = 116.
  double from = std::max(4 * stars, 2 * inner), widest = -1;
  double place = std::max(from, 1.45 * worlds.back());
  for (double world : worlds) {
    const double ratio = world / from;
    if (world > from && ratio > 1.9 && ratio > widest) {
      place = std::sqrt(from * world);
      widest = ratio;
    }
    from = std::max(from, world);
  }
  return place;
}

}  // namespace

// Distance, radius and angle are settled once for a system; each further call only moves the mouth
// along with the centre of the stars. Worlds that shift later don't change its orbit.
void SimView::updateWormBody() {
  const int partner = game.here() ? game.galaxy->wormTo(game.currentSystem->index) : -1;
  if (partner < 0) {
    worm = {};
    return;
  }
  const Galaxy::StarSys& sys = *game.currentSystem;
  const Centre centre = centreOfStars(scene);
  if (centre.mass <= 0) {  // until there are stars again
    // Dropping the body makes the next call with stars measure the distance anew.
    worm.body = nullptr;
    return;
  }
  if (!worm.body || worm.system != &sys) {
    worm.system = &sys;
    worm.distance = mouthDistance(scene, sys, centre);
    // A twentieth of the distance within limits: 200 gives 10, and from 440 on it stays 22.
    worm.radius = std::clamp(worm.distance * 0.05, 4.0, 22.0);
    // Seeded by the system, so the mouth lies in the same direction on every visit.
    Random rng(sys.seed ^ 0x77AA);
    worm.angle = 2 * std::numbers::pi * rng.nextDouble();
    worm.body = std::make_shared<Body>("Wormhole to " + game.galaxy->systems[size_t(partner)].name,
                                       0xFFB07CFF, false, 0, 0, 0, 0, 1e-9);
  }
  Body& mouth = *worm.body;
  mouth.radius = worm.radius;
  mouth.x = centre.x + worm.distance * std::cos(worm.angle);
  mouth.y = centre.y + worm.distance * std::sin(worm.angle);
  mouth.vx = centre.vx;
  mouth.vy = centre.vy;
}

std::string SimView::wormLabel() const { return worm.body->name + (civActive() ? " · fly a craft in" : ""); }

void SimView::drawLocalWormhole(Canvas& canvas) const {
  if (!worm.body) return;
  const float x = camera.wx(worm.body->x), y = camera.wy(worm.body->y);
  const float r = std::max(12 * density, float(camera.zoom * worm.body->radius));
  if (x < -2 * r || y < -2 * r || x > float(width) + 2 * r || y > float(height) + 2 * r) return;
  // Needs no check for -1 as long as updateWormBody() has run for this system, since it keeps a
  // body only where there is a partner.
  const int partner = game.galaxy->wormTo(game.currentSystem->index);
  GalaxyArt(canvas, fillPaint, density, frameCount)
      .vortex(1, game.galaxy->systems[size_t(partner)].seed, true, {x, y}, r);
  textPaint.textSize = 11 * density;
  textPaint.color = 0xDDCDB4FF;
  textPaint.textAlign = Paint::CENTER;
  canvas.drawText(wormLabel(), x, y + 2.1f * r + 12 * density, textPaint);
  textPaint.textAlign = Paint::LEFT;
}

// Repeats the radius, baseline and text size of drawLocalWormhole(), so a change there has to be
// made here too, or the reserved box misses the label.
void SimView::reserveWormholeLabel() const {
  if (!worm.body) return;
  const float r = std::max(12 * density, float(camera.zoom * worm.body->radius));
  const float x = camera.wx(worm.body->x), base = camera.wy(worm.body->y) + 2.1f * r + 12 * density;
  textPaint.textSize = 11 * density;
  const float half = textPaint.measureText(wormLabel()) / 2 + 3 * density;
  placedLabels.push_back({x - half, base - 11 * density, x + half, base + 4 * density});
}

/*
 * Makes up a random galaxy for the title, turns it and draws it. The constructor settles seed,
 * name and type once; draw builds the stars from these and the new-galaxy settings, and builds
 * again only when a setting changes. turn moves the angle by the time since its last call, so it
 * belongs in every frame, before draw.
 */
#include "sandbox/menus/title_galaxy.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sandbox/map/galaxy_art.h"
#include "sandbox/view_state.h"
#include "world/random.h"

namespace {

constexpr double RATE = 0.072, PAUSED_STEP = 0.0012;  // radians a second, and for a frame after a pause

// Out of 100 rolls, 38 give type 0, 24 type 1, 15 type 3, 12 type 4 and 11 type 2; a roll of 70
// gives 3.
int typeFor(int roll) { return roll < 38 ? 0 : roll < 62 ? 1 : roll < 77 ? 3 : roll < 89 ? 4 : 2; }

}  // namespace

TitleGalaxy::TitleGalaxy() {
  seed = 1 + Random::unseeded().nextInt(999999);
  // Seeded from seed, so the same seed brings the same name and type.
  Random rng(seed * 7919 + 13);
  name = Galaxy::randomName(rng);
  type = typeFor(rng.nextInt(100));
}

void TitleGalaxy::build(const NewGalaxy& s) {
  const int lanes = Galaxy::lanesArg(s.lanes, Galaxy::HAZ_STEPS[size_t(s.hazard)]);
  if (galaxy && galaxy->starCount == s.stars && galaxy->lifePercent == s.lifePercent &&
      galaxy->lanesAndHazard == lanes)
    return;
  galaxy = std::make_shared<Galaxy>(name, seed, type, s.stars, s.lifePercent, lanes);
}

void TitleGalaxy::turn(int64_t nowNs) {
  const double dt = double(nowNs - lastNs) / 1e9;
  // The first call only notes the time. After a gap over 0.1 s, or a clock running backwards, it
  // takes one small step, that of a frame at 60 a second (0.072 / 60), instead of jumping.
  if (lastNs) angle += (dt > 0.1 || dt < 0 ? PAUSED_STEP : dt * RATE) * GalaxyArt::spin(type);
  if (angle > 2 * std::numbers::pi) angle -= 2 * std::numbers::pi;
  lastNs = nowNs;
}

void TitleGalaxy::draw(Canvas& canvas, Paint& paint, const NewGalaxy& settings, float density, int frame,
                       float x, float y, float radius) {
  build(settings);
  // Sizes shrink with the galaxy, but not below 0.55: a radius of 180 dp gives 0.6 of the density.
  const float unit = density * std::clamp(radius / (300 * density), 0.55f, 1.0f);
  GalaxyArt::Plane plane;
  plane.x = double(x);
  plane.y = double(y);
  plane.scale = double(radius) / (1000 * galaxy->scale);
  plane.cos = std::cos(-angle);
  plane.sin = std::sin(-angle);
  plane.view = {x - 2 * radius, y - 2 * radius, x + 2 * radius, y + 2 * radius};

  GalaxyArt art(canvas, paint, density, frame);
  art.haze(plane, radius);
  const float scale = float(plane.scale);
  art.dust(*galaxy, plane, unit * std::clamp(1.5f * scale, 0.7f, 2.5f) * 0.8f);

  // Gathers four numbers a lane, so that all lanes are drawn in one call.
  lines.clear();
  for (size_t i = 0; i < galaxy->laneA.size(); ++i) {
    const auto a = plane.at(galaxy->systems[size_t(galaxy->laneA[i])]),
               b = plane.at(galaxy->systems[size_t(galaxy->laneB[i])]);
    lines.insert(lines.end(), {a.x, a.y, b.x, b.y});
  }
  paint.style = Paint::STROKE;
  paint.strokeWidth = std::max(0.8f * unit, std::min(1.6f * unit, 1.2f * scale));
  paint.color = 0x388FB8FF;
  canvas.drawLines(lines, paint);
  paint.style = Paint::FILL;

  for (size_t i = 0; i < galaxy->wormA.size(); ++i) {
    art.wormhole(plane, galaxy->systems[size_t(galaxy->wormA[i])], galaxy->systems[size_t(galaxy->wormB[i])],
                 unit, false, false);
  }
  for (const auto& sys : galaxy->systems) {
    if (sys.absorbed) continue;
    const auto p = plane.at(sys);
    // Tested before the kind, so a hole with a hazard is drawn as the hazard.
    if (sys.hazardKind >= 0) {
      art.hazard(sys, p, unit);
    } else if (Star::isHole(sys.kind)) {
      art.hole(sys.kind == Star::SUPERMASSIVE, p,
               unit * (sys.kind == Star::SUPERMASSIVE ? std::clamp(9 * scale, 7.0f, 16.0f) : 3.4f));
    } else {
      const float r = GalaxyArt::dotRadius(sys.kind, unit);
      // The pale halo comes first, so that the dot lies on top of it.
      paint.color = Color::withAlpha(sys.color, 0x40);
      canvas.drawCircle(p.x, p.y, 2.6f * r, paint);
      art.dot(sys, p, r);
      if (sys.life) art.lifeRing(p, r + 3 * unit, 0.9f * unit, art.breathing());
    }
  }
}

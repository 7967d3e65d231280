// The bodies of the shown system with everything that belongs to them: trails, particles, tails, orbit
// guides, selection, labels.
#include <algorithm>
#include <cmath>

#include "sandbox/sim_view.h"
#include "world/bodies/black_hole.h"

namespace {

using Color::withAlpha;

// Stars lie lowest, then small things, planets from heavy to light, moons, craft.
int drawLayer(const Body& b) {
  if (b.isStar) return 0;
  if (b.small || b.type == World::COMET) return 1;
  // Tested before the moon flag, so a craft that has both lies above the moons.
  if (b.craftKind) return 4;
  return b.moon ? 3 : 2;
}

// Orders by layer, and planets by mass, so that a light planet shows in front of a heavy one.
// Other bodies of one layer count as equal, and the stable sort in drawBodies keeps them in the
// scene's order.
bool drawnBefore(const BodyPtr& a, const BodyPtr& b) {
  const int layerA = drawLayer(*a), layerB = drawLayer(*b);
  if (layerA != layerB) return layerA < layerB;
  return layerA == 2 && a->mass > b->mass;
}

// The result points into the name passed in, so it must not outlive that string.
std::string_view visitorShortName(std::string_view name) {
  for (std::string_view prefix : {"Interstellar object ", "Comet "}) {
    if (name.starts_with(prefix)) return name.substr(prefix.size());
  }
  return name;
}

// The dust among asteroids, as dense as they are at each distance: belts have soft edges, and gaps stay dark.
struct BeltHaze {
  double to;  // its outer edge
  std::array<Argb, Shader::MAX_STOPS> colors;
  std::array<float, Shader::MAX_STOPS> stops;  // shares of that

  // Takes the distances of the asteroids and the span that most of them fill, widened by 0.3 of
  // its width on both sides. The span must not be empty, as the step divides the distances.
  BeltHaze(const std::vector<double>& belt, double inner, double outer, float alpha)
      : to(outer + 0.3 * (outer - inner)) {
    const double from = std::max(0.0, inner - 0.3 * (outer - inner));
    const double step = (to - from) / double(stops.size() - 1);
    std::array<double, Shader::MAX_STOPS> near{};
    for (const double distance : belt) {
      // An asteroid counts fully at its own stop and half at the stops beside it, down to nothing
      // two steps away. The first and last stops are left at zero, so the haze fades out at both
      // edges.
      for (size_t i = 1; i + 1 < near.size(); ++i)
        near[i] += std::max(0.0, 1 - std::fabs(distance - from - double(i) * step) / (2 * step));
    }
    const double most = *std::max_element(near.begin(), near.end());
    for (size_t i = 0; i < stops.size(); ++i) {
      stops[i] = float((from + double(i) * step) / to);
      // Scaled by the densest stop, so the haze looks alike for few asteroids and many. The factor
      // 1.3 gives full strength from about 77 percent of the peak, and the tiny lower bound avoids
      // a division by zero.
      colors[i] = withAlpha(0xC8A880, alpha * float(std::min(1.0, 1.3 * near[i] / std::max(most, 1e-9))));
    }
  }
};

// How far the glow of a star's outburst reaches. Close up it stays within the star's halo: the sky around the
// worlds remains dark.
float outburstReach(const Body& b, float r, float dp) {
  if (b.novaGlow <= 0.02f) return 0;
  // Grows with the outburst up to a cap. At full glow with r 10 and dp 1 it would be 400 and is
  // held at 360.
  return std::min((3 * b.novaGlow + 1) * std::max(10 * r, 50 * dp), std::max(4 * r, 360 * dp));
}

// How far from its centre a body's art reaches.
float reachOf(const Body& b, float r, float dp) {
  // drawBodies skips what lies beyond this reach, so it has to cover the art. The feeding glow in
  // drawStarBody goes out to 16 r at most, which 20 r includes.
  if (b.blackHole) return std::max(r * (isSupermassive(b) ? 11 : 8), b.feedGlow > 0.02f ? 20 * r : 0);
  if (b.starState == Body::NEUTRON_STAR) return std::max(80 * r, 170 * dp);
  if (b.starState == Body::WHITE_DWARF) return std::max(14 * r, 36 * dp);
  if (b.isStar) return (b.mass >= 40000 ? 14 : 8) * r;  // blue giants have an outer halo
  return 2.4f * r;
}

}  // namespace

// The true size on the screen, but no less than a minimum that grows slowly with the mass, so that
// bodies stay visible when zoomed out. A planet of mass 1 gets at least 3.3 density units. Other
// drawing goes by this radius too, so rings and shocks fit the body as it is shown.
float SimView::screenRadius(const Body& b) const {
  const double m = Body::cbrt(b.mass);
  double least;
  if (b.blackHole)
    least = isSupermassive(b) ? 9 : 6;
  else if (b.isStar)
    least = b.starState != Body::NORMAL ? 6 : std::clamp(6 + 0.25 * m, 9.0, 16.0);
  else if (b.moon || b.small)
    least = std::clamp(0.8 + 2 * m, 1.0, 3.0);
  else
    least = std::clamp(2.2 + 1.1 * m, 2.6, 7.0);
  return float(std::max(b.radius * camera.zoom, least * double(density)));
}

BodyPtr SimView::lightSource(const Body& body) const {
  BodyPtr best;
  double score = 0;
  for (const auto& star : lightSources) {
    if (star.get() == &body) continue;
    // Ranks stars by mass over squared distance. The added 1 avoids a division by zero when the
    // two coincide.
    const double dx = star->x - body.x, dy = star->y - body.y, s = star->mass / (dx * dx + dy * dy + 1);
    if (s > score) score = s, best = star;
  }
  // Null when no other star has a score above zero; both callers test for that.
  return best;
}

void SimView::drawTrails(Canvas& canvas) const {
  Paint paint;
  paint.style = Paint::STROKE;
  paint.strokeJoin = Paint::ROUND_JOIN;
  std::array<std::pair<float, float>, Trail::POINTS + 1> points;
  for (const auto& body : scene.bodies) {
    const Body& b = *body;
    if (!b.trail || b.trail->count < 2) continue;
    if ((b.small && b.mass < 0.3 && b.type != World::COMET) || (b.moon && camera.zoom < 3)) continue;

    const Trail& trail = *b.trail;
    const int n = trail.count;
    for (int i = 0; i < n; ++i) {
      // The trail is a ring of x, y pairs and head is the slot after the newest. With head 1 and n
      // 3 the oldest point is at POINTS - 2; adding POINTS first keeps the remainder from going
      // negative.
      const size_t at = size_t((trail.head - n + i + Trail::POINTS) % Trail::POINTS) * 2;
      points[size_t(i)] = {camera.wx(trail.xy[at]), camera.wy(trail.xy[at + 1])};
    }
    // The body's present place closes the trail, so there is no gap behind it. This is why the
    // array has one place more than the trail.
    points[size_t(n)] = {camera.wx(b.x), camera.wy(b.y)};

    // Pieces that brighten toward the body; each is a smooth curve through its points.
    const int pieces = std::clamp((n + 1) / 2, 2, 14);
    const bool major = !b.moon && !b.small;
    const float scale = (major ? 1.15f : 0.8f) * density;
    for (int j = 0; j < pieces; ++j) {
      // Splits the points without gaps: n = 5 in 3 pieces gives 0 to 1, 1 to 3 and 3 to 5.
      // Neighbours share an end point and thus join up.
      const int from = n * j / pieces, to = n * (j + 1) / pieces;
      if (from >= to) continue;
      // Past either end the end point is repeated, so the first and last stretch have the
      // neighbours that the curve needs.
      const auto point = [&points, n](int i) { return points[size_t(std::clamp(i, 0, n))]; };
      path.reset();
      path.moveTo(point(from).first, point(from).second);
      for (int p = from; p < to; ++p) {
        const auto [x0, y0] = point(p - 1);
        const auto [x1, y1] = point(p);
        const auto [x2, y2] = point(p + 1);
        const auto [x3, y3] = point(p + 2);
        // A Catmull-Rom curve written as a Bézier: the direction at a point comes from the points
        // on both sides of it. Neighbouring pieces see the same points, so no kink shows where
        // they meet.
        path.cubicTo(x1 + (x2 - x0) / 6, y1 + (y2 - y0) / 6, x2 - (x3 - x1) / 6, y2 - (y3 - y1) / 6, x2, y2);
      }
      const float q = (float(j) + 0.5f) / float(pieces);
      // A wide, faint stroke under the line, for the part of a major body's trail nearest to it;
      // it starts from zero at q = 0.6.
      if (major && q > 0.6f) {
        const float glow = (q - 0.6f) / 0.4f;
        paint.strokeWidth = scale * 3.2f;
        paint.color = withAlpha(b.color, glow * glow * 26);
        canvas.drawPath(path, paint);
      }
      paint.strokeWidth = scale * (0.55f + 0.45f * q);
      paint.color = withAlpha(b.color, (major ? 175.0f : 95.0f) * q * q * (3 - 2 * q));
      canvas.drawPath(path, paint);
    }
  }
}

void SimView::drawParticles(Canvas& canvas) const {
  const Particles& p = scene.particles;
  const float size = density * float(std::clamp(camera.zoom * 0.35, 1.0, 3.0));
  const auto disc = [&](float x, float y, float r, Argb color) {
    fillPaint.color = color;
    canvas.drawCircle(x, y, r, fillPaint);
  };
  for (size_t i = 0; i < size_t(p.count); ++i) {
    const float x = camera.wx(p.x[i]), y = camera.wy(p.y[i]);
    // The negated form also drops particles whose position is not a number.
    if (!(x >= -10 && y >= -10 && x <= float(width) + 10 && y <= float(height) + 10)) continue;
    const float life = p.life[i] / p.life0[i];
    const Argb color = p.color[i];
    // A colour that is partly transparent gives one plain disc without a halo, and its own alpha
    // limits how strong that gets.
    if (Color::alpha(color) < 0xFF) {
      disc(x, y, 0.8f * size, withAlpha(color, std::min(1.0f, 2 * life) * float(Color::alpha(color))));
      continue;
    }
    // The halo is for particles with more than 0.55 of their life left, and it has faded to
    // nothing by that point.
    if (life > 0.55f)
      disc(x, y, 3 * size, withAlpha(p.glow[i] ? 0xA8C8FF : 0xFFB060, (life - 0.55f) / 0.45f * 70));
    disc(x, y, size * (0.6f + 0.4f * life), withAlpha(color, std::min(1.0f, 1.5f * life) * 235));
  }
}

void SimView::drawCometTails(Canvas& canvas) const {
  // Wide, because a tail can still cross the view when its comet is outside.
  const float margin = 200 * density;
  for (const auto& body : scene.bodies) {
    const Body& b = *body;
    if (b.type != World::COMET || b.isStar) continue;
    const float x = camera.wx(b.x), y = camera.wy(b.y);
    if (!(x >= -margin && y >= -margin && x <= float(width) + margin && y <= float(height) + margin))
      continue;
    const BodyPtr light = lightSource(b);
    if (!light) continue;
    // The added 1 keeps d above zero, so the divisions below hold even for a comet right on its
    // star.
    const double dx = light->x - b.x, dy = light->y - b.y, d2 = dx * dx + dy * dy + 1, d = std::sqrt(d2);
    renderer.drawCometTail(canvas, b, x, y, screenRadius(b), float(dx / d), float(dy / d), light->mass / d2,
                           float(b.vx - light->vx), float(b.vy - light->vy));
  }
}

void SimView::drawVisitorMarks(Canvas& canvas) const {
  for (const auto& body : scene.bodies) {
    const Body& b = *body;
    if (!b.alive || !b.visitorKind) continue;
    const float x = camera.wx(b.x), y = camera.wy(b.y), r = screenRadius(b), dp = density;
    if (!(x >= -50 && y >= -50 && x <= float(width) + 50 && y <= float(height) + 50)) continue;
    const Argb hue = b.visitorKind == 1 ? 0x9FE6FF : 0xFFC27A;
    // A visitor too small to see gets a dot with a faint halo in its place.
    if (r < 1.5f * dp) {
      fillPaint.color = withAlpha(hue, 0x30);
      canvas.drawCircle(x, y, 3.5f * dp, fillPaint);
      fillPaint.color = withAlpha(hue, 0xB0);
      canvas.drawCircle(x, y, 1.3f * dp, fillPaint);
    }
    const bool chosen = body == selected;
    const float ring = std::max(r + 7 * dp, 11 * dp), offset = chosen ? ring : std::max(r, 3.5f * dp);
    if (chosen) {
      fillPaint.style = Paint::STROKE;
      fillPaint.strokeWidth = 1.3f * dp;
      fillPaint.color = withAlpha(hue, 0xAA);
      // The four arcs look the same after a quarter turn, so wrapping at 90 degrees does not show.
      const float turn = float(std::fmod(scene.animClock * 20, 90.0));
      for (int i = 0; i < 4; ++i) {
        canvas.drawArc({x - ring, y - ring, x + ring, y + ring}, turn + 15 + 90 * float(i), 60, false,
                       fillPaint);
      }
      // Other methods fill with this paint and count on the style, so it must go back to FILL.
      fillPaint.style = Paint::FILL;
    }
    textPaint.textAlign = Paint::LEFT;
    textPaint.textSize = (chosen ? 10 : 9) * dp;
    textPaint.color = withAlpha(hue, chosen ? 0xCC : 0x70);
    canvas.drawText(chosen ? std::string_view(b.name) : visitorShortName(b.name), x + offset + 4 * dp,
                    y + 3 * dp, textPaint);
  }
}

// Circles of the planets' present distances and the band of the asteroids, fading out when one zooms in.
void SimView::drawOrbitGuides(Canvas& canvas) const {
  // Around the system's own star: it was there before any that came from elsewhere, however heavy. Only what
  // is nearer to another star, and held by it, goes round that one.
  const auto own = std::ranges::find_if(
      scene.bodies, [](const BodyPtr& b) { return b->isStar && b->alive && !b->inert(); });
  // The first live star in the scene's order serves as the centre, so reordering scene.bodies
  // could move the guides.
  if (camera.zoom >= 3 || own == scene.bodies.end()) return;
  const BodyPtr anchor = *own;
  const float cx = camera.wx(anchor->x), cy = camera.wy(anchor->y);
  // Full strength up to zoom 1.5, then down to zero at 3, where the method stops drawing: 17 at
  // zoom 2.25.
  const float alpha = float(std::min(1.0, (3 - camera.zoom) / 1.5) * 34);
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeWidth = density;
  fillPaint.color = withAlpha(0xFFFFFF, alpha);
  std::vector<double> belt;
  for (const auto& body : scene.bodies) {
    const Body& b = *body;
    if (!b.alive) continue;
    const auto from = [&b](const auto& star) { return std::hypot(b.x - star.x, b.y - star.y); };
    const double distance = from(*anchor);
    if (b.small && b.name == "Asteroid") belt.push_back(distance);
    if (!b.isPlanet() || b.visitorKind || b.type == World::COMET) continue;
    const BodyPtr host = scene.dominantAttractor(&b, b.x, b.y);
    // Both must hold: the strongest attractor is a star, and it is nearer than the anchor.
    // Otherwise the circle goes round the system's own star.
    const bool elsewhere = host && host->isStar && from(*host) < distance;
    const Scene::Centre centre = scene.centreAround(elsewhere ? *host : *anchor, &b, b.x, b.y);
    const float r = float(from(centre) * camera.zoom);
    if (r >= 6 * density) canvas.drawCircle(camera.wx(centre.x), camera.wy(centre.y), r, fillPaint);
  }
  if (belt.size() >= 10) {
    std::sort(belt.begin(), belt.end());
    // Cuts off a tenth at either end, so that a few strays do not widen the band: of 20 sorted
    // distances it takes those at index 2 and 18.
    const double inner = belt[belt.size() / 10], outer = belt[belt.size() * 9 / 10];
    if ((outer - inner) * camera.zoom > 3 * double(density)) {
      const BeltHaze haze(belt, inner, outer, alpha * 0.45f);
      const float reach = float(haze.to * camera.zoom);
      fillPaint.style = Paint::FILL;
      fillPaint.color = 0xFF000000;
      fillPaint.setShader(RadialGradient(cx, cy, reach, haze.colors, haze.stops));
      canvas.drawCircle(cx, cy, reach, fillPaint);
      fillPaint.clearShader();
    }
  }
  fillPaint.style = Paint::FILL;
}

// Tails, visitor marks and guides come first and so lie beneath the bodies, which follow from the
// lowest layer up. The label boxes start empty each time; the wormhole and the civilisation view
// reserve theirs before any body does, so body names give way to them.
void SimView::drawBodies(Canvas& canvas) const {
  drawCometTails(canvas);
  drawVisitorMarks(canvas);
  drawOrbitGuides(canvas);

  placedLabels.clear();
  reserveWormholeLabel();
  if (civActive()) civView->reserveLabels();
  // A copy, so that sorting for the screen leaves the scene's own order alone.
  std::vector<BodyPtr> drawList = scene.bodies;
  std::stable_sort(drawList.begin(), drawList.end(), drawnBefore);
  renderer.time = scene.animClock * 6.25;
  for (const auto& body : drawList) {
    Body& b = *body;
    const float r = screenRadius(b), x = camera.wx(b.x), y = camera.wy(b.y);
    // The larger of the two reaches decides, so a star just off the view is still drawn while its
    // outburst shines in.
    const float reach = std::max(reachOf(b, r, density), outburstReach(b, r, density));
    if (!(x + reach >= 0 && y + reach >= 0 && x - reach <= float(width) && y - reach <= float(height)))
      continue;
    if (b.fallInto) drawFallStream(canvas, b);
    if (b.isStar)
      drawStarBody(canvas, b, x, y, r);
    else
      drawPlanetBody(canvas, b, x, y, r);
    if (body == selected) drawSelection(canvas, x, y, r);
    if (options.labelsOn && !b.small && labelHere(b, r)) drawBodyLabel(canvas, b, x, y, r);
  }
}

// The feeding glow lies beneath the star's art and the outburst above it.
void SimView::drawStarBody(Canvas& canvas, const Body& b, float x, float y, float r) const {
  const auto glow = [&](float radius, std::initializer_list<Argb> colors,
                        std::initializer_list<float> stops) {
    fillPaint.color = 0xFF000000;
    fillPaint.setShader(RadialGradient(x, y, radius, colors, stops));
    canvas.drawCircle(x, y, radius, fillPaint);
    fillPaint.clearShader();
  };
  if (b.blackHole && b.feedGlow > 0.02f) {
    const float g = std::min(b.feedGlow, 1.0f);
    glow(r * (8 * g + 8), {0, withAlpha(0xFFC070, 170 * g), withAlpha(0xB070FF, 60 * g), 0},
         {0.08f, 0.16f, 0.45f, 1});
  }
  renderer.drawStar(canvas, b, frameCount, x, y, r);
  if (const float reach = outburstReach(b, r, density); reach > 0) {
    const float v = b.novaGlow;
    glow(reach, {withAlpha(0xFFFFFF, 230 * v), withAlpha(b.color, 90 * v), 0}, {0, 0.25f, 1});
  }
}

void SimView::drawPlanetBody(Canvas& canvas, Body& b, float x, float y, float r) const {
  // Used when no star lights the planet or the star is on the same spot, where no direction can be
  // worked out: the light then comes from the upper left.
  float lx = -0.6f, ly = -0.6f;
  if (const BodyPtr light = lightSource(b)) {
    const float dx = float(light->x - b.x), dy = float(light->y - b.y), d = std::hypot(dx, dy);
    if (d > 0.001f) lx = dx / d, ly = dy / d;
  }
  renderer.drawPlanet(canvas, b, frameCount, x, y, r, lx, ly);
}

void SimView::drawSelection(Canvas& canvas, float x, float y, float r) const {
  // The ring swells and shrinks by 1.5 density units. It goes by the frame count and not by the
  // scene's clock.
  const float t = float(frameCount), ring = r + 6 * density + 1.5f * density * std::sin(t * 0.1f);
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeWidth = 1.5f * density;
  fillPaint.color = 0xCC66FFCC;
  for (int i = 0; i < 4; ++i) {
    canvas.drawArc({x - ring, y - ring, x + ring, y + ring}, std::fmod(t * 1.5f, 360.0f) + 90 * float(i), 55,
                   false, fillPaint);
  }
  fillPaint.style = Paint::FILL;
}

void SimView::drawBodyLabel(Canvas& canvas, const Body& b, float x, float y, float r) const {
  const float size = (b.moon ? 9 : 10) * density, lx = x + r + 4 * density, ly = y - r - 2 * density;
  // Also sets the text size that the two calls below draw with, and claims the space, so it has to
  // come before them.
  if (!labelRoom(b.name, lx, ly, size)) return;
  textPaint.textAlign = Paint::LEFT;
  // A dark copy one pixel off goes beneath the name, so that it stays readable on a bright ground.
  textPaint.color = 0xAA000000;
  canvas.drawText(b.name, lx + 1, ly + 1, textPaint);
  textPaint.color = b.moon ? 0x88FFFFFF : 0xBBFFFFFF;
  canvas.drawText(b.name, lx, ly, textPaint);
}

// Tests and reserves in one step: on true the box is taken for the rest of the frame, so the
// caller should then draw the text. Whoever asks first wins, and drawBodies goes from stars to
// heavy planets to light ones.
bool SimView::labelRoom(std::string_view text, float x, float y, float size) const {
  textPaint.textSize = size;
  const RectF room(x - 2 * density, y - size, x + textPaint.measureText(text) + 2 * density, y + 0.3f * size);
  if (room.top < topBarH || room.left < 0 || room.right > float(width)) return false;
  for (const RectF& taken : placedLabels) {
    if (RectF::intersects(taken, room)) return false;
  }
  placedLabels.push_back(room);
  return true;
}

// A large body needs no name, and a moon that hugs its planet on the screen stays unnamed.
bool SimView::labelHere(const Body& b, float r) const {
  if (b.craftKind || b.visitorKind || r > 14 * density) return false;
  if (!b.moon) return true;
  // Negative means that no heavier planet has been found; in that case the moon gets its name.
  double nearest = -1;
  for (const auto& other : scene.bodies) {
    const Body& o = *other;
    if (&o == &b || !o.alive || !o.isPlanet() || o.mass <= b.mass) continue;
    const double d = std::hypot(o.x - b.x, o.y - b.y);
    if (nearest < 0 || d < nearest) nearest = d;
  }
  return nearest < 0 || nearest * camera.zoom > 46 * double(density);
}

void SimView::drawEffects(Canvas& canvas) const {
  for (const Fx& fx : scene.fx) {
    const float reach = float(std::max(fx.radius * camera.zoom, 8.0 * double(density)));
    // An effect tied to a body stores its place relative to it and thus moves along; otherwise x
    // and y are places in the world.
    const double fromX = fx.on ? fx.on->x : 0, fromY = fx.on ? fx.on->y : 0;
    const float x = camera.wx(fromX + fx.x), y = camera.wy(fromY + fx.y), t = fx.t / fx.life;
    // One sum tests all four values. It also drops an effect with a life of zero, whose t is not
    // finite.
    if (!std::isfinite(x + y + reach + t)) continue;
    const Argb color = withAlpha(fx.color, (1 - t) * 220);
    if (fx.filled) {
      // Starts at 0.3 of the reach and grows evenly to the whole of it while the alpha falls to
      // zero.
      const float r = std::max(1.0f, reach * (0.3f + 0.7f * t));
      fillPaint.color = 0xFF000000;
      fillPaint.setShader(RadialGradient(x, y, r, {color, fx.color & 0xFFFFFF}));
      canvas.drawCircle(x, y, r, fillPaint);
      fillPaint.clearShader();
    } else {
      fillPaint.style = Paint::STROKE;
      fillPaint.strokeWidth = 0.5f + 2.5f * density * (1 - t);
      fillPaint.color = color;
      // The root makes the ring shoot out and then slow down: after a quarter of its life it is
      // halfway. The line thins as it goes.
      canvas.drawCircle(x, y, std::sqrt(t) * reach, fillPaint);
      fillPaint.style = Paint::FILL;
    }
  }
}

// The launch panel's two boxes: the destination as it looks, and a small map of the system.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/traffic/traffic.h"
#include "sandbox/map/galaxy_art.h"
#include "ui/theme.h"

namespace {

// Paints a picture of the chosen destination and a chart of the worlds about the anchor body, and
// turns a tap on that chart into a new destination. placeMiniMap sets the box, centre, radii and
// scale that drawing and tapping read, so it has to run first. onMap is the one conversion from
// simulation to screen, which keeps taps in step with the dots. The chart goes down in layers,
// bodies, then the predicted path, then the aims, with the simulation's shared fill paint, which
// every layer hands back in fill style.
constexpr Argb GREEN = Color::withAlpha(Tone::GOOD, 0xCC), AMBER = Color::withAlpha(Tone::ATTENTION, 0xCC),
               RED = Color::withAlpha(Tone::BAD, 0xCC), COLONY = 0xCCFFD166;

using Color::withAlpha;

}  // namespace

void Autopilot::drawBox(Canvas& canvas, const RectF& box) const {
  SimView& sim = view.sim;
  sim.fillPaint.color = 0xFF070B16;
  canvas.drawRoundRect(box, 12 * sim.density, 12 * sim.density, sim.fillPaint);
  sim.outline(canvas, box, 0x22FFFFFF, 12 * sim.density, sim.density);
}

void Autopilot::drawPreview(Canvas& canvas, const RectF& box) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  // A little above the middle, since the name takes the bottom edge.
  const float dp = sim.density, x = box.centerX(), y = box.top + 0.44f * box.height();
  const float r = 0.27f * std::min(box.width(), box.height());
  // A destination that has died counts as none, so the question mark shows.
  const BodyPtr to = view.aim->destination && view.aim->destination->alive ? view.aim->destination : nullptr;
  drawBox(canvas, box);
  std::string name = "No destination";
  if (!to) {
    paint.style = Paint::STROKE;
    paint.strokeWidth = 1.4f * dp;
    paint.color = 0x44FFFFFF;
    paint.setDash(4 * dp, 4 * dp);
    canvas.drawCircle(x, y, r, paint);
    // The paint is shared: a dash or stroke left on it would show in whatever is drawn next.
    paint.clearDash();
    paint.style = Paint::FILL;
    sim.textPaint.textAlign = Paint::CENTER;
    sim.label(canvas, "?", x, y + 6 * dp, r, 16 * dp, 0x66FFFFFF);
  } else {
    canvas.save();
    canvas.clipRect({box.left + 2 * dp, box.top + 2 * dp, box.right - 2 * dp, box.bottom - 2 * dp});
    name = to->typeName();
    if (to == sim.worm.body) {
      name = "Wormhole";
      GalaxyArt(canvas, paint, dp, sim.frameCount).vortex(1, 7, false, {x, y}, r);
    } else {
      const BodyPtr light = sim.lightSource(*to);
      const double dx = light ? light->x - to->x : 0, dy = light ? light->y - to->y : 0,
                   d = std::hypot(dx, dy);
      // The direction to the light as a unit vector. Without a light, or with one at the same
      // spot, there is nothing to divide by, and a fixed slant stands in.
      const float lx = d > 0.001 ? float(dx / d) : -0.6f, ly = d > 0.001 ? float(dy / d) : -0.6f;
      // A ringed world gets a smaller disc, which leaves room about it: with r = 50 its radius is
      // 29.
      sim.renderer.drawPlanet(canvas, *to, sim.frameCount, x, y, to->ringed ? 0.58f * r : r, lx, ly);
    }
    canvas.restore();
  }
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(canvas, name, x, box.bottom - 6 * dp, box.width() - 8 * dp, 9 * dp, 0x99FFFFFF);
  // Later labels, such as the system's name on the map, pass their left edge and count on this.
  sim.textPaint.textAlign = Paint::LEFT;
}

// ---- the map. Distances are compressed by their root, directions kept.

bool Autopilot::onMiniMap(const Body& b) const { return b.alive && b.isPlanet() && !b.fallInto; }

// The root spreads out the crowded inner orbits: a body at a quarter of mapScale lands halfway to
// the rim, one at a hundredth still a tenth of the way out. The two radii differ, so circles
// become ellipses. What lies beyond mapScale is held at the rim.
Autopilot::Point Autopilot::onMap(const Body& anchor, double x, double y) const {
  const double dx = x - anchor.x, dy = y - anchor.y, d = std::hypot(dx, dy);
  // At the centre there is no direction, and dx / d would divide by zero.
  if (d < 1e-9) return {mapX, mapY};
  const double share = std::sqrt(std::min(d / mapScale, 1.0));
  return {mapX + float(dx / d * double(mapWidth) * share), mapY + float(dy / d * double(mapHeight) * share)};
}

void Autopilot::placeMiniMap(const RectF& box) {
  SimView& sim = view.sim;
  const float dp = sim.density;
  // Kept even without an anchor, as drawMiniMap paints the empty box all the same.
  mapBox = box;
  const BodyPtr anchor = sim.scene.anchorBody();
  if (!anchor) return;
  mapX = box.centerX();
  mapY = box.centerY();
  mapHeight = box.height() / 2 - 7 * dp;
  // The map is at most 1.9 times as wide as high. At density 1 a box of 200 by 80 gives a height
  // radius of 33 and a width radius of 62.7, not 93.
  mapWidth = std::min(box.width() / 2 - 7 * dp, 1.9f * mapHeight);
  // A tiny start instead of 0 keeps the division in onMap valid when no world is found; otherwise
  // the farthest one sets the rim.
  mapScale = 1e-6;
  const auto reach = [&](const Body& b) {
    mapScale = std::max(mapScale, std::hypot(b.x - anchor->x, b.y - anchor->y));
  };
  for (const BodyPtr& b : sim.scene.bodies)
    if (onMiniMap(*b)) reach(*b);
  if (sim.worm.body) reach(*sim.worm.body);
}

void Autopilot::drawMiniMap(Canvas& canvas) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const RectF& box = mapBox;
  drawBox(canvas, box);
  const BodyPtr anchor = sim.scene.anchorBody();
  if (!anchor) return;
  canvas.save();
  // Rings and dots at the rim reach past the radii, and an orbit may have grown since the map was
  // placed.
  canvas.clipRect(box);
  drawMapBodies(canvas, *anchor);
  drawMapPath(canvas, *anchor);
  drawMapAims(canvas, *anchor);
  canvas.restore();
  sim.label(canvas, sim.sceneName, box.left + 7 * dp, box.top + 12 * dp, box.width() - 14 * dp, 8.5f * dp,
            0x77FFFFFF);
}

void Autopilot::drawMapBodies(Canvas& canvas, const Body& anchor) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const float dp = sim.density;
  const auto ring = [&](const RectF& oval, Argb color, float width) {
    paint.style = Paint::STROKE;
    paint.strokeWidth = width;
    paint.color = color;
    canvas.drawOval(oval, paint);
    // dot relies on fill style and doesn't set it itself.
    paint.style = Paint::FILL;
  };
  const auto dot = [&](const Body& b, float r, Argb color) {
    const Point at = onMap(anchor, b.x, b.y);
    paint.color = color;
    canvas.drawCircle(at.x, at.y, r, paint);
    return at;
  };
  for (const BodyPtr& b : sim.scene.bodies) {
    if (!onMiniMap(*b)) continue;
    // The same root as in onMap, applied to both radii, so that each planet's dot sits exactly on
    // its oval.
    const float share = float(std::sqrt(std::hypot(b->x - anchor.x, b->y - anchor.y) / mapScale));
    const float w = mapWidth * share, h = mapHeight * share;
    ring({mapX - w, mapY - h, mapX + w, mapY + h}, 0x1CFFFFFF, 0.8f * dp);
  }
  for (const BodyPtr& b : sim.scene.bodies) {
    if (!b->isStar || !b->alive) continue;
    if (b->novaGlow > 0.02f) dot(*b, 9 * dp, withAlpha(0xFFB060, int(90 * std::min(b->novaGlow, 1.0f))));
    const float r = (b.get() == &anchor ? 3.6f : 2.6f) * dp;
    const Point at = dot(*b, r, b->blackHole ? 0xFF000000 : withAlpha(b->color, 255));
    // A black dot would vanish on the dark box without its rim.
    if (b->blackHole) ring({at.x - r, at.y - r, at.x + r, at.y + r}, 0xAAFFA040, 0.8f * dp);
  }
  if (sim.worm.body) dot(*sim.worm.body, 2.4f * dp, 0xFFB48CFF);

  const int sys = view.shownSystem();
  for (const BodyPtr& b : sim.scene.bodies) {
    if (!onMiniMap(*b)) continue;
    const Point at = dot(*b, (b->mass > 30 ? 2.8f : 2.1f) * dp,
                         b->type == World::LAVA ? 0xFFE060AA : withAlpha(b->color, 255));
    // A colony counts for the planet when its world bears the planet's name, or that name, a space
    // and more. The space matters: "Ares b" marks Ares, "Aresia" doesn't.
    const bool settled = std::ranges::any_of(view.civ().colonies, [&](const Colony& c) {
      return c.sys == sys && c.active && (c.world == b->name || c.world.starts_with(b->name + " "));
    });
    const float r = 4.2f * dp;
    if (settled) ring({at.x - r, at.y - r, at.x + r, at.y + r}, COLONY, dp);
  }
  for (const BodyPtr& b : sim.scene.bodies)
    if (b->craftKind && b->alive) dot(*b, 1.3f * dp, 0xFF7FE0FF);
  paint.color = 0xFFFFC27A;
  for (const MerchantShips::Ship& ship : view.traffic->merchants.all) {
    const Point at = onMap(anchor, ship.at.x, ship.at.y);
    canvas.drawCircle(at.x, at.y, 1.6f * dp, paint);
  }
}

void Autopilot::drawMapPath(Canvas& canvas, const Body& anchor) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const float dp = sim.density;
  const Aim& aim = *view.aim;
  const Prediction& p = aim.prediction;
  // A path is shown only while the player drags an aim.
  if (!aim.dragging || aim.mode == Aim::OFF || p.path.size() < 2) return;
  paint.color = p.end == Prediction::ARRIVES ? GREEN : p.end == Prediction::WARNING ? AMBER : RED;
  // Thins long paths: 1000 points are drawn in steps of 6, which makes 167 dots. Below 320 points
  // the step is 1, so there are never more than 319.
  for (size_t i = 0; i < p.path.size(); i += std::max<size_t>(1, p.path.size() / 160)) {
    const Point at = onMap(anchor, double(p.path[i].x), double(p.path[i].y));
    canvas.drawCircle(at.x, at.y, 0.9f * dp, paint);
  }
  const auto ring = [&](Point at, float r, Argb color) {
    paint.color = color;
    canvas.drawCircle(at.x, at.y, r, paint);
  };
  // The ring above sets only the colour, so this has to come before its first use.
  paint.style = Paint::STROKE;
  if (Aim::free) {  // where each world will be when the path crosses its orbit
    paint.strokeWidth = 1.2f * dp;
    for (const Prediction::Crossing& c : p.crossings) {
      if (!c.world->alive) continue;
      const Point from = onMap(anchor, c.world->x, c.world->y), to = onMap(anchor, c.at.x, c.at.y);
      paint.color = 0x55FFFFFF;
      canvas.drawLine(from.x, from.y, to.x, to.y, paint);
      ring(to, 3.4f * dp, withAlpha(c.world->color, 0xEE));
    }
  } else if (aim.destination && aim.destination == p.body) {
    paint.strokeWidth = 1.4f * dp;
    // The two marks are tested apart, so one prediction may show both.
    if (p.marked) ring(onMap(anchor, p.captureBody.x, p.captureBody.y), 4.5f * dp, 0xFF9FE6B4);
    if (p.impacted) ring(onMap(anchor, p.impactBody.x, p.impactBody.y), 4.5f * dp, 0xFFFF6A6A);
  }
  paint.style = Paint::FILL;
}

void Autopilot::drawMapAims(Canvas& canvas, const Body& anchor) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const float dp = sim.density;
  // A moon is stood for by the planet it circles, and by itself when no host is found.
  const auto planetOf = [this](BodyPtr b) {
    const BodyPtr host = b && b->moon ? view.flight->hostOf(*b) : nullptr;
    return host ? host : b;
  };
  const BodyPtr site = planetOf(view.aim->site());
  const BodyPtr to =
      view.aim->destination && view.aim->destination->alive ? planetOf(view.aim->destination) : nullptr;
  // The empty points are never drawn; each use below checks its body first.
  const Point a = site ? onMap(anchor, site->x, site->y) : Point{},
              b = to ? onMap(anchor, to->x, to->y) : Point{};
  paint.style = Paint::STROKE;
  // Site and destination may share a planet, as with a flight to its moon; then there is no line
  // to draw.
  if (site && to && site != to) {
    paint.strokeWidth = dp;
    paint.color = Color::withAlpha(Tone::INFO, 0x88);
    paint.setDash(3 * dp, 3 * dp);
    canvas.drawLine(a.x, a.y, b.x, b.y, paint);
    paint.clearDash();
  }
  paint.strokeWidth = 1.4f * dp;
  if (site) {
    paint.color = 0xDD7CFC9A;
    canvas.drawCircle(a.x, a.y, 5 * dp, paint);
  }
  if (to) {
    // Runs from 0 to 1 and back in about 52 frames. The ring's radius goes from 5.5 to 7 dp, so it
    // stays outside the site's ring of 5 dp even about the same planet.
    const float pulse = 0.5f + 0.5f * std::sin(float(sim.frameCount) * 0.12f);
    paint.color = withAlpha(0x66C8FF, int(140 + 115 * pulse));
    canvas.drawCircle(b.x, b.y, dp * (5.5f + 1.5f * pulse), paint);
  }
  paint.style = Paint::FILL;
}

void Autopilot::pickOnMiniMap(float x, float y) {
  const BodyPtr anchor = view.sim.scene.anchorBody();
  if (!anchor || !mapBox.contains(x, y)) return;
  BodyPtr nearest;
  // The farthest a tap may miss; it shrinks to the best distance so far, so the nearest world
  // wins.
  float least = 22 * view.sim.density;
  for (const BodyPtr& b : destinations()) {
    // Moons are left out, so a tap near a planet means the planet.
    if (b->moon) continue;
    const Point at = onMap(*anchor, b->x, b->y);
    if (const float d = std::hypot(at.x - x, at.y - y); d < least) nearest = b, least = d;
  }
  // Tapping the present destination again must not break off a search or a wait.
  if (!nearest || nearest == view.aim->destination) return;
  view.aim->destination = nearest;
  stop();
}

// What shows as long as the player aims: where worlds would catch the craft, and the world it leaves from.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/aim.h"
#include "ui/theme.h"

// Kinds that worlds can't capture get no rings at all. The world the craft comes from and that
// world's parent are left out too. In a burn the origin is the body the craft was launched from,
// even if it has visited others since.
void Aim::drawZones(Canvas& canvas) const {
  std::string origin;
  if (mode == LAUNCH) {
    if (const BodyPtr from = site()) origin = launchOrigin(*from);
  } else if (const Civ::CraftPtr craft = burnBody ? burnBody->craft.lock() : nullptr) {
    origin = craft->launchBody;
  }
  if (!Flight::capturable(kindNow())) return;
  const std::string parent = view.flight->parentName(origin);
  for (const BodyPtr& body : view.sim.scene.bodies) {
    if (body->natural() && !body->isStar && body->name != origin && body->name != parent)
      drawZone(canvas, *body);
  }
}

// Within it a craft is caught by the world.
void Aim::drawZone(Canvas& canvas, const Body& body) const {
  const SimView& sim = view.sim;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const float x = sim.camera.wx(body.x), y = sim.camera.wy(body.y), r = sim.screenRadius(body);
  const float zone = float(view.flight->captureRing(body) * sim.camera.zoom);
  // Drops rings too small to read, too large to draw, or hidden close around the world. Written as
  // a negated condition, it also drops a zone that isn't a number.
  if (!(zone >= 10 * dp && zone <= 8000 * dp && zone > 1.3f * r)) return;
  if (x < -zone || y < -zone || x > w + zone || y > h + zone) return;
  // Distance to the farthest screen corner. If the ring lies beyond it, its line crosses no part
  // of the screen: on 800 by 600 with the world in the middle this is 500, so at density 1 a ring
  // of 600 is skipped.
  const float farthest =
      std::hypot(std::max(std::fabs(x), std::fabs(w - x)), std::max(std::fabs(y), std::fabs(h - y)));
  if (farthest + 4 * dp < zone) return;
  // A paint of its own, so the dashes don't leak into the shared one.
  Paint dashed;
  dashed.style = Paint::STROKE;
  dashed.strokeWidth = 1.5f * dp;
  dashed.setDash(6 * dp, 5 * dp);
  dashed.color = &body == destination.get() ? Color::withAlpha(Tone::ATTENTION, 0xCC)
                                            : Color::withAlpha(Tone::INFO, 0x55);
  canvas.drawCircle(x, y, zone, dashed);
}

void Aim::drawSite(Canvas& canvas) const {
  const BodyPtr from = site();
  if (!from) return;
  const SimView& sim = view.sim;
  Paint ring;
  ring.style = Paint::STROKE;
  ring.strokeWidth = 1.5f * sim.density;
  ring.color = Color::withAlpha(Tone::ATTENTION, 0xAA);
  // Swings between 8 and 12 dp, once in about 52 frames.
  const float away = 10 + 2 * std::sin(float(sim.frameCount) * 0.12f);
  canvas.drawCircle(sim.camera.wx(from->x), sim.camera.wy(from->y),
                    sim.screenRadius(*from) + away * sim.density, ring);
}

/*
 * Hands frames and drawing passes to the parts that show ships, clashes and sites. State tied to
 * one system is dropped in notice(), which only drawBehindBodies and drawMapLinks call, so these
 * must come before the other passes of their view.
 */
#include "civ/view/traffic/traffic.h"

#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"

// What flew in one system has no place in the next.
void Traffic::notice() {
  // The serial is compared as well, since a new game can show a system of the same number.
  if (game == view.sim.game.serial && sys == view.shownSystem()) return;
  game = view.sim.game.serial;
  sys = view.shownSystem();
  shuttles.clear();
  vessels.clear();
  clashes.clear();
}

void Traffic::frame() {
  merchants.frame();
  clashes.frame();
}

void Traffic::drawBehindBodies(Canvas& canvas) {
  notice();
  vessels.drawTrails(canvas, clashes);
}

void Traffic::drawWorld(Canvas& canvas) {
  clashes.drawSieges(canvas);
  vessels.drawSystem(canvas);
  clashes.drawRaiders(canvas);
  shuttles.drawSystem(canvas);
}

void Traffic::drawSites(Canvas& canvas) {
  sites.drawSystem(canvas);
  clashes.drawBattles(canvas);
}

void Traffic::drawMapLinks(MapPen& pen) {
  notice();
  shuttles.drawMap(pen);
}

double Traffic::mapDirection(SimView& sim, int from, int to) {
  const auto plane = sim.mapPlane();
  const auto& systems = sim.game.galaxy->systems;
  const auto a = plane.at(systems[size_t(from)]), b = plane.at(systems[size_t(to)]);
  return std::atan2(double(b.y) - double(a.y), double(b.x) - double(a.x));
}

bool Traffic::labelRoom(const SimView& sim, std::string_view text, float x, float y, float size) {
  const float margin = 8 * sim.density;  // clear of a colony's ring, too
  sim.textPaint.textSize = size;
  const float right = x + sim.textPaint.measureText(text), top = y - size, bottom = y + 0.3f * size;
  const auto covers = [&](const BodyPtr& b) {
    if (!b->natural() || b->small) return false;
    const float bx = sim.camera.wx(b->x), by = sim.camera.wy(b->y);
    // Clamping the world's centre to the text box gives the box's nearest point. A gap of 30 is
    // too little for a radius of 25 with a margin of 8.
    return std::hypot(std::clamp(bx, x, right) - bx, std::clamp(by, top, bottom) - by) <
           sim.screenRadius(*b) + margin;
  };
  // The scene's check comes last because it claims the room; a label that a world blocks must not
  // take any.
  return std::ranges::none_of(sim.scene.bodies, covers) && sim.labelRoom(text, x, y, size);
}

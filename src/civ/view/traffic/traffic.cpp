#include "civ/view/traffic/traffic.h"

#include <cmath>

#include "civ/view/civ_view.h"

// What flew in one system has no place in the next.
void Traffic::notice() {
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
  vessels.drawTrails(canvas);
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

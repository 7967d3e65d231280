// Where the galaxy map looks, and what is found on it.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "sandbox/hud/help_card.h"
#include "sandbox/hud/powers_menu.h"
#include "sandbox/map/galaxy_map.h"

namespace {

// At a spin of 1, a galTime of 17520 gives mapPlane an angle of minus a quarter turn.
constexpr double FULL_TURN = 70080;  // of galaxy time, for a spiral

}  // namespace

bool SimView::mapOpen() const { return screens.find<GalaxyMap>(); }
void SimView::closeMap() { screens.close<GalaxyMap>(); }

// Without a civilization or fog every star passes, as does one with its own flag set or from
// another galaxy; only the rest are looked up in civView.
bool SimView::charted(const Galaxy::StarSys& sys) const {
  return !game.civ || !civView->fog() || sys.charted || sys.galaxy != game.galaxy.get() ||
         civView->charted(sys);
}

bool SimView::knownToLive(Galaxy::StarSys& sys) const {
  return !sys.absorbed && charted(sys) && livingWorld(sys);
}

// The pan is kept in galaxy units after the turn, so it is scaled by the zoom but not rotated
// here.
GalaxyArt::Plane SimView::mapPlane() const {
  const int type = game.galaxy ? game.galaxy->type : 0;
  const double angle = -2 * std::numbers::pi * GalaxyArt::spin(type) * game.galTime / FULL_TURN;
  GalaxyArt::Plane plane;
  plane.x = width / 2.0 - map.panX * map.zoom;
  plane.y = height / 2.0 - map.panY * map.zoom;
  plane.scale = map.zoom;
  plane.cos = double(float(std::cos(angle)));
  plane.sin = double(float(std::sin(angle)));
  plane.view = {0, 0, float(width), float(height)};
  return plane;
}

// On a screen whose shorter side is 1000 pixels, a galaxy of scale 1 gets 0.46, so 1000 units from
// its centre span 460 pixels.
double SimView::wholeGalaxyZoom() const {
  return std::min(width, height) * 0.46 / (1000 * game.galaxy->scale);
}

void SimView::centreMapOn(const Galaxy::StarSys& sys) {
  const GalaxyArt::Plane plane = mapPlane();
  map.panX = plane.cos * sys.x - plane.sin * sys.y;
  map.panY = plane.sin * sys.x + plane.cos * sys.y;
}

// Keeps the galaxy point under (x, y) where it is: 100 pixels right of the centre, going from zoom
// 1 to 2 adds 100 - 50 = 50 to panX. The clamped zoom is used for this, so at a limit the map does
// not slide.
void SimView::zoomMap(double factor, float x, float y) {
  const double before = map.zoom, dx = x - width / 2.0, dy = y - height / 2.0;
  map.zoom = std::clamp(before * factor, 0.1 * density / game.galaxy->scale, 12.0 * density);
  map.panX += dx / before - dx / map.zoom;
  map.panY += dy / before - dy / map.zoom;
}

void SimView::openGalaxy() {
  if (!game.galaxy) return openCreate();
  screens.close<PowersMenu>();
  screens.close<HelpCard>();
  if (!mapOpen()) screens.open<GalaxyMap>(*this);
  cancelAim();
  if (game.civActive()) civView->mapOpened();
  map.zoom = wholeGalaxyZoom();
  map.panX = map.panY = 0;
  map.selected = nullptr;
  if (!game.here()) return;
  storeCurrentSystem();  // its card tells what has become of it
  centreMapOn(*game.currentSystem);
  map.zoom *= 2.5;
  map.selected = game.currentSystem;
}

Galaxy::StarSys* SimView::starAt(float x, float y) {
  if (!game.galaxy) return nullptr;
  const GalaxyArt::Plane plane = mapPlane();
  Galaxy::StarSys* best = nullptr;
  // Both the reach of a touch and the best distance so far: a star must come nearer than 26 dp,
  // then nearer than the last one found.
  float least = 26 * density;
  for (auto& sys : game.galaxy->systems) {
    if (sys.absorbed) continue;
    if (game.lifeOnly && !knownToLive(sys)) continue;
    const auto p = plane.at(sys);
    const float d = std::hypot(p.x - x, p.y - y);
    if (d < least) least = d, best = &sys;
  }
  return best;
}

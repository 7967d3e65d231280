/*
 * Draws the hazards of the galaxy map: zones around magnetars first, then a marker for each hazard
 * star in view. The zones are worked out in galaxy units and kept until another game is loaded, so
 * moving or zooming the map only changes the matrix they are drawn through. Markers are sized in
 * screen units at each draw. All drawing goes through one shared Paint, so a method must leave its
 * style as the next step expects it.
 */
#include "civ/view/map/hazard_map.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/hazard_missions.h"
#include "civ/view/civ_view.h"
#include "civ/view/map/contour.h"
#include "world/catalogue/hazard.h"

namespace {

bool magnetar(const Galaxy::StarSys& sys) { return sys.hazardKind == Hazard::MAGNETAR && !sys.absorbed; }

using Stars = std::vector<const Galaxy::StarSys*>;

// Magnetars whose zones touch, each with all that it touches.
std::vector<Stars> groupsOf(const Galaxy& galaxy, double touching) {
  Stars left;
  for (const auto& sys : galaxy.systems) {
    if (magnetar(sys)) left.push_back(&sys);
  }
  std::vector<Stars> groups;
  while (!left.empty()) {
    Stars group{left.back()};
    left.pop_back();
    // The group grows while it is scanned, hence an index and not an iterator. If A touches B and
    // B touches C, C joins on B's turn even though it is far from A. The partition moves the
    // touching stars to the end of what is left, from where they change over, so no star lands in
    // two groups.
    for (size_t i = 0; i < group.size(); ++i) {
      const auto apart = std::ranges::stable_partition(
          left, [&](const auto* star) { return Galaxy::distance(*star, *group[i]) >= touching; });
      group.insert(group.end(), apart.begin(), apart.end());
      left.erase(apart.begin(), apart.end());
    }
    groups.push_back(std::move(group));
  }
  return groups;
}

}  // namespace

void HazardMap::buildZones() {
  if (zonesOf == view.sim.game.serial) return;
  zonesOf = view.sim.game.serial;
  zones.clear();
  // The field is a soft maximum of (radius - distance) over a group's stars.
  const double radius = Hazard::field(view.galaxy()), soft = 14 * view.galaxy().scale, cell = radius / 4;
  // Midway between two stars d apart the field is radius - d / 2 + soft * ln 2. It is above 0, and
  // the two outlines merge, just when d is below this distance.
  for (const Stars& group : groupsOf(view.galaxy(), 2 * (radius + soft * std::numbers::ln2))) {
    const auto [west, east] = std::ranges::minmax(group, {}, &Galaxy::StarSys::x);
    const auto [north, south] = std::ranges::minmax(group, {}, &Galaxy::StarSys::y);
    // The 1.5 radii around the outermost stars give the outline room to close. A line that met the
    // grid's rim would go to the border path, which is thrown away below.
    const double half = std::max(east->x - west->x, south->y - north->y) / 2 + 1.5 * radius;
    Zone& zone = zones.emplace_back();
    zone.x = (west->x + east->x) / 2;
    zone.y = (north->y + south->y) / 2;
    // For a group this is the half diagonal of its square, so the visibility test covers the
    // corners too.
    zone.radius = float(group.size() == 1 ? radius : half * std::numbers::sqrt2);
    if (group.size() == 1) continue;

    // Two stars 2 radii apart along one axis give half = 2.5 radii, and so 20 cells and 21 nodes a
    // side.
    const int n = int(std::ceil(2 * half / cell));
    std::vector<float> field;
    for (int row = 0; row <= n; ++row) {
      for (int column = 0; column <= n; ++column) {
        const double x = zone.x - half + column * cell, y = zone.y - half + row * cell;
        double sum = 0;
        for (const auto* star : group)
          sum += std::exp((radius - std::hypot(x - star->x, y - star->y)) / soft);
        field.push_back(float(soft * std::log(sum)));
      }
    }
    Path border;
    traceContour({field, n, zone.x - half, zone.y - half, cell}, 0, zone.outline, border);
  }
}

void HazardMap::drawZones(Canvas& canvas, const GalaxyArt::Plane& plane) {
  buildZones();
  const float c = float(plane.scale * plane.cos), s = float(plane.scale * plane.sin);
  Matrix toScreen;
  toScreen.values = {c, -s, float(plane.x), s, c, float(plane.y), 0, 0, 1};
  canvas.save();
  canvas.concat(toScreen);
  // One dp in galaxy units, so that strokes keep their width on the screen. With density 2 and
  // scale 0.5 it is 4, and 6 * unit = 24 comes out as 12 pixels, or 6 dp.
  const float unit = view.sim.density / float(plane.scale);
  const auto draw = [&] {
    for (const Zone& zone : zones) {
      if (!plane.shows(plane.at(zone.x, zone.y), zone.radius * float(plane.scale))) continue;
      if (zone.outline.isEmpty())
        canvas.drawCircle(zone.x, zone.y, zone.radius, paint);
      else
        canvas.drawPath(zone.outline, paint);
    }
  };
  paint = Paint(0x12A060FF);
  draw();
  paint.style = Paint::STROKE;
  paint.strokeJoin = Paint::ROUND_JOIN;
  paint.strokeWidth = 6 * unit;
  paint.color = 0x10A060FF;
  draw();
  paint.strokeWidth = 1.1f * unit;
  paint.color = 0x669070FF;
  paint.setDash(5 * unit, 5 * unit);
  draw();
  canvas.restore();
}

void HazardMap::draw(Canvas& canvas) {
  const Galaxy& galaxy = view.galaxy();
  const GalaxyArt::Plane plane = view.sim.mapPlane();
  if (Hazard::field(galaxy) * plane.scale > 3 * view.sim.density) drawZones(canvas, plane);
  for (const auto& sys : galaxy.systems) {
    if (sys.hazardKind < 0 || sys.absorbed) continue;
    if (const auto at = plane.at(sys); plane.shows(at, 20 * view.sim.density)) drawStar(canvas, sys, at);
  }
}

void HazardMap::drawStar(Canvas& canvas, const Galaxy::StarSys& sys, GalaxyArt::Point at) {
  struct Look {
    Argb halo, outline, label;
  };
  constexpr Look MAGNETAR{0x33A070FF, 0xAAB48CFF, 0x99B48CFF}, CHARTED{0x33FFB45A, 0xCCFFB45A, 0xAAFFB45A},
      UNCHARTED{0x26FF5A3C, 0x66FF6A4A, 0x66FF8A6A};
  const Civ* civ = view.sim.game.civ.get();  // none in the sandbox
  const float dp = view.sim.density;
  const double names = view.sim.map.zoom * 22;
  // At density 2 the triangle and halo appear from a zoom of about 1.1, and names from about 6.4.
  // Without a civilization nothing counts as charted.
  const bool near = names > 12 * dp, charted = civ && civ->hzCharted.contains(sys.index);
  const Look& look = magnetar(sys) ? MAGNETAR : charted ? CHARTED : UNCHARTED;
  const float r = (magnetar(sys) ? 2.1f : 1.8f) * dp * (near ? 1 : 0.75f);

  paint = Paint(look.halo);
  if (near) canvas.drawCircle(at.x, at.y, 2.6f * r, paint);
  paint.color = Color::withAlpha(sys.color, charted ? 0xFF : 0x8C);
  canvas.drawCircle(at.x, at.y, r, paint);
  if (near) {
    const float reach = 3.2f * dp + r;
    triangle.reset();
    triangle.moveTo(at.x, at.y - reach);
    triangle.lineTo(at.x + 0.95f * reach, at.y + 0.6f * reach);
    triangle.lineTo(at.x - 0.95f * reach, at.y + 0.6f * reach);
    triangle.close();
    paint.style = Paint::STROKE;
    paint.strokeWidth = 0.9f * dp;
    paint.color = look.outline;
    canvas.drawPath(triangle, paint);
    // The rig dot and the name below are filled with the same paint.
    paint.style = Paint::FILL;
  }
  if (civ && Hazard::rigsAt(*civ, sys.index) > 0) {
    paint.color = 0xFFFFD24A;
    canvas.drawCircle(at.x + r + 4 * dp, at.y - r - 3 * dp, 1.8f * dp, paint);
  }
  if (names <= 70 * dp && view.sim.map.selected != &sys) return;
  paint.color = look.label;
  paint.textAlign = Paint::CENTER;
  paint.textSize = 9.5f * dp;
  canvas.drawText(sys.name, at.x, at.y + r + 13 * dp, paint);
}

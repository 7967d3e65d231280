/*
 * Sets the order in which the marks are painted and draws those of the player's own holdings,
 * telescopes and starships, along with two of MapPen's tools. Positions come from the map plane,
 * while most sizes are in dp and stay the same at any zoom; the reach of telescopes grows with the
 * map. System numbers taken from the civilization's state pass pen.valid() before they are turned
 * into positions.
 */
#include "civ/view/map/map_marks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "civ/rules/civ.h"
#include "civ/rules/exploration/sight.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/traffic/traffic.h"
#include "ui/theme.h"

void MapPen::shape(Point p, float heading, std::initializer_list<Corner> corners, Argb fill, Argb edge,
                   float width) {
  // Corners are in dp, with x along the heading and y across it. At dp 2 and a heading of a
  // quarter turn, the corner {7.5, 0} lands 15 pixels from p along the screen's y axis.
  const float c = std::cos(heading) * dp, s = std::sin(heading) * dp;
  path.reset();
  for (const Corner& k : corners) {
    const float x = p.x + c * k.x - s * k.y, y = p.y + s * k.x + c * k.y;
    path.isEmpty() ? path.moveTo(x, y) : path.lineTo(x, y);
  }
  path.close();
  paint.style = Paint::FILL;
  paint.color = fill;
  canvas.drawPath(path, paint);
  // Without a width the shape is filled only, and the edge colour is not used.
  if (width <= 0) return;
  stroke(width, edge);
  canvas.drawPath(path, paint);
}

void MapPen::name(std::string_view words, int sys, Argb color, float above) {
  const Point p = offset(at(sys), 0, sim.map.selected == &star(sys) ? -48 : -above);
  // A name that would run into the bar at the top is left out.
  if (p.y - 10 * dp > 1.2f * sim.topBarH) label(words, p, color);
}

void MapMarks::draw(Canvas& canvas) {
  MapPen pen(view.sim, canvas);
  // What is painted later covers what came before, so the wide areas of the telescopes go first
  // and the ships come after the rings and links.
  drawTelescopes(pen);
  drawFronts(pen);
  drawHoldings(pen);
  view.traffic->merchants.drawMap(canvas);
  drawRivals(pen);
  drawPlayers(pen);
  drawSpecials(pen);
  drawChokes(pen);
  for (const Freight& f : view.civ().freight) {
    if (pen.valid(f.fromSys) && pen.valid(f.toSys))
      pen.dashed(pen.at(f.fromSys), pen.at(f.toSys), Color::withAlpha(Tone::INFO, 0x99));
  }
  view.traffic->drawMapLinks(pen);
  view.traffic->drawMapVessels(pen);
  drawDryWorlds(pen);
  drawPirates(pen);
  drawRivalShips(pen);
  view.traffic->drawMapSites(pen);
  drawPulses(pen);
  drawStarships(pen);
}

// ---- the player's

void MapMarks::drawTelescopes(MapPen& pen) const {
  constexpr Argb LIGHT = 0x66C8FF;
  const Civ& civ = view.civ();
  for (const auto& [sys, level] : civ.observatories()) {
    if (!pen.valid(sys)) continue;
    const auto at = pen.at(sys);
    const double clear = civ.scopeViewSys(sys);
    // Aimed telescopes see a sector with the deep reach, others a full circle with the wide one.
    // The system's own factor scales both.
    if (civ.scopeAimed) {
      drawFan(pen, pen.star(sys), clear * Sight::deep(*civ.galaxy, level));
    } else {
      // The radius is kept at 1 pixel or more for the gradient. pen.ring() takes dp, hence the
      // division by dp further down.
      const float r = std::max(1.0f, float(clear * Sight::wide(*civ.galaxy, level) * pen.plane.scale));
      Paint paint;
      paint.setShader(
          RadialGradient(at.x, at.y, r, {LIGHT, 0x14000000 | LIGHT, 0x2A000000 | LIGHT}, {0, 0.85f, 1}));
      pen.canvas.drawCircle(at.x, at.y, r, paint);
      pen.ring(at, r / pen.dp, 1.2f, Color::withAlpha(LIGHT, 0x88));
    }
    pen.arc(at, 13, 1.5f, 0xFF000000 | LIGHT, 200, 140);
  }
}

// What focused telescopes see.
void MapMarks::drawFan(MapPen& pen, const Galaxy::StarSys& star, double reach) const {
  constexpr int STEPS = 12;
  Path fan;
  const auto at = pen.plane.at(star);
  fan.moveTo(at.x, at.y);
  for (int i = 0; i <= STEPS; ++i) {
    // Runs from -CONE to +CONE around the aim, so CONE is half the opening. Each point goes
    // through the plane, which keeps the fan right on a turned map.
    const double t = view.civ().scopeAngle + Sight::CONE * (2.0 * i / STEPS - 1);
    const auto p = pen.plane.at(star.x + reach * std::cos(t), star.y + reach * std::sin(t));
    fan.lineTo(p.x, p.y);
  }
  fan.close();
  Paint paint(Color::withAlpha(Tone::INFO, 0x1C));
  pen.canvas.drawPath(fan, paint);
  paint.style = Paint::STROKE;
  paint.strokeWidth = 1.2f * pen.dp;
  paint.color = Color::withAlpha(Tone::INFO, 0x99);
  pen.canvas.drawPath(fan, paint);
}

void MapMarks::drawHoldings(MapPen& pen) const {
  const Civ& civ = view.civ();
  std::set<int> held;
  for (const Colony& c : civ.colonies) {
    // The set lets through the first colony of a system, so several worlds there share one ring.
    if (!pen.valid(c.sys) || !held.insert(c.sys).second) continue;
    pen.ring(pen.at(c.sys), 6.5f, 1.3f, c.sys == civ.homeSys ? 0xE0FFD166 : 0xB08BE38B);
  }

  struct Glow {
    float radius;
    std::array<Argb, 3> fills;
    Argb ring;
  };
  constexpr Glow RED_STAR{11, {0x22C0442A, 0x16C0442A, 0x0BC0442A}, 0x90E0703A},
      DARK_STAR{15, {0x30C0442A, 0x20C0442A, 0x10C0442A}, 0xC0E0703A};
  for (const auto& [sys, stage] : civ.megaSwarms()) {
    if (!pen.valid(sys)) continue;
    const Glow& glow = stage >= 4 ? DARK_STAR : RED_STAR;
    const auto at = pen.at(sys);
    // Largest first: 13.75, 11 and 8.25 dp for the smaller glow. The discs overlap, so the colour
    // deepens towards the star.
    for (size_t i = 0; i < 3; ++i) pen.disc(at, glow.radius * (1.25f - 0.25f * float(i)), glow.fills[i]);
    pen.ring(at, 0.6f * glow.radius, 1.2f, glow.ring);
  }
}

void MapMarks::drawSpecials(MapPen& pen) const {
  constexpr std::array<MapPen::Corner, 4> SIDES{{{-1, 0}, {1, 0}, {0, -1}, {0, 1}}};
  for (const auto& sys : view.galaxy().systems) {
    if (sys.special < 0 || sys.absorbed) continue;
    const auto at = pen.plane.at(sys);
    if (!pen.plane.shows(at, 9 * pen.dp) || !view.sim.charted(sys)) continue;
    for (const auto& [x, y] : SIDES) {
      // Four ticks from 5 to 9 dp leave the star itself uncovered.
      pen.line(pen.offset(at, 5 * x, 5 * y), pen.offset(at, 9 * x, 9 * y), 1.5f,
               Color::withAlpha(Tone::ATTENTION, 0xCC));
    }
  }
}

void MapMarks::drawStarships(MapPen& pen) const {
  for (const Starship& ship : view.civ().starships) {
    if (!pen.valid(ship.from) || !pen.valid(ship.to)) continue;
    const auto a = pen.at(ship.from), b = pen.at(ship.to);
    pen.dashed(a, b, ship.kind == Civ::COLONY_STARSHIP ? 0x66FF8F5A : 0x669AD8FF);
    // With 10 of 40 days left this is 0.75 of the way. The lower bound of one day avoids a
    // division by 0.
    const float f = float(1 - ship.daysLeft / std::max(1.0, ship.daysTotal));
    // A star base travels under the figure of a colony starship.
    const int figure = ship.kind == Civ::STAR_BASE ? int(Civ::COLONY_STARSHIP) : ship.kind;
    view.craftArt->draw(pen.canvas, figure, false, a.x + (b.x - a.x) * f, a.y + (b.y - a.y) * f,
                        std::atan2(b.y - a.y, b.x - a.x), GalaxyArt::seconds());
  }
}

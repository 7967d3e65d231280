/*
 * Runs the galaxy map: it lays out the controls, paints the galaxy beneath them and turns presses,
 * wheel and keys into movement or commands. layOut refreshes the route and the measured lanes that
 * the drawing reads, so it has to run before drawBehind once the lanes have changed. One Plane,
 * fetched at the start of a drawing, places its layers, which go from the ground up to the label
 * over the current star. The selected star in sim.map links the parts: touch and commands set it,
 * and the card, the route and the marks follow it. In a civilization's game sim.civView supplies
 * the card and has a say in what may be visited.
 */
#include "sandbox/map/galaxy_map.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/platform.h"
#include "sandbox/drawing/sky.h"
#include "ui/command_ids.h"
#include "ui/theme.h"
#include "world/catalogue/notables.h"

namespace {

constexpr double LONG_LANE = 2.2;      // medians
constexpr int64_t DOUBLE_PRESS = 500;  // milliseconds
// Must match sim.PRESETS in length and order, because the same index reads either table.
constexpr std::array<std::string_view, 5> SHORT_SCENES{"Solar Sys.", "Binary", "Disk", "Lone Star", "Unique"};

}  // namespace

// Searches for a route only when the start or the goal has changed, or when routeStale says that
// the old answer no longer holds for the same two stars.
void GalaxyMap::updateRoute() {
  const Galaxy::StarSys* here = sim.game.here() ? sim.game.currentSystem : nullptr;
  if (here == sim.map.routeFrom && sim.map.selected == sim.map.routeTo && !sim.map.routeStale) return;
  sim.map.routeFrom = here;
  sim.map.routeTo = sim.map.selected;
  sim.map.routeStale = false;
  sim.map.route.clear();
  // Without a start or a goal, or when they are the same star, the route stays empty and drawRoute
  // paints nothing.
  if (here && sim.map.selected && here != sim.map.selected) {
    sim.map.route = sim.game.galaxy->route(here->index, sim.map.selected->index);
  }
}

void GalaxyMap::measureLanes() {
  const Galaxy& galaxy = *sim.game.galaxy;
  // The number of lanes serves as the sign of change, so a layout with the same number costs no
  // measuring.
  if (measuredLanes == galaxy.laneCount()) return;
  measuredLanes = galaxy.laneCount();
  std::vector<double> lengths;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    lengths.push_back(
        Galaxy::distance(galaxy.systems[size_t(galaxy.laneA[i])], galaxy.systems[size_t(galaxy.laneB[i])]));
  }
  // Holds for a galaxy without lanes, since drawHalos uses the median too.
  medianLane = 1;
  // nth_element reorders what it works on, hence the copy: lengths has to stay in the order of
  // laneA, as drawLanes looks up longLanes by lane index. With an even number the upper of the two
  // middle values counts, the third shortest of four.
  if (std::vector<double> sorted = lengths; !sorted.empty()) {
    const auto middle = sorted.begin() + ptrdiff_t(sorted.size() / 2);
    std::ranges::nth_element(sorted, middle);
    // Keeps the median above zero even if the stars of most lanes share one place.
    medianLane = std::max(*middle, 0.001);
  }
  longLanes.clear();
  // With a median of 10, a lane of 23 is long and one of 22 is not.
  for (double length : lengths) longLanes.push_back(length > LONG_LANE * medianLane);
}

// ---- drawing

void GalaxyMap::drawLanes(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  const Galaxy& galaxy = *sim.game.galaxy;
  std::vector<float> lines, longLines;  // x and y of both ends
  const float w = float(sim.width), h = float(sim.height);
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    const auto a = plane.at(galaxy.systems[size_t(galaxy.laneA[i])]),
               b = plane.at(galaxy.systems[size_t(galaxy.laneB[i])]);
    // Drops a lane only if both ends lie beyond the same edge. One whose ends are off the screen
    // on different sides may still cross it, so it is kept.
    if ((a.x < 0 && b.x < 0) || (a.x > w && b.x > w) || (a.y < 0 && b.y < 0) || (a.y > h && b.y > h))
      continue;
    auto& kind = longLanes[i] ? longLines : lines;
    kind.insert(kind.end(), {a.x, a.y, b.x, b.y});
  }
  const float lane = std::clamp(float(sim.map.zoom * 1.5), sim.density, 2 * sim.density);
  sim.fillPaint.style = Paint::STROKE;
  const auto draw = [&](const std::vector<float>& which, float strokeWidth, Argb color) {
    sim.fillPaint.strokeWidth = strokeWidth;
    sim.fillPaint.color = color;
    canvas.drawLines(which, sim.fillPaint);
  };
  const bool faint = sim.game.lifeOnly;
  const Argb edge = faint ? 0x30020408 : 0x90020408;
  // The dark edges of both kinds come before the bright lanes, so that where lanes cross, the edge
  // of one doesn't cut through the light of another. An edge shows 1 dp on either side.
  draw(lines, lane + 2 * sim.density, edge);
  draw(longLines, 1.5f * lane + 2 * sim.density, edge);
  draw(lines, lane, faint ? 0x308FB8FF : 0x808FB8FF);
  draw(longLines, 1.5f * lane, faint ? 0x40B8E0FF : 0xC0B8E0FF);
  // The paint is shared by the whole map, and later layers expect it to fill.
  sim.fillPaint.style = Paint::FILL;
}

void GalaxyMap::drawRoute(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  if (sim.map.route.size() < 2) return;
  const Galaxy& galaxy = *sim.game.galaxy;
  std::vector<float> hops;  // without those through a wormhole, which its arc shows
  for (size_t i = 1; i < sim.map.route.size(); ++i) {
    // A route may mix lanes and wormholes. The straight line of a wormhole hop would run beside
    // its arc.
    if (galaxy.wormHop(sim.map.route[i - 1], sim.map.route[i])) continue;
    const auto a = plane.at(galaxy.systems[size_t(sim.map.route[i - 1])]),
               b = plane.at(galaxy.systems[size_t(sim.map.route[i])]);
    hops.insert(hops.end(), {a.x, a.y, b.x, b.y});
  }
  // A paint of its own, so the dash and the round ends don't leak into the shared one.
  Paint routePaint;
  routePaint.style = Paint::STROKE;
  routePaint.strokeCap = Paint::ROUND;
  routePaint.strokeWidth = 2.5f * sim.density;
  routePaint.color = 0x405AB4FF;
  canvas.drawLines(hops, routePaint);
  routePaint.strokeWidth = 2 * sim.density;
  routePaint.color = VantrelTheme::ORANGE;
  // The phase falls by 0.6 dp a frame, which makes the dashes run from the current star towards
  // the selected one. The pattern of 14 dp repeats after about 23 frames.
  routePaint.setDash(8 * sim.density, 6 * sim.density, -0.6f * sim.density * float(sim.frameCount));
  canvas.drawLines(hops, routePaint);
}

void GalaxyMap::drawHalos(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  const float dp = sim.density;
  const float halo = std::max(2 * dp, float(sim.map.zoom * medianLane * 0.4));
  sim.fillPaint.style = Paint::FILL;
  for (auto& sys : sim.game.galaxy->systems) {
    // Holes bring their own glow in GalaxyArt::hole, and hazards are left to the civilization's
    // layer.
    if (sys.absorbed || sys.hazardKind >= 0 || Star::isHole(sys.kind)) continue;
    const auto p = plane.at(sys);
    if (!plane.shows(p, 30)) continue;
    const bool known = sim.charted(sys);
    if (sim.game.lifeOnly && !sim.knownToLive(sys)) continue;
    const float r = GalaxyArt::dotRadius(sys.kind, dp);
    sim.fillPaint.color = Color::withAlpha(sys.color, known ? 0x40 : 0x18);
    // The halo follows the spacing of the stars, 0.4 of a median lane, but stays in proportion to
    // its dot: at a density of 1 a dot of 2.8 gets between 3.64 and 7.28.
    canvas.drawCircle(p.x, p.y, std::clamp(halo, 1.3f * r, 2.6f * r), sim.fillPaint);
  }
}

void GalaxyMap::drawMapStars(Canvas& canvas, GalaxyArt& art, const GalaxyArt::Plane& plane) const {
  const float dp = sim.density;
  // Pixels that 22 galaxy units take up, a measure of how much room there is for names. At a
  // density of 2, names appear once the zoom passes about 3.6.
  const double names = sim.map.zoom * 22;
  const bool close = names > 40 * dp;
  sim.fillPaint.style = Paint::FILL;
  // drawTravellers, which runs next, writes its names with this alignment and size without setting
  // them again.
  sim.textPaint.textAlign = Paint::CENTER;
  sim.textPaint.textSize = 10 * dp;
  Paint trace;
  trace.style = Paint::STROKE;
  trace.strokeWidth = 1.2f * dp;
  trace.color = 0x80FFB050;
  trace.setDash(4 * dp, 4 * dp);
  Path path;
  for (auto& sys : sim.game.galaxy->systems) {
    if (sys.absorbed) continue;
    const auto p = plane.at(sys);
    // Comes before the test for visibility, because the trace can cross the screen while the star
    // itself is outside. Hazards get a trace too, though no dot or name here.
    if (sys.x != sys.homeX || sys.y != sys.homeY) {  // a trace to where it was
      const auto home = plane.at(sys.homeX, sys.homeY);
      canvas.drawLine(home.x, home.y, p.x, p.y, trace);
    }
    if (!plane.shows(p, 30) || sys.hazardKind >= 0) continue;
    const bool known = sim.charted(sys), life = sim.knownToLive(sys);
    const bool dimmed = sim.game.lifeOnly && !life, hole = Star::isHole(sys.kind);
    // The supermassive hole grows with the zoom between 7 and 16 dp, 9 dp at a zoom of 1. The
    // others keep their size on the screen.
    const float r = sys.kind == Star::SUPERMASSIVE ? dp * std::clamp(float(9 * sim.map.zoom), 7.0f, 16.0f)
                    : sys.kind == Star::BLACK_HOLE ? 3.4f * dp
                                                   : GalaxyArt::dotRadius(sys.kind, dp);
    // A hole dimmed by the life filter shrinks to a plain faint dot, so its disc doesn't outshine
    // the living stars.
    if (hole && !dimmed)
      art.hole(sys.kind == Star::SUPERMASSIVE, p, r);
    else
      art.dot(sys, p, hole ? 0.6f * r : r, dimmed ? 0x50 : known ? 0xFF : 0x73);
    if (life) {
      art.lifeRing(p, r + 3 * dp, (sim.game.lifeOnly ? 1.4f : 0.9f) * dp,
                   sim.game.lifeOnly ? 0xE67CFFB0 : art.breathing());
    }
    if (sys.charted) {
      sim.fillPaint.color = 0xCCFFFFFF;
      canvas.drawCircle(p.x + r + 3 * dp, p.y + r + 3 * dp, 1.6f * dp, sim.fillPaint);
    }
    // From here on come the diamond and the name, which the life filter hides for stars not known
    // to have life.
    if (dimmed) continue;
    if (!sys.storedBodies.empty()) {  // a diamond marks what the player has changed
      const float x = p.x - r - 4 * dp, y = p.y - r - 4 * dp, a = 2.4f * dp;
      path.reset();
      path.moveTo(x, y - a);
      path.lineTo(x + a, y);
      path.lineTo(x, y + a);
      path.lineTo(x - a, y);
      path.close();
      sim.fillPaint.color = 0xFFFFB050;
      canvas.drawPath(path, sim.fillPaint);
    }
    // The supermassive hole gets its name earlier than the rest, at less than half the zoom.
    if (!close && !(sys.kind == Star::SUPERMASSIVE && names > 18 * dp)) continue;
    sim.textPaint.color = hole ? 0xCCD8B0FF : life ? 0xCC9CFFC8 : known ? 0x99FFFFFF : 0x66FFFFFF;
    canvas.drawText(sys.name, p.x, p.y + r + 15 * dp, sim.textPaint);
  }
}

void GalaxyMap::drawTravellers(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  const float dp = sim.density;
  for (const Traveller& t : sim.game.travellers) {
    const auto p = plane.at(t.x, t.y);
    if (!plane.shows(p, 30)) continue;
    const float s = (t.star ? 2.8f : t.small ? 1.3f : 2) * dp;
    // The velocity is turned like the plane, or the tail would point the wrong way on a turned
    // map. The scale is left out because only the direction is used.
    const double vx = plane.cos * t.vx - plane.sin * t.vy, vy = plane.sin * t.vx + plane.cos * t.vy;
    sim.fillPaint.color = Color::withAlpha(t.color, 0x60);
    // Something at rest has no direction, and dividing by its speed would fail, so it gets no
    // tail.
    if (const double v = std::hypot(vx, vy); v > 1e-9) {
      sim.fillPaint.style = Paint::STROKE;
      sim.fillPaint.strokeWidth = 0.8f * s;
      canvas.drawLine(p.x, p.y, p.x - float(vx / v) * 14 * dp, p.y - float(vy / v) * 14 * dp, sim.fillPaint);
      sim.fillPaint.style = Paint::FILL;
    }
    sim.fillPaint.color = Color::withAlpha(t.color, 0x50);
    canvas.drawCircle(p.x, p.y, 2.4f * s, sim.fillPaint);
    sim.fillPaint.color = t.blackHole ? 0xFF000000 : t.color | 0xFF000000;
    canvas.drawCircle(p.x, p.y, s, sim.fillPaint);
    if (t.small || sim.map.zoom * 22 <= 40 * dp) continue;
    sim.textPaint.color = 0xCCFFD8A0;
    canvas.drawText(t.name, p.x, p.y - s - 6 * dp, sim.textPaint);
  }
}

void GalaxyMap::drawMapMarks(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  const float dp = sim.density;
  sim.fillPaint.style = Paint::STROKE;
  if (sim.game.here()) {
    const auto p = plane.at(*sim.game.currentSystem);
    sim.fillPaint.strokeWidth = 2 * dp;
    sim.fillPaint.color = VantrelTheme::ORANGE;
    const RectF ring(p.x - 12 * dp, p.y - 12 * dp, p.x + 12 * dp, p.y + 12 * dp);
    for (int start : {0, 120, 240}) {
      // Three arcs of 60 degrees with equal gaps, turning back by 2 degrees a frame. The remainder
      // keeps its sign: at frame 100 the arc from 120 starts at -80, the same place as 280.
      canvas.drawArc(ring, float((start - 2 * sim.frameCount) % 360), 60, false, sim.fillPaint);
    }
  }
  if (sim.map.selected) {
    const auto p = plane.at(*sim.map.selected);
    // The circle swells between 16 and 19 dp, clear of the ring of 12 dp around the current star
    // when both mark the same one. The four ticks are measured from r and move with it.
    const float r = 16 * dp + 3 * dp * (0.5f + 0.5f * std::sin(0.08f * float(sim.frameCount)));
    sim.fillPaint.strokeWidth = 1.5f * dp;
    sim.fillPaint.color = 0xEEFFFFFF;
    canvas.drawCircle(p.x, p.y, r, sim.fillPaint);
    const float in = r - 4 * dp, out = r + 8 * dp;
    canvas.drawLine(p.x - out, p.y, p.x - in, p.y, sim.fillPaint);
    canvas.drawLine(p.x + in, p.y, p.x + out, p.y, sim.fillPaint);
    canvas.drawLine(p.x, p.y - out, p.x, p.y - in, sim.fillPaint);
    canvas.drawLine(p.x, p.y + in, p.x, p.y + out, sim.fillPaint);
  }
  sim.fillPaint.style = Paint::FILL;
}

void GalaxyMap::drawYouAreHere(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  if (!sim.game.here()) return;
  const float dp = sim.density;
  const auto p = plane.at(*sim.game.currentSystem);
  constexpr std::string_view HERE = "YOU ARE HERE";
  sim.textPaint.textAlign = Paint::CENTER;
  sim.textPaint.textSize = 10 * dp;
  // Measured after the size is set, since the width depends on it. The 5 dp pad the plate on
  // either side of the words.
  const float half = sim.textPaint.measureText(HERE) / 2 + 5 * dp;
  sim.fillPaint.color = 0xD00A1020;
  canvas.drawRoundRect({p.x - half, p.y - 43 * dp, p.x + half, p.y - 28 * dp}, 7 * dp, 7 * dp, sim.fillPaint);
  sim.textPaint.color = VantrelTheme::ORANGE;
  canvas.drawText(HERE, p.x, p.y - 32 * dp, sim.textPaint);
}

void GalaxyMap::paintGround(Canvas& canvas, const GalaxyArt::Plane& plane) const {
  const Galaxy& galaxy = *sim.game.galaxy;
  canvas.drawColor(0xFF02030A);
  Sky::drawNebulae(sim, canvas, SimView::SPACE);
  GalaxyArt art(canvas, sim.fillPaint, sim.density, sim.frameCount);
  // 1000 galaxy units times the galaxy's scale is its radius, the same that drawBehind uses for
  // its point on the edge.
  art.haze(plane, float(sim.map.zoom * 1000 * galaxy.scale));
  art.dust(galaxy, plane, std::clamp(float(sim.map.zoom * 1.5), 0.7f, 2.5f) * sim.density * 0.8f);
}

void GalaxyMap::drawBehind(Canvas& canvas) const {
  const GalaxyArt::Plane plane = sim.mapPlane();
  // The centre and one point on the edge together fix the place, the scale and the turn of the
  // plane, and so where paintGround puts the haze and the dust. They go to ground along with the
  // scroll of the sky.
  const Vec2 edge = plane.at(1000 * sim.game.galaxy->scale, 0);
  ground.draw(canvas, sim.width, sim.height, {plane.at(0, 0), edge, Sky::scroll(sim.camera)},
              [&](Canvas& on) { paintGround(on, plane); });
  Sky::drawStars(sim, canvas);
  GalaxyArt art(canvas, sim.fillPaint, sim.density, sim.frameCount);
  const Galaxy& galaxy = *sim.game.galaxy;
  if (sim.game.civ) sim.civView->drawMapRegions(canvas);
  drawHalos(canvas, plane);
  drawLanes(canvas, plane);
  for (size_t i = 0; i < galaxy.wormA.size(); ++i) {
    const auto &a = galaxy.systems[size_t(galaxy.wormA[i])], &b = galaxy.systems[size_t(galaxy.wormB[i])];
    // One charted end is enough to show a wormhole. The test for the selection compares addresses,
    // so sim.map.selected has to point into galaxy.systems and not at a copy.
    if (sim.charted(a) || sim.charted(b)) {
      art.wormhole(plane, a, b, sim.density, sim.map.selected == &a || sim.map.selected == &b, true);
    }
  }
  drawRoute(canvas, plane);
  // Called without asking for game.civ, so civView has to exist in a sandbox game as well.
  sim.civView->drawMapHazards(canvas);
  drawMapStars(canvas, art, plane);
  drawTravellers(canvas, plane);
  drawMapMarks(canvas, plane);
  // Laid over the map before the civilization's marks and the label, which therefore keep their
  // full brightness.
  sim.drawVignette(canvas);
  if (sim.game.civ) sim.civView->drawMapMarks(canvas);
  drawYouAreHere(canvas, plane);
}

// ---- the header, the card and the controls

void GalaxyMap::layOut() {
  updateRoute();
  measureLanes();
  // Has to come before the card is read: it sets sim.map.card, here or through the civilization's
  // buildMapCard, and registers the buttons that drawBtns paints over the panel further down.
  addControls();
  drawMapHeader();
  const RectF& card = sim.map.card;
  const float dp = sim.density;
  sim.panel(sheet, card, 0xEE0B1022, 18 * dp);
  sim.textPaint.textAlign = Paint::LEFT;
  if (sim.map.selected) drawSystemCard(*sim.map.selected);
  if (sim.game.civ) {
    sim.civView->drawMapCard(sheet);
  } else if (!sim.map.selected) {
    sim.label(sheet, "TAP A STAR TO SEE ITS PLANETS  ·  OR PLAY A CLASSIC SCENE", card.left + 14 * dp,
              card.top + 72 * dp, card.width() - 28 * dp, 10 * dp, 0x80FFFFFF);
  }
  sim.drawBtns(sheet);
  if (sim.game.civ) sim.civView->layOutOverMap(sheet);
}

void GalaxyMap::drawMapHeader() {
  Galaxy& galaxy = *sim.game.galaxy;
  sim.drawTopShade(sheet);
  // What the title leaves free: 58 dp before the text, two buttons of 56, the margin of 8 and 4 to
  // spare. A civilization's game keeps another 56 dp clear.
  const float dp = sim.density, room = float(sim.width) - (sim.game.civ ? 238 : 182) * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, std::string(Galaxy::TYPE_NAMES[size_t(galaxy.type)]) + " galaxy", 58 * dp, 25 * dp, room,
            18 * dp, 0xFFFFFFFF, true);
  const auto known = [&](const Galaxy::StarSys& s) { return !s.absorbed && sim.charted(s); };
  const auto living = std::ranges::count_if(galaxy.systems, [&](auto& s) { return sim.knownToLive(s); });
  std::string figures = std::to_string(galaxy.systems.size()) + " stars  ·  ";
  // Under fog the number of charted stars takes the place of the number of hyperlanes.
  if (sim.game.civ && sim.civView->fog()) {
    figures += std::to_string(std::ranges::count_if(galaxy.systems, known)) + " charted  ·  " +
               std::to_string(living) + " life";
  } else {
    figures +=
        std::to_string(living) + " with life  ·  " + std::to_string(galaxy.laneCount()) + " hyperlanes";
  }
  sim.label(sheet, figures, 58 * dp, 43 * dp, room, 11.5f * dp, VantrelTheme::GREEN);
}

void GalaxyMap::addControls() {
  const float dp = sim.density, w = float(sim.width), bottom = float(sim.height) - 8 * dp, m = 8 * dp;
  sim.topBarH = 56 * dp;
  // Id 0 marks a plate: touch sees that something was hit, so the map neither pans nor selects a
  // star beneath it, but no command follows. The plates of the cards work the same way.
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, sim.topBarH);
  sim.btn(Cmd::MAP_CLOSE, Kind::ROUND, Icon::LEFT, {}, false, m, 7 * dp, m + 42 * dp, 49 * dp);
  // Placed from the right edge inwards. With a width of 400 and a density of 1, Surprise starts at
  // 336 and Life only at 280.
  const float surprise = w - m - 56 * dp, lifeOnly = surprise - 56 * dp;
  sim.btn(Cmd::MAP_SURPRISE, Kind::BAR, Icon::SYSTEM, "Surprise", false, surprise, 4 * dp, w - m,
          sim.topBarH - 4 * dp);
  sim.btn(Cmd::MAP_LIFE_ONLY, Kind::BAR, Icon::LEAF, "Life only", sim.game.lifeOnly, lifeOnly, 4 * dp,
          surprise, sim.topBarH - 4 * dp);
  if (sim.game.civ) return sim.civView->buildMapCard();

  sim.map.cardInset = 0;
  const float cardW = std::min(w - 16 * dp, (sim.map.selected ? 420 : 560) * dp);
  const float left = (w - cardW) / 2, right = left + cardW;
  if (sim.map.selected) {
    const float top = bottom - 186 * dp;
    sim.map.card = {left, top, right, bottom};
    sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.map.card);
    sim.btn(Cmd::MAP_DESELECT, Kind::ROUND, Icon::CROSS, {}, false, right - 44 * dp, top + 8 * dp,
            right - 8 * dp, top + 44 * dp);
    sim.btn(Cmd::MAP_TRAVEL, Kind::PILL, Icon::RIGHT,
            sim.map.selected == sim.game.currentSystem ? "Return here" : "Travel here", true, left + 14 * dp,
            bottom - 54 * dp, right - 14 * dp, bottom - 12 * dp);
    return;
  }
  const float top = bottom - 140 * dp, from = left + 10 * dp, to = right - 10 * dp;
  sim.map.card = {left, top, right, bottom};
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.map.card);
  sim.btn(Cmd::MAP_NEW_GALAXY, Kind::PILL, Icon::GALAXY, "Create a new galaxy", false, from, top + 10 * dp,
          to, top + 50 * dp);
  const int n = int(sim.PRESETS.size());
  // Shares the row among the scenes with gaps of 6 dp. On a screen 400 wide at a density of 1 the
  // card is 384 and the row 364, so five cells get 68 each, too narrow for the long names.
  const float cell = (to - from - float(n - 1) * 6 * dp) / float(n);
  for (int i = 0; i < n; ++i) {
    const float x = from + float(i) * (cell + 6 * dp);
    sim.btn(Cmd::MAP_SCENE + i, Kind::PILL, Icon::SYSTEM,
            (cell > 110 * dp ? sim.PRESETS : SHORT_SCENES)[size_t(i)],
            !sim.game.currentSystem && i == sim.presetIndex, x, top + 88 * dp, x + cell, bottom - 12 * dp);
  }
}

// ---- what the player does

void GalaxyMap::surprise() {
  std::vector<Galaxy::StarSys*> living;
  for (auto& sys : sim.game.galaxy->systems) {
    // Leaves out the selected star, so pressing again moves on to another one.
    if (&sys != sim.map.selected && sim.knownToLive(sys)) living.push_back(&sys);
  }
  // Also guards the draw below, which needs at least one star to choose from.
  if (living.empty()) {
    return sim.toast(sim.game.civ && sim.civView->fog()
                         ? "No living worlds charted yet. Sensors and telescopes chart the stars around you"
                         : "There is no other living world in this galaxy");
  }
  sim.map.selected = living[size_t(sim.scene.rng.nextInt(int32_t(living.size())))];
  sim.centreMapOn(*sim.map.selected);
  // Zooms in to three times the view of the whole galaxy, but leaves a closer view as it is.
  sim.map.zoom = std::max(sim.map.zoom, 3 * sim.wholeGalaxyZoom());
}

void GalaxyMap::travel() {
  if (!sim.map.selected) return;
  // The refusals come first, while nothing has changed yet: the map stays open and the current
  // system untouched.
  if (sim.game.civ && !sim.civView->mayVisit(*sim.map.selected)) {
    return sim.toast("Out of sensor range. Expand your colonies or research better sensors");
  }
  if (!sim.mayLeaveScene()) return;
  close();
  // The selection is read again after close(), so closing must leave it in place. The old system
  // is stored before enterSystem puts another in its place. For the current star it is enough to
  // close the map.
  if (sim.map.selected != sim.game.currentSystem) {
    sim.storeCurrentSystem();
    sim.enterSystem(*sim.map.selected);
  }
  sim.saveGame();
}

bool GalaxyMap::command(int id) {
  // Ids from CIV_FIRST up count as handled even without a civilization, so they go no further.
  if (id >= Cmd::CIV_FIRST) {
    if (sim.game.civ) sim.civView->onUi(id);
    return true;
  }
  if (id >= Cmd::MAP_SCENE && id < Cmd::MAP_SCENE + int(sim.PRESETS.size())) {
    // The map stays open if the scene was not shown.
    if (sim.showClassicScene(id - Cmd::MAP_SCENE)) close();
    return true;
  }
  switch (id) {
    case Cmd::MAP_CLOSE: close(); break;
    case Cmd::MAP_LIFE_ONLY:
      sim.game.lifeOnly = !sim.game.lifeOnly;
      // The filter would dim the selected star, so its selection, and with it the card and the
      // route, is dropped.
      if (sim.game.lifeOnly && sim.map.selected && !sim.knownToLive(*sim.map.selected)) {
        sim.map.selected = nullptr;
      }
      break;
    case Cmd::MAP_SURPRISE: surprise(); break;
    case Cmd::MAP_TRAVEL: travel(); break;
    case Cmd::MAP_DESELECT: sim.map.selected = nullptr; break;
    case Cmd::MAP_NEW_GALAXY: sim.openCreate(); break;
    default: return false;
  }
  return true;
}

bool GalaxyMap::touch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  sim.scaleDetector.onTouchEvent(event);
  switch (event.action) {
    case MotionEvent::DOWN: {
      // Compared with the previous press, so it has to come before downX and downY are
      // overwritten.
      const bool sameSpot = std::hypot(x - sim.touch.downX, y - sim.touch.downY) < 10 * sim.density;
      sim.touch.pinching = sim.touch.dragged = false;
      sim.touch.downX = x;
      sim.touch.downY = y;
      const Btn* button = sim.hitUi(x, y);
      const int found = button ? button->id : -1;
      // A press moves the commands about: the second of two quick ones wasn't meant for what it finds there.
      const int64_t now = kx_time_uptime_ms();
      // For example, if a first tap opens a card and a second one 200 ms later hits its new
      // button, that press becomes 0 and runs nothing. lastPressed still takes the id found, so a
      // third quick tap there does count.
      const bool strayed = sameSpot && now - lastPressAt < DOUBLE_PRESS && found != lastPressed;
      sim.pressedId = strayed ? 0 : found;
      lastPressed = found;
      lastPressAt = now;
      break;
    }
    case MotionEvent::MOVE:
      if (sim.pressedId != -1 || sim.touch.pinching || event.pointerCount > 1) break;
      // Movement of up to 10 dp still counts as a tap. Once past that, the press stays a drag even
      // if the finger returns.
      if (std::hypot(x - sim.touch.downX, y - sim.touch.downY) > 10 * sim.density) sim.touch.dragged = true;
      if (sim.touch.dragged) sim.panBy(sim.touch.lastX - x, sim.touch.lastY - y);
      break;
    case MotionEvent::UP:
      if (sim.pressedId == -1) {
        // A plain tap beside the controls sets the selection to whatever starAt finds there.
        if (!sim.touch.dragged && !sim.touch.pinching) sim.map.selected = sim.starAt(x, y);
      } else if (const Btn* button = sim.hitUi(x, y);
                 button && button->id == sim.pressedId && sim.pressedId > 0) {
        // The finger must lift over the button it pressed. The press is cleared before the command
        // runs, so the command doesn't find it still held.
        command(std::exchange(sim.pressedId, -1));
      }
      sim.touch.pinching = false;
      sim.pressedId = -1;
      break;
    case MotionEvent::CANCEL:
    case MotionEvent::POINTER_DOWN:
      // A cancel ends the pinch, while another finger leaves the flag as it was. Both drop the
      // pressed button, so it won't fire on release.
      sim.touch.pinching &= event.action == MotionEvent::POINTER_DOWN;
      sim.pressedId = -1;
      break;
  }
  // Kept up to date even for moves that don't pan, so the map doesn't jump when a drag goes on
  // after a pinch.
  sim.touch.lastX = x;
  sim.touch.lastY = y;
  return true;
}

bool GalaxyMap::wheel(float x, float y, float steps) {
  sim.wheelZoom(x, y, steps);
  return true;
}

bool GalaxyMap::back() {
  // In a civilization's game the first step back closes the star's card and the next one leaves
  // the map.
  const bool card = sim.civActive() && sim.map.selected;
  return card ? command(Cmd::MAP_DESELECT) : Screen::back();
}

// The other shortcuts belong to the shown system.
bool GalaxyMap::act(Controls::Act act) {
  // The key that stands for the galaxy closes the map here. News and chat need a civilization, and
  // the clock, menu and guide go through sim.shortcut.
  switch (act) {
    case Controls::GALAXY: close(); return true;
    case Controls::NEWS:
    case Controls::CHAT: return sim.game.civ && sim.civView->act(act);
    case Controls::GAME_MENU:
    case Controls::PAUSE:
    case Controls::SLOWER:
    case Controls::FASTER:
    case Controls::GUIDE: return sim.shortcut(act);
    default: return false;
  }
}

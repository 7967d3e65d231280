// The galaxy map: the whole galaxy from above, slowly turning, with the route from here to the selected star.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "sandbox/map/galaxy_art.h"
#include "sandbox/sim_view.h"
#include "ui/command_ids.h"
#include "ui/theme.h"
#include "world/catalogue/notables.h"

namespace {

constexpr double FULL_TURN = 70080;  // of galaxy time, for a spiral
constexpr double LONG_LANE = 2.2;    // medians
constexpr std::array<std::string_view, 5> SHORT_SCENES{"Solar Sys.", "Binary", "Disk", "Lone Star", "Unique"};

}  // namespace

bool SimView::charted(const Galaxy::StarSys& sys) const {
  return !game.civ || !civView->fog() || sys.charted || sys.galaxy != game.galaxy.get() ||
         civView->charted(sys);
}

// ---- camera

void SimView::turnMap() {
  const int type = game.galaxy ? game.galaxy->type : 0;
  const double angle = -2 * std::numbers::pi * GalaxyArt::spin(type) * game.galTime / FULL_TURN;
  map.cos = float(std::cos(angle));
  map.sin = float(std::sin(angle));
}

double SimView::wholeGalaxyZoom() const {
  return std::min(width, height) * 0.46 / (1000 * game.galaxy->scale);
}

void SimView::centreMapOn(const Galaxy::StarSys& sys) {
  turnMap();
  map.panX = double(map.cos) * sys.x - double(map.sin) * sys.y;
  map.panY = double(map.sin) * sys.x + double(map.cos) * sys.y;
}

void SimView::zoomMap(double factor, float x, float y) {
  const double before = map.zoom, dx = x - width / 2.0, dy = y - height / 2.0;
  map.zoom = std::clamp(before * factor, 0.1 * density / game.galaxy->scale, 12.0 * density);
  map.panX += dx / before - dx / map.zoom;
  map.panY += dy / before - dy / map.zoom;
}

void SimView::openGalaxy() {
  if (!game.galaxy) return openCreate();
  galaxyOpen = true;
  menuOpen = helpOpen = false;
  cancelAim();
  if (game.civActive()) civView->mapOpened();
  map.zoom = wholeGalaxyZoom();
  map.panX = map.panY = 0;
  map.selected = nullptr;
  if (!game.here()) return;
  centreMapOn(*game.currentSystem);
  map.zoom *= 2.5;
  map.selected = game.currentSystem;
}

void SimView::updateRoute() {
  const Galaxy::StarSys* here = game.here() ? game.currentSystem : nullptr;
  if (here == map.routeFrom && map.selected == map.routeTo && !map.routeStale) return;
  map.routeFrom = here;
  map.routeTo = map.selected;
  map.routeStale = false;
  map.route.clear();
  if (here && map.selected && here != map.selected) {
    map.route = game.galaxy->route(here->index, map.selected->index);
  }
}

Galaxy::StarSys* SimView::starAt(float x, float y) {
  if (!game.galaxy) return nullptr;
  const GalaxyArt::Plane plane = mapPlane();
  Galaxy::StarSys* best = nullptr;
  float least = 26 * density;
  for (auto& sys : game.galaxy->systems) {
    if (sys.absorbed) continue;
    if (game.lifeOnly && !(sys.life && charted(sys))) continue;
    const auto p = plane.at(sys);
    const float d = std::hypot(p.x - x, p.y - y);
    if (d < least) least = d, best = &sys;
  }
  return best;
}

// ---- drawing

GalaxyArt::Plane SimView::mapPlane() {
  turnMap();
  GalaxyArt::Plane plane;
  plane.x = width / 2.0 - map.panX * map.zoom;
  plane.y = height / 2.0 - map.panY * map.zoom;
  plane.scale = map.zoom;
  plane.cos = double(map.cos);
  plane.sin = double(map.sin);
  plane.view = {0, 0, float(width), float(height)};
  return plane;
}

namespace {

void measureLanes(const Galaxy& galaxy, MapState& map) {
  if (map.measuredLanes == galaxy.laneCount()) return;
  map.measuredLanes = galaxy.laneCount();
  std::vector<double> lengths;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    lengths.push_back(
        Galaxy::distance(galaxy.systems[size_t(galaxy.laneA[i])], galaxy.systems[size_t(galaxy.laneB[i])]));
  }
  map.medianLane = 1;
  if (std::vector<double> sorted = lengths; !sorted.empty()) {
    const auto middle = sorted.begin() + ptrdiff_t(sorted.size() / 2);
    std::ranges::nth_element(sorted, middle);
    map.medianLane = std::max(*middle, 0.001);
  }
  map.longLanes.clear();
  for (double length : lengths) map.longLanes.push_back(length > LONG_LANE * map.medianLane);
}

}  // namespace

void SimView::drawLanes(Canvas& canvas, const GalaxyArt::Plane& plane) {
  const Galaxy& galaxy = *game.galaxy;
  map.lines.clear();
  map.longLines.clear();
  const float w = float(width), h = float(height);
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    const auto a = plane.at(galaxy.systems[size_t(galaxy.laneA[i])]),
               b = plane.at(galaxy.systems[size_t(galaxy.laneB[i])]);
    if ((a.x < 0 && b.x < 0) || (a.x > w && b.x > w) || (a.y < 0 && b.y < 0) || (a.y > h && b.y > h))
      continue;
    auto& lines = map.longLanes[i] ? map.longLines : map.lines;
    lines.insert(lines.end(), {a.x, a.y, b.x, b.y});
  }
  const float lane = std::clamp(float(map.zoom * 1.5), density, 2 * density);
  fillPaint.style = Paint::STROKE;
  const auto draw = [&](const std::vector<float>& lines, float strokeWidth, Argb color) {
    fillPaint.strokeWidth = strokeWidth;
    fillPaint.color = color;
    canvas.drawLines(lines, fillPaint);
  };
  const bool faint = game.lifeOnly;
  const Argb edge = faint ? 0x30020408 : 0x90020408;
  draw(map.lines, lane + 2 * density, edge);
  draw(map.longLines, 1.5f * lane + 2 * density, edge);
  draw(map.lines, lane, faint ? 0x308FB8FF : 0x808FB8FF);
  draw(map.longLines, 1.5f * lane, faint ? 0x40B8E0FF : 0xC0B8E0FF);
  fillPaint.style = Paint::FILL;
}

void SimView::drawRoute(Canvas& canvas, const GalaxyArt::Plane& plane) {
  if (map.route.size() < 2) return;
  const Galaxy& galaxy = *game.galaxy;
  std::vector<float> hops;  // without those through a wormhole, which its arc shows
  for (size_t i = 1; i < map.route.size(); ++i) {
    if (galaxy.wormHop(map.route[i - 1], map.route[i])) continue;
    const auto a = plane.at(galaxy.systems[size_t(map.route[i - 1])]),
               b = plane.at(galaxy.systems[size_t(map.route[i])]);
    hops.insert(hops.end(), {a.x, a.y, b.x, b.y});
  }
  routePaint.strokeCap = Paint::ROUND;
  routePaint.clearDash();
  routePaint.strokeWidth = 2.5f * density;
  routePaint.color = 0x405AB4FF;
  canvas.drawLines(hops, routePaint);
  routePaint.strokeWidth = 2 * density;
  routePaint.color = VantrelTheme::ORANGE;
  routePaint.setDash(8 * density, 6 * density, -0.6f * density * float(frameCount));
  canvas.drawLines(hops, routePaint);
  routePaint.strokeCap = Paint::BUTT;
}

void SimView::drawMapStars(Canvas& canvas, GalaxyArt& art, const GalaxyArt::Plane& plane) {
  const float dp = density;
  const double names = map.zoom * 22;
  const bool close = names > 40 * dp;
  const float halo = std::max(2 * dp, float(map.zoom * map.medianLane * 0.4));
  fillPaint.style = Paint::FILL;
  for (const auto& sys : game.galaxy->systems) {
    if (sys.absorbed || sys.hazardKind >= 0 || Star::isHole(sys.kind)) continue;
    const auto p = plane.at(sys);
    if (!plane.shows(p, 30)) continue;
    const bool known = charted(sys);
    if (game.lifeOnly && !(known && sys.life)) continue;
    const float r = GalaxyArt::dotRadius(sys.kind, dp);
    fillPaint.color = Color::withAlpha(sys.color, known ? 0x40 : 0x18);
    canvas.drawCircle(p.x, p.y, std::clamp(halo, 1.3f * r, 2.6f * r), fillPaint);
  }

  textPaint.textAlign = Paint::CENTER;
  textPaint.textSize = 10 * dp;
  for (const auto& sys : game.galaxy->systems) {
    if (sys.absorbed) continue;
    const auto p = plane.at(sys);
    if (sys.x != sys.homeX || sys.y != sys.homeY) {  // a trace to where it was
      const auto home = plane.at(sys.homeX, sys.homeY);
      routePaint.strokeWidth = 1.2f * dp;
      routePaint.color = 0x80FFB050;
      routePaint.setDash(4 * dp, 4 * dp);
      canvas.drawLine(home.x, home.y, p.x, p.y, routePaint);
    }
    if (!plane.shows(p, 30)) continue;
    if (sys.hazardKind >= 0) {
      if (!game.civ) art.hazard(sys, p, dp);
      continue;
    }
    const bool known = charted(sys), life = known && sys.life;
    const bool dimmed = game.lifeOnly && !life, hole = Star::isHole(sys.kind);
    const float r = sys.kind == Star::SUPERMASSIVE ? dp * std::clamp(float(9 * map.zoom), 7.0f, 16.0f)
                    : sys.kind == Star::BLACK_HOLE ? 3.4f * dp
                                                   : GalaxyArt::dotRadius(sys.kind, dp);
    if (hole && !dimmed)
      art.hole(sys.kind == Star::SUPERMASSIVE, p, r);
    else
      art.dot(sys, p, hole ? 0.6f * r : r, dimmed ? 0x50 : known ? 0xFF : 0x73);
    if (life) {
      art.lifeRing(p, r + 3 * dp, (game.lifeOnly ? 1.4f : 0.9f) * dp,
                   game.lifeOnly ? 0xE67CFFB0 : art.breathing());
    }
    if (sys.charted) {
      fillPaint.color = 0xCCFFFFFF;
      canvas.drawCircle(p.x + r + 3 * dp, p.y + r + 3 * dp, 1.6f * dp, fillPaint);
    }
    if (dimmed) continue;
    if (!sys.storedBodies.empty()) {  // a diamond marks what the player has changed
      const float x = p.x - r - 4 * dp, y = p.y - r - 4 * dp, a = 2.4f * dp;
      path.reset();
      path.moveTo(x, y - a);
      path.lineTo(x + a, y);
      path.lineTo(x, y + a);
      path.lineTo(x - a, y);
      path.close();
      fillPaint.color = 0xFFFFB050;
      canvas.drawPath(path, fillPaint);
    }
    if (!close && !(sys.kind == Star::SUPERMASSIVE && names > 18 * dp)) continue;
    textPaint.color = hole ? 0xCCD8B0FF : life ? 0xCC9CFFC8 : known ? 0x99FFFFFF : 0x66FFFFFF;
    canvas.drawText(sys.name, p.x, p.y + r + 15 * dp, textPaint);
  }
}

void SimView::drawTravellers(Canvas& canvas, const GalaxyArt::Plane& plane) {
  const float dp = density;
  for (const Traveller& t : game.travellers) {
    const auto p = plane.at(t.x, t.y);
    if (!plane.shows(p, 30)) continue;
    const float s = (t.star ? 2.8f : t.small ? 1.3f : 2) * dp;
    const double vx = plane.cos * t.vx - plane.sin * t.vy, vy = plane.sin * t.vx + plane.cos * t.vy;
    fillPaint.color = Color::withAlpha(t.color, 0x60);
    if (const double v = std::hypot(vx, vy); v > 1e-9) {
      fillPaint.style = Paint::STROKE;
      fillPaint.strokeWidth = 0.8f * s;
      canvas.drawLine(p.x, p.y, p.x - float(vx / v) * 14 * dp, p.y - float(vy / v) * 14 * dp, fillPaint);
      fillPaint.style = Paint::FILL;
    }
    fillPaint.color = Color::withAlpha(t.color, 0x50);
    canvas.drawCircle(p.x, p.y, 2.4f * s, fillPaint);
    fillPaint.color = t.blackHole ? 0xFF000000 : t.color | 0xFF000000;
    canvas.drawCircle(p.x, p.y, s, fillPaint);
    if (t.small || map.zoom * 22 <= 40 * dp) continue;
    textPaint.color = 0xCCFFD8A0;
    canvas.drawText(t.name, p.x, p.y - s - 6 * dp, textPaint);
  }
}

void SimView::drawMapMarks(Canvas& canvas, const GalaxyArt::Plane& plane) {
  const float dp = density;
  fillPaint.style = Paint::STROKE;
  if (game.here()) {
    const auto p = plane.at(*game.currentSystem);
    fillPaint.strokeWidth = 2 * dp;
    fillPaint.color = VantrelTheme::ORANGE;
    const RectF ring(p.x - 12 * dp, p.y - 12 * dp, p.x + 12 * dp, p.y + 12 * dp);
    for (int start : {0, 120, 240}) {
      canvas.drawArc(ring, float((start - 2 * frameCount) % 360), 60, false, fillPaint);
    }
  }
  if (map.selected) {
    const auto p = plane.at(*map.selected);
    const float r = 16 * dp + 3 * dp * (0.5f + 0.5f * std::sin(0.08f * float(frameCount)));
    fillPaint.strokeWidth = 1.5f * dp;
    fillPaint.color = 0xEEFFFFFF;
    canvas.drawCircle(p.x, p.y, r, fillPaint);
    const float in = r - 4 * dp, out = r + 8 * dp;
    canvas.drawLine(p.x - out, p.y, p.x - in, p.y, fillPaint);
    canvas.drawLine(p.x + in, p.y, p.x + out, p.y, fillPaint);
    canvas.drawLine(p.x, p.y - out, p.x, p.y - in, fillPaint);
    canvas.drawLine(p.x, p.y + in, p.x, p.y + out, fillPaint);
  }
  fillPaint.style = Paint::FILL;
}

void SimView::drawYouAreHere(Canvas& canvas, const GalaxyArt::Plane& plane) {
  if (!game.here()) return;
  const float dp = density;
  const auto p = plane.at(*game.currentSystem);
  constexpr std::string_view HERE = "YOU ARE HERE";
  textPaint.textAlign = Paint::CENTER;
  textPaint.textSize = 10 * dp;
  const float half = textPaint.measureText(HERE) / 2 + 5 * dp;
  fillPaint.color = 0xD00A1020;
  canvas.drawRoundRect({p.x - half, p.y - 43 * dp, p.x + half, p.y - 28 * dp}, 7 * dp, 7 * dp, fillPaint);
  textPaint.color = VantrelTheme::ORANGE;
  canvas.drawText(HERE, p.x, p.y - 32 * dp, textPaint);
}

void SimView::drawMapHeader(Canvas& canvas) {
  const Galaxy& galaxy = *game.galaxy;
  drawTopShade(canvas);
  const float dp = density, room = float(width) - (game.civ ? 238 : 182) * dp;
  textPaint.textAlign = Paint::LEFT;
  label(canvas, std::string(Galaxy::TYPE_NAMES[size_t(galaxy.type)]) + " galaxy", 58 * dp, 25 * dp, room,
        18 * dp, 0xFFFFFFFF, true);
  std::string figures = std::to_string(galaxy.systems.size()) + " stars  ·  ";
  if (game.civ && civView->fog()) {
    const auto known = [&](const Galaxy::StarSys& s) { return !s.absorbed && charted(s); };
    const auto living = [&](const Galaxy::StarSys& s) { return s.life && known(s); };
    figures += std::to_string(std::ranges::count_if(galaxy.systems, known)) + " charted  ·  " +
               std::to_string(std::ranges::count_if(galaxy.systems, living)) + " with life";
  } else {
    figures += std::to_string(galaxy.lifeCount) + " with life  ·  " + std::to_string(galaxy.laneCount()) +
               " hyperlanes";
  }
  label(canvas, figures, 58 * dp, 43 * dp, room, 11.5f * dp, VantrelTheme::GREEN);
}

void SimView::drawGalaxy(Canvas& canvas) {
  canvas.drawColor(0xFF02030A);
  drawBackground(canvas);
  const GalaxyArt::Plane plane = mapPlane();
  GalaxyArt art(canvas, fillPaint, density, frameCount);
  const Galaxy& galaxy = *game.galaxy;
  art.haze(plane, float(map.zoom * 1000 * galaxy.scale));
  art.dust(galaxy, plane, std::clamp(float(map.zoom * 1.5), 0.7f, 2.5f) * density * 0.8f);
  if (game.civ) civView->drawMapRegions(canvas);
  updateRoute();
  measureLanes(galaxy, map);
  drawLanes(canvas, plane);
  for (size_t i = 0; i < galaxy.wormA.size(); ++i) {
    const auto &a = galaxy.systems[size_t(galaxy.wormA[i])], &b = galaxy.systems[size_t(galaxy.wormB[i])];
    if (charted(a) || charted(b)) {
      art.wormhole(plane, a, b, density, map.selected == &a || map.selected == &b, true);
    }
  }
  drawRoute(canvas, plane);
  if (game.civ) civView->drawMapHazards(canvas);
  drawMapStars(canvas, art, plane);
  drawTravellers(canvas, plane);
  drawMapMarks(canvas, plane);
  drawVignette(canvas);
  if (game.civ) civView->drawMapMarks(canvas);
  drawYouAreHere(canvas, plane);

  buildGalaxyUi();
  drawMapHeader(canvas);
  panel(canvas, map.card, 0xEE0B1022, 18 * density);
  textPaint.textAlign = Paint::LEFT;
  if (map.selected) drawSystemCard(canvas, *map.selected);
  if (game.civ) {
    civView->drawMapCard(canvas);
  } else if (!map.selected) {
    label(canvas, "TAP A STAR TO SEE ITS PLANETS  ·  OR PLAY A CLASSIC SCENE", map.card.left + 14 * density,
          map.card.top + 72 * density, map.card.width() - 28 * density, 10 * density, 0x80FFFFFF);
  }
  for (int i = 0; i < btnCount; ++i) drawBtn(canvas, btnPool[size_t(i)]);
  if (civActive()) civView->drawMapSheet(canvas);
}

// ---- controls

void SimView::buildGalaxyUi() {
  const float dp = density, w = float(width), bottom = float(height) - 8 * dp, m = 8 * dp;
  btnCount = 0;
  topBarH = 56 * dp;
  btn(0, Kind::PLATE, 0, {}, false, 0, 0, w, topBarH);
  btn(Cmd::MAP_CLOSE, Kind::ROUND, 23, {}, false, m, 7 * dp, m + 42 * dp, 49 * dp);
  const float surprise = w - m - 56 * dp, lifeOnly = surprise - 56 * dp;
  btn(Cmd::MAP_SURPRISE, Kind::BAR, 16, "Surprise", false, surprise, 4 * dp, w - m, topBarH - 4 * dp);
  btn(Cmd::MAP_LIFE_ONLY, Kind::BAR, 32, "Life only", game.lifeOnly, lifeOnly, 4 * dp, surprise,
      topBarH - 4 * dp);
  if (game.civ) return civView->buildMapCard();

  map.cardInset = 0;
  const float cardW = std::min(w - 16 * dp, (map.selected ? 420 : 560) * dp);
  const float left = (w - cardW) / 2, right = left + cardW;
  if (map.selected) {
    const float top = bottom - 186 * dp;
    map.card = {left, top, right, bottom};
    btn(0, Kind::PLATE, 0, {}, false, map.card);
    btn(Cmd::MAP_DESELECT, Kind::ROUND, 25, {}, false, right - 44 * dp, top + 8 * dp, right - 8 * dp,
        top + 44 * dp);
    btn(Cmd::MAP_TRAVEL, Kind::PILL, 24, map.selected == game.currentSystem ? "Return here" : "Travel here",
        true, left + 14 * dp, bottom - 54 * dp, right - 14 * dp, bottom - 12 * dp);
    return;
  }
  const float top = bottom - 140 * dp, from = left + 10 * dp, to = right - 10 * dp;
  map.card = {left, top, right, bottom};
  btn(0, Kind::PLATE, 0, {}, false, map.card);
  btn(Cmd::MAP_NEW_GALAXY, Kind::PILL, 33, "Create a new galaxy", false, from, top + 10 * dp, to,
      top + 50 * dp);
  const int n = int(PRESETS.size());
  const float cell = (to - from - float(n - 1) * 6 * dp) / float(n);
  for (int i = 0; i < n; ++i) {
    const float x = from + float(i) * (cell + 6 * dp);
    btn(Cmd::MAP_SCENE + i, Kind::PILL, 16, (cell > 110 * dp ? PRESETS : SHORT_SCENES)[size_t(i)],
        !game.currentSystem && i == presetIndex, x, top + 88 * dp, x + cell, bottom - 12 * dp);
  }
}

void SimView::surprise() {
  Galaxy::StarSys* pick = game.galaxy->randomHabitable(scene.rng, map.selected);
  if (game.civ && civView->fog()) {
    std::vector<Galaxy::StarSys*> living;
    for (auto& sys : game.galaxy->systems) {
      if (sys.life && &sys != map.selected && charted(sys)) living.push_back(&sys);
    }
    if (living.empty()) {
      return toast("No living worlds charted yet. Sensors and telescopes chart the stars around you");
    }
    pick = living[size_t(scene.rng.nextInt(int32_t(living.size())))];
  }
  if (!pick) return toast("There is no other living world in this galaxy");
  map.selected = pick;
  centreMapOn(*pick);
  map.zoom = std::max(map.zoom, 3 * wholeGalaxyZoom());
}

void SimView::travel() {
  if (!map.selected) return;
  if (game.civ && !civView->mayVisit(*map.selected)) {
    return toast("Out of sensor range. Expand your colonies or research better sensors");
  }
  galaxyOpen = false;
  if (map.selected != game.currentSystem) {
    storeCurrentSystem();
    enterSystem(*map.selected);
  }
  saveGame();
}

void SimView::onGalaxyUi(int id) {
  if (id >= Cmd::CIV_FIRST) {
    if (game.civ) civView->onUi(id);
    return;
  }
  if (id >= Cmd::MAP_SCENE && id < Cmd::MAP_SCENE + int(PRESETS.size())) {
    showClassicScene(id - Cmd::MAP_SCENE);
    galaxyOpen = false;
    return;
  }
  switch (id) {
    case Cmd::MAP_CLOSE: galaxyOpen = false; break;
    case Cmd::MAP_LIFE_ONLY:
      game.lifeOnly = !game.lifeOnly;
      if (game.lifeOnly && map.selected && !(map.selected->life && charted(*map.selected))) {
        map.selected = nullptr;
      }
      break;
    case Cmd::MAP_SURPRISE: surprise(); break;
    case Cmd::MAP_TRAVEL: travel(); break;
    case Cmd::MAP_DESELECT: map.selected = nullptr; break;
    case Cmd::MAP_NEW_GALAXY: openCreate(); break;
  }
}

void SimView::showClassicScene(int index) {
  constexpr int UNIQUE = 4;
  if (index == UNIQUE) notablePick = scene.rng.nextInt(Notables::SYSTEMS);
  loadPreset(index);
  if (index != UNIQUE) toast(std::string(PRESETS[size_t(index)]));
}

bool SimView::galaxyTouch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  scaleDetector.onTouchEvent(event);
  switch (event.action) {
    case MotionEvent::DOWN: {
      touch.pinching = touch.dragged = false;
      touch.downX = x;
      touch.downY = y;
      const Btn* button = hitUi(x, y);
      pressedId = button ? button->id : -1;
      break;
    }
    case MotionEvent::MOVE:
      if (pressedId != -1 || touch.pinching || event.pointerCount > 1) break;
      if (std::hypot(x - touch.downX, y - touch.downY) > 10 * density) touch.dragged = true;
      if (touch.dragged) panBy(touch.lastX - x, touch.lastY - y);
      break;
    case MotionEvent::UP:
      if (pressedId == -1) {
        if (!touch.dragged && !touch.pinching) map.selected = starAt(x, y);
      } else if (const Btn* button = hitUi(x, y); button && button->id == pressedId && pressedId > 0) {
        onGalaxyUi(pressedId);
      }
      touch.pinching = false;
      pressedId = -1;
      break;
    case MotionEvent::CANCEL:
    case MotionEvent::POINTER_DOWN:
      touch.pinching &= event.action == MotionEvent::POINTER_DOWN;
      pressedId = -1;
      break;
  }
  touch.lastX = x;
  touch.lastY = y;
  return true;
}

/*
 * Draws the player's vessels in the system on show and on the galaxy map. For the system view
 * drawTrails has to run before drawSystem: it calls locate, which fills flying with the place,
 * heading and scale of what is under way, and drawSystem paints the hulls from the same list. The
 * entries point to vessels of the game and to legs, so they are good only while both stay put.
 * drawMap needs none of this and works from the home and target stars.
 */
#include "civ/view/traffic/traffic_vessels.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/figures/ship_art.h"
#include "civ/view/traffic/clashes.h"
#include "store/text.h"

namespace {

// Keeps vessels from moving in step.
int phaseOf(const Vessel& v) { return utf16Hash(v.name) & 1023; }

bool dockedIn(const Vessel& v, int sys) { return v.state == Vessel::DOCKED && v.home == sys; }
bool worksIn(const Vessel& v, int sys) {
  return v.state == Vessel::MINING && v.target == sys && v.home != sys;
}

}  // namespace

void MapVessels::clear() {
  flying.clear();
  places.clear();
  legs.clear();
}

MapVessels::Spot MapVessels::onScreen(const VesselLegs::Leg& leg, double covered) const {
  const VesselLegs::Point p = legs.at(leg, covered);
  return {view.sim.camera.wx(p.x), view.sim.camera.wy(p.y)};
}

// The margin, in pixels, keeps things whose middle has just left the screen while their exhaust or
// hull still reaches into it.
bool MapVessels::shows(float x, float y, float margin) const {
  return x >= -margin && y >= -margin && x <= float(view.sim.width) + margin &&
         y <= float(view.sim.height) + margin;
}

void MapVessels::locate(const Clashes& clashes) {
  constexpr double AHEAD = 0.004;
  // Emptied ahead of the early return, so that a frame without legs leaves no old pointers behind.
  flying.clear();
  places.clear();
  if (view.civ().vessels.empty() || !legs.frame()) return;
  for (const Vessel& vessel : view.civ().vessels) {
    const auto progress = legs.of(vessel);
    if (!progress) continue;
    const auto& [leg, covered] = *progress;
    // Entered before the clash test, so placeOf also knows vessels in a clash. The name is copied
    // and outlives the vessel.
    places.emplace_back(vessel.name, legs.at(*leg, covered));
    if (clashes.shows(vessel.name)) continue;
    const auto at = onScreen(*leg, covered);
    // The heading comes from a point slightly further on. At covered = 1 that is the vessel's own
    // place and the distance is 0, so a point at 0.996 behind it serves instead; atan2 of two
    // zeros would ignore the course.
    const auto ahead = onScreen(*leg, std::min(covered + AHEAD, 1.0));
    float dx = ahead.x - at.x, dy = ahead.y - at.y;
    if (dx * dx + dy * dy < 1e-4f) {
      const auto behind = onScreen(*leg, std::max(covered - AHEAD, 0.0));
      dx = at.x - behind.x, dy = at.y - behind.y;
    }
    flying.push_back({&vessel, leg, at.x, at.y, std::atan2(dy, dx), view.shipArt->scaleOnScreen(at.x, at.y)});
  }
}

std::optional<Vec2d> MapVessels::placeOf(std::string_view vessel) const {
  const auto at = std::ranges::find(places, vessel, &std::pair<std::string, Vec2d>::first);
  return at == places.end() ? std::nullopt : std::optional(at->second);
}

// ---- under the bodies

void MapVessels::drawTrails(Canvas& canvas, const Clashes& clashes) {
  locate(clashes);
  lines.clear();
  Paint& paint = view.sim.fillPaint;
  paint.style = Paint::STROKE;
  paint.strokeCap = Paint::ROUND;
  for (const Flying& f : flying) {
    // The leg is drawn even with its vessel off the screen, since it may still cross the view.
    drawLeg(canvas, f);
    if (shows(f.x, f.y, 60)) drawExhaust(canvas, f);
  }
  // The paint is shared with the rest of the view, so stroke style and round ends must not stay
  // on.
  paint.strokeCap = Paint::BUTT;
  paint.style = Paint::FILL;
}

// Once for all that fly the same way with the same cargo.
void MapVessels::drawLeg(Canvas& canvas, const Flying& f) {
  constexpr int PIECES = 96;
  constexpr float CELL = 4;  // pixels
  const Argb tint = view.shipArt->cargoTint(*f.vessel);
  const auto a = onScreen(*f.leg, 0), b = onScreen(*f.leg, 1);
  // Ends that round to the same cell count as one: 98.5 and 101 both give 25. The clamp keeps
  // far-off ends within the range of int.
  const auto cell = [](float v) { return int(std::lround(std::clamp(v / CELL, -1e6f, 1e6f))); };
  const Line line{tint, cell(a.x), cell(a.y), cell(b.x), cell(b.y)};
  if (std::ranges::find(lines, line) != lines.end()) return;
  lines.push_back(line);

  path.reset();
  path.moveTo(a.x, a.y);
  for (int i = 1; i <= PIECES; ++i) {
    const auto p = onScreen(*f.leg, double(i) / PIECES);
    path.lineTo(p.x, p.y);
  }
  Paint& paint = view.sim.fillPaint;
  paint.strokeWidth = 1.4f * view.sim.density;
  paint.color = Color::withAlpha(tint, 0x40);
  canvas.drawPath(path, paint);
}

void MapVessels::drawExhaust(Canvas& canvas, const Flying& f) {
  constexpr int PIECES = 6;
  const SimView& sim = view.sim;
  Paint& paint = view.sim.fillPaint;
  const Vessel& vessel = *f.vessel;
  const bool loaded = ShipArt::loaded(vessel);
  const Argb glow = ShipArt::driveGlow(vessel.drive == Drive::AUTOMATIC ? vessel.driveUsed : vessel.drive);
  const float dp = sim.density, ux = -std::cos(f.heading), uy = -std::sin(f.heading);
  // Swings the length below between 0.8 and 1 of its full value: a loaded vessel at scale 1 trails
  // 28.2 to 35.2 dp.
  const float flicker = std::sin(0.35f * float(sim.playFrames) + float(phaseOf(vessel) & 63));
  const float start = 4 * dp * std::max(f.scale, 0.6f);
  const float length =
      dp * (loaded ? 22 : 15) * std::clamp(f.scale + 0.6f, 0.8f, 1.6f) * (0.9f + 0.1f * flicker);
  const auto piece = [&](float from, float to) {
    const float a = start + from * length, b = start + to * length;
    canvas.drawLine(f.x + a * ux, f.y + a * uy, f.x + b * ux, f.y + b * uy, paint);
  };
  // Each piece is thinner and fainter than the one before it. For a loaded vessel the first has
  // alpha 176 and the fourth, where left is 0.5, has 44.
  for (int i = 0; i < PIECES; ++i) {
    const float a = float(i) / PIECES, left = 1 - a;
    paint.strokeWidth = std::max(0.5f * dp, dp * (loaded ? 2.2f : 1.6f) * left);
    paint.color = Color::withAlpha(glow, int(left * left * (loaded ? 176 : 128)));
    piece(a, float(i + 1) / PIECES);
  }
  paint.strokeWidth = 0.9f * dp;
  paint.color = 0xA0FFFFFF;
  piece(0, 0.25f);
}

// ---- over the bodies

void MapVessels::drawSystem(Canvas& canvas) {
  const int sys = view.shownSystem();
  const double seconds = view.sim.playFrames / 60.0;
  if (sys < 0) return;
  docked.clear();
  for (const Vessel& v : view.civ().vessels) {
    if (worksIn(v, sys)) drawAtWork(canvas, v);
    if (!dockedIn(v, sys) || v.homeBody.empty()) continue;
    const auto at = std::ranges::find(docked, v.homeBody, &Docked::world);
    at == docked.end() ? docked.push_back({v.homeBody, 1}) : void(++at->count);
  }
  for (const Flying& f : flying) {
    if (!shows(f.x, f.y, 40)) continue;
    view.shipArt->drawVessel(canvas, *f.vessel, {f.x, f.y, f.heading, f.scale},
                             seconds + (phaseOf(*f.vessel) & 63));
  }
  drawDocked(canvas);
}

// Beside the body, its nose towards it.
void MapVessels::drawAtWork(Canvas& canvas, const Vessel& vessel) {
  const SimView& sim = view.sim;
  const BodyPtr body = legs.endOf(vessel, true);
  if (!body) return;
  const float scale = view.shipArt->scaleAt(body->x, body->y);
  // The phase gives a vessel a fixed place round the body: 0 is to the right, 512 about opposite.
  const float angle = float(phaseOf(vessel)) / 1023 * 2 * std::numbers::pi_v<float>;
  const float half = 15 * scale * (vessel.kind == Vessel::ESCORT ? 1 : 0.85f);
  // From the body's middle to the vessel's: with radius 20, density 2 and scale 1 an escort stands
  // 20 + 2 * 16.5 = 53 pixels away.
  const float away = sim.screenRadius(*body) + sim.density * (1.5f + half);
  view.shipArt->drawVessel(
      canvas, vessel,
      {sim.camera.wx(body->x) + away * std::cos(angle), sim.camera.wy(body->y) + away * std::sin(angle),
       angle + std::numbers::pi_v<float>, scale},
      sim.playFrames / 60.0);
}

void MapVessels::drawDocked(Canvas& canvas) {
  SimView& sim = view.sim;
  const float dp = sim.density, size = 8.5f * dp;
  for (const auto& [name, count] : docked) {
    const BodyPtr world = view.find(name);
    if (!world) continue;
    const std::string text = std::to_string(count) + " docked";
    const float x = sim.camera.wx(world->x) + sim.screenRadius(*world) + 6 * dp;
    const float y = sim.camera.wy(world->y) + 3 * dp;
    if (!sim.labelRoom(text, x, y, size)) continue;
    sim.textPaint.textAlign = Paint::LEFT;
    sim.textPaint.color = 0x99FFFFFF;
    canvas.drawText(text, x, y, sim.textPaint);
  }
}

// ---- galaxy map

void MapVessels::drawMap(MapPen& pen) {
  lanes.clear();
  for (const Vessel& v : view.civ().vessels) {
    if (v.target == v.home || !pen.valid(v.home) || !pen.valid(v.target)) continue;
    // The smaller star goes into the upper half, so 3 to 7 and 7 to 3 share one lane. The first
    // vessel found on a lane sets its tint.
    const int64_t lane = int64_t(std::min(v.home, v.target)) << 32 | std::max(v.home, v.target);
    if (std::ranges::find(lanes, lane) == lanes.end()) {
      lanes.push_back(lane);
      pen.line(pen.at(v.home), pen.at(v.target), 1.2f, Color::withAlpha(view.shipArt->cargoTint(v), 0x2A));
    }
    if (v.away()) drawBetweenStars(pen, v);
  }
}

// Counts the members of the group that are away and listed earlier: 0, 1, 2, 3, 4 of them give 0,
// -1, 1, -2, 2. When one of those is no longer away, the later ones move up.
int MapVessels::placeInConvoy(const Vessel& vessel) const {
  if (!vessel.group) return 0;
  int before = 0;
  for (const Vessel& v : view.civ().vessels) {
    if (&v == &vessel) break;
    if (v.group == vessel.group && v.away()) ++before;
  }
  return before % 2 ? -(before + 1) / 2 : before / 2;
}

void MapVessels::drawBetweenStars(MapPen& pen, const Vessel& v) const {
  constexpr int PIECES = 4;
  const double run = VesselLegs::runPart(v, view.sinceMidnight());
  // Close to either star a vessel is left off the map, unless it is mining.
  const bool inSystem = run < VesselLegs::NEAR || run > 1 - VesselLegs::NEAR;
  if (v.state != Vessel::MINING && inSystem) return;

  const auto home = pen.at(v.home), target = pen.at(v.target);
  // At least 1, so that two stars at one spot don't cause a division by zero.
  const float dx = target.x - home.x, dy = target.y - home.y, length = std::max(std::hypot(dx, dy), 1.0f);
  const float ux = dx / length, uy = dy / length, aside = 7 * float(placeInConvoy(v));
  const auto at = pen.offset({home.x + dx * float(run), home.y + dy * float(run)}, -uy * aside, ux * aside);

  const bool loaded = ShipArt::loaded(v);
  const Argb tint = view.shipArt->cargoTint(v);
  const int alpha = v.kind == Vessel::ESCORT ? 80 : loaded ? 156 : 72;
  // The sign keeps the streak behind the vessel: towards home on the way out, towards the target
  // when homebound. A lane of 200 dp would give 36, is held to 22, and so has pieces of 5.5.
  const float streak =
      std::min(0.18f * length / pen.dp, 22.0f) * (v.state == Vessel::HOMEBOUND ? 1 : -1) / PIECES;
  for (int i = 0; i < PIECES; ++i) {
    const float a = streak * float(i), b = streak * float(i + 1);
    // Alpha is taken at the middle of each piece, at 7, 5, 3 and 1 eighths, so a loaded vessel
    // gets 84, 60, 36 and 12.
    pen.line(pen.offset(at, a * ux, a * uy), pen.offset(at, b * ux, b * uy), loaded ? 1.4f : 1,
             Color::withAlpha(tint, (loaded ? 0x60 : 0x2C) * (2 * (PIECES - i) - 1) / (2 * PIECES)));
  }
  pen.disc(at, loaded ? 3 : 2.4f, Color::withAlpha(tint, alpha / 4));
  pen.disc(at, loaded ? 1.4f : 1.1f, Color::withAlpha(tint, alpha));
}

/*
 * Paints the wild regions and the uncharted part of the galaxy map from finished outlines, then
 * writes the regions' names over them. The painting is split into numbered pieces, so a caller
 * runs drawPiece from 0 to pieces() - 1 and then drawNames. farness turns the zoom into the value
 * from 0 to 1 that both of them take, and tone mutes colours unless vivid is set. Names are placed
 * greedily: space held by a star's label or an earlier name is closed to later ones.
 */
#include "civ/view/map/wild_regions.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/map/rival_sight.h"
#include "store/text.h"

namespace {

// Of the names and marks that are drawn over the regions' names later.
std::vector<RectF> takenPlaces(MapPen& pen, const CivView& view) {
  const float dp = pen.dp;
  std::vector<RectF> taken{{0, 0, float(pen.sim.width), pen.sim.topBarH}, pen.sim.map.card};
  const auto take = [&](MapPen::Point p, float side, float up, float down) {
    taken.emplace_back(p.x - side * dp, p.y - up * dp, p.x + side * dp, p.y + down * dp);
  };
  if (const int here = view.shownSystem(); pen.valid(here)) take(pen.at(here), 60, 44, 16);

  Paint text;
  text.textSize = 9.5f * dp;
  const auto takeName = [&](const std::string& name, int sys) {
    if (!pen.valid(sys)) return;
    const auto p = pen.at(sys);
    // The name's box runs from 32 dp to 8 dp above the star, hence the negative down. take
    // multiplies by dp, so the measured width is divided by it first.
    take(p, 4 + text.measureText(name) / dp / 2, 32, -8);
    take(p, 9, 9, 9);
  };
  for (const Rival& rival : view.civ().rivals) {
    const RivalSight sight = RivalSight::of(view, rival);
    if (sight.shows(view, rival.capitalSys) || sight.intel) takeName(rival.name, rival.capitalSys);
  }
  for (const PlayerTerritory& player : pen.sim.session->territories()) takeName(player.owner, player.home);
  const auto analysis = Chokes::of(view.galaxy());
  for (const Chokes::Choke& choke : analysis->chokes) {
    if (pen.valid(choke.sys) && pen.sim.charted(pen.star(choke.sys))) take(pen.at(choke.sys), 11, 8, 20);
  }
  return taken;
}

}  // namespace

float WildRegions::farness(int width, int height, float zoom) const {
  // whole is the zoom at which the outlines' square fits the view. The result stays 1 up to 1.3
  // times that zoom, is 0.3 at twice and reaches 0 at 2.6 times. The lower bounds prevent a
  // division by zero.
  const float whole = std::min(float(width), 0.8f * float(height)) / float(2 * std::max(outlines.half, 1e-6));
  return std::clamp(2.6f * whole / std::max(zoom, 1e-9f) - 1, 0.0f, 1.0f);
}

Argb WildRegions::tone(Argb color) const {
  if (vivid) return color;
  // Halving a channel and lifting it narrows its range: red 0 to 255 becomes 70 to 197. Alpha is 0
  // here, so callers must set it with withAlpha.
  return Color::argb(0, Color::red(color) / 2 + 70, Color::green(color) / 2 + 74,
                     Color::blue(color) / 2 + 84);
}

void AreaBand::draw(Canvas& canvas, const TerritoryOutlines::Area& area) const {
  Paint paint(color);
  if (width <= 0) return canvas.drawPath(area.fill, paint);
  paint.style = Paint::STROKE;
  paint.strokeJoin = Paint::ROUND_JOIN;
  paint.strokeWidth = width;
  if (dashOn > 0) paint.setDash(dashOn, dashOff);
  canvas.save();
  // The clip cuts off the outer half of the stroke, so a band 12 wide shows about 6 inside the
  // edge.
  canvas.clipPath(area.fill);
  canvas.drawPath(area.border, paint);
  canvas.restore();
}

void WildRegions::drawPiece(Canvas& canvas, int piece, float far, float zoom) const {
  const float unit = density / zoom, near = 1 - far;
  if (piece < UNCHARTED_BANDS) {
    const AreaBand bands[]{
        {0xC0020409, 0}, {0x30000000, 18 * unit}, {0x5AB8C8E0, 2.8f * unit, 2 * unit, 5 * unit}};
    if (outlines.uncharted) bands[piece].draw(canvas, *outlines.uncharted);
    return;
  }
  // After the first three, pieces run four to a region: piece 8 gives region (8 - 3) / 4 = 1 and
  // band 5 % 4 = 1. A piece of pieces() or more would read past the regions.
  const auto& area = outlines.regions[size_t(piece - UNCHARTED_BANDS) / BANDS];
  const auto shade = [&](float alpha) {
    return Color::withAlpha(tone(area.color), int(std::max(alpha, 0.0f)));
  };
  // The dashed edge has alpha 96 close up, 48 at near 0.65, and none once near drops to 0.3.
  const AreaBand faint[]{{shade(10 * near + 6), 0},
                         {shade(6 * near + 8), 26 * unit},
                         {shade(8 * near + 8), 11 * unit},
                         {shade((near - 0.3f) * 96 / 0.7f), 1.2f * unit, 6 * unit, 6 * unit}};
  // The fourth entry fills the band count; its alpha of 0 makes the last check skip it.
  const AreaBand full[]{{shade(0x30), 0}, {shade(0x44), 12 * unit}, {shade(0xC8), 2.2f * unit}, {0, 0}};
  const size_t index = size_t(piece - UNCHARTED_BANDS) % BANDS;
  const AreaBand band = vivid ? full[index] : faint[index];
  if (Color::alpha(band.color) > 0) band.draw(canvas, area);
}

void WildRegions::drawNames(Canvas& canvas, CivView& view, float far) const {
  constexpr float DEGREES = 180 / std::numbers::pi_v<float>;
  const auto wilds = Wilds::of(view.galaxy());
  if (!wilds || outlines.names.empty()) return;
  MapPen pen(view.sim, canvas);
  const float dp = density, w = float(view.sim.width), h = float(view.sim.height);
  Paint text;
  text.textAlign = Paint::CENTER;
  text.fakeBold = vivid;
  text.letterSpacing = vivid ? 0.1f : 0.3f;
  text.textSize = (vivid ? 11 : 12 + 3 * far) * dp;
  std::vector<RectF> taken = takenPlaces(pen, view);

  int room = vivid ? 99 : far > 0.6f ? 4 : far > 0.2f ? 7 : 99;
  for (const auto& name : outlines.names) {
    if (room == 0) break;
    // A negative region wraps to a huge size_t, so one test covers both ends.
    if (size_t(name.region) >= wilds->regions.size()) continue;
    const Wilds::Region& region = wilds->regions[size_t(name.region)];
    const std::string words = upper(Wilds::cap1(region.name));
    const float half = 4 * dp + text.measureText(words) / 2, tall = 0.8f * text.textSize;
    for (const auto& anchor : name.anchors) {
      auto p = pen.plane.at(anchor.x, anchor.y);
      if (p.x < -100 || p.y < -40 || p.x > w + 100 || p.y > h + 40) continue;
      const auto q =
          pen.plane.at(anchor.x + 100 * std::cos(anchor.angle), anchor.y + 100 * std::sin(anchor.angle));
      // The second point gives the region's direction on screen. The remainder brings it within
      // -90 to 90 degrees, so 170 becomes -10 and words don't stand upside down.
      float turn = std::remainder(std::atan2(q.y - p.y, q.x - p.x) * DEGREES, 180.0f);
      if (anchor.length < 0.35f || vivid || std::abs(turn) > 50) turn = 0;
      const float c = std::abs(std::cos(turn / DEGREES)), s = std::abs(std::sin(turn / DEGREES));
      const float across = c * half + s * tall, up = s * half + c * tall;
      // With min applied last, a name too wide for the screen keeps to the right margin;
      // std::clamp would be undefined with its bounds crossed.
      p.x = std::min(std::max(p.x, 6 * dp + across), w - 6 * dp - across);
      const RectF box(p.x - across, p.y - up, p.x + across, p.y + up);
      if (std::ranges::any_of(taken, [&](const RectF& r) { return RectF::intersects(r, box); })) continue;

      taken.push_back(box);
      canvas.save();
      canvas.rotate(turn, p.x, p.y);
      const float baseline = p.y + 0.35f * text.textSize;
      text.color = vivid ? 0xA0050810 : 0x80050810;
      for (const auto& [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
        canvas.drawText(words, p.x + float(dx) * dp, baseline + float(dy) * dp, text);
      }
      text.color =
          Color::withAlpha(tone(Wilds::KINDS[size_t(region.kind)].color), vivid ? 0xF0 : int(24 * far + 88));
      canvas.drawText(words, p.x, baseline, text);
      canvas.restore();
      --room;
      break;
    }
  }
}

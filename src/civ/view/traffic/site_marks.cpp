/*
 * Draws construction sites from the game's list, both in the shown system and on the galaxy map.
 * For the system, each() picks an anchor world, gives every local site a place in a fan beside it
 * and passes on those near the screen. Both reserveLabels and drawSystem go through it, so they
 * agree on places within one frame. Nothing is stored here; motion comes from the frame count. The
 * drawing methods share the view's paints and set the fill paint back to FILL when they have
 * stroked with it.
 */
#include "civ/view/traffic/site_marks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>

#include "civ/rules/supply/sites.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/traffic/traffic.h"
#include "ui/theme.h"

namespace {

// Interface units.
float halfSize(const Sites::Site& site) { return site.kind == Civ::STAR_BASE ? 13 : 9; }
// Widens both the fan's spacing and the gap at the tether's end, so the two must use the same
// factor.
float spread(const Sites::Site& site) { return site.kind == Civ::STAR_BASE ? 1.4f : 1; }

}  // namespace

Argb SiteMarks::statusColor(const Sites::Site& site) const {
  return site.ready() ? Tone::GOOD : Sites::stalled(view.civ(), site) ? Tone::BAD : Tone::ATTENTION;
}

// ---- where they are

BodyPtr SiteMarks::anchor() const {
  // The first colony here with a spaceport and a findable body wins, then the home world, then the
  // scene's own anchor. The result can still be null, which each() checks.
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  for (const Colony& c : civ.colonies) {
    if (c.sys != sys || !c.spaceport) continue;
    if (const BodyPtr port = view.find(c.world)) return port;
  }
  const BodyPtr home = sys == civ.homeSys ? view.find(civ.homeWorld) : nullptr;
  return home ? home : view.sim.scene.anchorBody();
}

// In a fan to the left of the anchor, below and above by turns.
SiteMarks::Place SiteMarks::placeOf(const Body& anchor, const Sites::Site& site, int nth) const {
  const SimView& sim = view.sim;
  // Farther sites get wider angles too: numbers 0 and 1 lie 0.5 radians off straight left, 2 and 3
  // lie 1.2 off. The integer division pairs them, and the sway stays within 0.05 radians.
  const float away = sim.screenRadius(anchor) + sim.density * spread(site) * (16 * float(nth) + 34);
  const float side = nth % 2 ? 1 : -1, sway = 0.05f * std::sin(0.01f * float(sim.frameCount) + float(nth));
  const float angle = std::numbers::pi_v<float> + side * (0.5f + 0.7f * float(nth / 2)) + sway;
  return {sim.camera.wx(anchor.x) + away * std::cos(angle), sim.camera.wy(anchor.y) + away * std::sin(angle)};
}

template <typename Visit>
void SiteMarks::each(const Visit& visit) const {
  const SimView& sim = view.sim;
  const int sys = view.shownSystem();
  const float margin = 60 * sim.density;
  BodyPtr body;
  int nth = 0;
  for (const Sites::Site& site : view.civ().sites) {
    if (site.system != sys) continue;
    // The anchor is looked up once, and only when the system has a site.
    if (!body && !(body = anchor())) return;
    // The number rises for sites off screen too; otherwise the others would jump along the fan as
    // one scrolled out of view.
    const Place at = placeOf(*body, site, nth++);
    if (at.x >= -margin && at.y >= -margin && at.x <= float(sim.width) + margin &&
        at.y <= float(sim.height) + margin)
      visit(site, *body, at);
  }
}

void SiteMarks::reserveLabels() {
  each([this](const Sites::Site& site, const Body&, Place at) {
    // Four units wider than the craft's half size on each side: 17 for a star base, 13 for the
    // rest.
    const float half = (halfSize(site) + 4) * view.sim.density;
    view.sim.placedLabels.emplace_back(at.x - half, at.y - half, at.x + half, at.y + half);
  });
}

// ---- in a system

void SiteMarks::drawSystem(Canvas& canvas) {
  each([&](const Sites::Site& site, const Body& body, Place at) {
    drawFrame(canvas, site, at);
    label(canvas, site, at);
    drawTether(canvas, body, site, at);
  });
}

// What is built already stands out from the plan.
void SiteMarks::drawFrame(Canvas& canvas, const Sites::Site& site, Place at) const {
  const float h = halfSize(site) * view.sim.density, reach = 1.6f * h;
  const double seconds = view.sim.frameCount / 60.0;
  const auto draw = [&] { view.craftArt->draw(canvas, site.kind, false, at.x, at.y, 0, seconds); };
  if (site.ready()) return draw();
  // The whole plan goes through one faint layer, so that overlapping parts of the craft don't add
  // up to darker spots.
  canvas.saveLayerAlpha({at.x - 2 * h, at.y - 2 * h, at.x + 2 * h, at.y + 2 * h}, 70);
  draw();
  canvas.restore();
  canvas.save();
  // The solid part grows from left to right: with x = 100, h = 9 and a quarter built, the clip
  // ends at 95.5. The reach beyond h keeps parts that stick out on the left, above and below.
  const float built = at.x - h + 2 * h * float(site.frac());
  if (canvas.clipRect(at.x - reach, at.y - reach, built, at.y + reach)) draw();
  canvas.restore();
  drawScaffold(canvas, site, at);
}

void SiteMarks::drawScaffold(Canvas& canvas, const Sites::Site& site, Place at) const {
  const float dp = view.sim.density, h = halfSize(site) * dp, s = h + 2 * dp;
  const auto [x, y] = at;
  Paint& paint = view.sim.fillPaint;
  paint.style = Paint::STROKE;
  const auto pen = [&](float width, Argb color) { paint.strokeWidth = width * dp, paint.color = color; };

  pen(0.5f, Color::withAlpha(Tone::INFO, 0x66));
  canvas.drawRect(x - h, y - h, x + h, y + h, paint);
  canvas.drawLine(x - h, y, x + h, y, paint);
  canvas.drawLine(x, y - h, x, y + h, paint);
  pen(0.7f, 0xCC8A92A0);
  canvas.drawRect(x - s, y - s, x + s, y + s, paint);
  pen(0.4f, 0x888A92A0);
  // Four braces of half s each span the full width of 2 s, above and below, and lean outward by 3
  // units.
  for (int k = 0; k < 4; ++k) {
    const float a = x - s + float(k) * s / 2, b = a + s / 2;
    canvas.drawLine(a, y - s, b, y - s - 3 * dp, paint);
    canvas.drawLine(a, y + s, b, y + s + 3 * dp, paint);
  }

  const bool stalled = Sites::stalled(view.civ(), site);
  // Same formula as the clip in drawFrame, so this line stands exactly on the edge between built
  // and planned.
  const float built = x - h + 2 * h * float(site.frac());
  pen(0.9f, stalled ? Color::withAlpha(Tone::BAD, 0xAA) : Color::withAlpha(Tone::ATTENTION, 0xDD));
  canvas.drawLine(built, y - s, built, y + s, paint);
  // The sparks' discs need FILL, so this must come before them.
  paint.style = Paint::FILL;
  if (!stalled) drawSparks(canvas, built, y - h, 2 * h);
}

// Of welding; they jump to new places every few frames.
void SiteMarks::drawSparks(Canvas& canvas, float x, float top, float height) const {
  const float dp = view.sim.density;
  Paint& paint = view.sim.fillPaint;
  for (int j = 0; j < 3; ++j) {
    // The integer division holds a value for three frames. At frame 30 the dice are 10, 27 and 44:
    // the first two sit 70 and 99 hundredths down the edge, and 44 is left out as a multiple of 4,
    // which makes the sparks flicker.
    const int dice = (view.sim.frameCount / 3 + 17 * j) % 97;
    if (dice % 4 == 0) continue;
    const float y = top + height * float(37 * dice % 100) / 100;
    paint.color = 0xEEFFF4C0;
    canvas.drawCircle(x, y, 0.5f * dp, paint);
    paint.color = Color::withAlpha(Tone::ATTENTION, 0x33);
    canvas.drawCircle(x, y, 1.4f * dp, paint);
    paint.style = Paint::STROKE;
    paint.strokeWidth = 0.35f * dp;
    paint.color = 0xAAFFE08A;
    canvas.drawLine(x, y, x + float(dice % 7 - 3) * 0.8f * dp, y + float(dice % 5 + 1) * 0.9f * dp, paint);
    paint.style = Paint::FILL;
  }
}

void SiteMarks::drawTether(Canvas& canvas, const Body& anchor, const Sites::Site& site, Place at) const {
  const SimView& sim = view.sim;
  const float ax = sim.camera.wx(anchor.x), ay = sim.camera.wy(anchor.y), r = sim.screenRadius(anchor);
  const float dx = at.x - ax, dy = at.y - ay, d = std::hypot(dx, dy);
  // Both are fractions of the way from the anchor's centre: the line starts at the world's rim and
  // stops short of the craft. With a radius of 40, a distance of 74 and density 1, it runs from
  // 0.54 to 0.84. The distance can't be zero, as placeOf adds at least 34 units to the radius.
  const float from = r / d, to = 1 - 12 * spread(site) * sim.density / d;
  Paint& paint = view.sim.fillPaint;
  paint.style = Paint::STROKE;
  paint.strokeWidth = 0.6f * sim.density;
  paint.color = Color::withAlpha(Tone::ATTENTION, 0x44);
  canvas.drawLine(ax + dx * from, ay + dy * from, ax + dx * to, ay + dy * to, paint);
  paint.style = Paint::FILL;
}

// Below, left or above, in short where there is no room for all of it.
void SiteMarks::label(Canvas& canvas, const Sites::Site& site, Place at) const {
  SimView& sim = view.sim;
  const float dp = sim.density, size = 9 * dp, h = halfSize(site) * dp;
  std::string status = "ready";
  if (!site.ready()) {
    status = std::to_string(int(std::floor(site.frac() * 100 + 0.5))) + "%";
    if (Sites::stalled(view.civ(), site)) status += " · waiting";
  }
  const std::string whole = std::string(Civ::KIND_NAMES[size_t(site.kind)]) + " · " + status;
  // The full text tries all three places before the short one gets a turn; if neither fits, the
  // site goes without a label.
  for (const std::string& text : {whole, status}) {
    sim.textPaint.textSize = size;
    const float w = sim.textPaint.measureText(text);
    const std::array<Place, 3> places{{{at.x - w / 2, at.y + h + 14 * dp},
                                       {at.x - h - 6 * dp - w, at.y + 3 * dp},
                                       {at.x - w / 2, at.y - h - 8 * dp}}};
    // The search stops at the first success, which matters because labelRoom also claims the room
    // it finds.
    const auto free =
        std::ranges::find_if(places, [&](Place p) { return Traffic::labelRoom(sim, text, p.x, p.y, size); });
    if (free == places.end()) continue;
    // The places are left edges of the text, so the alignment must match.
    sim.textPaint.textAlign = Paint::LEFT;
    sim.textPaint.color = statusColor(site);
    canvas.drawText(text, free->x, free->y, sim.textPaint);
    return;
  }
}

// ---- galaxy map

void SiteMarks::drawMap(MapPen& pen) const {
  constexpr Argb CRANE = 0xFFDCE2EC;
  const auto& sites = view.civ().sites;
  for (auto site = sites.begin(); site != sites.end(); ++site) {
    if (!pen.valid(site->system)) continue;
    // Earlier sites of the same star push the badge right by 13 units each, so the third stands at
    // 37. Counting by list order keeps the slots steady whatever is in view.
    const auto before =
        std::count_if(sites.begin(), site, [&](const Sites::Site& s) { return s.system == site->system; });
    const auto at = pen.offset(pen.at(site->system), 13 * float(before) + 11, -11);
    if (!pen.plane.shows(at, 8 * pen.dp)) continue;
    pen.disc(at, 7, 0xCC10141E);
    pen.ring(at, 5.5f, 1.6f, 0x44FFFFFF);
    // Progress starts at the top, at -90 degrees; a quarter built gives an arc of 90, and a ready
    // site closes the ring.
    pen.arc(at, 5.5f, 1.6f, statusColor(*site), -90, 360 * (site->ready() ? 1 : float(site->frac())));
    const auto stroke = [&](float x0, float y0, float x1, float y1) {
      pen.line(pen.offset(at, x0, y0), pen.offset(at, x1, y1), 0.8f, CRANE);
    };
    // A small crane: mast, jib, rope and foot.
    stroke(-2, 2.6f, -2, -2.4f);
    stroke(-2.8f, -2.4f, 2.8f, -2.4f);
    stroke(2, -2.4f, 2, -0.4f);
    stroke(-3, 2.6f, 1, 2.6f);
  }
}

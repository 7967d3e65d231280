// The bar at the top: where and when the player is, the stocks with their daily change, and the way to maps
// and menus.
#include <algorithm>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/pages/pages.h"
#include "ui/theme.h"

namespace {

constexpr Argb BAR = 0xCC0B1020, IN_DEBT = 0xD9401018;
constexpr Argb DIM = 0x99FFFFFF, PAUSED = 0xFFFFC870;
constexpr int STOCKS = 6;

struct BarButton {
  int id;
  Icon::Id icon;
  std::string_view label;
  // Menu, Galaxy and Guide keep PAGE_COUNT; only Goals and Launches are compared with a page of
  // their own.
  int page = Pages::PAGE_COUNT;  // lit while it is open
};
constexpr BarButton MENU{Cmd::PAUSE_MENU, Icon::GRID, "Menu"}, GALAXY{Cmd::GALAXY, Icon::GALAXY, "Galaxy"},
    GOALS{Cmd::OPEN_GOALS, Icon::FLAG, "Goals", Pages::GOALS}, GUIDE{Cmd::GUIDE, Icon::BOOK, "Guide"},
    LAUNCHES{Cmd::SCHEDULE_LAUNCH, Icon::ROCKET, "Launches", Pages::LAUNCHES};

// Relies on the materials standing in an unbroken run in the enumeration.
bool hasMaterials(int resource) { return resource >= Civ::STRUCTURALS && resource <= Civ::EXOTICS; }

}  // namespace

// A dot in its colour and the amount above, the daily change below. Its left edge is that of the dot.
void CivHud::drawStock(Sheet& sheet, int resource, const RectF& slot) {
  SimView& sim = view.sim;
  const Civ& civ = view.civ();
  const float dp = sim.density, middle = slot.centerY();
  const auto r = size_t(resource);
  const double stock = civ.res[r], rate = civ.rate[r];

  sim.fillPaint.color = Civ::resColor(civ.species, resource);
  sheet.drawCircle(slot.left + 4 * dp, middle - 7 * dp, 3 * dp, sim.fillPaint);
  // Room kept for the arrow: in a slot of 60 dp the amount gets 36 dp instead of 48.
  const float marked = hasMaterials(resource) ? 12 * dp : 0;
  const std::string amount = Civ::fmt(stock);
  sim.label(sheet, amount, slot.left + 10 * dp, middle - 3 * dp, slot.width() - 12 * dp - marked, 12 * dp,
            resource == Civ::CREDITS && stock < 0 ? Tone::BAD : 0xFFFFFFFF, true);
  // Measured bold, as the label drew it, and at the size the label left in textPaint. The arrow is
  // placed by this width.
  sim.textPaint.fakeBold = true;
  const float end = slot.left + 10 * dp + sim.textPaint.measureText(amount);
  sim.textPaint.fakeBold = false;
  // A slot under 48 dp drops the unit. Rates within a millionth of zero count as no change and
  // stay pale, so a tiny remainder does not turn them red or green.
  sim.label(sheet, Civ::fmtRate(rate) + (slot.width() >= 48 * dp ? "/d" : ""), slot.left + dp,
            middle + 11 * dp, slot.width() - 4 * dp, 9 * dp,
            rate < -1e-6  ? 0xFFFF8080
            : rate > 1e-6 ? 0xFF8BE38B
                          : 0x88FFFFFF);
  if (!hasMaterials(resource)) return;

  // Leads to the materials that make it up.
  sim.btn(Cmd::OPEN_MATERIALS + resource, Kind::PLATE, Icon::NONE, {}, false, slot);
  const float x = end + 8 * dp, y = middle - 9 * dp;
  // The path is a member used for each arrow, so the last one has to be cleared first.
  arrow.reset();
  arrow.moveTo(x - 3 * dp, y);
  arrow.lineTo(x + 3 * dp, y);
  arrow.lineTo(x, y + 3.5f * dp);
  arrow.close();
  sim.fillPaint.color = 0x88FFFFFF;
  sheet.drawPath(arrow, sim.fillPaint);
}

void CivHud::drawStocks(Sheet& sheet, const RectF& strip) {
  // Goes in before the slots, whose plates for materials lie over parts of it.
  view.sim.btn(Cmd::OPEN_EMPIRE, Kind::PLATE, Icon::NONE, {}, false, strip);
  const float width = strip.width() / STOCKS;
  for (int r = 0; r < STOCKS; ++r) {
    const float x = strip.left + float(r) * width;
    drawStock(sheet, r, {x, strip.top, x + width, strip.bottom});
  }
}

void CivHud::drawWideBar(Sheet& sheet) {
  SimView& sim = view.sim;
  const float dp = sim.density, w = float(sim.width), top = 6 * dp, bottom = 46 * dp;
  sim.fillPaint.color = view.civ().inDebt ? IN_DEBT : BAR;
  sheet.drawRoundRect({8 * dp, top, w - 8 * dp, bottom}, 12 * dp, 12 * dp, sim.fillPaint);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, bottom + 2 * dp);

  const float side = 30 * dp;
  // Buttons are set from the right edge leftward, so the first in the list stands outermost. Five
  // of them leave right at w - 187 dp for the rest of the bar.
  float right = w - 13 * dp;
  for (const BarButton& b : {MENU, GALAXY, GOALS, LAUNCHES, GUIDE}) {
    sim.btn(b.id, Kind::ROUND, b.icon, {}, view.pages->open == b.page, right - side, top + 5 * dp, right,
            top + 5 * dp + side);
    right -= side + 4 * dp;
  }
  right -= 4 * dp;

  float left = 14 * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  // Taking off 294 dp keeps at least 264 dp for the stocks. At a width of 640 dp, right is 453,
  // the name gets 159, and the six stocks get 44 each.
  if (const float room = std::min(190 * dp, right - 294 * dp); room >= 70 * dp) {
    sim.label(sheet, sim.sceneName, 20 * dp, top + 17 * dp, room, 14 * dp, 0xFFFFFFFF, true);
    sim.label(sheet, (sim.paused ? "PAUSED · " : "") + sim.calendar(), 20 * dp, top + 31 * dp, room,
              9.5f * dp, sim.paused ? PAUSED : DIM);
    left = 30 * dp + room;
    sim.fillPaint.color = 0x22FFFFFF;
    sheet.drawRect(left - 6 * dp, top + 8 * dp, left - 5 * dp, bottom - 8 * dp, sim.fillPaint);
  }
  drawStocks(sheet, {left, top, right, bottom});
}

void CivHud::drawNarrowBar(Sheet& sheet) {
  SimView& sim = view.sim;
  const Civ& civ = view.civ();
  const float dp = sim.density, w = float(sim.width), bottom = sim.topBarH;
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, bottom);

  float right = w - 8 * dp;
  for (const BarButton& b : {MENU, GALAXY, GOALS, GUIDE, LAUNCHES}) {
    // Launches comes last in this list, so leaving the loop drops it alone. drawMainPanel uses the
    // same limit of 450 dp for its Schedule button.
    if (b.id == LAUNCHES.id && w < 450 * dp) break;
    sim.btn(b.id, Kind::BAR, b.icon, b.label, view.pages->open == b.page, right - 50 * dp, 4 * dp, right,
            bottom - 4 * dp);
    right -= 50 * dp;
  }

  const float x = 14 * dp, room = right - 20 * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, sim.sceneName, x, 24 * dp, room, 17 * dp, 0xFFFFFFFF, true);
  sim.textPaint.fakeBold = true;
  const float mark = x + sim.textPaint.measureText(sim.sceneName) + 10 * dp;
  sim.textPaint.textSize = 11 * dp;
  // PAUSED goes beside the name if it ends at least 6 dp short of the buttons, else into the date
  // line, never both.
  const bool beside = sim.paused && mark + sim.textPaint.measureText("PAUSED") <= right - 6 * dp;
  sim.textPaint.fakeBold = false;
  if (beside) sim.label(sheet, "PAUSED", mark, 24 * dp, room, 11 * dp, PAUSED, true);
  const bool below = sim.paused && !beside;
  const std::string date = sim.calendar() + (below ? "  ·  PAUSED" : "");
  const std::string full = std::string(Civ::ERA_NAMES[size_t(civ.age())]) + "  ·  " + date;
  sim.fitText(full, room, 11.5f * dp);
  // If era and date together would shrink below 8 dp, the era is left out and the date is drawn
  // alone.
  sim.label(sheet, sim.textPaint.textSize < 8 * dp ? date : full, x, 42 * dp, room, 11.5f * dp,
            below ? PAUSED : DIM);

  // The same width as in drawMainPanel, so the strip and the panel line up. It ends 36 dp under
  // the bar, which layOut counts on.
  const float half = std::min(w - 16 * dp, 980 * dp) / 2;
  const RectF strip(w / 2 - half, bottom + 2 * dp, w / 2 + half, bottom + 36 * dp);
  sim.fillPaint.color = civ.inDebt ? IN_DEBT : BAR;
  sheet.drawRoundRect(strip, 10 * dp, 10 * dp, sim.fillPaint);
  drawStocks(sheet, {strip.left + 5 * dp, strip.top, strip.right, strip.bottom});
}

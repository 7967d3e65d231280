/*
 * Shows the tools as cards in a scrolling list grouped by category, with a sound switch and a
 * close button above it. A layout pass places and draws the cards clipped to the list, then the
 * header's buttons unclipped. A tap comes back through command() as a card's id, from which the
 * tool's number is recovered, and the menu closes before the tool is picked.
 */
#include "sandbox/hud/powers_menu.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "ui/command_ids.h"
#include "ui/scroll_bar.h"
#include "ui/theme.h"

void PowersMenu::layOut() {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const float pw = std::min(w - 16 * dp, 860 * dp), left = (w - pw) / 2, top = std::max(16 * dp, 0.08f * h);
  panel = {left, top, left + pw, h - 8 * dp};
  const RectF& p = panel;
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, p);
  list = {p.left + 12 * dp, top + 60 * dp, p.right - 12 * dp, p.bottom - 10 * dp};
  sim.fillPaint.color = 0xB0000000;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  sim.panel(sheet, p, 0xF20B1022, 22 * dp);
  sim.textPaint.textAlign = Paint::LEFT;
  // The width leaves out the header's buttons: the text ends 220 dp from the panel's right edge
  // and the sound switch begins at 208.
  sim.label(sheet, "Powers", p.left + 20 * dp, p.top + 37 * dp, pw - 240 * dp, 20 * dp, 0xFFFFFFFF, true);
  sim.label(sheet, "Pick one, then use it on the sky", p.left + 20 * dp, p.top + 53 * dp, pw - 240 * dp,
            11 * dp, 0x80FFFFFF);

  // Buttons from this index on belong to the list. They are added while listArea is set and drawn
  // under the clip; those of the header come after both have ended.
  const int first = sim.btnCount;
  sim.listArea = list;
  // A card needs 160 dp and a gap of 8 beside all but the last, so 8 is added before dividing by
  // 168. A list of 836 dp gives 5 columns of 160.8 dp.
  const int columns = std::max(2, int(std::floor((list.width() + 8 * dp) / (168 * dp))));
  const float card = (list.width() - 8 * dp * float(columns - 1)) / float(columns);
  float y = list.top - listScroll;
  for (size_t c = 0; c < sim.CATEGORIES.size(); ++c) {
    sim.btn(0, Kind::HEAD, Icon::NONE, sim.CATEGORIES[c].name, false, list.left, y, list.right, y + 30 * dp)
        .color = sim.CATEGORIES[c].color;
    y += 30 * dp;
    int column = 0;
    for (int tool : sim.CATEGORIES[c].tools) {
      // The row breaks before a card, not after one, so a category that exactly fills its last row
      // leaves no empty row.
      if (column == columns) column = 0, y += 72 * dp;
      const float x = list.left + float(column++) * (card + 8 * dp);
      // Cards out of sight get no button, but x has already moved the column on, so the rows and
      // the full height come out the same.
      if (y + 64 * dp <= list.top || y >= list.bottom) continue;
      const SimView::Tool& row = sim.TOOLS[size_t(tool)];
      sim.btn(Cmd::POWER_CARD + tool, Kind::POWER_CARD, row.icon, row.name, tool == sim.tools.tool, x, y,
              x + card, y + 64 * dp)
          .sub = row.description;
    }
    y += 76 * dp;
  }
  sim.listArea.setEmpty();
  sheet.save();
  sheet.clipRect({list.left - 4 * dp, list.top, list.right + 4 * dp, list.bottom});
  sim.drawBtns(sheet, first);
  sheet.restore();
  // Adding the scroll back gives the end of the unscrolled content: 900 dp of it in a list of 600
  // can scroll by 300.
  listMost = std::max(0.0f, y + listScroll - list.bottom);
  listScroll = std::min(listScroll, listMost);
  drawScrollBar(sim, sheet, list, p.right, listScroll, listMost);

  const int last = sim.btnCount;
  const float close = p.right - 50 * dp;
  sim.btn(Cmd::POWERS_CLOSE, Kind::ROUND, Icon::CROSS, {}, false, close, top + 10 * dp, close + 40 * dp,
          top + 50 * dp);
  const bool audible = sim.options.volMaster > 0.001f;
  sim.btn(Cmd::SOUND_TOGGLE, Kind::SWITCH, Icon::NONE, "Sound", audible, close - 158 * dp, top + 10 * dp,
          close - 8 * dp, top + 50 * dp)
      .sub =
      audible ? std::to_string(int(std::floor(sim.options.volMaster * 100 + 0.5f))) + "% master" : "Muted";
  sim.drawBtns(sheet, last);
}

void SimView::drawPowerCard(Canvas& canvas, const Btn& card, bool pressed) const {
  const float dp = density, y = card.rect.centerY(), left = card.rect.left;
  // The card carries no category, so its tool number is taken from the id to look one up.
  const Argb color = CATEGORIES[size_t(categoryOf(card.id - Cmd::POWER_CARD))].color;
  fillPaint.style = Paint::FILL;
  fillPaint.color = card.active ? 0x402A6AB0 : pressed ? 0x30FFFFFF : 0x14FFFFFF;
  canvas.drawRoundRect(card.rect, 14 * dp, 14 * dp, fillPaint);
  if (card.active) outline(canvas, card.rect, VantrelTheme::ORANGE, 14 * dp, 1.5f * dp);
  fillPaint.color = Color::withAlpha(color, 0x30);
  canvas.drawCircle(left + 30 * dp, y, 19 * dp, fillPaint);
  icons.draw(canvas, card.icon, color, left + 30 * dp, y, 10 * dp);
  const float room = card.rect.right - left - 66 * dp;
  textPaint.textAlign = Paint::LEFT;
  // Set before wrap(), which measures with it, and equal to the size the lines are drawn in.
  textPaint.textSize = 11 * dp;
  const auto lines = wrap(card.sub, room);
  // A longer description lifts the name to keep the block near the middle: two lines stand at y +
  // 6.5 and y + 20.
  float base = y - (lines.size() > 1 ? 10 : 3) * dp;
  label(canvas, card.label, left + 58 * dp, base, room, 14 * dp, 0xFFFFFFFF, true);
  base += 3 * dp;
  for (const auto& line : lines) {
    label(canvas, line, left + 58 * dp, base += 13.5f * dp, room, 11 * dp, 0x99FFFFFF);
  }
}

bool PowersMenu::touch(const MotionEvent& event) {
  // Only a press beside the panel closes it; a drag that began inside may leave it.
  const bool outside = event.action == MotionEvent::DOWN && !panel.contains(event.x(), event.y());
  return outside ? back() : Screen::touch(event);
}

bool PowersMenu::command(int id) {
  switch (id) {
    case Cmd::POWERS_CLOSE: return back();
    case Cmd::SOUND_TOGGLE: toggleSound(); return true;
    default:
      if (id < Cmd::POWER_CARD) return false;
      close();
      sim.pickTool(id - Cmd::POWER_CARD);
      return true;
  }
}

void PowersMenu::toggleSound() {
  float& master = sim.options.volMaster;
  // The volume is kept as it is zeroed, so 0.35 comes back as 0.35. The kept value is static and
  // outlasts the menu; before any switching off it is 1.
  if (master > 0.001f)
    volumeBefore = std::exchange(master, 0.0f);
  else
    master = volumeBefore > 0.001f ? volumeBefore : 1;
  sim.applyVolumes();
  sim.saveOptions();
  sim.toast(master > 0.001f ? "Sound on" : "Sound off. Volume sliders are in Options");
}

/*
 * Gives the menu pages their common frame: a backdrop, a title bar with the way back, and a
 * clipped column that scrolls. A page calls top first, since beginList starts below the bar height
 * set there, and draws its rows before endList, which lifts the clip and works out how far the
 * list can scroll.
 */
#include "sandbox/menus/menu.h"

#include <algorithm>

#include "ui/command_ids.h"
#include "ui/scroll_bar.h"

void Menu::drawBehind(Canvas& canvas) const {
  canvas.drawColor(0xFF02030A);
  sim.drawBackground(canvas);
}

bool Menu::command(int id) { return id == Cmd::BACK && back(); }

void Menu::top(std::string_view title) {
  const float dp = sim.density;
  sim.topBarH = 56 * dp;
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = 0xA803040B;  // or bright stars stand between the letters
  sheet.drawRect(0, 0, float(sim.width), float(sim.height), sim.fillPaint);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, float(sim.width), sim.topBarH);
  const Btn& back =
      sim.btn(Cmd::BACK, Kind::ROUND, Icon::LEFT, title, false, 8 * dp, 7 * dp, 50 * dp, 49 * dp);
  sim.drawTopShade(sheet);
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, title, 60 * dp, sim.topBarH / 2 + 7 * dp, float(sim.width) - 80 * dp, 19 * dp, 0xFFFFFFFF,
            true);
  sim.drawBtn(sheet, back);
}

void Menu::beginList(float mostWidth, float bottomMargin) {
  const float dp = sim.density, column = std::min(float(sim.width) - 24 * dp, mostWidth * dp);
  const float left = (float(sim.width) - column) / 2;
  list = {left, sim.topBarH + 6 * dp, left + column, float(sim.height) - bottomMargin * dp};
  sim.listArea = list;
  sheet.save();
  sheet.clipRect({list.left - 4 * dp, list.top, list.right + 4 * dp, list.bottom});
}

void Menu::endList(float contentHeight) {
  sheet.restore();
  sim.listArea.setEmpty();
  // Content of 900 in a list of 600 scrolls by 300 at most, and shorter content not at all. The
  // rows are already drawn by now, so a corrected scroll shows from the next layout on.
  listMost = std::max(0.0f, contentHeight - list.height());
  listScroll = std::min(listScroll, listMost);
  drawScrollBar(sim, sheet, list, list.right + 10 * sim.density, listScroll, listMost);
}

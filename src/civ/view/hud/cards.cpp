/*
 * Draws the frame shared by the cards and returns its rectangle, in which the caller places what
 * it adds. The text is wrapped first, because the card grows upward from its fixed foot with the
 * number of lines.
 */
#include "civ/view/hud/cards.h"

#include <algorithm>

#include "sandbox/sim_view.h"
#include "ui/command_ids.h"

RectF Cards::open(Sheet& sheet, const Look& look, std::string_view title, std::string_view text, float more) {
  const float dp = sim.density, w = std::min(column - 16 * dp, 980 * dp), room = w - 24 * dp;
  sim.textPaint.textSize = 12 * dp;
  const auto lines = sim.wrap(text, room);
  // Three lines and no extra room make a card of 84 + 48 = 132 dp.
  const float left = (column - w) / 2, top = bottom - (84 + more + 16 * float(lines.size())) * dp;
  const RectF card(left, top, left + w, bottom);
  sim.fillPaint.color = look.fill;
  sheet.drawRoundRect(card, 14 * dp, 14 * dp, sim.fillPaint);
  sim.outline(sheet, card, look.edge, 14 * dp, 1.2f * dp);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, card);

  sim.textPaint.textAlign = Paint::LEFT;
  const float x = left + 12 * dp;
  sim.label(sheet, title, x, top + 20 * dp, room, 11 * dp, look.title, true);
  float y = top + 40 * dp;
  for (const std::string& line : lines) {
    sim.label(sheet, line, x, y, room, 12 * dp, 0xFFFFFFFF);
    y += 16 * dp;
  }
  return card;
}

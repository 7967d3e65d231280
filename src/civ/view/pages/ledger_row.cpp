/*
 * Places text, shapes and buttons on one card of the open page. Positions come in as interface
 * units and are multiplied by the display density; shapes and buttons also get the card's corner
 * added, while text is handed over relative to the card. The constructor takes the card from the
 * page, and everything after that is measured from it. A subject given with of() is attached to
 * buttons made later, so it has to be set first.
 */
#include "civ/view/pages/ledger_row.h"

#include "civ/view/civ_view.h"

// Members are initialised in the order they are declared: pages must be ready before card, and dp
// comes after it, which is why the height is scaled by view.sim.density here.
LedgerRow::LedgerRow(CivView& view, Argb color, float height)
    : view(view),
      pages(*view.pages),
      card(pages.card(color, height * view.sim.density)),
      dp(view.sim.density) {}

bool LedgerRow::visible() const { return pages.visible(card); }
float LedgerRow::width() const { return card.width() / dp; }
float LedgerRow::height() const { return card.height() / dp; }

void LedgerRow::title(std::string_view text, float x, float y, float size, float maxWidth, Argb color) {
  pages.cardText(card, text, color, true, x * dp, y * dp, size, maxWidth * dp);
}

void LedgerRow::text(std::string_view text, float x, float y, float size, float maxWidth, Argb color) {
  pages.cardText(card, text, color, false, x * dp, y * dp, size, maxWidth * dp);
}

void LedgerRow::dot(Argb color, float x, float y, float radius) {
  // Shapes go straight to the sheet, so they check for a row out of sight themselves.
  if (!visible()) return;
  view.sim.fillPaint.color = color;
  pages.sheet->drawCircle(card.left + x * dp, card.top + y * dp, radius * dp, view.sim.fillPaint);
}

void LedgerRow::icon(Icon::Id which, Argb color, float x, float y, float size) {
  if (!visible()) return;
  view.sim.icons.draw(*pages.sheet, which, color, card.left + x * dp, card.top + y * dp, size * dp);
}

void LedgerRow::bar(Argb color, float left, float top, float right, float bottom) {
  // A bar of no length, such as an empty share, draws nothing.
  if (!visible() || right <= left) return;
  view.sim.fillPaint.color = color;
  // Half the height gives fully round ends: from 10 to 16 the radius is 3 units.
  const float round = (bottom - top) / 2 * dp;
  pages.sheet->drawRoundRect(
      {card.left + left * dp, card.top + top * dp, card.left + right * dp, card.top + bottom * dp}, round,
      round, view.sim.fillPaint);
}

void LedgerRow::arrow() { title("›", width() - 20, height() / 2 + 6, 16, 12, 0x66FFFFFF); }

void LedgerRow::tap(int id) { pages.tapArea(id, card); }

void LedgerRow::button(int id, const Pages::Button& button, float left, float top, float right,
                       float bottom) {
  // Without a subject an entry already stored for this id is left as it is.
  if (!subject.empty()) pages.subjects[id] = subject;
  pages.button(id, button,
               {card.left + left * dp, card.top + top * dp, card.left + right * dp, card.top + bottom * dp});
}

void LedgerRow::actions(float top, float bottom, float buttonWidth,
                        std::initializer_list<Action> fromTheRight) {
  // Works leftwards from 8 units inside the edge. In a row of 400 with buttons of 74, the first
  // action spans 318 to 392 and the second 239 to 313, so the first in the list is the rightmost.
  float right = width() - 8;
  for (const Action& a : fromTheRight) {
    button(a.id, {a.label, Icon::NONE, false, a.enabled}, right - buttonWidth, top, right, bottom);
    right -= buttonWidth + 5;
  }
}

/*
 * Opens a card of help when a button is held, and repeats a trade while its button is held. Each
 * frame's buttons register their texts after forget() has emptied the old ones. press() notes the
 * time and whether the touch is on a trade, frame() acts on both, and release() tells whether it
 * has traded. A press that has traded opens no card, and an open card stops the trades.
 */
#include "civ/view/pages/help_cards.h"

#include <algorithm>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/deals.h"
#include "civ/view/pages/help_screen.h"
#include "civ/view/pages/merchants.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"

namespace {

// Help falls due 20 ms before the first trade, so a button with both normally shows its card. If
// one late frame finds both due, the trade runs first and the card stays shut.
constexpr int64_t HOLD_MS = 450, FIRST_TRADE_MS = 470;
constexpr size_t MOST_ROWS = 100;
constexpr int IGNORED = -2;  // a touch that does nothing more

}  // namespace

void HelpCards::add(int id, std::string_view title, std::string_view body) {
  cards[id] = {std::string(title), std::string(body)};
}

void HelpCards::infoRow(std::string_view title, std::string_view body) {
  if (rows.size() >= MOST_ROWS) return;
  SimView& sim = view.sim;
  Pages& pages = *view.pages;
  const float dp = sim.density;
  // Taken before the push, so the number less INFO_ROW is the row's index, as onUi expects.
  const int id = Cmd::INFO_ROW + int(rows.size());
  rows.push_back({std::string(title), std::string(body)});
  const RectF row = pages.card(0x10FFFFFF, 30 * dp);
  pages.tapArea(id, row);
  add(id, title, body);
  // Registered first, then skipped if out of sight: leaving earlier would shift the numbers of the
  // rows after it.
  if (!pages.visible(row)) return;
  const float x = row.left + 16 * dp, y = row.centerY();
  sim.fillPaint.style = Paint::STROKE;
  sim.fillPaint.strokeWidth = 1.2f * dp;
  sim.fillPaint.color = 0xAA9DB4FF;
  pages.sheet->drawCircle(x, y, 7 * dp, sim.fillPaint);
  // The paints are shared, so style and alignment are put back after use.
  sim.fillPaint.style = Paint::FILL;
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(*pages.sheet, "i", x, y + 3.5f * dp, 12 * dp, 10 * dp, 0xFF9DB4FF, true);
  sim.textPaint.textAlign = Paint::LEFT;
  const float half = row.height() / 2;
  pages.cardText(row, title, 0xCC9DB4FF, false, 30 * dp, half + 4 * dp, 11, row.width() - 50 * dp);
  pages.cardText(row, "›", 0x669DB4FF, true, row.width() - 18 * dp, half + 5 * dp, 14, 12 * dp);
}

// ---- the touch

void HelpCards::press() {
  pressedAt = kx_time_uptime_ms();
  traded = false;
  tradeId = dealOf(view.sim.pressedId) ? view.sim.pressedId : -1;
  tradeAt = pressedAt + FIRST_TRADE_MS;
}

bool HelpCards::release() {
  pressedAt = 0;
  tradeId = -1;
  // Hands the flag over and clears it, so it counts for one release.
  return std::exchange(traded, false);
}

void HelpCards::frame() {
  repeatTrade();
  openHeld();
}

void HelpCards::forget() {
  cards.clear();
  rows.clear();
}

void HelpCards::openHeld() {
  SimView& sim = view.sim;
  // A pressedAt of 0 means that no touch is down.
  if (open() || traded || sim.pressedId <= 0 || sim.touch.dragged || !pressedAt) return;
  const auto held = cards.find(sim.pressedId);
  if (held == cards.end() || kx_time_uptime_ms() - pressedAt < HOLD_MS) return;
  show(held->second);
  sim.pressedId = IGNORED;
}

// ---- trades, with the market or a merchant

std::optional<Deal> HelpCards::dealOf(int id) const {
  const bool merchant = view.pages->open == Pages::MERCHANT;
  // The merchant's page needs a partner to trade with; otherwise only the supply page has deals.
  if (merchant ? !view.merchants->partner() : view.pages->open != Pages::SUPPLY) return {};
  return Deals::of(id, merchant ? Cmd::MERCHANT_GOODS : Cmd::MARKET_TRADE);
}

bool HelpCards::tradeOnce() {
  Trader* merchant = view.pages->open == Pages::MERCHANT ? view.merchants->partner() : nullptr;
  return Market::trade(view.civ(), merchant, *dealOf(tradeId)).done();
}

// Faster and faster while the button is held.
void HelpCards::repeatTrade() {
  SimView& sim = view.sim;
  if (tradeId < 0 || open() || sim.touch.dragged || sim.pressedId != tradeId || !dealOf(tradeId)) return;
  const int64_t now = kx_time_uptime_ms();
  // A late frame catches up on missed trades, eight at most.
  for (int i = 0; i < 8 && tradeAt <= now; ++i) {
    if (!tradeOnce()) {
      // A failed trade ends the repeating until the next press.
      tradeId = -1;
      return;
    }
    traded = true;
    // The gap shrinks as the hold goes on: 190 - 470 / 28 = 174 ms at first, 90 after 2800 ms, and
    // 45 from 4060 ms.
    tradeAt += std::max<int64_t>(190 - std::max<int64_t>(now - pressedAt, 0) / 28, 45);
  }
  // Still far behind after eight trades, the backlog is dropped rather than made in a burst.
  if (now - tradeAt > 190) tradeAt = now + 45;
}

// ---- the card

void HelpCards::show(const Card& which) {
  // A copy, since forget() empties cards and rows while the card is open.
  card = which;
  view.sim.screens.raise<HelpScreen>(view);
}

bool HelpCards::close() {
  const bool was = open();
  card = {};
  return was;
}

bool HelpCards::onUi(int id) {
  if (id == Cmd::HELP_CLOSE) return close(), true;
  const int row = id - Cmd::INFO_ROW;
  if (row < 0 || row >= int(MOST_ROWS)) return false;
  // A number whose row is gone is still taken as handled.
  if (row < int(rows.size())) show(rows[size_t(row)]);
  return true;
}

void HelpCards::layOut(Sheet& sheet) {
  SimView& sim = view.sim;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height), size = 12.5f * dp;
  const RectF screen{0, 0, w, h};
  sim.fillPaint.color = 0x88000000;
  sheet.drawRect(screen, sim.fillPaint);
  // Covers the whole screen, so a tap anywhere closes.
  sim.btn(Cmd::HELP_CLOSE, Kind::PLATE, Icon::NONE, {}, false, screen);

  const float cw = std::min(w - 32 * dp, 520 * dp);
  sim.textPaint.textSize = size;
  const auto lines = sim.wrap(card.body, cw - 36 * dp);
  // Ten lines of 17.5 dp and 84 for the rest give 259 dp; a long text stops 80 dp short of the
  // screen's height.
  const float ch = std::min(h - 80 * dp, 84 * dp + float(lines.size()) * size * 1.4f);
  const RectF box{(w - cw) / 2, (h - ch) / 2, (w + cw) / 2, (h + ch) / 2};
  sim.panel(sheet, box, 0xF7121C36, 16 * dp);
  sim.textPaint.textAlign = Paint::LEFT;
  const float x = box.left + 18 * dp;
  sim.label(sheet, card.title, x, box.top + 30 * dp, cw - 36 * dp, 15 * dp, 0xFFFFFFFF, true);
  float y = box.top + 56 * dp;
  for (const std::string& line : lines) {
    // Lines that would run into the hint at the bottom are cut off.
    if (y > box.bottom - 24 * dp) break;
    sim.label(sheet, line, x, y, cw - 36 * dp, size, 0xDDFFFFFF);
    y += size * 1.4f;
  }
  sim.textPaint.textAlign = Paint::RIGHT;
  sim.label(sheet, "tap anywhere to close", box.right - 14 * dp, box.bottom - 9 * dp, cw - 36 * dp, 9.5f * dp,
            0x669DB4FF);
  sim.textPaint.textAlign = Paint::LEFT;
}

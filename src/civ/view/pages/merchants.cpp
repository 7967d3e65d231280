/*
 * Presents docked merchants to the player as a card and a trading page, and answers the Stage
 * callbacks through which Traders runs the visits. The constructor hooks the card and the page
 * into the view. Trade on the card stores the visitor's seed in partnerSeed and opens the page;
 * from then on the page and its goods buttons look the partner up by that seed each time, so a
 * merchant who has gone simply isn't found. The card and its two buttons both go through
 * offering(), which picks the first merchant in the list that qualifies.
 */
#include "civ/view/pages/merchants.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/cards.h"
#include "civ/view/pages/deals.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/pages.h"
#include "civ/view/traffic/traffic.h"
#include "platform/platform.h"

namespace {

// Rounds to the nearest day but never below one: 2.5 gives 3, and 0.2 gives 1 rather than 0, so a
// merchant still docked isn't shown with no time left.
int daysLeft(const Trader& t) { return std::max(1, int(std::floor(t.stayLeft + 0.5))); }

}  // namespace

// Both drawers capture this, so the object has to stay at its address for as long as the view may
// call them, and view.cards and view.pages must exist before it is built.
Merchants::Merchants(CivView& view) : view(view) {
  view.cards->all.push_back([this](Sheet& sheet) { return drawCard(sheet); });
  view.pages->contents[Pages::MERCHANT] = {[this] { drawPage(); }, {}};
  // Without the asset, closers keeps whatever it held before.
  if (const auto file = kx_fs_read_asset("trader_lines.txt"))
    traders.closers = Traders::readLines({reinterpret_cast<const char*>(file->data()), file->size()});
}

Civ& Merchants::civ() const { return view.civ(); }
MerchantShips& Merchants::ships() const { return view.traffic->merchants; }

// ---- visits

bool Merchants::hasShip(const Trader& t) const { return ships().of(t); }

// Behind the map nobody would see it land.
bool Merchants::docked(const Trader& t) {
  // With the map open, spawn is still called and told that nobody watches, but the answer is false
  // whatever it returns. In a system that isn't on show spawn isn't called at all.
  const bool unseen = view.sim.mapOpen();
  return t.at == view.shownSystem() && ships().spawn(t, unseen) && !unseen;
}

// Closes the page only when its own partner leaves with the traded flag set. Otherwise the page
// stays open, and drawPage says that the merchant has left once partner() finds nobody. The ship
// is sent off in either case.
void Merchants::departed(const Trader& t, bool traded) {
  if (traded && t.seed == partnerSeed && view.pages->open == Pages::MERCHANT) view.pages->open = Pages::NONE;
  ships().leave(t);
}

// Null when no trader has the seed or when the one found has a negative place. The pointer goes
// into civ().traders, so fetch it anew rather than keep it while that list may change.
Trader* Merchants::partner() const {
  const auto t = std::ranges::find(civ().traders, partnerSeed, &Trader::seed);
  return t == civ().traders.end() || t->at < 0 ? nullptr : &*t;
}

Trader* Merchants::offering() const {
  for (Trader& t : civ().traders) {
    // A bargain or wanted index of 0 or less means there is nothing to name on the card, so such a
    // merchant is passed over.
    if (t.at < 0 || !Traders::open(t) || t.bargain <= 0 || t.wanted <= 0) continue;
    const MerchantShips::Ship* ship = ships().of(t);
    // A ship on show holds the card back until it has landed; a merchant without a ship is offered
    // at once.
    if (!ship || ship->state == MerchantShips::LANDED) return &t;
  }
  return nullptr;
}

// ---- the card

bool Merchants::drawCard(Sheet& sheet) {
  const Trader* t = offering();
  if (!t) return false;
  SimView& sim = view.sim;
  const bool trading = t->state == Traders::TRADING;
  std::string title = "MERCHANT VESSEL · " + upper(t->ship);
  if (t->at != view.shownSystem()) title += " · " + upper(civ().systemName(t->at));
  // Taken before anything of the card is added, so that drawBtns below gets the index where the
  // card's own buttons start.
  const int before = sim.btnCount;
  const RectF card = view.cards->open(
      sheet, {0xF0181208, Color::withAlpha(Tone::ATTENTION, 0xAA), Tone::ATTENTION}, title,
      trading ? fmt::format("Still docked on {} for another {}.", t->dockWorld, count(daysLeft(*t), "day"))
              : t->pitch,
      14);
  // The label and buttons are measured up from the card's bottom edge, so they keep their place
  // however tall the text makes the card.
  const float dp = sim.density, middle = card.centerX(), bottom = card.bottom;
  const auto& names = Civ::resNames(civ().species);
  sim.label(sheet,
            fmt::format("Bargain: {}  ·  Wants: {}", names[size_t(t->bargain)], names[size_t(t->wanted)]),
            card.left + 12 * dp, bottom - 56 * dp, card.width() - 24 * dp, 11 * dp, 0xFFFFE08A);

  sim.btn(Cmd::MERCHANT_TRADE, Kind::PILL, Icon::PLUS, "Trade", true, card.left + 10 * dp, bottom - 44 * dp,
          middle - 4 * dp, bottom - 8 * dp);
  sim.btn(Cmd::MERCHANT_DISMISS, Kind::PILL, Icon::CROSS, trading ? "Done" : "Decline", false,
          middle + 4 * dp, bottom - 44 * dp, card.right - 10 * dp, bottom - 8 * dp);
  sim.drawBtns(sheet, before);
  return true;
}

// ---- the page

void Merchants::drawPage() {
  const Trader* t = partner();
  if (!t) return view.pages->text("The merchant has left.", Tone::ATTENTION, false, 12);
  view.pages->heading(t->ship + " · " + t->captain);
  view.pages->text(fmt::format("Docked on {} for {}. Prices are fixed for this visit; stock is limited.",
                               t->dockWorld, count(daysLeft(*t), "more day")),
                   Tone::PLAIN, false, 11);
  for (int r = Civ::FOOD; r <= Civ::EXOTICS; ++r) drawGoods(*t, r);
}

void Merchants::drawGoods(const Trader& t, int resource) {
  const Civ& civ = view.civ();
  const auto r = size_t(resource);
  const bool bargain = resource == t.bargain, wanted = resource == t.wanted;
  // A bargain takes precedence over a wanted good, both in this tint and in the tag below.
  LedgerRow row(view,
                bargain  ? 0x2A8BE38B
                : wanted ? Color::withAlpha(Tone::ATTENTION, 0x2A)
                         : Tone::TABLE_CARD,
                92);
  if (!row.visible()) return;
  const float w = row.width();
  row.dot(Civ::resColor(civ.species, resource), 16, 18, 5);
  row.title(fmt::format("{}  ·  you have {}", Civ::resNames(civ.species)[r], Civ::fmt(civ.res[r])), 28, 22,
            13, 0.55f * w - 28);
  // The name ends at 0.55 of the width and the tag runs from 0.58 to 0.98. In a row 400 wide that
  // is 220 for the name's end and 232 to 392 for the tag.
  const float tag = 0.58f * w, tagRoom = 0.4f * w;
  if (resource == Civ::EXOTICS)
    row.text("Same as the market", tag, 22, 11, tagRoom);
  else if (bargain)
    row.title("BARGAIN", tag, 22, 11, tagRoom, Tone::GOOD);
  else if (wanted)
    row.title("WANTED · pays a premium", tag, 22, 11, tagRoom, Tone::ATTENTION);
  else if (const int slot = t.carried(resource); slot >= 0)
    row.text("Cargo from " + t.cargoName[size_t(slot)], tag, 22, 11, tagRoom);
  // The price functions are named from the player's side: what the merchant buys at is
  // traderSellPrice. Room and stock are rounded down, so 3.9 left shows as 3 and no unit is
  // promised that isn't there in full.
  row.text(fmt::format(
               "They buy at {:.2f} ({:.0f} left)  ·  sell at {:.2f} ({:.0f} left)  ·  market {:.2f} / {:.2f}",
               civ.traderSellPrice(t, resource), std::floor(t.room[r]), civ.traderBuyPrice(t, resource),
               std::floor(t.stock[r]), civ.sellPrice(resource), civ.buyPrice(resource)),
           28, 42, 10, w - 40, 0xAAFFFFFF);
  // The 42 is a margin of 12 at each edge and three gaps of 6, which fits four buttons: in a row
  // 402 wide each is 90 wide, and the last one ends at 390.
  const float width = (w - 42) / 4;
  for (int k = 0; k < Deals::BUTTONS; ++k) {
    // The id carries both resource and button: resource 2 with button 3 is the base plus 23.
    // Deals::of has to decode the same scheme, and k must stay below 10 or ids of neighbouring
    // goods would collide.
    const int id = Cmd::MERCHANT_GOODS + 10 * resource + k;
    const Deal deal = *Deals::of(id, Cmd::MERCHANT_GOODS);
    const float left = 12 + float(k) * (width + 6);
    row.button(id, {Deals::label(deal), Deals::icon(deal), false, Market::possible(civ, &t, deal)}, left, 52,
               left + width, 84);
  }
}

// ---- commands

bool Merchants::onUi(int id) {
  // Relies on the order of the command numbers: goods first, then MERCHANT_TRADE, with
  // MERCHANT_DISMISS as the last.
  if (id < Cmd::MERCHANT_GOODS || id > Cmd::MERCHANT_DISMISS) return false;
  if (id < Cmd::MERCHANT_TRADE) {
    const auto deal = Deals::of(id, Cmd::MERCHANT_GOODS);
    // A tap that comes after the partner has left, or an id that decodes to no deal, does nothing
    // but still counts as handled.
    if (Trader* t = partner(); t && deal) view.show(Market::trade(civ(), t, *deal));
    return true;
  }
  Trader* t = offering();
  if (!t) return true;
  if (id == Cmd::MERCHANT_DISMISS) return view.show(Traders::dismiss(*t)), true;
  Traders::greet(*t);
  // Must be set before the page is shown, because drawPage finds its merchant only through this
  // seed.
  partnerSeed = t->seed;
  view.pages->show(Pages::MERCHANT);
  return true;
}

// The Supply page: what the home port trades, the stockpiles of every system, and the lines between them.
#include <fmt/format.h>

#include <set>

#include "civ/rules/supply/freight_line.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/deals.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/page_contents.h"
#include "civ/view/pages/supply_pages.h"

namespace {

// Draws one resource's card: name and stock on the left, prices on the right, and a row of trade
// buttons below. The port buys exotics but never sells them, so their card gets no buying price
// and only the first two deals.
void drawGoods(CivView& view, int resource) {
  const Civ& civ = view.civ();
  LedgerRow row(view, Tone::TABLE_CARD, 70);
  if (!row.visible()) return;
  const bool buyable = resource != Civ::EXOTICS;  // only merchants sell those
  row.dot(Civ::resColor(civ.species, resource), 16, 18, 5);
  row.title(fmt::format("{}  ·  {}", Civ::resNames(civ.species)[size_t(resource)],
                        Civ::fmt(civ.res[size_t(resource)])),
            28, 22, 13, 0.52f * row.width() - 36);
  const double sell = civ.sellPrice(resource);
  row.text(buyable ? fmt::format("sell {:.2f}  ·  buy {:.2f} cr", sell, civ.buyPrice(resource))
                   : fmt::format("sell {:.2f} cr  ·  buy from merchants", sell),
           0.52f * row.width(), 22, 11, 0.45f * row.width(), 0xAAFFFFFF);

  // The 42 is a margin of 12 on each side and three gaps of 6. A row 420 wide gives buttons of
  // 94.5, and the fourth ends at 408. Exotics keep the same quarter width, so their two buttons
  // line up with those of the other goods.
  const float width = (row.width() - 42) / 4;
  for (int k = 0; k < (buyable ? 4 : 2); ++k) {
    // The id packs the resource and the deal together: resource 2 with k = 3 is MARKET_TRADE + 23.
    // Deals::of unpacks it both here and in marketUi, and its result is used unchecked here, so it
    // has to know every id made in this loop.
    const int id = Cmd::MARKET_TRADE + 10 * resource + k;
    const Deal deal = *Deals::of(id, Cmd::MARKET_TRADE);
    const float left = 12 + float(k) * (width + 6);
    row.button(id, {Deals::label(deal), Deals::icon(deal), false, Market::possible(civ, nullptr, deal)}, left,
               32, left + width, 62);
  }
}

void drawMarket(CivView& view) {
  view.pages->heading("Galactic market");
  if (!view.civ().hasPort(view.civ().homeSys)) {
    view.pages->text("Trading needs a spaceport in your home system.", Tone::ATTENTION, false, 12);
    return;
  }
  view.help->infoRow(
      "How the market works",
      "Sell surplus for credits or buy what you lack. Prices move with every trade and recover "
      "over time. Exotics can be sold here, but only visiting merchants sell them.");
  for (int r = Civ::FOOD; r <= Civ::EXOTICS; ++r) drawGoods(view, r);
}

// ---- freight lines

void drawSystemLine(CivView& view, const Colony& colony, bool joined) {
  const Civ& civ = view.civ();
  const bool port = civ.hasPort(colony.sys), linked = joined && port;
  LedgerRow row(view, Tone::TABLE_CARD, 54);
  const float room = row.width() - 150;
  row.title(colony.sysName, 14, 22, 13, room);
  row.text(linked ? "Linked to your network"
           : port ? "Spaceport ready · not linked"
                  : "Needs a spaceport first",
           14, 40, 11, room, linked ? Tone::GOOD : Tone::ATTENTION);
  // Only a system with a port that isn't linked yet gets a button. Before the Jump Drive it is
  // still shown, but disabled.
  if (linked || !port || !row.visible()) return;
  const int id = Cmd::OPEN_FREIGHT + colony.sys;
  row.button(id, {"Open line", Icon::BOXED_PLUS, false, civ.has(Tech::JUMP_DRIVE)}, row.width() - 132, 9,
             row.width() - 10, 45);
  view.help->add(id, "Open a freight line to " + colony.sysName, view.pages->supply->lineText(colony.sys));
}

void drawLines(CivView& view) {
  const Civ& civ = view.civ();
  view.pages->heading("Lines");
  if (!civ.has(Tech::JUMP_DRIVE)) {
    view.pages->text(
        "Research the Jump Drive to open freight lines. Until then, colonies in star systems without a "
        "linked spaceport stockpile their goods locally.",
        Tone::PLAIN, false, 11);
  }
  const std::set<int> linked = civ.linkedSystems();
  // The home system starts out as listed, so it gets no row. The insert succeeds once per system,
  // so three colonies in one system give a single row, named after the first of them.
  std::set<int> listed{civ.homeSys};
  for (const Colony& colony : civ.colonies) {
    if (listed.insert(colony.sys).second) drawSystemLine(view, colony, linked.contains(colony.sys));
  }
}

}  // namespace

void PageContents::market(CivView& view) {
  drawMarket(view);
  view.pages->supply->overview();
  drawLines(view);
  view.pages->ledgers->lines();
}

bool PageContents::marketUi(CivView& view, int id) {
  // Offsets 0 to 8999 from OPEN_FREIGHT are taken as system ids, so no other command may lie in
  // that range. An id that is neither a line nor a deal returns false, and Pages::onUi goes on to
  // ask the next page.
  if (const int system = id - Cmd::OPEN_FREIGHT; system >= 0 && system < 9000) {
    view.show(FreightLine::open(view.civ(), system));
    return true;
  }
  const auto deal = Deals::of(id, Cmd::MARKET_TRADE);
  if (deal) view.show(Market::trade(view.civ(), nullptr, *deal));
  return deal.has_value();
}

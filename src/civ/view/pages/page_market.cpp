// The Supply page: what the home port trades, the stockpiles of every system, and the lines between them.
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <set>
#include <string>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/page_contents.h"
#include "civ/view/pages/supply_pages.h"

namespace {

struct Trade {
  std::string_view label;
  double amount;
  bool buys;
};
constexpr std::array<Trade, 4> TRADES{
    {{"Sell 10", 10, false}, {"Sell 50", 50, false}, {"Buy 10", 10, true}, {"Buy 50", 50, true}}};

constexpr Civ::Cost LINE_COST{60, 0, 80, 60, 0};
constexpr int LINE_REACH = 3;  // jumps

// ---- the market

bool possible(const Civ& civ, int resource, const Trade& trade) {
  return trade.buys ? civ.res[Civ::CREDITS] >= civ.buyPrice(resource) * trade.amount
                    : civ.res[size_t(resource)] >= trade.amount;
}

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

  const float width = (row.width() - 42) / 4;
  for (int k = 0; k < (buyable ? 4 : 2); ++k) {
    const Trade& trade = TRADES[size_t(k)];
    const int id = Cmd::MARKET_TRADE + 10 * resource + k;
    const float left = 12 + float(k) * (width + 6);
    row.button(id, {trade.label, trade.buys ? 21 : 22, false, possible(civ, resource, trade)}, left, 32,
               left + width, 62);
    view.help->add(id, trade.label, view.pages->supply->tradeText(resource, k));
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
  if (linked || !port || !row.visible()) return;
  const int id = Cmd::OPEN_FREIGHT + colony.sys;
  row.button(id, {"Open line", 45, false, civ.has(Tech::JUMP_DRIVE)}, row.width() - 132, 9, row.width() - 10,
             45);
  view.help->add(id, "Open a freight line to " + colony.sysName, view.pages->supply->lineText(colony.sys));
}

void drawLines(CivView& view) {
  const Civ& civ = view.civ();
  view.pages->heading("Lines");
  if (!civ.has(Tech::JUMP_DRIVE)) {
    view.pages->text(
        "Research the Jump Drive to open freight lines. Until then, colonies in star systems without a "
        "linked "
        "spaceport stockpile their goods locally.",
        Tone::PLAIN, false, 11);
  }
  const std::set<int> linked = civ.linkedSystems();
  std::set<int> listed{civ.homeSys};
  for (const Colony& colony : civ.colonies) {
    if (listed.insert(colony.sys).second) drawSystemLine(view, colony, linked.contains(colony.sys));
  }
}

void openFreight(CivView& view, int to) {
  Civ& civ = view.civ();
  if (!civ.inGalaxy(to)) return;
  if (!civ.has(Tech::JUMP_DRIVE)) return view.sim.toast("Freight lines need the Jump Drive");
  const Supply::Port start = Supply::nearestPort(civ, to);
  if (start.jumps > LINE_REACH) return view.sim.toast("No linked spaceport within 3 jumps");
  if (!civ.afford(LINE_COST)) return view.sim.toast(civ.missing(LINE_COST));
  civ.pay(LINE_COST);
  civ.freight.push_back({start.system, to, start.jumps});
  view.sim.toast("Freight line opened to " + civ.systemName(to) + " · goods now flow to your network");
}

// ---- trades

void trade(CivView& view, int resource, const Trade& trade) {
  Civ& civ = view.civ();
  const std::string name = lower(Civ::resNames(civ.species)[size_t(resource)]);
  const double credits = civ.res[Civ::CREDITS], stock = civ.res[size_t(resource)];
  if (!(trade.buys ? civ.buy(resource, trade.amount) : civ.sell(resource, trade.amount)))
    return view.sim.toast(trade.buys ? "Not enough credits" : "Not enough " + name);
  view.sim.toast(fmt::format("{} {} {} · credits {} → {} · {} {} → {}", trade.buys ? "Bought" : "Sold",
                             Civ::fmt(trade.amount), name, Civ::fmt(credits), Civ::fmt(civ.res[Civ::CREDITS]),
                             name, Civ::fmt(stock), Civ::fmt(civ.res[size_t(resource)])));
  if (!trade.buys || resource != Civ::FOOD || civ.shortageSeen != 1) return;
  civ.shortageSeen = 2;
  view.say("Food is on its way to your worlds. Farms are the lasting fix: tap a world and upgrade its Farm");
}

}  // namespace

void PageContents::market(CivView& view) {
  drawMarket(view);
  view.pages->supply->overview();
  drawLines(view);
  view.pages->ledgers->lines();
}

bool PageContents::marketUi(CivView& view, int id) {
  if (const int system = id - Cmd::OPEN_FREIGHT; system >= 0 && system < 2000) {
    openFreight(view, system);
    return true;
  }
  const int resource = (id - Cmd::MARKET_TRADE) / 10, button = id - Cmd::MARKET_TRADE - 10 * resource;
  if (id < Cmd::MARKET_TRADE || resource < Civ::FOOD || resource > Civ::EXOTICS ||
      button >= int(TRADES.size()))
    return false;
  trade(view, resource, TRADES[size_t(button)]);
  return true;
}

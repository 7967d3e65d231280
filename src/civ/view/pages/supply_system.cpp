// The supply page of one star system: its stock, what it builds and waits for, and the lines that bring it.
#include <algorithm>
#include <cmath>

#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/supply/supply_orders.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/supply_pages.h"
#include "world/catalogue/materials.h"
#include "world/galaxy/wilds.h"

namespace {

// Bound to the runs of ids in onUi(): 100 for raising, cancelling and rushing, 50 for cancelling
// sites.
constexpr size_t MOST_ROWS = 100, MOST_SITES = 50;

std::string amountOf(double amount, int material) {
  return Civ::fmt(amount) + " " + lower(Materials::KEY_NAMES[size_t(material)]);
}

std::string rushLabel(const Supply::Load& load) {
  return "Rush · " + Civ::fmt(Supply::rushFuel(load)) + " fuel";
}

std::string progressOf(const Supply::Load& load) {
  // Indexed by eventKind, so the order must match the kinds, and a new kind needs its words here
  // or the lookup runs past the end. The first adds nothing.
  constexpr std::array<std::string_view, 7> EVENTS{"",
                                                   " · struck by a rock",
                                                   " · hit by pirates",
                                                   " · sheltered from a storm",
                                                   " · salvaged after an engine failure",
                                                   " · found extra cargo",
                                                   " · plundered by pirates"};
  std::string text = Supply::days(load.daysLeft);
  if (load.rushed) text += " · rushed";
  if (load.eventDone) text += EVENTS[size_t(load.eventKind)];
  return text;
}

constexpr std::array<Argb, 3> DANGER_COLOR{Tone::PLAIN, Tone::ATTENTION, Tone::BAD};  // by level

}  // namespace

// Draws the sections from the top down. The lists needs and loads are emptied and filled again on
// the way, and the row commands read them until the next frame. With no system chosen nothing is
// drawn and the lists stay as they were.
void SupplyPages::systemSupply() {
  if (system < 0) return;
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  view.help->infoRow(
      "How supply works",
      "Builds here use only this system's stock. What's short comes along your lines: freight "
      "lines, freighter runs and star-base links between your home, spaceports and star bases, "
      "nearest spare stock first.");
  const bool hub = Supply::hub(civ, system);
  // Two cases share this note: no spaceport, or a spaceport that no line reaches. Reachability is
  // asked only where there is a spaceport, and home is exempt from both.
  if (system != civ.homeSys && (!hub || !Supply::reachable(civ, system))) {  // lines begin at home
    pages.text(hub ? "No line reaches this system yet: open one under Lines in the Supply tab."
                   : "No spaceport here: no line can reach this system yet.",
               Tone::ATTENTION, false, 11.5f);
    pages.cursorY += 6 * view.sim.density;
  }
  waterRow();

  if (const auto sites = Sites::in(civ, system); !sites.empty()) {
    pages.heading("Construction");
    // The place i becomes part of the cancel button's id, and cancelSite() uses it on a fresh
    // Sites::in() of the same system.
    for (size_t i = 0; i < std::min(sites.size(), MOST_SITES); ++i) siteCard(*sites[i], int(i));
  }

  pages.heading("Stock");
  // Every material has a row, even with none in stock, because this is where it is ordered or
  // given a level.
  for (int material = 0; material < int(Materials::KEYS); ++material) stockRow(material);

  pages.heading("Needs");
  needs.clear();
  for (const Supply::Req& req : civ.supplyReqs)
    if (req.system == system && needs.size() < MOST_ROWS) needRow(req);
  if (needs.empty())
    pages.text(
        "Nothing needed. A build that's short orders what it needs; you can order more or keep a stock level "
        "above.",
        Tone::IDLE, false, 11);

  pages.heading("Incoming");
  // Handled like needs: loadRow() adds the id, and only loads bound for this system count.
  loads.clear();
  for (const Supply::Load& load : civ.supplyLoads)
    if (load.to == system && loads.size() < MOST_ROWS) loadRow(load);
  if (loads.empty()) pages.text("Nothing on its way.", Tone::IDLE, false, 11);

  pages.heading("Lines");
  lineRows();
  // These totals belong to the whole civilization, not to this system. Losses are mentioned only
  // from one unit up.
  std::string sum = Civ::fmt(civ.supplyDelivered) + " units delivered by your lines so far";
  if (civ.supplyLost >= 1) sum += ", " + Civ::fmt(civ.supplyLost) + " lost on the way";
  pages.text(sum + ".", 0x77FFFFFF, false, 10.5f);
}

void SupplyPages::waterRow() {
  Civ& civ = view.civ();
  const std::string status = Strand::line(civ, system);
  // An empty status means there is nothing to say about water here, so no row is made at all.
  if (status.empty()) return;
  const bool cutOff = Strand::stranded(civ, system) || Strand::outpostIn(civ, system);
  const Supply::Load* water = Supply::soonest(civ, system, Civ::WATER);
  // Rushing is offered only to a system that is cut off and has water under way. Otherwise the row
  // just informs.
  const bool canRush = cutOff && water;

  LedgerRow row(view, cutOff ? Color::withAlpha(Tone::BAD, 0x33) : Tone::CARD, 58);
  // The button begins 140 from the right edge, and the text gives up 150 for it. Without a button
  // it gives up only two margins of 14.
  const float w = row.width(), room = w - (canRush ? 150 : 28);
  row.title(status, 14, 24, 11.5f, room, cutOff ? Tone::BAD : Tone::ATTENTION);
  row.text(water    ? "Water on its way · " + Supply::days(water->daysLeft)
           : cutOff ? "No water on its way yet"
                    : "Keeps " + Civ::fmt(Strand::RESERVE) + " days of water on order",
           14, 44, 10.5f, room);
  // Water that is already rushed keeps its button but can't be pressed again.
  if (canRush)
    row.button(Cmd::RUSH_WATER, {rushLabel(*water), Icon::NONE, false, !water->rushed}, w - 140, 10, w - 10,
               48);
}

void SupplyPages::siteCard(const Sites::Site& site, int index) {
  const Civ& civ = view.civ();
  // Only materials with a need get a line in the card. The loop below must skip by the same test,
  // or the lines and the height of the card no longer agree.
  const int materials = int(std::ranges::count_if(site.need, [](double need) { return need > 0; }));
  const bool ready = site.ready();
  // 58 for the two lines of text and the margins, and 16 for each material: three materials make
  // 106. The bars start at 52, so the last line ends at 100.
  LedgerRow row(view, ready ? 0x2235D07F : Tone::CARD, float(16 * materials + 58));
  if (!row.visible()) return;
  row.of(site.id);
  const float w = row.width();
  // Asked for the system, so all sites here show the same next delivery.
  const double next = Supply::nextArrival(civ, system);
  row.title(Sites::status(civ, site), 14, 20, 12, w - 120, ready ? Tone::GOOD : Tone::WHITE);
  row.text(ready      ? "Ready: press Launch in this system"
           : next > 0 ? "Next delivery " + Supply::days(next)
                      : "Nothing on its way yet",
           14, 37, 10.5f, w - 120);
  row.button(Cmd::SITE_CANCEL + index, {"Cancel"}, w - 104, 10, w - 10, 46);

  float top = 52;
  for (size_t m = 0; m < site.need.size(); ++m) {
    if (site.need[m] <= 0) continue;
    // The part already built in, at most 1 even if the site holds more than it needs. Dividing is
    // possible because materials without a need were skipped above.
    const double done = std::min(1.0, site.have[m] / site.need[m]);
    // The part that this system's stock could fill, held to what is still missing so that the bar
    // can't run past its end. With a need of 40, 10 on site and 20 in stock, done is 0.25 and here
    // 0.5; with 50 in stock here would be 0.75.
    const double here = std::min(1 - done, civ.matStockOf(system, int(m)) / site.need[m]);
    const float left = 110, right = w - 120, length = right - left;
    row.text(Materials::KEY_NAMES[m], 14, top + 9, 10, 92, 0xBBFFFFFF);
    row.bar(0x22FFFFFF, left, top + 2, right, top + 10);
    // Runs from the left edge through both parts, and the bar for done is then drawn over its
    // beginning. Swapped, this one would cover it.
    row.bar(0x88FFC060, left, top + 2, left + float(done + here) * length, top + 10);
    row.bar(Tone::GOOD, left, top + 2, left + float(done) * length, top + 10);
    row.text(Civ::fmt(site.have[m]) + " / " + Civ::fmt(site.need[m]), w - 112, top + 9, 10, 100);
    top += 16;
  }
}

void SupplyPages::stockRow(int key) {
  LedgerRow row(view, Tone::CARD, 58);
  // Out of view, the help texts below aren't composed either. The ids come from the material, so
  // skipped rows change nothing for the others.
  if (!row.visible()) return;
  const Civ& civ = view.civ();
  const float w = row.width(), button = 0.25f * w;
  const double stock = civ.matStockOf(system, key), coming = Supply::incoming(civ, system, key);
  const auto rates = civ.matRate.find(system);
  // A system without an entry has a rate of 0, which the text below leaves out, as it does
  // anything under 0.05 a day either way.
  const double rate = rates == civ.matRate.end() ? 0 : rates->second[size_t(key)];
  std::string text = Civ::fmt(stock);
  if (std::abs(rate) >= 0.05) text += " " + Civ::fmtRate(rate) + "/d";
  if (coming > 0.5) text += " · " + Civ::fmt(coming) + " coming";
  row.title(Materials::KEY_NAMES[size_t(key)], 14, 21, 12.5f, 0.4f * w);
  row.text(text, 14, 40, 10.5f, 0.42f * w);

  const std::string name = lower(Materials::KEY_NAMES[size_t(key)]);
  const double kept = Supply::keepOf(civ, system, key);
  const int keep = Cmd::KEEP_LEVEL + key, order = Cmd::ORDER_MATERIAL + key;
  // Two buttons of a quarter of the width stand at the right. At a width of 400 this one runs from
  // 186 to 282 and the order button from 290 to 390, while the text on the left ends at 182. It
  // shows as selected while a level is kept.
  row.button(keep, {kept > 0 ? "Keep " + Civ::fmt(kept) : "Keep: off", Icon::NONE, kept > 0},
             w - 2 * button - 14, 10, w - button - 18, 48);
  // The tenth and the quarter are only words here; nothing in this code computes with them, so
  // they have to follow the supply rules by hand.
  view.help->add(keep, "Keep a stock level",
                 "Pick a level and this system orders " + name +
                     " once a tenth of it is missing (a quarter of a dry world's water); what's already "
                     "coming counts. Stock held for a level isn't sent to other systems.");
  // Can't be pressed without a spaceport. Its help is added all the same and ends with a note on
  // the system's reach.
  row.button(order,
             {"Order " + Civ::fmt(SupplyOrders::ONE_ORDER), Icon::NONE, false, Supply::hub(civ, system)},
             w - button - 10, 10, w - 10, 48);
  view.help->add(order, "Order " + amountOf(SupplyOrders::ONE_ORDER, key),
                 "Asks your lines for " + Civ::fmt(SupplyOrders::ONE_ORDER) +
                     " more, from the nearest system with some spare. Stock here: " + Civ::fmt(stock) +
                     " → " + Civ::fmt(stock + SupplyOrders::ONE_ORDER) + " once it lands. " +
                     Wilds::cap1(Supply::reachNote(civ, system)) + ".");
}

void SupplyPages::needRow(const Supply::Req& req) {
  LedgerRow row(view, Tone::CARD, 54);
  // Taken before the push, so it is the place this order's id gets. With two orders listed already
  // it is 2, and raiseNeed(2) finds this one. Orders out of view are pushed too, which keeps the
  // places right.
  const int index = int(needs.size());
  needs.push_back(req.id());
  if (!row.visible()) return;
  row.of(needs.back());
  const float w = row.width();
  std::string text =
      amountOf(req.amount, req.material) + " · " + std::string(Supply::P_NAME[size_t(req.purpose)]);
  // A negative source means there is no system to name.
  if (req.source >= 0) text += " · from " + view.civ().systemName(req.source);
  row.title(text, 14, 21, 12, w - 120);
  // Green only while on its way; every other kind is plain here, without the attention color that
  // the overview uses.
  row.text(req.status.text.empty() ? "Waiting for the next day's dispatch" : req.status.text, 14, 40, 10.5f,
           w - 120, req.status.kind == Supply::Status::ON_ITS_WAY ? Tone::GOOD : Tone::PLAIN);
  // Greyed out when the rules allow no further raise, while cancelling is possible for every
  // order.
  row.button(Cmd::ORDER_RAISE + index, {"▲", Icon::NONE, false, Supply::canRaise(req)}, w - 104, 10, w - 58,
             44);
  row.button(Cmd::ORDER_CANCEL + index, {"✕"}, w - 52, 10, w - 10, 44);
}

void SupplyPages::loadRow(const Supply::Load& load) {
  LedgerRow row(view, Tone::CARD, 50);
  const int index = int(loads.size());
  // Keeps the id rather than a pointer, as the load may have arrived by the time its button is
  // pressed; rushLoad() looks it up again.
  loads.push_back(load.id);
  if (!row.visible()) return;
  row.of(load.id);
  const float w = row.width();
  row.title(amountOf(load.amount, load.material) + " from " + view.civ().systemName(load.from), 14, 20, 12,
            w - 150);
  row.text(progressOf(load), 14, 38, 10.5f, w - 150);
  row.button(Cmd::LOAD_RUSH + index,
             {load.rushed ? "Rushed" : rushLabel(load), Icon::NONE, false, !load.rushed}, w - 140, 8, w - 10,
             42);
}

void SupplyPages::lineRows() {
  const Civ& civ = view.civ();
  bool any = false;
  for (const Supply::Edge& e : Supply::lines(civ)) {
    // This system may stand at either end of a line; the row names the other end.
    if (e.a != system && e.b != system) continue;
    any = true;
    const int other = e.a == system ? e.b : e.a;
    // Asked from the other end towards this system, the way incoming goods travel.
    const Supply::Danger danger = Supply::danger(civ, other, system);
    LedgerRow row(view, Tone::CARD, 44);
    row.title(
        civ.systemName(other) + " · " + count(e.jumps, "jump") + " · " + count(e.lines, "load") + " a day",
        14, 19, 12, row.width() - 28);
    // The level picks from three colors, so it has to stay within 0 to 2.
    row.text(danger.text, 14, 36, 10.5f, row.width() - 28, DANGER_COLOR[danger.level]);
  }
  if (!any)
    view.pages->text("None. Freight lines, freighter runs and star-base links all count.", Tone::IDLE, false,
                     11);
}

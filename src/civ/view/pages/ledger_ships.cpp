// The table of the player's ships: who they are, what they do, and the buttons that manage them.
#include <algorithm>

#include "civ/rules/fleet/ship_orders.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/picker/picker.h"
#include "platform/platform.h"

namespace {

// Equal to the count that onUi lists for each ship command, so every ship drawn has ids of its
// own.
constexpr size_t MOST_SHIPS = 400;
constexpr int64_t LIT_MS = 6000;

// The highest needs the player first.
enum ShipLevel : int { IDLE = -1, RUNNING, IN_SERVICE, STUCK };

// The order of the tests decides: a stuck ship counts as stuck even if it is also held for a
// convoy, and a refit or a hold comes before being away.
ShipLevel levelOf(const Vessel& v) {
  if (v.stuck()) return STUCK;
  if (v.refitDays > 0 || v.convoy) return IN_SERVICE;
  return v.away() ? RUNNING : IDLE;
}

Argb colorOf(ShipLevel level) {
  constexpr std::array<Argb, 4> COLORS{Tone::IDLE, Tone::GOOD, Tone::INFO, Tone::ATTENTION};
  // IDLE is -1, so subtracting it moves the levels to 0 to 3: STUCK, which is 2, picks the last
  // colour.
  return COLORS[size_t(level - IDLE)];
}

// Freighter · titanium, railgun · auto drive · 3 runs
std::string makeUp(const Vessel& v) {
  // A hull number outside 0 to 3 is shown as hull 0, so the name table is never read out of
  // bounds.
  const size_t hull = v.hull >= 0 && v.hull < 4 ? size_t(v.hull) : 0;
  std::string text = std::string(Logistics::V_NAME[size_t(v.kind)]) + " · " + lower(Hull::SHORT[hull]);
  // Weapon 0 and numbers outside the table are simply not mentioned.
  if (v.weapon > 0 && v.weapon < 4) text += ", " + lower(Weapon::SHORT[size_t(v.weapon)]);
  text += " · " + (v.drive < 0 ? "auto drive" : lower(Drive::SHORT[size_t(v.drive)]));
  if (v.runs > 0) text += " · " + count(v.runs, "run");
  return text;
}

std::string statusOf(const Civ& civ, const Vessel& v) {
  if (v.refitDays <= 0) return Logistics::status(civ, v);
  // The remaining time may be a fraction of a day; it is raised to at least 1, so 0.3 days doesn't
  // read as none.
  return "Refitting · back in " + wholeDays(std::max(1.0, v.refitDays));
}

}  // namespace

void Ledgers::ships() {
  const Civ& civ = view.civ();
  if (civ.vessels.empty()) return;
  view.pages->heading("Ships · " + std::to_string(civ.vessels.size()));
  header(SHIPS);
  const auto key = [&civ](size_t row, int column) -> Key {
    const Vessel& v = civ.vessels[row];
    switch (column) {
      case 1: return {double(v.kind)};
      // Ships without a route get 1 and the others 0, so in ascending order they gather at the
      // end. Among routed ships the numbers tie and the system's name decides.
      case 2: return {v.route() < 0 ? 1.0 : 0.0, v.route() < 0 ? "" : civ.systemName(v.route())};
      case 3: return {double(levelOf(v))};
      default: return {0, v.name};
    }
  };
  // The limit is applied before sorting, so ships past the first 400 are missing in any order.
  // What drawShip receives is the index into civ.vessels, which the button ids need, not the place
  // on the page.
  for (size_t row : inOrder(SHIPS, std::min(civ.vessels.size(), MOST_SHIPS), key)) drawShip(row);
}

void Ledgers::drawShip(size_t index) {
  const Civ& civ = view.civ();
  const Vessel& v = civ.vessels[index];
  // lit() runs while the arguments are worked out, before the card is laid, so the page's cursor
  // still marks the top of this row. It also runs before the visibility check, or a ship out of
  // sight could never be scrolled to.
  LedgerRow row(view, lit(v) ? Color::withAlpha(Tone::INFO, 0x33) : Tone::TABLE_CARD, 86);
  if (!row.visible()) return;
  row.of(v.name);
  const float w = row.width();
  const ShipLevel level = levelOf(v);
  row.dot(colorOf(level), 12, 18);
  row.title(v.name, 24, 22, 13, 0.36f * w);
  row.text(makeUp(v), 0.38f * w, 22, 10.5f, 0.6f * w, 0xBBFFFFFF);
  row.text(statusOf(civ, v), 24, 41, 10.5f, w - 36, level == STUCK ? Tone::ATTENTION : Tone::PLAIN);

  const bool docked = !v.away(), refitting = v.refitDays > 0, routed = v.route() >= 0;
  const std::string target = routed ? civ.systemName(v.route()) : "Route";
  // Keeps a button and its help together, so both are registered under the same id in the loop
  // below.
  struct Control {
    int id;
    Pages::Button button;
    std::string title, help;
  };
  const Control controls[] = {
      {Cmd::VESSEL_ROUTE,
       {target, Icon::NONE, routed},
       "Route",
       "Where " + v.name +
           " runs to and back. Tap to compare destinations: trip, fuel, the chance it comes back and what a "
           "run earns."},
      {Cmd::VESSEL_DRIVE,
       {v.drive < 0 ? "Auto" : Drive::SHORT[size_t(v.drive)], Icon::NONE, v.drive >= 0},
       "Drive",
       "Auto flies on the fastest drive whose fuel is stocked at the dock; pin one to always use it (the "
       "ship waits if its fuel runs out). Tap to compare."},
      {Cmd::VESSEL_REFIT,
       {refitting ? "Refitting" : "Refit", Icon::NONE, refitting, docked && !refitting},
       "Refit",
       "Swaps hull and weapon on a docked ship. Each new part costs its price less half the old one's, and "
       "the ship is out of service 4 days."},
      {Cmd::VESSEL_CONVOY,
       {"Hold", Icon::NONE, v.convoy},
       "Hold for a convoy",
       "Keeps " + v.name +
           " docked until 3 ships on its route are ready, then they leave together. Ships leaving within 2 "
           "days fly together; a convoy halves each ship's risk from belts and raiders."},
      {Cmd::VESSEL_SCRAP,
       {"Scrap", Icon::NONE, false, docked},
       "Scrap",
       "Breaks up a docked ship: " + Civ::fmt(ShipOrders::scrapValue(v)) +
           " structurals back, and its upkeep stops."},
  };
  // The 36 units are a margin of 8 on both sides and four gaps of 5. With w = 386 each of the five
  // buttons is 70 wide and the last ends at 378.
  const float width = (w - 36) / 5;
  float left = 8;
  for (const Control& c : controls) {
    row.button(c.id + int(index), c.button, left, 50, left + width, 80);
    view.help->add(c.id + int(index), c.title, c.help);
    left += width + 5;
  }
}

// ---- a ship that another page asks to see

void Ledgers::showShip(std::string_view vessel) {
  view.pages->show(Pages::FLEET);
  // The ship is remembered by name, since its row depends on the sorting. The flag asks for one
  // scroll, which lit() carries out when the row is next drawn.
  focus = {std::string(vessel), true, kx_time_uptime_ms()};
}

// Tells whether the row should be highlighted, and on the first match also scrolls the page to it.
// It must be called before the row's card is made.
bool Ledgers::lit(const Vessel& v) {
  if (v.name != focus.vessel || kx_time_uptime_ms() - focus.since >= LIT_MS) return false;
  if (focus.toScroll) {
    // Cleared at once, so the player can scroll away while the highlight lasts.
    focus.toScroll = false;
    Pages& pages = *view.pages;
    // Moves the row to 8 units below the top of the page area. At density 1, with scroll 0, the
    // area starting at 100 and the row at 700, the new scroll is 592. It never goes below 0.
    pages.scroll = std::max(0.0f, pages.scroll + pages.cursorY - pages.area.top - 8 * view.sim.density);
    // The limit is raised if need be, so that the new position lies within it.
    pages.scrollMax = std::max(pages.scrollMax, pages.scroll);
  }
  return true;
}

// ---- commands

void Ledgers::routeShip(size_t index) {
  // The list may have changed since the button was drawn, so the index is checked here and in the
  // handlers below. rerouteLine also relies on this check.
  if (index < view.civ().vessels.size()) view.picker->openRoute(view.civ().vessels[index]);
}

void Ledgers::driveShip(size_t index) {
  if (index < view.civ().vessels.size()) view.picker->openDrive(view.civ().vessels[index]);
}

void Ledgers::refitShip(size_t index) {
  const Civ& civ = view.civ();
  if (index >= civ.vessels.size()) return;
  const Vessel& v = civ.vessels[index];
  if (v.away() || v.refitDays > 0)
    view.say(Logistics::refitBlock(civ, v, v.hull, v.weapon));
  else
    view.picker->openRefit(v);
}

void Ledgers::holdShip(size_t index) {
  if (index >= view.civ().vessels.size()) return;
  Vessel& v = view.civ().vessels[index];
  // Passes the opposite of the present setting, so the same button starts and ends the hold.
  view.show(ShipOrders::holdForConvoy(v, !v.convoy));
}

void Ledgers::scrapShip(size_t index) {
  if (index < view.civ().vessels.size()) view.show(ShipOrders::scrap(view.civ(), view.civ().vessels[index]));
}

// The table of the lines between systems, whatever carries the goods.
#include <algorithm>
#include <string>

#include "civ/rules/supply/freight_line.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/supply_pages.h"

// Indexed by FreightLine::level(), as is RISKS below; both need one entry for each of the levels 0
// to 2, from best to worst.
static constexpr std::array<Argb, 3> COLORS{Tone::GOOD, Tone::ATTENTION, Tone::BAD};

static std::string figures(const FreightLine& line) {
  constexpr std::array<std::string_view, 3> RISKS{"low risk", "some risk", "high risk"};
  const std::string jumps = count(line.jumps, "jump") + " · ";
  // A stalled line moves nothing, so its loads and risk are left out and only the distance stays.
  if (line.stalled) return jumps + "stalled";
  return jumps + count(line.loads, "load") + " a day · " + std::string(RISKS[line.level()]);
}

// 2 freight lines · 1 freighter · star-base link
static std::string makeUp(const FreightLine& line) {
  std::string text;
  const auto add = [&text](const std::string& part) { text += (text.empty() ? "" : " · ") + part; };
  // A single freight line is named without a number, while freighters are counted from one
  // upwards.
  if (line.freightLines == 1) add("freight line");
  if (line.freightLines > 1) add(count(line.freightLines, "freight line"));
  if (line.freighters) add(count(line.freighters, "freighter"));
  if (line.baseLinks) add("star-base link");
  return text;
}

void Ledgers::lines() {
  const Civ& civ = view.civ();
  std::vector<FreightLine> all = FreightLine::all(civ);
  // Cleared before the early return, so that a button from an earlier drawing finds no line in
  // openLine or rerouteLine once the table is empty.
  shownLines.clear();
  if (all.empty()) {
    view.pages->text(
        "No lines yet. Freight lines, freighter runs and star-base links carry goods between your systems.",
        Tone::IDLE, false, 11);
    return;
  }
  header(LINES);
  const auto order = inOrder(LINES, all.size(), [&](size_t row, int column) -> Key {
    const FreightLine& line = all[row];
    switch (column) {
      case 1: return {double(line.jumps)};
      case 2: return {double(line.loads)};
      // A stalled line sorts by 2 instead of its risk. As long as risks stay below 2 it comes
      // first in descending order, which is how this column starts.
      case 3: return {line.stalled ? 2 : line.risk};
      // The zero character sorts below every other one, so lines are ordered by the first system's
      // name and only then by the second's.
      default: return {0, civ.systemName(line.low) + '\0' + civ.systemName(line.high)};
    }
  });
  // Keeps copies in the order shown. The button ids carry the place in this list, not the place in
  // what FreightLine::all returned.
  for (size_t row : order) shownLines.push_back(all[row]);
  for (size_t row = 0; row < std::min<size_t>(shownLines.size(), 200); ++row) drawLine(row);
}

void Ledgers::drawLine(size_t index) {
  LedgerRow row(view, Tone::TABLE_CARD, 58);
  if (!row.visible()) return;
  const Civ& civ = view.civ();
  const FreightLine& line = shownLines[index];
  // The buttons take 19% of the row up to 84 units: a row of 400 gives 76, one of 500 stops at 84
  // instead of 95.
  const float w = row.width(), button = std::min(84.0f, 0.19f * w);

  row.dot(COLORS[line.level()], 12, 18);
  row.title(civ.systemName(line.low) + " ⇄ " + civ.systemName(line.high), 24, 22, 12.5f, 0.55f * w - 24);
  row.text(figures(line), 0.57f * w, 22, 10.5f, 0.42f * w, Tone::CLEAR);
  std::string detail = makeUp(line);
  // The freighter's own reason for waiting, if it has one, replaces the make-up of the line. This
  // counts on a stalled line having a freighter, whose number indexes civ.vessels.
  if (line.stalled && !civ.vessels[size_t(line.freighter)].hold.empty())
    detail = civ.vessels[size_t(line.freighter)].hold;
  row.text(detail, 24, 42, 10.5f, w - 2 * button - 45, line.stalled ? Tone::BAD : Tone::PLAIN);

  const LedgerRow::Action open{Cmd::LINE_OPEN + int(index), "Open"};
  // A negative number means that no freighter flies the line, so there is nothing to reroute and
  // Open stands alone.
  if (line.freighter < 0) return row.actions(30, 52, button, {open});
  row.actions(30, 52, button, {open, {Cmd::LINE_REROUTE + int(index), "Reroute"}});
}

void Ledgers::openLine(size_t index) {
  if (index >= shownLines.size()) return;
  const FreightLine& line = shownLines[index];
  // Opens the end that is not the home system. If neither end is home, it is the high one.
  view.pages->supply->openSystem(line.high == view.civ().homeSys ? line.low : line.high);
}

void Ledgers::rerouteLine(size_t index) {
  if (index < shownLines.size() && shownLines[index].freighter >= 0)
    routeShip(size_t(shownLines[index].freighter));
}

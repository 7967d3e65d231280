#include "civ/view/pages/ledger_lines.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/supply_pages.h"

FreightLine::Level FreightLine::level() const {
  if (stalled || risk >= 0.06) return ALARMING;
  return risk >= 0.02 ? RISKY : SAFE;
}

std::vector<FreightLine> FreightLine::all(const Civ& civ) {
  std::vector<FreightLine> lines;
  std::map<std::pair<int, int>, size_t> places;
  const auto add = [&](int a, int b) -> FreightLine& {
    places[std::minmax(a, b)] = lines.size();
    FreightLine& line = lines.emplace_back();
    line.low = std::min(a, b);
    line.high = std::max(a, b);
    return line;
  };
  const auto between = [&](int a, int b) -> FreightLine* {
    const auto at = places.find(std::minmax(a, b));
    return at == places.end() ? nullptr : &lines[at->second];
  };

  for (const Supply::Edge& e : Supply::lines(civ)) {
    FreightLine& line = add(e.a, e.b);
    line.jumps = e.jumps;
    line.loads = e.lines;
  }
  for (const Freight& f : civ.freight)
    if (FreightLine* line = between(f.fromSys, f.toSys)) ++line->freightLines;
  for (const Civ::Link& l : civ.baseLinks())
    if (FreightLine* line = between(l.a, l.b)) ++line->baseLinks;

  for (size_t i = 0; i < civ.vessels.size(); ++i) {
    const Vessel& v = civ.vessels[i];
    if (v.kind != Vessel::FREIGHTER || v.target < 0 || v.target == v.home) continue;
    FreightLine* line = between(v.home, v.target);
    if (!line) {
      line = &add(v.home, v.target);
      line->jumps = std::max(0, War::jumps(civ, v.home, v.target));
      line->stalled = true;
    }
    ++line->freighters;
    if (line->freighter < 0) line->freighter = int(i);
  }

  for (FreightLine& line : lines) {
    if (!civ.galaxy) break;
    const Supply::Risk risk = Supply::risk(civ, line.low, line.high);
    line.risk = 1 - (1 - risk.rock) * (1 - risk.raid);
  }
  return lines;
}

// ---- the table

static constexpr std::array<Argb, 3> COLORS{Tone::GOOD, Tone::ATTENTION, Tone::BAD};

static std::string figures(const FreightLine& line) {
  constexpr std::array<std::string_view, 3> RISKS{"low risk", "some risk", "high risk"};
  const std::string jumps = count(line.jumps, "jump") + " · ";
  if (line.stalled) return jumps + "stalled";
  return jumps + std::to_string(line.loads) + (line.loads == 1 ? " load a day · " : " loads a day · ") +
         std::string(RISKS[line.level()]);
}

// 2 freight lines · 1 freighter · star-base link
static std::string makeUp(const FreightLine& line) {
  std::string text;
  const auto add = [&text](const std::string& part) { text += (text.empty() ? "" : " · ") + part; };
  if (line.freightLines == 1) add("freight line");
  if (line.freightLines > 1) add(count(line.freightLines, "freight line"));
  if (line.freighters) add(count(line.freighters, "freighter"));
  if (line.baseLinks) add("star-base link");
  return text;
}

void Ledgers::lines() {
  const Civ& civ = view.civ();
  std::vector<FreightLine> all = FreightLine::all(civ);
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
      case 3: return {line.stalled ? 2 : line.risk};
      default: return {0, civ.systemName(line.low) + '\0' + civ.systemName(line.high)};
    }
  });
  for (size_t row : order) shownLines.push_back(all[row]);
  for (size_t row = 0; row < std::min<size_t>(shownLines.size(), 200); ++row) drawLine(row);
}

void Ledgers::drawLine(size_t index) {
  LedgerRow row(view, Tone::TABLE_CARD, 58);
  if (!row.visible()) return;
  const Civ& civ = view.civ();
  const FreightLine& line = shownLines[index];
  const float w = row.width(), button = std::min(84.0f, 0.19f * w);

  row.dot(COLORS[line.level()], 12, 18);
  row.title(civ.systemName(line.low) + " ⇄ " + civ.systemName(line.high), 24, 22, 12.5f, 0.55f * w - 24);
  row.text(figures(line), 0.57f * w, 22, 10.5f, 0.42f * w, Tone::CLEAR);
  std::string detail = makeUp(line);
  if (line.stalled && !civ.vessels[size_t(line.freighter)].hold.empty())
    detail = civ.vessels[size_t(line.freighter)].hold;
  row.text(detail, 24, 42, 10.5f, w - 2 * button - 45, line.stalled ? Tone::BAD : Tone::PLAIN);

  const LedgerRow::Action open{Cmd::LINE_OPEN + int(index), "Open"};
  if (line.freighter < 0) return row.actions(30, 52, button, {open});
  row.actions(30, 52, button, {open, {Cmd::LINE_REROUTE + int(index), "Reroute"}});
}

void Ledgers::openLine(size_t index) {
  if (index >= shownLines.size()) return;
  const FreightLine& line = shownLines[index];
  view.pages->supply->openSystem(line.high == view.civ().homeSys ? line.low : line.high);
}

void Ledgers::rerouteLine(size_t index) {
  if (index < shownLines.size() && shownLines[index].freighter >= 0)
    routeShip(size_t(shownLines[index].freighter));
}

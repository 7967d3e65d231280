/*
 * Lists the pairs of systems that goods travel between, with what serves each pair and how risky
 * it is, and opens new freight lines. The supply network's edges lay down the pairs first; freight
 * lines, base links and freighters are then counted onto them, and risk is worked out last, once
 * the list is complete.
 */
#include "civ/rules/supply/freight_line.h"

#include <algorithm>
#include <map>
#include <utility>

#include "civ/rules/routes.h"
#include "civ/rules/supply/supply.h"

FreightLine::Level FreightLine::level() const {
  // Both limits are inclusive, and a stalled line is alarming however low its risk.
  if (stalled || risk >= 0.06) return ALARMING;
  return risk >= 0.02 ? RISKY : SAFE;
}

std::vector<FreightLine> FreightLine::all(const Civ& civ) {
  std::vector<FreightLine> lines;
  // Holds indexes, not pointers, because adding a line can move the others in memory.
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

  // A freighter whose pair has no edge adds a stalled line; later ones on the same pair find that
  // line and are just counted.
  for (size_t i = 0; i < civ.vessels.size(); ++i) {
    const Vessel& v = civ.vessels[i];
    if (v.kind != Vessel::FREIGHTER || v.target < 0 || v.target == v.home) continue;
    FreightLine* line = between(v.home, v.target);
    if (!line) {
      line = &add(v.home, v.target);
      line->jumps = std::max(0, Routes::jumps(civ, v.home, v.target));
      line->stalled = true;
    }
    ++line->freighters;
    if (line->freighter < 0) line->freighter = int(i);
  }

  for (FreightLine& line : lines) {
    if (!civ.galaxy) break;
    const Supply::Risk risk = Supply::risk(civ, line.low, line.high);
    // The chance of at least one of the two: rock 0.02 and raid 0.05 give 1 - 0.98 * 0.95 = 0.069,
    // which is alarming.
    line.risk = 1 - (1 - risk.rock) * (1 - risk.raid);
  }
  return lines;
}

Outcome FreightLine::open(Civ& civ, int to) {
  if (!civ.inGalaxy(to)) return {};
  if (!civ.has(Tech::JUMP_DRIVE)) return refused("Freight lines need the Jump Drive");
  const Supply::Port start = Supply::nearestPort(civ, to);
  if (start.jumps > REACH) return refused("No linked spaceport within 3 jumps");
  if (!civ.afford(COST)) return refused(civ.missing(COST));
  // Paid after the last check, so a refusal costs nothing.
  civ.pay(COST);
  civ.freight.push_back({start.system, to, start.jumps});
  return {Outcome::DONE,
          "Freight line opened to " + civ.systemName(to) + " · goods now flow to your network"};
}

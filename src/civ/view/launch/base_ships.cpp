/*
 * Picks a star base to send a satellite or a crew ship from, prices the trip and puts the ship
 * among the civilization's starships. Both senders keep the same order: find a source, check what
 * the trip costs, pay, build the message, then hand the ship to depart. A refusal returns its
 * reason before anything is paid, so the returned string serves for success and failure alike. The
 * chosen satellite kind is the only state held here; the rest is worked out from the civilization
 * at each call.
 */
#include "civ/view/launch/base_ships.h"

#include <algorithm>

#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "ui/sfx.h"

namespace {

constexpr Civ::Cost CREW_COST{20, 20, 0, 30, 0};
constexpr double KEPT_CREW = 22;  // a base works with 20
constexpr double FUEL_PER_MASS = 50;

double crewDaysPerJump(const Civ& civ) { return civ.has(Tech::FUSION_TORCH) ? 14 : 28; }

double satTrip(const Civ& civ, int from, int to) {
  return civ.satDaysPerJump() * std::max(1, War::jumps(civ, from, to));
}

void depart(Civ& civ, Starship ship, int to, double days) {
  ship.to = to;
  ship.toName = civ.systemName(to);
  ship.daysLeft = ship.daysTotal = days;
  civ.starships.push_back(std::move(ship));
}

}  // namespace

bool BaseShips::hasStarBase(const Civ& civ) {
  return std::ranges::any_of(civ.craft, [](const Civ::CraftPtr& c) { return Civ::baseActive(*c); });
}

const CraftRec* BaseShips::baseIn(const Civ& civ, int sys) {
  const auto found = std::ranges::find_if(civ.craft, [sys](const Civ::CraftPtr& c) {
    return c->kind == Civ::STAR_BASE && c->sys == sys && c->placed;
  });
  return found == civ.craft.end() ? nullptr : found->get();
}

bool BaseShips::satUnlocked(const Civ& civ, int kind) {
  const int tech = Civ::KIND_TECH[size_t(kind)];
  return tech < 0 || civ.has(tech);
}

// Steps through the kinds in a ring from the current one and takes the first that is unlocked.
// From the last of the six, (5 + 1) % 6 leads to index 0. The final step comes back to the current
// kind, so with no other unlocked the choice stays as it was.
void BaseShips::nextSatKind(const Civ& civ) {
  const auto now = std::ranges::find(SAT_KINDS, satKind);
  const size_t from = now == SAT_KINDS.end() ? 0 : size_t(now - SAT_KINDS.begin());
  for (size_t i = 1; i <= SAT_KINDS.size(); ++i) {
    const int kind = SAT_KINDS[(from + i) % SAT_KINDS.size()];
    if (!satUnlocked(civ, kind)) continue;
    satKind = kind;
    return;
  }
}

int BaseShips::satSource(const Civ& civ, int to) {
  // Starting one above the range lets the strict comparison below check reach and nearness at
  // once: with a range of 3, a base 3 jumps away beats 4 and one at 4 does not. Among equals the
  // earlier craft wins.
  int best = -1, fewest = civ.satRange() + 1;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys == to || !Civ::baseActive(*c)) continue;
    const int jumps = War::jumps(civ, c->sys, to);
    if (jumps < 0 || jumps >= fewest) continue;
    best = c->sys;
    fewest = jumps;
  }
  return best;
}

int BaseShips::satDays(const Civ& civ, int to) {
  const int source = satSource(civ, to);
  return source < 0 ? -1 : int(Civ::halfUp(satTrip(civ, source, to)));
}

Civ::Cost BaseShips::satCost(const Civ& civ, int kind) {
  Civ::Cost cost = civ.kindCost(kind);
  cost[Civ::VOLATILES] += FUEL_PER_MASS * Civ::KIND_MASS[size_t(kind)];
  return cost;
}

std::string BaseShips::sendSatellite(Civ& civ, int to) {
  if (!satUnlocked(civ, satKind)) satKind = Civ::SURVEY_SATELLITE;
  if (!satUnlocked(civ, satKind)) return "Research Survey Satellites first";
  const int source = satSource(civ, to);
  if (source < 0) {
    return "Too far: needs a crewed star base within " + std::to_string(civ.satRange()) + " jumps";
  }
  const Civ::Cost cost = satCost(civ, satKind);
  if (!civ.afford(cost)) return civ.missing(cost);
  const Civ::Mats mats = civ.kindMats(satKind);
  if (!civ.affordMats(source, mats)) return civ.needMats(source, mats);
  civ.pay(cost);
  civ.payMats(source, mats);

  const double days = satTrip(civ, source, to);
  Starship ship;
  ship.kind = satKind;
  ship.from = source;
  ship.name = civ.newCraftName(satKind);
  // The text needs ship.name, so it is built before the ship is moved away.
  std::string text = ship.name + " left " + civ.systemName(source) + "'s star base for " +
                     civ.systemName(to) + " · arrives in " + whole(days) + " days";
  depart(civ, std::move(ship), to, days);
  Sfx::play(Sfx::LAUNCH);
  return text;
}

// A base must hold at least 32 million, the 22 it keeps and the 10 that leave. Of those in range
// the fullest gives the crew, not the nearest.
Civ::CraftPtr BaseShips::crewSource(const Civ& civ, int to) {
  Civ::CraftPtr best;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys == to || !Civ::baseActive(*c) || c->crew - KEPT_CREW < CREW) continue;
    if (civ.jumps(c->sys, to) > civ.satRange()) continue;
    if (!best || c->crew > best->crew) best = c;
  }
  return best;
}

int BaseShips::crewDays(const Civ& civ, const CraftRec& base, int to) {
  return int(crewDaysPerJump(civ)) * std::max(1, civ.jumps(base.sys, to));
}

std::string BaseShips::sendCrew(Civ& civ, int to) {
  const Civ::CraftPtr base = crewSource(civ, to);
  if (!base) {
    return "Needs a working star base within " + std::to_string(civ.satRange()) + " jumps with " +
           Civ::fmtPop(CREW) + " crew to spare";
  }
  if (!civ.afford(CREW_COST)) return civ.missing(CREW_COST);
  civ.pay(CREW_COST);
  // The pointer is shared with civ.craft, so this takes the crew from the base itself.
  base->crew -= CREW;

  const double days = crewDays(civ, *base, to);
  Starship ship;
  ship.kind = Civ::STAR_BASE;
  ship.crew = CREW;
  ship.from = base->sys;
  ship.name = "Crew ship " + std::to_string(++civ.craftSeq) + civ.craftTag;
  std::string text = ship.name + " left " + base->name + " with " + Civ::fmtPop(CREW) + " crew for " +
                     civ.systemName(to) + " · " + whole(days) + " days";
  depart(civ, std::move(ship), to, days);
  Sfx::play(Sfx::JUMP);
  return text;
}

/*
 * Sends satellites and crew ships from the player's star bases to other systems. Each send picks
 * its source base, makes every check, and only then takes payment, so a refusal leaves the state
 * as it was. It then fills a Starship and passes it to the local depart, which sets the
 * destination and travel time and adds it to civ.starships. Crews on that list count towards a
 * base's room, so one sending affects whether the next is allowed.
 */
#include "civ/rules/launches/base_ships.h"

#include <algorithm>
#include <utility>

#include "civ/rules/launches/launches.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"

namespace {

// A flat price, whatever the distance.
constexpr Civ::Cost CREW_COST{20, 20, 0, 30, 0};
constexpr double KEPT_CREW = 22;  // a base works with 20
constexpr double FUEL_PER_MASS = 50;

double satTrip(const Civ& civ, int from, int to) {
  // Any result below one jump is charged as one, so a trip never takes zero jumps' time.
  return civ.satDaysPerJump() * std::max(1, Routes::jumps(civ, from, to));
}

// Takes the ship by value and moves it into the list, so callers must build their message from it
// beforehand.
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

// The base needs only to be placed, not working. The pointer belongs to civ.craft and holds only
// while the craft stays there.
const CraftRec* BaseShips::baseIn(const Civ& civ, int sys) {
  const auto found = std::ranges::find_if(civ.craft, [sys](const Civ::CraftPtr& c) {
    return c->kind == Civ::STAR_BASE && c->sys == sys && c->placed;
  });
  return found == civ.craft.end() ? nullptr : found->get();
}

int BaseShips::nextSatKind(const Civ& civ, int kind) {
  const auto now = std::ranges::find(SAT_KINDS, kind);
  const size_t from = now == SAT_KINDS.end() ? 0 : size_t(now - SAT_KINDS.begin());
  // Walks round the list once, starting after the current kind. From the last of six, (5 + 1) % 6
  // leads back to the first; the current kind itself is tried last.
  for (size_t i = 1; i <= SAT_KINDS.size(); ++i)
    if (const int next = SAT_KINDS[(from + i) % SAT_KINDS.size()]; Launches::known(civ, next)) return next;
  return kind;
}

int BaseShips::satSource(const Civ& civ, int to) {
  // Starting one above the range lets the strict comparison do the range check too: with a range
  // of 3, a base 4 jumps away is passed over. On a tie the earlier craft in the list wins.
  int best = -1, fewest = civ.satRange() + 1;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys == to || !Civ::baseActive(*c)) continue;
    const int jumps = Routes::jumps(civ, c->sys, to);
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
  // Fuel is added to the volatiles of the price, so afford and pay treat both as one sum: a mass
  // of 0.4 adds 20.
  cost[Civ::VOLATILES] += FUEL_PER_MASS * Civ::KIND_MASS[size_t(kind)];
  return cost;
}

Outcome BaseShips::sendSatellite(Civ& civ, int kind, int to) {
  // An unknown kind is swapped for the survey satellite, and price, materials and name then follow
  // the swapped kind.
  if (!Launches::known(civ, kind)) kind = Civ::SURVEY_SATELLITE;
  if (!Launches::known(civ, kind)) return refused("Research Survey Satellites first");
  const int source = satSource(civ, to);
  if (source < 0) {
    return refused("Too far: needs a crewed star base within " + std::to_string(civ.satRange()) + " jumps");
  }
  const Civ::Cost cost = satCost(civ, kind);
  if (!civ.afford(cost)) return refused(civ.missing(cost));
  const Civ::Mats mats = civ.kindMats(kind);
  // Materials come from the source base's own system, so the source must be settled first.
  if (!civ.affordMats(source, mats)) return refused(civ.needMats(source, mats));
  civ.pay(cost);
  civ.payMats(source, mats);

  const double days = satTrip(civ, source, to);
  Starship ship;
  ship.kind = kind;
  ship.from = source;
  ship.name = civ.newCraftName(kind);
  std::string text = ship.name + " left " + civ.systemName(source) + "'s star base for " +
                     civ.systemName(to) + " · arrives in " + whole(days) + " days";
  depart(civ, std::move(ship), to, days);
  return {Outcome::LAUNCHED, std::move(text)};
}

// Adds up all bases in the system and the crews flying there. With one base, a cap of 30, 20
// aboard and 10 on the way, it is full. Without a base the answer is false.
bool BaseShips::full(const Civ& civ, int sys) {
  int bases = 0;
  double crew = 0;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->kind != Civ::STAR_BASE || c->sys != sys) continue;
    ++bases;
    crew += c->crew;
  }
  for (const Starship& s : civ.starships)
    if (s.to == sys) crew += s.crew;
  return bases && crew >= bases * civ.baseCrewCap();
}

Civ::CraftPtr BaseShips::crewSource(const Civ& civ, int to) {
  Civ::CraftPtr best;
  for (const Civ::CraftPtr& c : civ.craft) {
    // With 22 kept and 10 sent, a base needs at least 32 to qualify.
    if (c->sys == to || !Civ::baseActive(*c) || c->crew - KEPT_CREW < CREW) continue;
    if (civ.plainJumps(c->sys, to) > civ.satRange()) continue;
    // The largest crew wins, not the nearest base, which spreads the burden to where it is felt
    // least.
    if (!best || c->crew > best->crew) best = c;
  }
  return best;
}

int BaseShips::crewDays(const Civ& civ, const CraftRec& base, int to) {
  // Days per jump are cut to a whole number before multiplying, so 2.9 over 3 jumps gives 6.
  return int(civ.starshipDaysPerJump()) * std::max(1, civ.plainJumps(base.sys, to));
}

Outcome BaseShips::sendCrew(Civ& civ, int to) {
  if (full(civ, to)) return refused("The star base there has no room for more crew");
  const Civ::CraftPtr base = crewSource(civ, to);
  if (!base) {
    return refused("Needs a working star base within " + std::to_string(civ.satRange()) + " jumps with " +
                   Civ::fmtPop(CREW) + " crew to spare");
  }
  if (!civ.afford(CREW_COST)) return refused(civ.missing(CREW_COST));
  civ.pay(CREW_COST);
  // The crew leaves the base at once and travels in the ship's record, where full counts it.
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
  return {Outcome::DEPARTED, std::move(text)};
}

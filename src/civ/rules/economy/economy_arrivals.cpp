/*
 * Brings starships nearer each step and turns those that are due into their effect. runStarships()
 * takes a due ship off the list first and then passes it on: a ship with a hazard goes to the civ,
 * a star base transport to dock(), which adds its crew to an existing base, and the rest to
 * arrive(), which makes a new craft of them in the target system.
 */
#include <algorithm>
#include <limits>

#include "civ/rules/economy/economy_day.h"

void EconomyDay::runStarships() {
  // Going backwards keeps the indices still to come valid, because an erase shifts only the ships
  // behind it.
  for (size_t i = civ.starships.size(); i-- > 0;) {
    Starship& flying = civ.starships[i];
    flying.daysLeft -= days;
    if (flying.daysLeft > 0) continue;
    // The ship is moved out before the erase, after which the reference no longer stands for it.
    const Starship ship = std::move(flying);
    civ.starships.erase(civ.starships.begin() + long(i));
    if (ship.hazard >= 1)
      civ.hzArrive(ship);
    else if (ship.kind == Civ::STAR_BASE)
      dock(ship);
    else
      arrive(ship);
  }
}

// A crew joins the base that needs it most; without one it turns back.
void EconomyDay::dock(const Starship& transport) {
  CraftRec* base = nullptr;
  for (const Civ::CraftPtr& c : civ.craft)
    if (c->kind == Civ::STAR_BASE && c->sys == transport.to && (!base || c->crew < base->crew))
      base = c.get();
  if (!base) {
    for (const Civ::CraftPtr& c : civ.craft)
      if (c->kind == Civ::STAR_BASE && c->sys == transport.from) base = c.get();
    civ.tell(transport.name + " found no star base at " + transport.toName +
             (base ? " · the crew went home to " + base->name : " · its crew settled on a passing station"));
    if (!base) return;
  }
  const bool running = Civ::baseActive(*base);
  // Crew beyond the free room is not kept: with a cap of 10 and 8 aboard, a transport of 5 adds 2.
  // The outer max keeps a base above its cap from losing crew here.
  const double joined = std::max(0.0, std::min(civ.baseCrewCap() - base->crew, transport.crew));
  base->crew += joined;
  civ.tell(transport.name + " docked at " + base->name + " · +" + Civ::fmtPop(joined) + " crew" +
           (!running && Civ::baseActive(*base) ? " · the base is up and running" : ""));
}

void EconomyDay::arrive(const Starship& ship) {
  auto craft = std::make_shared<CraftRec>();
  craft->sys = ship.to;
  craft->kind = ship.kind;
  craft->name = ship.name;
  craft->x = std::numeric_limits<double>::quiet_NaN();
  craft->dv = civ.craftDv(ship.kind);
  craft->inbound = ship.kind != Civ::COLONY_STARSHIP;
  civ.craft.push_back(std::move(craft));
  civ.visited.insert(ship.to);
  if (civ.fog) civ.seen.insert(ship.to);
  const std::string kit = ship.kind == Civ::COLONY_STARSHIP ? civ.unloadSettlerKit(ship.to) : std::string();
  civ.tell(Message::ARRIVED, ship.name + " arrived at " + ship.toName +
                                 (kit.empty() ? "" : " · unloads a settler kit (" + kit + ")"));
}

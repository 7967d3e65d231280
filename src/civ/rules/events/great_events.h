// The rare events that the whole galaxy sees: stars that die, quake, collide or are swallowed, and all whose
// day has come.
#pragma once

#include <set>
#include <variant>
#include <vector>

#include "civ/rules/events/pockets.h"
#include "civ/rules/events/stars_meet.h"
#include "civ/rules/events/supernova.h"

struct DyingGiant {
  int sys = 0;

  struct Losses {};
};
DyingGiant::Losses strike(Civ& civ, const DyingGiant& giant);
Bulletin tell(const Civ& civ, const DyingGiant& giant, const DyingGiant::Losses& = {});

struct Starquake {
  int sys = 0;

  struct Losses {
    int dark = 0, scorched = 0;  // craft without power; solar collectors out for months
  };
};
Starquake::Losses strike(Civ& civ, const Starquake& quake);
Bulletin tell(const Civ& civ, const Starquake& quake, const Starquake::Losses& losses);

struct Kilonova {
  int sys = 0;

  struct Losses {
    double exotics = 0;  // gathered
  };
};
Kilonova::Losses strike(Civ& civ, const Kilonova& kilonova);
Bulletin tell(const Civ& civ, const Kilonova& kilonova, const Kilonova::Losses& losses);

struct StarSwallowed {
  int sys = 0;

  struct Losses {
    double science = 0;  // learned
  };
};
StarSwallowed::Losses strike(Civ& civ, const StarSwallowed& star);
Bulletin tell(const Civ& civ, const StarSwallowed& star, const StarSwallowed::Losses& losses);

using GreatEvent =
    std::variant<Supernova, StarsMet, StarFlung, PocketFound, DyingGiant, Starquake, Kilonova, StarSwallowed>;

// A day passes for the stars that are to explode or to meet; returns those whose time has come. A guest's
// clock only ages what has happened: the host's tells the rest.
std::vector<GreatEvent> countDown(Civ& civ, bool guest = false);
// What else happens this day. Not for guests. Some systems are spared: the homes of versus players.
std::vector<GreatEvent> rollGreatEvents(Civ& civ, Random& dice, const std::set<int>& spared = {});

// Of a versus game, whose host rolls for all: a day passes for a guest's stars, which wait for the host's
// word; and a player who was away, or begins, is struck by what has happened since, and has no news of it.
void drawNearer(Civ& civ);
void catchUp(Civ& civ, const Civ& host);

std::set<int> within(const Galaxy& galaxy, int sys, int jumps);  // along lanes, itself included

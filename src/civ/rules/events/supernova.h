// A star's death: everything in its system is gone, its neighbours are hurt, and a pulsar remains.
#pragma once

#include "civ/rules/events/bulletin.h"

struct Civ;

struct Supernova {
  int sys = 0;

  struct Losses {
    int colonies = 0, craft = 0;  // the player's
    int others = 0;               // worlds of other peoples
    int hurt = 0;                 // colonies next to it
  };
};

constexpr double GIANT_DAYS = 180;  // from the first signs of a natural one
// In Civ::novae a star that has exploded keeps the day of it.
constexpr double explodedOn(double day) { return -(day + 1); }
constexpr double daysSince(double entry, double today) { return today + 1 + entry; }

Supernova::Losses strike(Civ& civ, const Supernova& nova);
Bulletin tell(const Civ& civ, const Supernova& nova, const Supernova::Losses& losses);

// Whatever strikes a world, from a comet to another world: whom it kills, and what it wrecks.
#pragma once

#include <string>
#include <string_view>

#include "civ/rules/events/bulletin.h"
#include "world/random.h"

struct Civ;

struct Strike {
  enum Kind : int { COMET = 1, INTERSTELLAR, SLUG, WORLD };  // the first three as of a visiting body

  int sys = 0;
  std::string world, striker;
  int kind = COMET;
  double share = 0;  // of the people there that it would kill
  int coins = 0;     // bit n: the nth building hit is a farm, where there is one

  struct Losses {
    double share = 0;  // after the platforms' fire
    bool brokenUp = false;
    bool colony = false, settled = false;  // the player has one there; with people
    double killed = 0, othersKilled = 0;   // millions
    int buildings = 0;
  };
};

// By mass, and speed in that of escape from the star there.
double impactShare(double mass, double speedRatio);
std::string_view impactWord(double share);

Strike rollStrike(int sys, std::string world, std::string striker, int kind, double share, Random& dice);
Strike::Losses strike(Civ& civ, const Strike& strike);
Bulletin tell(const Civ& civ, const Strike& strike, const Strike::Losses& losses);

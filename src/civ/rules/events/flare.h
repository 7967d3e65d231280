// A star's flare: it darkens craft that fly near, and feeds the collectors around it. Few are great storms.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/random.h"

struct Civ;

struct Flare {
  int sys = 0;
  bool great = false;
  double strength = 0;

  struct Losses {
    double reach = 0;        // from the star
    int struck = 0;          // craft without power
    double darkDays = 0;     // of the one struck worst
    bool adrift = false;     // a craft flies there in no stable orbit
    bool enclosed = false;   // a sphere catches it all
    double boostDays = 0;    // of collectors; 0 without any
    double boostFactor = 1;  // on their output
  };
};

std::optional<Flare> rollFlare(const Galaxy::StarSys& sys, Random& dice);
// Of stars that somebody looks at, and of those near craft. Where another player hosts, the watched ones are
// rolled there.
std::vector<Flare> rollFlares(const Civ& civ, const std::set<int>& watched, bool hosts, Random& dice);
Flare::Losses strike(Civ& civ, const Flare& flare);

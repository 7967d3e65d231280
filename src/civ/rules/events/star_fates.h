// What becomes of a galaxy's stars: where those are that fly, and what is left of those that exploded, merged
// or were captured. A galaxy is built without any of it, so after a load it all happens again at once, in its
// order and unseen.
#pragma once

#include <set>
#include <utility>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/events/bulletin.h"
#include "world/galaxy/galaxy.h"

struct StarFate {
  enum Kind : int { EXPLODED, MERGED, CAPTURED, SWEPT_PAST, CAME_TO_REST };

  // A world that no star holds any more; in galaxy units.
  struct Rogue {
    Galaxy::Planet world;
    double x = 0, y = 0, vx = 0, vy = 0;
  };

  int kind = EXPLODED;
  int sys = 0, host = -1;
  double day = 0;
  std::vector<Rogue> rogues = {};
};
Bulletin tell(const Civ& civ, const StarFate& fate);  // of an explosion the supernova itself tells

// Of one game: another one gets its own.
class StarFates {
 public:
  // Moves the stars that fly and changes those whose time has come. Returns these, but for those of before
  // the first call: nobody is to hear of them again, nor lose what is stored of their worlds.
  std::vector<StarFate> follow(Civ& civ, double orbitRate);

  // Lanes lead to where a star set out from until its flight is over, however often they are rebuilt.
  static void rebuildLanes(Civ& civ);

 private:
  void settleThoseAtRest(Civ& civ);
  std::vector<StarFate> due(const Civ& civ);

  bool caughtUp = false;
  std::set<std::pair<int, int>> done;  // kind and system
};

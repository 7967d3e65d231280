// Craft that leave a world or a station of the player's: what they need and cost, and what is done with them
// from then on. How they fly is settled where their system is on show.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "civ/rules/outcome.h"

struct Civ;
struct CraftRec;

namespace Launches {

struct Order {
  int sys = 0, kind = 0;
  std::string site;           // the world or the station it leaves
  bool surface = true;        // the site is a world
  double dv = 0;              // that the start takes
  std::string destination{};  // of its autopilot
};
struct Launched {
  Outcome outcome;
  std::shared_ptr<CraftRec> craft{};  // null when refused
};

bool known(const Civ& civ, int kind);                // how to build it
std::string siteBlock(Civ& civ, int sys, int kind);  // why one built on the spot can't leave, or empty
double fuel(const Civ& civ, int kind, bool surface, double dv);
Launched launch(Civ& civ, const Order& order);
Outcome openSite(Civ& civ, int sys, int kind);

Outcome refuel(Civ& civ, CraftRec& craft);
Outcome scrap(Civ& civ, const std::shared_ptr<CraftRec>& craft);
Outcome payWormhole(Civ& civ, const CraftRec& craft, int to);  // before it goes through

// ---- science for those who fly themselves
double handReward(const Civ& civ, int sys, std::string_view world, bool clean);
Outcome flownByHand(Civ& civ, const CraftRec& craft, std::string_view world, bool clean);

}  // namespace Launches

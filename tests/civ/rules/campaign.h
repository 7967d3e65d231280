// A civilization in a galaxy of its own, and a simple player for it: it researches what it can, builds what
// it can pay, and settles what it may. What needs flying by hand simply arrives.
#pragma once

#include <memory>
#include <string>

#include "civ/rules/civ.h"
#include "world/galaxy/galaxy.h"

struct Campaign {
  explicit Campaign(int species = TERRESTRIAL, int stars = 200, int64_t seed = 7);

  void live(int days);  // with everything a day brings, and its player at work

  void oneDay();
  void play();
  CraftRec& place(int kind, int sys, const std::string& world);

  std::shared_ptr<Galaxy> galaxy;
  std::shared_ptr<Civ> civ;
  std::vector<std::string> news;

 private:
  void settle(const Galaxy::StarSys& sys);
};

// What stars do for weeks to those who live by them, and volcanoes to the works on their slopes.
#pragma once

#include <string>
#include <vector>

#include "world/random.h"

struct Civ;

// Either a factor on a resource for some days, or a gift.
struct StarMood {
  int sys = 0;
  int row = 0;  // of the table of moods

  struct Losses {
    bool happened = false;  // else one of its kind goes on
    std::string text;
  };
};
std::vector<StarMood> rollStarMoods(const Civ& civ, Random& dice);
StarMood::Losses strike(Civ& civ, const StarMood& mood);

struct Eruption {
  int sys = 0;
  std::string world;
  double repairDays = 0;

  struct Losses {};
};
std::vector<Eruption> rollEruptions(const Civ& civ, Random& dice);
Eruption::Losses strike(Civ& civ, const Eruption& eruption);

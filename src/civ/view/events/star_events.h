// What stars do to those who live by them: flares that darken craft and feed collectors, storms that make the
// news, and moods that last for weeks.
#pragma once

#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"
#include "world/random.h"

class CivView;
struct CraftRec;

class StarEvents {
 public:
  explicit StarEvents(CivView& view) : view(view) {}

  void opened(int64_t dice);  // another game; its events follow from its dice
  void day();

 private:
  void rollFlares();
  void rollMoods();
  void flare(Galaxy::StarSys& sys, bool great, double strength);
  double starDistance(const CraftRec& craft, const Galaxy::StarSys& sys) const;
  double worldsEdge(const Body& star) const;

  CivView& view;
  Random flares{1}, moods{1};
};

// What the player's colonies, craft and telescopes see of the galaxy, and where ships can go.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy.h"

class CivView;

class Reach {
 public:
  explicit Reach(CivView& view) : view(view) {}

  void refresh();  // adds what is seen now to what the civilization has seen
  bool sees(const Galaxy::StarSys& sys) const;
  bool scopeSees(const Galaxy::StarSys& sys) const;
  double scopeWide(int level) const;
  double scopeDeep(int level) const;
  bool aimScope(const Galaxy::StarSys& target);
  double laneLength() const;
  std::vector<int> distances() const;  // jumps to what the player has, by system; 99 without a way
  std::vector<int> route(int from, int to) const;
  std::string closedWhy(const Galaxy::StarSys& sys) const;  // or empty

  // ---- colony starships
  int starshipSource(const Galaxy::StarSys& to) const;  // -1 when none is in reach
  void sendStarship(const Galaxy::StarSys& to);

 private:
  CivView& view;
  mutable std::pair<int64_t, int> measured{-1, -1};  // game and lanes
  mutable double meanLane = 0;
};

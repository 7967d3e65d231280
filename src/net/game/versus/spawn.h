// Where a new player of a versus galaxy begins: near a friend or anywhere, with room to grow if there is such
// a place, and else on any living world. As a last resort a system that nobody has seen gets one.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/random.h"

struct Civ;

class VsSpawn {
 public:
  // The systems on show stay as they are.
  VsSpawn(std::shared_ptr<Galaxy> galaxy, std::vector<const Civ*> others, std::set<int> watched,
          Random random = Random::unseeded());

  std::shared_ptr<Civ> found(int species, int friendsHome);  // -1: without a friend; null: nowhere

  std::vector<int> choices(int friendsHome);  // 6 to 12 jumps away, shuffled
  bool canExpand(const Galaxy::StarSys& sys, const Galaxy::Planet& home) const;

 private:
  using StarSys = Galaxy::StarSys;
  enum Tier { ROOMY, LIVING, SEEDED, TIERS };

  std::vector<int> elsewhere(const std::vector<int>& near);
  const Galaxy::Planet* homeIn(StarSys& sys, Tier tier);
  bool inhabited(int sys) const;
  bool doomed(int sys) const;
  bool unseen(int sys) const;

  const std::shared_ptr<Galaxy> galaxy;
  const std::vector<const Civ*> others;
  const std::set<int> watched;
  std::set<int> taken;  // homes
  Random random;
};

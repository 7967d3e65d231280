// A guest's program may say anything. What no player could have done is left out here, and the rest counts.
#pragma once

#include <vector>

#include "civ/rules/civ.h"
#include "net/game/diff.h"

class HostLimits {
 public:
  // Before the merge: takes out of the changes what can't be. The stocks are the most that the sender may
  // have seen.
  HostLimits(Civ& civ, Diff& diff, const Civ::Output& seen);
  // After it; the lines are from before.
  void keep(const KeyedLines& before);
  void keepStocks();

 private:
  void keepWorks();
  void keepFreight();
  void keepFleet();
  void keepPeace(Rival& rival, const Rival& was) const;
  bool keepDeals(Rival& rival, const Rival& was) const;  // whether people have begun to move
  void keepPeople(const Diff::Change& change, std::string_view here, bool& moving);
  void keepOthers(const Diff::Change& change, std::string_view here, bool moving);
  void keepSite(const Diff::Change& change, std::string_view here);

  Civ& civ;
  Diff& diff;
  const std::vector<Rival> rivals;
  const Pirates::Base pirates;
  const double ships, power;
  Civ::Output least;
};

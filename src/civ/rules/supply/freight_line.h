// The pairs of systems between which goods travel, whatever carries them.
#pragma once

#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/outcome.h"

struct FreightLine {
  int low = 0, high = 0;  // its ends, by index
  int jumps = 0;
  int loads = 0;  // a day
  int freightLines = 0, freighters = 0, baseLinks = 0;
  int freighter = -1;    // the first of them, as the vessels are counted
  bool stalled = false;  // its freighters wait, and nothing else connects the two
  double risk = 0;       // chance that a run meets trouble

  enum Level : int { SAFE, RISKY, ALARMING };
  Level level() const;

  static std::vector<FreightLine> all(const Civ& civ);

  // ---- opening one, from the nearest port of the network
  static constexpr Civ::Cost COST{60, 0, 80, 60, 0};
  static constexpr int REACH = 3;  // jumps
  static Outcome open(Civ& civ, int to);
};

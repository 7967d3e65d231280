// The small picture that stands for a technology.
#pragma once

#include "civ/model/rules.h"
#include "gfx/canvas.h"

class SimView;

namespace ResearchPicture {

struct Motif {
  enum Of : int { ICON, CRAFT, WARSHIP, TUG } of;
  int number = 0;  // of the icon or craft kind

  bool operator==(const Motif&) const = default;
};
Motif motifOf(const CivRules::Tech& tech);

enum State : int { CLOSED, OPEN, KNOWN };  // open: it can be researched, or is being

// In a tile of this size.
void draw(SimView& sim, Canvas& canvas, const CivRules::Tech& tech, State state, float x, float y,
          float size);

extern const std::array<Argb, CivRules::Tech::BRANCHES> TINTS;  // by branch

}  // namespace ResearchPicture

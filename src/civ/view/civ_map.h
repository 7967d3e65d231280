// All that a civilization adds to the galaxy map.
#pragma once

#include "civ/view/hazard_map.h"
#include "civ/view/map_marks.h"
#include "civ/view/star_card.h"

class CivMap {
 public:
  explicit CivMap(CivView& view) : marks(view), hazards(view), card(view) {}

  MapMarks marks;
  HazardMap hazards;
  StarCard card;
};

// All that a civilization adds to the galaxy map.
#pragma once

#include "civ/view/hazard_map.h"
#include "civ/view/map_marks.h"
#include "civ/view/star_card.h"
#include "civ/view/territories.h"

class CivMap {
 public:
  explicit CivMap(CivView& view) : territories(view), marks(view), hazards(view), card(view) {}

  Territories territories;
  MapMarks marks;
  HazardMap hazards;
  StarCard card;
};

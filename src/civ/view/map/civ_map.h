// All that a civilization adds to the galaxy map.
#pragma once

#include "civ/view/map/hazard_map.h"
#include "civ/view/map/map_events.h"
#include "civ/view/map/map_marks.h"
#include "civ/view/map/star_card.h"
#include "civ/view/map/territories.h"

class CivMap {
 public:
  explicit CivMap(CivView& view) : territories(view), events(view), marks(view), hazards(view), card(view) {}

  Territories territories;
  MapEvents events;
  MapMarks marks;
  HazardMap hazards;
  StarCard card;
};

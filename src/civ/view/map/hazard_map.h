// Hazard stars on the galaxy map of a civilization: which are charted and mined, and the dead zones around
// magnetars.
#pragma once

#include <cstdint>
#include <vector>

#include "gfx/canvas.h"
#include "gfx/path.h"
#include "sandbox/map/galaxy_art.h"
#include "world/galaxy/galaxy.h"

class CivView;

class HazardMap {
 public:
  explicit HazardMap(CivView& view) : view(view) {}

  void draw(Canvas& canvas);

 private:
  void buildZones();
  void drawZones(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawStar(Canvas& canvas, const Galaxy::StarSys& sys, GalaxyArt::Point at);

  CivView& view;
  // A dead zone: a disc around one magnetar, or the outline of several that have grown together.
  struct Zone {
    float x, y, radius;  // reaches no farther
    Path outline;        // in galaxy units; empty for a disc
  };
  std::vector<Zone> zones;
  int64_t zonesOf = -1;  // the game they were built for
  Path triangle;
  Paint paint;
};

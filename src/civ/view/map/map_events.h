// What great events leave on the galaxy map: stars on their way to another one, stars about to explode,
// clouds of gas that grow for years, and glows that fade within seconds.
#pragma once

#include <vector>

#include "civ/rules/events/bulletin.h"
#include "gfx/canvas.h"

class CivView;
class MapPen;

class MapEvents {
 public:
  explicit MapEvents(CivView& view) : view(view) {}

  void glow(int sys, const MapGlow& look);
  void frame();                      // drops what has faded
  void drawBeneath(Canvas& canvas);  // the lanes: clouds, and stars that fly
  void draw(Canvas& canvas);

 private:
  struct Glow {
    int sys;
    MapGlow look;
    float start;  // seconds
  };
  float now() const;
  void drawGlow(MapPen& pen, const Glow& glow) const;
  void drawRings(MapPen& pen, const Glow& glow, float age) const;
  void drawEncounters(MapPen& pen) const;
  void drawNovae(MapPen& pen) const;

  CivView& view;
  std::vector<Glow> glows;  // oldest first
  int64_t glowsOf = -1;     // game
};

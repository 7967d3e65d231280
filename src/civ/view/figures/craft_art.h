// The figures of craft, by kind, and the effects of what they do on the worlds they circle.
#pragma once

#include "civ/rules/records.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "world/bodies/body.h"

class SimView;

class CraftArt {
 public:
  explicit CraftArt(SimView& sim) : sim(sim) {}

  // Centred at a screen point; seconds drive its lights. Scale 1 is the size in a star system.
  void draw(Canvas& canvas, int kind, bool selected, float x, float y, float heading, double seconds,
            float scale = 1);
  // What it does to the body it orbits; under its figure.
  void drawEffect(Canvas& canvas, const CraftRec& craft, const Body* host, float x, float y, double seconds);
  static Argb color(int kind);

 private:
  SimView& sim;
  Path path;
};

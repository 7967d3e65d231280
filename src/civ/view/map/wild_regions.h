// How the wild regions of a galaxy look on its map.
#pragma once

#include "civ/view/map/territories_outline.h"
#include "gfx/canvas.h"

class CivView;

// One stroke of the brush on an area of the map, kept within its edge.
struct AreaBand {
  Argb color;
  float width;                    // 0 fills the area
  float dashOn = 0, dashOff = 0;  // all in map units

  void draw(Canvas& canvas, const TerritoryOutlines::Area& area) const;
};

struct WildRegions {
  const TerritoryOutlines& outlines;
  bool vivid;  // in the full colours of their kinds, at every zoom
  float density;

  // 1 while the whole galaxy is on show, 0 close up.
  float farness(int width, int height, float zoom) const;

  int pieces() const { return UNCHARTED_BANDS + BANDS * int(outlines.regions.size()); }
  void drawPiece(Canvas& canvas, int piece, float far, float zoom) const;
  void drawNames(Canvas& canvas, CivView& view, float far) const;

 private:
  static constexpr int UNCHARTED_BANDS = 3, BANDS = 4;

  Argb tone(Argb color) const;
};

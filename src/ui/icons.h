// The interface's vector icons, drawn at any size and colour.
#pragma once

#include "ui/line_art.h"
#include "ui/sheet.h"

// Named after what they show.
namespace Icon {
enum Id : int {
  NONE = -1,  // the text stands alone
  BARRED,
  FLING,
  PLANET,
  MOON,
  STAR,
  COMET,
  WELL,
  SHOCKWAVE,
  BURST,
  CIRCULAR_ORBIT,
  PAUSE,
  PLAY,
  REWIND,
  FAST_FORWARD,
  CROSSHAIR,
  RESTART,
  SYSTEM,
  TRAJECTORY,
  QUESTION,
  EYE_BARRED,
  EYE,
  PLUS,
  MINUS,
  LEFT,
  RIGHT,
  CROSS,
  CIRCLED_PLUS,
  CIRCLED_MINUS,
  SUPERNOVA,
  NOVA,
  WIND,
  GRID,
  LEAF,
  GALAXY,
  ROCKET,
  FLASK,
  DOME,
  STACK,
  FLAG,
  LANDING,
  DROP,
  SATELLITE,
  HOUSE,
  ORBIT,
  PICKAXE,
  BOXED_PLUS,
  CHART,
  SPROUT,
  BRAKE,
  MUSIC,
  BOOK,
  REGIONS,
  GEAR,
  SHIELD,
  BOLD_PLUS,
  CHIP,
  COUNT
};
}  // namespace Icon

class Icons {
 public:
  // Centred at (cx, cy); the size is half the edge of the square that the icon fills.
  void draw(Canvas& canvas, Icon::Id icon, Argb color, float cx, float cy, float size) const;
  void draw(Sheet& sheet, Icon::Id icon, Argb color, float cx, float cy, float size) const {
    sheet.art([=, this](Canvas& canvas) { draw(canvas, icon, color, cx, cy, size); });
  }

 private:
  mutable Pen pen;
};

// The interface's vector icons, drawn at any size and colour. Their numbers are part of other tables: tools,
// actions and categories name their icon by it.
#pragma once

#include "ui/line_art.h"
#include "ui/sheet.h"

class Icons {
 public:
  static constexpr int COUNT = 56;

  // Centred at (cx, cy); the size is half the edge of the square that the icon fills.
  void draw(Canvas& canvas, int icon, Argb color, float cx, float cy, float size) const;
  void draw(Sheet& sheet, int icon, Argb color, float cx, float cy, float size) const {
    sheet.art([=, this](Canvas& canvas) { draw(canvas, icon, color, cx, cy, size); });
  }

 private:
  mutable Pen pen;
};

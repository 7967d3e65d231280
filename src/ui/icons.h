// The interface's 56 vector icons, drawn at any size and colour.
#pragma once

#include "gfx/canvas.h"

class Icons {
 public:
  static constexpr int COUNT = 56;
  // Centred at (cx, cy); size is half the icon's extent.
  void draw(Canvas& canvas, int icon, Argb color, float cx, float cy, float size);

 private:
  void stroke() { paint.style = Paint::STROKE; }
  void fill() { paint.style = Paint::FILL; }
  void starPath(int points, float cx, float cy, float outer, float inner, float turn);

  Paint paint;
  Path path, path2;
};

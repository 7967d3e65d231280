// Small pictures that are written as text: strokes in units of the picture's size, y downward, from -1 to 1.
//
//   o x y r          ring                   d x y r        disc
//   l x0 y0 x1 y1    line                   k n r0 r1      n rays around the centre
//   a l t r b a0 da  arc of an oval         e l t r b      outline of an oval
//   b l t r b r      outline of a box       B l t r b r    filled box, both with rounded corners
//   p ... ;          outline of a path      f ... ;        filled path; M L Q C Z as usual
//   s n r0 r1 turn   filled star            m x y r X Y R  disc without another disc
//   t degrees        turn what follows      w px size      stroke width, at least px
//   i                dark ink               c              the icon's own colour again
#pragma once

#include <array>
#include <vector>

#include "gfx/canvas.h"

class LineArt {
 public:
  LineArt(const char* text);

 private:
  friend class Pen;
  struct Step {
    char op;
    std::array<float, 6> n;
  };
  std::vector<Step> steps;
};

class Pen {
 public:
  // Centred at (cx, cy); the size is half the edge of the square that the picture fills.
  void draw(Canvas& canvas, const LineArt& art, Argb color, float cx, float cy, float size);

 private:
  Paint paint;
  Path path;
};

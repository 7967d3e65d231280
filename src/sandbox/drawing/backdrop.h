#pragma once

#include <vector>

#include "gfx/shader.h"
#include "world/vec2.h"

// Stars and nebulae behind everything, made for the view's size.
struct Backdrop {
  struct Star {
    float x, y, size, phase;
    Argb rgb;
  };
  struct Nebula {
    float x, y, r;
    Shader shader;
  };
  std::vector<Star> stars;
  std::vector<Nebula> nebulae;
  Shader vignette;
  BitmapPtr tile;  // all nebulae
  Argb tileColor = 0;
  BitmapPtr near;  // those around the view, as they appear there
  Vec2 nearAt;     // where it lies in the tile, in pixels of the view
};

Backdrop makeBackdrop(int width, int height);

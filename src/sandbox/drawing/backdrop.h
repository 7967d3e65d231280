#pragma once

#include <vector>

#include "gfx/shader.h"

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
  BitmapPtr tile;  // the nebulae, cached
  Argb tileColor = 0;
};

Backdrop makeBackdrop(int width, int height);

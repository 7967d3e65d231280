// An image held as a texture, to be painted with a Canvas. The bitmap owns its texture; the texture goes when
// the last user lets go.
#pragma once

#include <memory>

#include "gfx/color.h"

class Bitmap;
using BitmapPtr = std::shared_ptr<Bitmap>;

class Bitmap {
 public:
  const int texture, width, height;  // texture 0: none could be made, and drawing it does nothing

  static BitmapPtr createBitmap(int width, int height);  // transparent
  void eraseColor(Argb color);

  Bitmap(int texture, int width, int height) : texture(texture), width(width), height(height) {}
  Bitmap(const Bitmap&) = delete;
  Bitmap& operator=(const Bitmap&) = delete;
  ~Bitmap();
};

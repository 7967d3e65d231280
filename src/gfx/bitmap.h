// An image held as a texture: decoded from PNG, or blank as an off-screen target for a Canvas. The bitmap
// owns its texture; the texture goes when the last user lets go.
#pragma once

#include <cstddef>
#include <memory>
#include <span>

#include "gfx/color.h"

class Bitmap;
using BitmapPtr = std::shared_ptr<Bitmap>;

class Bitmap {
 public:
  const int texture, width, height;  // texture 0: none could be made, and drawing it does nothing

  static BitmapPtr createBitmap(int width, int height);     // transparent
  static BitmapPtr decode(std::span<const std::byte> png);  // null when it doesn't decode
  void eraseColor(Argb color);

  Bitmap(int texture, int width, int height) : texture(texture), width(width), height(height) {}
  Bitmap(const Bitmap&) = delete;
  Bitmap& operator=(const Bitmap&) = delete;
  ~Bitmap();
};

/*
 * Makes, fills and frees the textures behind bitmaps through the draw recorder, with colours
 * multiplied by their alpha.
 */
#include "gfx/bitmap.h"

#include <algorithm>
#include <cstdint>

#include "platform/graphics/gfx_record.h"

namespace {

// Adding 127 rounds to the nearest: 200 at alpha 128 gives 25727 / 255 = 100.
uint8_t timesAlpha(int channel, int alpha) { return uint8_t((channel * alpha + 127) / 255); }

}  // namespace

BitmapPtr Bitmap::createBitmap(int width, int height) {
  // A size of 0 or less becomes 1, and the bitmap reports that size.
  width = std::max(width, 1), height = std::max(height, 1);
  return std::make_shared<Bitmap>(draw::Recorder::get().createTexture(width, height), width, height);
}

void Bitmap::eraseColor(Argb color) {
  const int a = Color::alpha(color);
  const uint32_t r = timesAlpha(Color::red(color), a), g = timesAlpha(Color::green(color), a),
                 b = timesAlpha(Color::blue(color), a);
  if (texture) draw::Recorder::get().eraseTexture(texture, r | g << 8 | b << 16 | uint32_t(a) << 24);
}

Bitmap::~Bitmap() {
  if (texture) draw::Recorder::get().freeTexture(texture);
}

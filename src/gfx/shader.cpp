/*
 * Fills in the plain Shader fields for each kind of fill. The constructors set the kind and
 * geometry, and the gradients then pass their colours to setStops(), which keeps at most MAX_STOPS
 * of them inline.
 */
#include "gfx/shader.h"

#include <algorithm>

void Shader::setStops(std::span<const Argb> from, std::span<const float> at) {
  // Extra colours are dropped, and an empty list still counts as one stop, of the zero colour in a
  // new shader.
  stopCount = uint8_t(std::clamp<size_t>(from.size(), 1, MAX_STOPS));
  std::copy_n(from.begin(), std::min<size_t>(from.size(), MAX_STOPS), colors.begin());
  if (at.size() == from.size()) {
    std::copy_n(at.begin(), std::min<size_t>(at.size(), MAX_STOPS), positions.begin());
  } else {
    // Five stops get 0, 0.25, 0.5, 0.75 and 1. Position 0 keeps its initial zero, and a single
    // stop skips the loop and so the division by zero.
    for (int i = 1; i < stopCount; ++i) positions[size_t(i)] = float(i) / float(stopCount - 1);
  }
}

LinearGradient::LinearGradient(float startX, float startY, float endX, float endY,
                               std::span<const Argb> colors, std::span<const float> positions,
                               TileMode tile) {
  kind = Kind::LINEAR;
  tileX = tile;
  x0 = startX, y0 = startY, x1 = endX, y1 = endY;
  setStops(colors, positions);
}

RadialGradient::RadialGradient(float x, float y, float r, std::span<const Argb> colors,
                               std::span<const float> positions, TileMode tile) {
  kind = Kind::RADIAL;
  tileX = tile;
  x0 = x, y0 = y;
  radius = std::max(r, 0.001f);
  setStops(colors, positions);
}

SweepGradient::SweepGradient(float x, float y, std::span<const Argb> colors,
                             std::span<const float> positions) {
  kind = Kind::SWEEP;
  x0 = x, y0 = y;
  setStops(colors, positions);
}

BitmapShader::BitmapShader(BitmapPtr picture, TileMode x, TileMode y) {
  // Without a texture the kind stays NONE, so the shader tests as false.
  if (!picture || !picture->texture) return;
  kind = Kind::BITMAP;
  tileX = x, tileY = y;
  bitmap = std::move(picture);
}

ComposeShader::ComposeShader(const Shader& picture, const Shader& veil) : Shader(picture) {
  // This replaces a mask that came along with the copied picture.
  mask = std::make_shared<const Shader>(veil);
}

#include "gfx/bitmap.h"

#include <stb_image.h>

#include <algorithm>
#include <cstdint>
#include <vector>

#include "platform/graphics/gfx_record.h"

namespace {

uint8_t timesAlpha(int channel, int alpha) { return uint8_t((channel * alpha + 127) / 255); }

}  // namespace

BitmapPtr Bitmap::createBitmap(int width, int height) {
  width = std::max(width, 1), height = std::max(height, 1);
  return std::make_shared<Bitmap>(draw::Recorder::get().createTexture(width, height), width, height);
}

BitmapPtr Bitmap::decode(std::span<const std::byte> png) {
  int width = 0, height = 0, channels = 0;
  const auto* bytes = reinterpret_cast<const stbi_uc*>(png.data());
  stbi_uc* decoded = stbi_load_from_memory(bytes, int(png.size()), &width, &height, &channels, 4);
  if (!decoded) return nullptr;
  std::vector<uint8_t> pixels(decoded, decoded + size_t(width) * size_t(height) * 4);
  stbi_image_free(decoded);
  for (size_t i = 0; i < pixels.size(); i += 4) {
    for (size_t channel = i; channel < i + 3; ++channel)
      pixels[channel] = timesAlpha(pixels[channel], pixels[i + 3]);
  }
  const int texture = draw::Recorder::get().createTexture(width, height, std::move(pixels));
  return std::make_shared<Bitmap>(texture, width, height);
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

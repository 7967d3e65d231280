// Colours are 32-bit ARGB with straight alpha everywhere above the renderer.
#pragma once

#include <cstdint>

using Argb = uint32_t;

namespace Color {
constexpr int alpha(Argb c) { return int(c >> 24); }
constexpr int red(Argb c) { return int(c >> 16 & 0xFF); }
constexpr int green(Argb c) { return int(c >> 8 & 0xFF); }
constexpr int blue(Argb c) { return int(c & 0xFF); }
constexpr Argb argb(int a, int r, int g, int b) {
  return Argb(a) << 24 | (Argb(r) & 0xFF) << 16 | (Argb(g) & 0xFF) << 8 | (Argb(b) & 0xFF);
}
constexpr Argb withAlpha(Argb c, int a) { return (c & 0xFFFFFF) | Argb(a) << 24; }
// Both keep alpha.
Argb lighten(Argb color);
Argb darkenTo(Argb color, float k);

struct Hsv {
  float hue, saturation, value;  // degrees, 0..1, 0..1
};
// Channels truncate: these colours reach saves and peers.
Argb HSVToColor(Hsv hsv);
Hsv colorToHSV(Argb color);
}  // namespace Color

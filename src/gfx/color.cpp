/*
 * Lightening and darkening run a function over the three colour bytes and carry alpha over, while
 * the HSV pair works in fractions from 0 to 1. HSVToColor gives opaque colours and colorToHSV
 * ignores alpha.
 */
#include "gfx/color.h"

#include <algorithm>
#include <cmath>

namespace Color {

// The result of f is truncated and cut to eight bits, so f has to stay below 256: 300 would wrap
// to 44.
template <typename Channel>
static Argb perChannel(Argb color, Channel&& f) {
  Argb out = color & 0xFF000000;
  for (int shift : {16, 8, 0}) out |= (Argb(int(f(float(color >> shift & 0xFF)))) & 0xFF) << shift;
  return out;
}

Argb lighten(Argb color) {
  return perChannel(color, [](float c) { return std::min(c, 185.0f) + 70; });
}

Argb darkenTo(Argb color, float k) {
  return perChannel(color, [k](float c) { return c * k; });
}

Argb HSVToColor(Hsv hsv) {
  // The second fmod brings negative hues into range.
  const float h = std::fmod(std::fmod(hsv.hue, 360.0f) + 360.0f, 360.0f);
  const float s = std::clamp(hsv.saturation, 0.0f, 1.0f), v = std::clamp(hsv.value, 0.0f, 1.0f);
  // Hue 90 at full saturation and value has c = 1, x = 0.5 and m = 0, which gives 127, 255, 0.
  const float c = s * v, x = c * (1 - std::fabs(std::fmod(h / 60.0f, 2.0f) - 1)), m = v - c;
  float r = c, g = 0, b = x;
  if (h < 60)
    r = c, g = x, b = 0;
  else if (h < 120)
    r = x, g = c, b = 0;
  else if (h < 180)
    r = 0, g = c, b = x;
  else if (h < 240)
    r = 0, g = x, b = c;
  else if (h < 300)
    r = x, g = 0, b = c;
  const auto channel = [m](float f) { return int(std::floor(double((m + f) * 255.0f))); };
  return argb(255, channel(r), channel(g), channel(b));
}

Hsv colorToHSV(Argb color) {
  const float r = float(red(color)) / 255, g = float(green(color)) / 255, b = float(blue(color)) / 255;
  const float max = std::max({r, g, b}), d = max - std::min({r, g, b});
  float hue = 0;
  if (d > 0) {
    if (max == r)
      hue = std::fmod((g - b) / d, 6.0f);
    else if (max == g)
      hue = (b - r) / d + 2;
    else
      hue = (r - g) / d + 4;
    hue *= 60;
    // Red with more blue than green comes out negative: -30 becomes 330.
    if (hue < 0) hue += 360;
  }
  return {hue, max == 0 ? 0 : d / max, max};
}

}  // namespace Color

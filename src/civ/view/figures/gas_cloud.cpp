/*
 * Builds a cloud from nine soft discs whose places, sizes and opacities are drawn from a seed,
 * then paints them with a faint rim on top. Drawing changes nothing in the cloud, so the same
 * arguments give the same picture.
 */
#include "civ/view/figures/gas_cloud.h"

#include <algorithm>
#include <numbers>

#include "world/random.h"

std::array<Argb, 2> GasCloud::colorsOf(int64_t seed) {
  constexpr std::array<std::array<Argb, 2>, 4> PAIRS{
      {{0xFF5A7E, 0x6E8CFF}, {0x4FD8E0, 0xB070FF}, {0xFFA040, 0xFF4E6A}, {0x9A6BFF, 0x50E0B0}}};
  // The mask drops the sign, so a negative seed still gives a valid index: -1 picks the last pair.
  return PAIRS[size_t(seed & 0x7FFFFFFF) % PAIRS.size()];
}

GasCloud::GasCloud(int64_t seed) : colors(colorsOf(seed)) {
  // The order of the draws is part of the shape: swapping two changes every cloud. The farthest
  // reach is 0.7 + 0.75 = 1.45, which REACH has to match.
  Random dice(seed ^ 0xBEEF);
  for (Blob& b : blobs) {
    b.angle = 2 * std::numbers::pi * dice.nextDouble();
    b.distance = 0.15 + 0.55 * dice.nextDouble();
    b.radius = 0.35f + 0.4f * dice.nextFloat();
    b.opacity = 60 + dice.nextInt(50);
  }
}

void GasCloud::draw(Canvas& canvas, Vec2 centre, float radius, float opacity, float phase) const {
  Paint paint;
  const auto disc = [&](Vec2 at, float r, const Shader& shader) {
    paint.setShader(shader);
    canvas.drawCircle(at.x, at.y, r, paint);
  };
  const auto tint = [](Argb color, int alpha) { return Color::withAlpha(color, std::clamp(alpha, 0, 255)); };
  for (size_t i = 0; i < blobs.size(); ++i) {
    const Blob& b = blobs[i];
    // Odd blobs turn backwards and slower, so the cloud churns instead of spinning like a wheel.
    const auto turned = float(b.angle) + phase * (i % 2 ? -0.6f : 1);
    const Vec2 at = centre + Vec2::polar(turned, float(b.distance) * radius);
    const Argb color = colors[i % 2];
    const int alpha = std::min(255, int(float(b.opacity) * opacity));
    const float r = b.radius * radius;
    disc(at, r,
         RadialGradient(at.x, at.y, r, {tint(color, alpha), tint(color, alpha / 3), tint(color, 0)},
                        {0, 0.55f, 1}));
  }
  const Argb rim = colors[0];
  disc(centre, radius,
       RadialGradient(centre.x, centre.y, radius,
                      {tint(rim, 0), tint(rim, 0), tint(rim, int(70 * opacity)), tint(rim, 0)},
                      {0, 0.78f, 0.93f, 1}));
}

// A paint, worked out for the pixels of one target.
#pragma once

#include <array>
#include <cstdint>

#include "gfx/paint.h"
#include "platform/graphics/gfx_record.h"

struct Ink {
  uint32_t color = 0;               // bytes R, G, B, A; not multiplied by alpha
  float ramp = 0;                   // see draw::Vertex
  draw::Affine toPaint;             // from the target to the space of the gradient or image
  draw::Look look;                  // with the features of the paint alone
  const Paint* gradient = nullptr;  // whose colours may be spread over triangles instead of looked up
};

// False when there is nothing to draw with. The matrix leads from the drawing to its target.
bool makeInk(const Paint& paint, const draw::Affine& matrix, int target, Ink& ink);

inline uint32_t timesAlpha(uint32_t color, float k) {
  return (color & 0xFFFFFF) | uint32_t(float(color >> 24) * k + 0.5f) << 24;
}

// Of two such colours; where one fades away it doesn't darken the other.
uint32_t mix(uint32_t a, uint32_t b, float t);

using Channels = std::array<float, 4>;  // red, green, blue and alpha up to 255, multiplied by alpha
Channels channelsOf(Argb color, float opacity);

draw::Affine toAffine(const Matrix& matrix);

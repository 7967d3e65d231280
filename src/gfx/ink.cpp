/*
 * Reduces a paint to a packed colour and, if it has a shader, a map from target pixels to gradient
 * or image space plus the features needed to draw it. makeInk leads: it inverts the matrix for
 * that map, then asks the recorder for the image or for a ramp row, which is filled here when
 * texels come with it. After a false return the ink may be half filled and must not be used.
 */
#include "gfx/ink.h"

#include <algorithm>
#include <bit>
#include <cmath>

using draw::Affine;

// Matrix keeps its values by rows, Affine by columns with the translation last.
Affine toAffine(const Matrix& matrix) {
  const auto& m = matrix.values;
  return {m[0], m[3], m[1], m[4], m[2], m[5]};
}

// Weighs each colour by its alpha: opaque red and transparent black at t = 0.5 give full red with
// alpha 128.
uint32_t mix(uint32_t a, uint32_t b, float t) {
  const float ofA = float(a >> 24) * (1 - t), ofB = float(b >> 24) * t, alpha = ofA + ofB;
  // With both sides transparent there is no alpha to divide by.
  if (!(alpha > 0)) return a;
  uint32_t mixed = uint32_t(alpha + 0.5f) << 24;
  for (const int shift : {0, 8, 16}) {
    const float sum = float(a >> shift & 0xFF) * ofA + float(b >> shift & 0xFF) * ofB;
    mixed |= uint32_t(sum / alpha + 0.5f) << shift;
  }
  return mixed;
}

// An opacity above 1 is allowed as long as alpha stays within 255; fillRamp relies on that.
Channels channelsOf(Argb c, float opacity) {
  const float a = float(Color::alpha(c)) * opacity, k = a / 255;
  return {float(Color::red(c)) * k, float(Color::green(c)) * k, float(Color::blue(c)) * k, a};
}

namespace {

int peakAlpha(const Shader& s) {
  // Starting at 1 keeps the division by the peak valid when all stops are transparent.
  int peak = 1;
  for (size_t i = 0; i < s.stopCount; ++i) peak = std::max(peak, int(Color::alpha(s.colors[i])));
  return peak;
}

uint64_t hashStops(const Shader& s, int peak) {
  // The peak is part of the key because it scales the texels: the same stops can serve as a
  // gradient and, with 255, as a mask. Kind and geometry don't affect the texels and stay out.
  uint64_t hash = s.stopCount | uint64_t(peak) << 8;
  for (size_t i = 0; i < s.stopCount; ++i) {
    hash ^= uint64_t(s.colors[i]) << 32 | std::bit_cast<uint32_t>(s.positions[i]);
    hash *= 0x9E3779B97F4A7C15;
    hash ^= hash >> 29;
  }
  return hash;
}

// Stops are mixed after multiplying by alpha, so that transparent black fades a colour without darkening it.
// The highest alpha becomes 255: in the few steps of a faint glow one would see contour lines.
void fillRamp(const Shader& s, int peak, uint32_t* texels) {
  // Fills the texels from one index up to the position to, exclusive, and returns where the next
  // call goes on, so that no texel is written twice.
  const auto put = [&](int from, float to, const Channels& start, const Channels& perTexel) {
    const int end = std::clamp(int(std::ceil(to)), 0, draw::RAMP_LENGTH);
    for (int i = from; i < end; ++i) {
      uint32_t texel = 0;
      for (int c = 3; c >= 0; --c)
        texel = texel << 8 | uint32_t(start[size_t(c)] + float(i) * perTexel[size_t(c)] + 0.5f);
      texels[i] = texel;
    }
    return std::max(from, end);
  };
  constexpr float LAST = draw::RAMP_LENGTH - 1;
  const float raised = 255 / float(peak);
  Channels before = channelsOf(s.colors[0], raised);
  float start = s.positions[0] * LAST;
  int done = put(0, start, before, {});
  for (size_t i = 1; i < s.stopCount; ++i) {
    const Channels color = channelsOf(s.colors[i], raised);
    // A stop placed before its predecessor is moved up to it. Two at the same place write nothing
    // between them, which leaves a hard step.
    const float end = std::max(start, s.positions[i] * LAST);
    if (end > start) {
      Channels perTexel, atZero;
      for (size_t c = 0; c < 4; ++c) {
        perTexel[c] = (color[c] - before[c]) / (end - start);
        // The line is extended back to texel 0 so that put can use the index itself: red from 0 at
        // texel 10 to 100 at texel 20 has a slope of 10 and starts at -100, which makes 20 at
        // texel 12.
        atZero[c] = before[c] - start * perTexel[c];
      }
      done = put(done, end, atZero, perTexel);
    }
    before = color, start = end;
  }
  put(done, draw::RAMP_LENGTH, before, {});
}

float rampOf(const Shader& shader, int peak) {
  const auto [row, colors] = draw::Recorder::get().ramp(hashStops(shader, peak));
  if (colors) fillRamp(shader, peak, colors);
  // The sign tells linear gradients from the other kinds.
  return float(shader.kind == Shader::Kind::LINEAR ? -row : row);
}

// From the shader's own space to the one where a gradient runs from 0 to 1 and an image has its size.
Affine unitSpace(const Shader& s) {
  switch (s.kind) {
    case Shader::Kind::LINEAR: {
      // Projects onto the axis and divides by its length: from (10, 0) to (30, 0), kx is 0.05 and
      // the offset -0.5, so x = 20 maps to 0.5. The lower bound avoids dividing by zero when both
      // ends coincide.
      const float dx = s.x1 - s.x0, dy = s.y1 - s.y0, square = std::max(dx * dx + dy * dy, 1e-12f);
      const float kx = dx / square, ky = dy / square;
      return {kx, 0, ky, 0, -(s.x0 * kx + s.y0 * ky), 0};
    }
    case Shader::Kind::RADIAL: return {1 / s.radius, 0, 0, 1 / s.radius, -s.x0 / s.radius, -s.y0 / s.radius};
    case Shader::Kind::SWEEP: return {1, 0, 0, 1, -s.x0, -s.y0};
    case Shader::Kind::BITMAP: return {1 / float(s.bitmap->width), 0, 0, 1 / float(s.bitmap->height), 0, 0};
    case Shader::Kind::NONE: break;
  }
  return {};
}

bool toUnitSpace(const Shader& shader, const Affine& matrix, Affine& out) {
  Affine back;
  // The shader's own matrix applies first, then that of the drawing; the inverse leads from the
  // target back through both.
  const Affine whole = shader.hasMatrix ? matrix * toAffine(shader.localMatrix) : matrix;
  if (!whole.invert(back)) return false;
  out = unitSpace(shader) * back;
  return true;
}

// Whether each pixel of the target lies on just one of the image: it then needs no mixing.
bool pixelOnPixel(const Affine& toImage, const Bitmap& bitmap) {
  constexpr float SLACK = 1e-3f;  // pixels, over the whole image
  const float w = float(bitmap.width), h = float(bitmap.height), x = toImage.e * w, y = toImage.f * h;
  const auto is = [](float value, float whole) { return std::fabs(value - whole) < SLACK; };
  // Multiplying by the size twice gives the pixels covered over the whole image, so a tiny error
  // in scale counts with its full drift: 100 pixels drawn at 1.001 come to 99.9 and fail.
  return toImage.b == 0 && toImage.c == 0 && is(toImage.a * w * w, w) && is(toImage.d * h * h, h) &&
         is(x, std::round(x)) && is(y, std::round(y));
}

}  // namespace

bool makeInk(const Paint& paint, const Affine& matrix, int target, Ink& ink) {
  const Argb c = paint.color;
  const Shader& shader = paint.shader;
  ink = {};
  ink.color = uint32_t(Color::red(c) | Color::green(c) << 8 | Color::blue(c) << 16) | (c & 0xFF000000);
  if (Color::alpha(c) == 0) return false;
  if (!shader) return true;

  // The shader supplies the colour, so only the paint's alpha remains.
  ink.color |= 0xFFFFFF;
  if (!toUnitSpace(shader, matrix, ink.toPaint)) return false;
  draw::Look& look = ink.look;
  if (shader.kind == Shader::Kind::BITMAP) {
    look.features = draw::IMAGE | draw::DITHER;
    look.image = draw::Recorder::get().sample(shader.bitmap->texture, target);
    look.tileX = uint8_t(shader.tileX), look.tileY = uint8_t(shader.tileY);
    look.smooth = paint.filterBitmap && !pixelOnPixel(ink.toPaint, *shader.bitmap);
    if (!look.image) return false;
    if (!look.smooth && Color::alpha(c) == 255) look.features = draw::IMAGE;  // whole steps as they are
  } else {
    look.features = draw::RAMP | draw::DITHER;
    const int peak = peakAlpha(shader);
    ink.ramp = rampOf(shader, peak);
    // Takes back the raising done in the ramp, rounded to nearest: paint alpha 128 with a peak of
    // 51 gives 26.
    ink.color = 0xFFFFFF | uint32_t((Color::alpha(c) * peak + 127) / 255) << 24;
    if (shader.kind == Shader::Kind::SWEEP) look.features |= draw::SWEEP;
    if (shader.tileX != TileMode::CLAMP) look.features |= draw::TILE, look.tileX = uint8_t(shader.tileX);
  }
  // This points to the caller's paint, which must outlive the ink. Sweeps, tiled gradients and
  // masked ones go without it.
  if (look.features == (draw::RAMP | draw::DITHER)) ink.gradient = &paint;
  if (const Shader* mask = shader.mask.get();
      mask && (mask->kind == Shader::Kind::LINEAR || mask->kind == Shader::Kind::RADIAL)) {
    look.features |= draw::VEIL;
    ink.gradient = nullptr;
    // A mask has no colour of its own in which to undo a raised alpha, so its ramp is made with
    // 255, which leaves alpha as it is.
    look.veilRamp = rampOf(*mask, 255);
    if (!toUnitSpace(*mask, matrix, look.veil)) return false;
  }
  // The rare ones take all that does no harm, so that there are few programs.
  if (look.features & (draw::SWEEP | draw::TILE | draw::VEIL)) look.features |= draw::HARMLESS;
  return true;
}

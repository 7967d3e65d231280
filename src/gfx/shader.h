// What a paint can fill with besides one colour. Shaders are small values with their stops inline: the art
// makes them anew by the hundred each frame, and nothing allocates.
#pragma once

#include <array>
#include <initializer_list>
#include <span>

#include "gfx/bitmap.h"
#include "gfx/color.h"
#include "gfx/geometry.h"

enum class TileMode : uint8_t { CLAMP, REPEAT, MIRROR };

struct Shader {
  enum class Kind : uint8_t { NONE, LINEAR, RADIAL, SWEEP, BITMAP };
  static constexpr int MAX_STOPS = 16;

  Kind kind = Kind::NONE;
  TileMode tileX = TileMode::CLAMP, tileY = TileMode::CLAMP;  // gradients use tileX
  uint8_t stopCount = 0;
  bool hasMatrix = false;
  std::array<Argb, MAX_STOPS> colors{};
  std::array<float, MAX_STOPS> positions{};
  float x0 = 0, y0 = 0, x1 = 0, y1 = 0;  // linear: start and end; radial and sweep: centre in x0, y0
  float radius = 0;
  Matrix localMatrix;  // from the shader's own space into the drawing's
  BitmapPtr bitmap;
  std::shared_ptr<const Shader> mask;  // the result's alpha is multiplied by the mask's

  explicit operator bool() const { return kind != Kind::NONE; }
  void setLocalMatrix(const Matrix& m) { localMatrix = m, hasMatrix = true; }

 protected:
  // Without positions, or with another number of them than of colours, the stops are evenly spaced.
  void setStops(std::span<const Argb> colors, std::span<const float> positions);
};

struct LinearGradient : Shader {
  LinearGradient(float x0, float y0, float x1, float y1, std::span<const Argb> colors,
                 std::span<const float> positions = {}, TileMode tile = TileMode::CLAMP);
  LinearGradient(float x0, float y0, float x1, float y1, std::initializer_list<Argb> colors,
                 std::initializer_list<float> positions = {}, TileMode tile = TileMode::CLAMP)
      : LinearGradient(x0, y0, x1, y1, std::span(colors.begin(), colors.size()),
                       std::span(positions.begin(), positions.size()), tile) {}
};

struct RadialGradient : Shader {
  RadialGradient(float x, float y, float radius, std::span<const Argb> colors,
                 std::span<const float> positions = {}, TileMode tile = TileMode::CLAMP);
  RadialGradient(float x, float y, float radius, std::initializer_list<Argb> colors,
                 std::initializer_list<float> positions = {}, TileMode tile = TileMode::CLAMP)
      : RadialGradient(x, y, radius, std::span(colors.begin(), colors.size()),
                       std::span(positions.begin(), positions.size()), tile) {}
};

// Starts along +x and turns clockwise on the screen.
struct SweepGradient : Shader {
  SweepGradient(float x, float y, std::span<const Argb> colors, std::span<const float> positions = {});
  SweepGradient(float x, float y, std::initializer_list<Argb> colors,
                std::initializer_list<float> positions = {})
      : SweepGradient(x, y, std::span(colors.begin(), colors.size()),
                      std::span(positions.begin(), positions.size())) {}
};

struct BitmapShader : Shader {
  explicit BitmapShader(BitmapPtr bitmap, TileMode tileX = TileMode::CLAMP, TileMode tileY = TileMode::CLAMP);
};

// The picture of one shader where the other has alpha, in one draw.
struct ComposeShader : Shader {
  ComposeShader(const Shader& picture, const Shader& mask);
};

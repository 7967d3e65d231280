// How to draw: a plain record that Canvas reads field by field. A shader gives the colours and the paint's
// colour then gives only its alpha.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "gfx/color.h"
#include "gfx/shader.h"

enum class Typeface : uint8_t { DEFAULT, DEFAULT_BOLD, MONOSPACE };

struct Dash {
  std::array<float, 4> intervals{};  // on, off, on, off; in the drawing's own units
  uint8_t count = 0;                 // 0: a continuous line
  float phase = 0;
};

class Paint {
 public:
  enum Style : uint8_t { FILL, STROKE, FILL_AND_STROKE };
  enum Cap : uint8_t { BUTT, ROUND, SQUARE };
  enum Join : uint8_t { MITER, ROUND_JOIN, BEVEL };
  enum Align : uint8_t { LEFT, CENTER, RIGHT };

  Argb color = 0xFF000000;
  Style style = FILL;
  Cap strokeCap = BUTT;
  Join strokeJoin = MITER;
  Align textAlign = LEFT;
  Typeface typeface = Typeface::DEFAULT;
  bool fakeBold = false;
  bool filterBitmap = true;
  float strokeWidth = 1;    // never thinner than one pixel on the screen
  float textSize = 12;      // pixels
  float letterSpacing = 0;  // in text sizes
  Dash dash;
  Shader shader;

  Paint() = default;
  explicit Paint(Argb color) : color(color) {}

  void setShader(const Shader& s) { shader = s; }
  void clearShader() { shader = Shader(); }
  void setAlpha(int alpha) { color = Color::withAlpha(color, alpha & 0xFF); }
  int getAlpha() const { return Color::alpha(color); }
  void setDash(float on, float off, float phase = 0) { dash = {{on, off}, 2, phase}; }
  void clearDash() { dash = {}; }

  float measureText(std::string_view text) const;
  // How many bytes of the text, whole characters only, fit into the width; from its end when not forwards.
  size_t breakText(std::string_view text, float maxWidth, bool forwards = true) const;
};

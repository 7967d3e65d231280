// The colours and the one gradient that every screen shares.
#pragma once

#include "gfx/shader.h"

namespace VantrelTheme {
constexpr Argb ORANGE = 0xFFFF9817;  // lit, selected, the main button
constexpr Argb BLUE = 0xFF468CFF;
constexpr Argb YELLOW = 0xFFFFE678;
constexpr Argb GREEN = 0xFF9CFFC8;
constexpr Argb DARK_TEXT = 0xFF0A0C28;  // on orange
constexpr Argb DIM_TEXT = 0xFF8F9BC7;
constexpr Argb PALE_TEXT = 0xFFD3DCF5;
constexpr Argb PANEL = 0xB8121642;
constexpr Argb OUTLINE = 0x735A6EAA;
constexpr Argb DIM_OUTLINE = 0x305A6EAA;

inline LinearGradient primary(const RectF& r) {
  return LinearGradient(r.left, r.top, r.right, r.bottom, {ORANGE, 0xFFC76A00});
}
}  // namespace VantrelTheme

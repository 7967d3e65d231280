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

// How things stand, and how loud a text is.
namespace Tone {
constexpr Argb GOOD = 0xFF5BE37D, INFO = 0xFF66C8FF, ATTENTION = 0xFFFFC857, STRAINED = 0xFFFFB070,
               BAD = 0xFFFF5A5A;
constexpr Argb IDLE = 0x88FFFFFF, PLAIN = 0x99FFFFFF, CLEAR = 0xCCFFFFFF, WHITE = 0xFFFFFFFF;
constexpr Argb CARD = 0x14FFFFFF, TABLE_CARD = 0x18FFFFFF;
}  // namespace Tone

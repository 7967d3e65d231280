// Shows how far a scrolled area has come. It lies in the margin right of the area.
#pragma once

#include <algorithm>

#include "ui/ui_kit.h"

// The length of its thumb, which stays visible however long the list is.
inline float scrollThumb(const UiKit& kit, const RectF& area, float most) {
  const float height = area.height();
  return std::max(std::min(20 * kit.density, height), height * height / (most + height));
}

inline void drawScrollBar(UiKit& kit, Sheet& sheet, const RectF& area, float right, float scroll,
                          float most) {
  if (most <= 0) return;
  const float dp = kit.density, length = scrollThumb(kit, area, most);
  const float top = area.top + (area.height() - length) * scroll / most;
  kit.fillPaint.color = 0x44FFFFFF;
  sheet.drawRoundRect({right - 6 * dp, top, right - 3 * dp, top + length}, 2 * dp, 2 * dp, kit.fillPaint);
}

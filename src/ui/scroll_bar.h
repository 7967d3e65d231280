// Shows how far a scrolled area has come. It lies in the margin right of the area.
#pragma once

#include "ui/ui_kit.h"

inline void drawScrollBar(UiKit& kit, Sheet& sheet, const RectF& area, float right, float scroll,
                          float most) {
  if (most <= 0) return;
  const float dp = kit.density, height = area.height(), length = height * height / (most + height);
  const float top = area.top + (height - length) * scroll / most;
  kit.fillPaint.color = 0x44FFFFFF;
  sheet.drawRoundRect({right - 6 * dp, top, right - 3 * dp, top + length}, 2 * dp, 2 * dp, kit.fillPaint);
}

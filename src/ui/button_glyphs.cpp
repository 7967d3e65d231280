#include "ui/button_glyphs.h"

#include "ui/controls.h"

void ButtonGlyphs::drawPad(Canvas& canvas, std::string_view, int input, float cx, float cy, float size) {
  drawCap(canvas, Controls::inputName(input), cx, cy, size);
}

void ButtonGlyphs::drawKey(Canvas& canvas, int key, float cx, float cy, float size) {
  drawCap(canvas, Controls::keyName(key), cx, cy, size);
}

void ButtonGlyphs::drawCap(Canvas& canvas, std::string_view name, float cx, float cy, float size) {
  const float half = size * 0.44f;
  view.panel(canvas, {cx - half, cy - half, cx + half, cy + half}, 0xFF1A2246, size * 0.16f);
  view.textPaint.textAlign = Paint::CENTER;
  view.label(canvas, name, cx, cy + size * 0.13f, size * 0.7f, size * 0.36f, 0xFFE6E6E6, true);
  view.textPaint.textAlign = Paint::LEFT;
}

// Pictures of pad buttons, keys and the mouse, drawn in the game's own style. An input without a picture of
// its own is a key cap with its name.
#pragma once

#include <string_view>

#include "ui/line_art.h"
#include "ui/ui_kit.h"

class ButtonGlyphs {
 public:
  explicit ButtonGlyphs(UiKit& view) : view(view) {}

  // Each centred in a square of this edge.
  void drawPad(Canvas& canvas, std::string_view family, int input, float cx, float cy, float size);
  void drawKey(Canvas& canvas, int key, float cx, float cy, float size);  // the mouse's buttons too
  void drawPad(Sheet& sheet, std::string_view family, int input, float cx, float cy, float size) {
    sheet.art([=, this](Canvas& canvas) { drawPad(canvas, family, input, cx, cy, size); });
  }
  void drawKey(Sheet& sheet, int key, float cx, float cy, float size) {
    sheet.art([=, this](Canvas& canvas) { drawKey(canvas, key, cx, cy, size); });
  }

 private:
  struct Place {
    float x, y, half;
  };

  void art(Canvas& canvas, const LineArt& art, Argb color, const Place& at) {
    pen.draw(canvas, art, color, at.x, at.y, at.half);
  }
  void name(Canvas& canvas, std::string_view text, Argb color, const Place& at, float width, float height);
  void cap(Canvas& canvas, const Place& at);

  UiKit& view;
  Pen pen;
};

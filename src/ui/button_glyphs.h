// Pictures of pad buttons, keys and the mouse, drawn in the game's own style. What has no picture of its own
// is a key cap with the input's name on it.
#pragma once

#include <string_view>

#include "ui/ui_kit.h"

class ButtonGlyphs {
 public:
  explicit ButtonGlyphs(UiKit& view) : view(view) {}

  // Centred in a square of this edge.
  void drawPad(Canvas& canvas, std::string_view family, int input, float cx, float cy, float size);
  void drawKey(Canvas& canvas, int key, float cx, float cy, float size);  // and the mouse's

 private:
  void drawCap(Canvas& canvas, std::string_view name, float cx, float cy, float size);

  UiKit& view;
  Path path;
};

// A text in lines. They are kept until the text, its width or its size changes, because measuring is slow.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/ui_kit.h"

class WrappedText {
 public:
  // Leaves the size in the kit's text paint.
  const std::vector<std::string>& lines(const UiKit& kit, std::string_view text, float width, float size);

 private:
  std::string text;
  float width = 0, size = 0;
  std::vector<std::string> kept;
};

// A line about somebody: an initial in place of the picture, the name, and a note below it.
#pragma once

#include <string_view>

#include "ui/ui_kit.h"

struct PersonRow {
  std::string_view name, note;
  std::string_view presence{};  // colours a dot; empty: there is none
  std::string_view before{};    // the name
  bool pressed = false;

  void draw(const UiKit& kit, Sheet& sheet, const RectF& place) const;
};

// The cards at the foot of the system view, in which other areas speak to the player. One is shown at a time,
// and none over an open page or an aim.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "gfx/color.h"
#include "gfx/geometry.h"
#include "ui/sheet.h"

class SimView;

class Cards {
 public:
  explicit Cards(SimView& sim) : sim(sim) {}

  // Each lays one out, unless it has nothing to say. The first that does is alone there.
  std::vector<std::function<bool(Sheet& sheet)>> all;

  // Where they stand; set with each layout of the interface.
  float column = 0;  // its width, from the left edge of the screen
  float bottom = 0;

  struct Look {
    Argb fill, edge, title;
  };
  // The frame of a card with its title and text. Below these is room for more, and for a row of buttons.
  RectF open(Sheet& sheet, const Look& look, std::string_view title, std::string_view text, float more = 0);

 private:
  SimView& sim;
};

// The signs of the game's texts that no typeface at hand has, drawn as outlines.
#pragma once

#include "gfx/path.h"

struct Sign {
  Path outline;  // for text of size 1, with the pen at the origin and y downward
  float advance;
};

const Sign* findSign(char32_t character);  // null for all that the typeface has

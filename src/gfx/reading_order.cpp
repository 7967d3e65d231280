#include "gfx/reading_order.h"

#include <fribidi.h>

#include <algorithm>
#include <vector>

// Those scripts stand from U+0580 to U+08FF. Some others share their first byte, and only take longer.
bool runsBothWays(std::string_view text) {
  return std::ranges::any_of(text, [](char c) { return uint8_t(c) >= 0xD6 && uint8_t(c) <= 0xE0; });
}

std::u32string drawnOrder(std::string_view text) {
  std::vector<FriBidiChar> read;
  for (size_t at = 0; at < text.size();) read.push_back(nextCodePoint(text, at));
  std::vector<FriBidiChar> drawn(read.size() + 1);
  FriBidiParType direction = FRIBIDI_PAR_LTR;  // the game's own words lead the line
  auto length = FriBidiStrIndex(read.size());
  if (!fribidi_log2vis(read.data(), length, &direction, drawn.data(), nullptr, nullptr, nullptr))
    return {read.begin(), read.end()};
  length = fribidi_remove_bidi_marks(drawn.data(), length, nullptr, nullptr, nullptr);
  return {drawn.begin(), drawn.begin() + length};
}

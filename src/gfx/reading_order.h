// Text as it is drawn, from left to right. Hebrew and Arabic run the other way, and Arabic letters join.
#pragma once

#include <string>
#include <string_view>

#include "store/text.h"

bool runsBothWays(std::string_view text);
std::u32string drawnOrder(std::string_view text);

template <class Each>
void eachLetter(std::string_view text, Each each) {
  if (runsBothWays(text)) {
    for (const char32_t letter : drawnOrder(text)) each(letter);
  } else {
    for (size_t at = 0; at < text.size();) each(nextCodePoint(text, at));
  }
}

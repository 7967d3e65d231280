#pragma once

#include <string>
#include <string_view>

#include "store/text.h"

// With blanks that don't break after amounts: 84 iron.
inline std::string unbroken(std::string_view price) {
  std::string text;
  bool amount = false;
  for (const std::string_view word : splitText(price, " ")) {
    if (!text.empty()) text += amount ? "\u00A0" : " ";
    text += word;
    amount = !word.empty() && word[0] >= '0' && word[0] <= '9';
  }
  return text;
}

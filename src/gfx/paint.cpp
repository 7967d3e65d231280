/*
 * Measures text and finds how much of it fits a width, by adding up letterWidth. measureText goes
 * in drawn order, breakText in stored order from either end.
 */
#include "gfx/paint.h"

#include "gfx/letters.h"
#include "gfx/reading_order.h"
#include "store/text.h"

namespace {

// Where the last character before this place begins.
size_t previous(std::string_view text, size_t at) {
  // Steps back over UTF-8 continuation bytes, 10xxxxxx. The place must be above 0, as it is
  // lowered before the first test.
  do --at;
  while (at > 0 && (text[at] & 0xC0) == 0x80);
  return at;
}

}  // namespace

float Paint::measureText(std::string_view text) const {
  float total = 0;
  eachLetter(text, [&](char32_t letter) { total += letterWidth(*this, letter); });
  return total;
}

size_t Paint::breakText(std::string_view text, float maxWidth, bool forwards) const {
  float total = 0;
  if (forwards) {
    for (size_t at = 0; at < text.size();) {
      const size_t start = at;
      total += letterWidth(*this, nextCodePoint(text, at));
      if (total > maxWidth) return start;
    }
    return text.size();
  }
  for (size_t at = text.size(); at > 0;) {
    size_t read = previous(text, at);
    const size_t start = read;
    total += letterWidth(*this, nextCodePoint(text, read));
    // The place is still behind the character that was too much, so only those after it count.
    if (total > maxWidth) return text.size() - at;
    at = start;
  }
  return text.size();
}

/*
 * Breaks a text into lines no wider than the room: first between words through the kit, then
 * inside a word that is still too wide.
 */
#include "civ/view/hub/wrapped_text.h"

#include <algorithm>
#include <utility>

const std::vector<std::string>& WrappedText::lines(const UiKit& kit, std::string_view wanted, float room,
                                                   float height) {
  // Set before the early return, so the paint has this size on either path.
  kit.textPaint.textSize = height;
  if (text == wanted && width == room && size == height) return kept;
  text = wanted;
  width = room;
  size = height;
  kept.clear();
  for (std::string& line : kit.wrap(text, room)) {
    while (kit.textPaint.measureText(line) > room) {  // one word, longer than a line
      const size_t fits = kit.textPaint.breakText(line, room);
      // Without a cut that makes progress the loop would never end, so the piece is kept whole,
      // even if too wide.
      if (fits == 0 || fits >= line.size()) break;
      kept.push_back(line.substr(0, fits));
      line.erase(0, fits);
    }
    kept.push_back(std::move(line));
  }
  return kept;
}

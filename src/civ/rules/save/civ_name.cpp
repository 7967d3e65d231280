/*
 * Cleans names and decides whether one may be taken as new. Cleaning drops unfit characters and
 * spare blanks; the check accepts only text that cleaning leaves unchanged, then searches a
 * lowercased copy for barred words, both with and without its punctuation.
 */
#include "civ/rules/save/civ_name.h"

#include <algorithm>
#include <array>

#include "civ/rules/save/letters.h"
#include "store/text.h"

namespace CivName {

namespace {

constexpr int LONGEST = 32, SHORTEST = 3;

// Found in a name's letters and digits run together, so that blanks and hyphens hide nothing.
constexpr std::array<std::string_view, 14> FRAGMENTS{"fuck",      "shit",     "cunt",      "nigger", "chink",
                                                     "faggot",    "retard",   "siegheil",  "hitler", "kkk",
                                                     "childporn", "molester", "pedophile", "rapist"};
constexpr std::array<std::string_view, 4> PHRASES{"zembrel", "admin", "moderator", "system message"};

char32_t lowered(char32_t c) {
  // In all four ranges, basic Latin, accented Latin, Greek and Cyrillic, small letters lie 32
  // above capitals. 0xD7 is the multiplication sign, which has no small form.
  if (c >= U'A' && c <= U'Z') return c + 32;
  if ((c >= 0xC0 && c <= 0xDE && c != 0xD7) || (c >= 0x391 && c <= 0x3A9) || (c >= 0x410 && c <= 0x42F))
    return c + 32;
  return c;
}

}  // namespace

std::string safe(std::string_view text) {
  std::string name;
  int length = 0;
  for (size_t at = 0; at < text.size();) {
    const char32_t c = nextCodePoint(text, at);
    // A blank counts only after something other than a blank, so none lead and none double.
    const bool blank = c == U' ' && !name.empty() && name.back() != ' ';
    if (!blank && !letterOrDigit(c) && c != U'-' && c != U'\'') continue;
    // Counts characters, not bytes, so accented letters cost no more than plain ones.
    if (++length > LONGEST) return {};
    appendUtf8(name, c);
  }
  if (!name.empty() && name.back() == ' ') name.pop_back();
  return name;
}

bool valid(std::string_view text) {
  if (text.empty() || text != safe(text)) return false;
  std::string whole, runTogether;
  int length = 0;
  for (size_t at = 0; at < text.size(); ++length) {
    const char32_t c = nextCodePoint(text, at);
    // A hyphen or apostrophe can't come first.
    if (length == 0 && !letterOrDigit(c)) return false;
    appendUtf8(whole, lowered(c));
    if (letterOrDigit(c)) appendUtf8(runTogether, lowered(c));
  }
  const auto in = [](const std::string& name) {
    return [&name](std::string_view word) { return name.find(word) != name.npos; };
  };
  return length >= SHORTEST && std::none_of(FRAGMENTS.begin(), FRAGMENTS.end(), in(runTogether)) &&
         std::none_of(PHRASES.begin(), PHRASES.end(), in(whole));
}

}  // namespace CivName

#include "civ/rules/save/civ_name.h"

#include <algorithm>
#include <array>

#include "store/text.h"

namespace CivName {

namespace {

constexpr int LONGEST = 32, SHORTEST = 3;

// Found in a name's letters and digits run together, so that blanks and hyphens hide nothing.
constexpr std::array<std::string_view, 14> FRAGMENTS{"fuck",      "shit",     "cunt",      "nigger", "chink",
                                                     "faggot",    "retard",   "siegheil",  "hitler", "kkk",
                                                     "childporn", "molester", "pedophile", "rapist"};
constexpr std::array<std::string_view, 4> PHRASES{"zembrel", "admin", "moderator", "system message"};

bool digit(char32_t c) { return c >= U'0' && c <= U'9'; }

// Letters of every script; a name needs no more of their properties.
bool letter(char32_t c) {
  if (c < 0x80) return (c >= U'a' && c <= U'z') || (c >= U'A' && c <= U'Z');
  struct Range {
    char32_t from, to;
  };
  static constexpr Range SIGNS[] = {
      {0x80, 0xA9},     {0xAB, 0xB4},     {0xB6, 0xB9},     {0xBB, 0xBF},       {0xD7, 0xD7},
      {0xF7, 0xF7},     {0x2C2, 0x2C5},   {0x2D2, 0x2DF},   {0x300, 0x36F},     {0x37E, 0x37E},
      {0x482, 0x489},   {0x2000, 0x2070}, {0x2072, 0x207E}, {0x2080, 0x208F},   {0x20A0, 0x2101},
      {0x2190, 0x2BFF}, {0x2E00, 0x2E2E}, {0x2E30, 0x3004}, {0x3007, 0x3030},   {0xD800, 0xF8FF},
      {0xFE00, 0xFE6F}, {0xFF00, 0xFF20}, {0xFFE0, 0xFFFF}, {0x1F000, 0x1FFFF}, {0xE0000, 0x10FFFF}};
  return std::none_of(std::begin(SIGNS), std::end(SIGNS), [c](Range r) { return c >= r.from && c <= r.to; });
}

char32_t lowered(char32_t c) {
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
    const bool blank = c == U' ' && !name.empty() && name.back() != ' ';
    if (!blank && !letter(c) && !digit(c) && c != U'-' && c != U'\'') continue;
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
    if (length == 0 && !letter(c) && !digit(c)) return false;
    appendUtf8(whole, lowered(c));
    if (letter(c) || digit(c)) appendUtf8(runTogether, lowered(c));
  }
  const auto in = [](const std::string& name) {
    return [&name](std::string_view word) { return name.find(word) != name.npos; };
  };
  return length >= SHORTEST && std::none_of(FRAGMENTS.begin(), FRAGMENTS.end(), in(runTogether)) &&
         std::none_of(PHRASES.begin(), PHRASES.end(), in(whole));
}

}  // namespace CivName

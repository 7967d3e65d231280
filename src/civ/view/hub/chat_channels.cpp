/*
 * Turns channel keys and raw text from outside into values that the chat can index with and show
 * on one line.
 */
#include "civ/view/hub/chat_channels.h"

#include <algorithm>

#include "store/text.h"

namespace ChatChannels {

int channel(std::string_view key) {
  const auto at = std::ranges::find(KEYS, lower(trimmed(key)));
  return at == KEYS.end() ? NONE : int(at - KEYS.begin());
}

std::string clean(std::string_view text) {
  constexpr size_t LONGEST = 512;
  text = utf16Prefix(text, LONGEST);
  std::string line;
  for (size_t at = 0; at < text.size();) {
    const char32_t c = nextCodePoint(text, at);
    // Tabs and line breaks become spaces, and the final trim removes those at the ends.
    appendUtf8(line, c < 32 || (c >= 127 && c < 160) ? U' ' : c);
  }
  return std::string(trimmed(line));
}

std::optional<Packet> packet(std::string_view body) {
  constexpr size_t LONGEST = 2048;
  // Only the first tab separates; later ones belong to the text.
  const size_t tab = body.find('\t');
  if (tab == std::string_view::npos || utf16Length(body) > LONGEST) return {};
  Packet said{channel(body.substr(0, tab)), clean(body.substr(tab + 1))};
  if (said.channel == NONE || said.text.empty()) return {};
  return said;
}

}  // namespace ChatChannels

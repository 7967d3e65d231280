// Names and other short texts that players type, as they travel between games; and how players are called
// and coloured by their seats alone.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "store/text.h"

namespace Net {

// Fields are separated by TABs and lines: in free text both become blanks.
inline std::string clean(std::string_view text) { return oneField(text); }
// A player's name or a game's password: cleaned, trimmed, at most 40 characters. Host and guest both pass
// passwords through it, or long ones would never match.
std::string shortText(std::string_view text);
std::string spawnName(std::string_view text);  // a user name, or nothing

constexpr int LEAST_PLAYERS = 2, MOST_PLAYERS = 32;  // of a game whose host plays, too
constexpr int LAST_SEAT = 256;                       // of the largest server
std::optional<int> seatIn(std::string_view text);    // as another copy names it; nothing when there is none
// A dedicated server has seat 0 and is no player.
std::string pname(int seat, bool dedicatedHost);
uint32_t pcol(int seat);  // ARGB

}  // namespace Net

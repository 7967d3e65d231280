// Names and other short texts that players type, as they travel between games; and what a player is called
// and coloured by seat alone.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Net {

// Fields are separated by TABs and lines: in free text both become blanks.
std::string clean(std::string_view text);
// A player's name or a game's password: cleaned, trimmed, at most 40 characters. Host and guest both pass
// passwords through it, or long ones would never match.
std::string shortText(std::string_view text);
std::string spawnName(std::string_view text);  // a user name, or nothing

constexpr int LAST_SEAT = 256;  // of the largest server
// A dedicated server has seat 0 and is no player.
std::string pname(int seat, bool dedicatedHost);
uint32_t pcol(int seat);  // ARGB

}  // namespace Net

/*
 * Cleans texts that players type, and turns seat numbers into labels and colours. Both text
 * functions clean and trim first; then shortText cuts what is too long, while spawnName gives back
 * nothing unless the whole name fits.
 */
#include "net/link/player_names.h"

#include <algorithm>

#include "net/link/fields.h"
#include "sandbox/session.h"
#include "store/text.h"

std::string Net::shortText(std::string_view text) {
  return std::string(utf16Prefix(trimmed(clean(text)), 40));
}

std::string Net::spawnName(std::string_view text) {
  const std::string name(trimmed(clean(text)));
  const auto fits = [](char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
  };
  const bool valid = name.size() >= 3 && name.size() <= 32 && std::all_of(name.begin(), name.end(), fits);
  return valid ? name : std::string();
}

std::optional<int> Net::seatIn(std::string_view text) {
  // Text that is no number becomes -1 and fails the same range test as 257 does.
  const int seat = parseInt(text, -1);
  if (seat < 0 || seat > LAST_SEAT) return {};
  return seat;
}

std::string Net::pname(int seat, bool dedicatedHost) {
  // Seat 0 is "Player 1" when the host plays; on a dedicated server seat 1 is.
  return "Player " + std::to_string(dedicatedHost ? seat : seat + 1);
}

uint32_t Net::pcol(int seat) { return playerColor(seat); }

// The short texts by which players reach a game. They are read aloud and typed on a pad, so the alphabets
// leave out what looks alike, and case, blanks and hyphens don't matter.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace JoinCodes {

bool isRelayCode(std::string_view text);         // of a room on a relay, as somebody types it
std::string relayCodeOf(std::string_view text);  // as the relay knows it: K7MWQ2
std::string shareCode(std::string_view code);    // as players see it: K7M-WQ2; a local code stays 4821
std::string maskCode(std::string_view code);     // ###-###

// Ten characters that hold where a game listens.
struct DirectAddress {
  std::string host;
  int port;
};
std::optional<DirectAddress> directAddress(std::string_view text);
std::string directCode(uint32_t ipv4, int port);

}  // namespace JoinCodes

// What an invitation carries: a relay, none for the friend's own, and a room on it.
namespace SocialJoinSecret {

struct Decoded {
  std::string relay, room;
};

std::optional<std::string> normalizeRoomCode(std::string_view text);
std::optional<std::string> sanitizeRelayAddr(std::string_view text);
std::optional<std::string> encode(std::string_view relay, std::string_view room);
std::optional<Decoded> decode(std::string_view payload);

}  // namespace SocialJoinSecret

namespace ZebSessionId {

// The payload above in a form that the account service passes on.
std::optional<std::string> encode(std::string_view payload);
std::optional<std::string> decode(std::string_view secret);

}  // namespace ZebSessionId

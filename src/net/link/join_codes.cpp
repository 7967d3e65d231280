/*
 * Checks, packs and unpacks the codes players type and the invitations they pass on. Typed codes
 * go through bare first, so the alphabets are compared with upper case and no blanks or hyphens.
 * An invitation is wrapped twice: SocialJoinSecret joins relay and room into a payload, and
 * ZebSessionId puts that into base64url behind a prefix. The checks answer text out of form with
 * an empty optional.
 */
#include "net/link/join_codes.h"

#include <algorithm>

#include "net/link/base64url.h"
#include "store/text.h"

namespace {

constexpr std::string_view ROOM_SIGNS = "23456789ABCDEFGHJKMNPQRSTUVWXYZ";
constexpr std::string_view ADDRESS_SIGNS = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";
constexpr size_t ROOM_LENGTH = 6, ADDRESS_LENGTH = 10;
constexpr std::string_view PAYLOAD_PREFIX = "v1|", SECRET_PREFIX = "s1.";
constexpr size_t MAX_PAYLOAD = 128, MAX_SECRET = 128;

bool isLetterOrDigit(char c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

// How a typed code is meant: neither its case nor the signs between its groups count.
std::string bare(std::string_view typed) {
  std::string code;
  for (const char c : typed) {
    if (c != '-' && c != ' ') code += c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
  }
  return code;
}

bool isOf(std::string_view signs, size_t length, std::string_view code) {
  return code.size() == length && code.find_first_not_of(signs) == code.npos;
}

}  // namespace

bool JoinCodes::isRelayCode(std::string_view text) { return isOf(ROOM_SIGNS, ROOM_LENGTH, bare(text)); }
std::string JoinCodes::relayCodeOf(std::string_view text) { return bare(text); }

std::string JoinCodes::shareCode(std::string_view code) {
  return isRelayCode(code) ? bare(code).insert(ROOM_LENGTH / 2, "-") : std::string(code);
}

std::string JoinCodes::maskCode(std::string_view code) {
  std::string masked(code);
  std::replace_if(masked.begin(), masked.end(), isLetterOrDigit, '#');
  return masked;
}

std::optional<JoinCodes::DirectAddress> JoinCodes::directAddress(std::string_view text) {
  const std::string code = bare(trimmed(text));
  if (!isOf(ADDRESS_SIGNS, ADDRESS_LENGTH, code)) return {};
  uint64_t value = 0;
  // Each sign holds five bits, the first one the highest, and its place in ADDRESS_SIGNS is its
  // value. The low 16 bits are the port, the 32 above them the IPv4 address. Port 47616 is 0xBA00,
  // so its code ends in the values 14, 16 and 0, which is EG0.
  for (const char c : code) value = value << 5 | ADDRESS_SIGNS.find(c);
  const int port = int(value & 0xFFFF);
  if (port == 0) return {};
  std::string host;
  for (int shift = 40; shift >= 16; shift -= 8) {
    host += std::to_string(value >> shift & 0xFF);
    if (shift > 16) host += '.';
  }
  return DirectAddress{host, port};
}

std::string JoinCodes::directCode(uint32_t ipv4, int port) {
  const uint64_t value = uint64_t(ipv4) << 16 | uint16_t(port);
  std::string code;
  for (int shift = 5 * int(ADDRESS_LENGTH - 1); shift >= 0; shift -= 5)
    code += ADDRESS_SIGNS[value >> shift & 31];
  return code;
}

std::optional<std::string> SocialJoinSecret::normalizeRoomCode(std::string_view text) {
  text = trimmed(text);
  if (!JoinCodes::isRelayCode(text)) return {};
  return bare(text);
}

std::optional<std::string> SocialJoinSecret::sanitizeRelayAddr(std::string_view text) {
  text = trimmed(text);
  for (const std::string_view scheme : {"http://", "https://"}) {
    if (!text.starts_with(scheme)) continue;
    text.remove_prefix(scheme.size());
    break;
  }
  // For an empty text or one of slashes alone the search gives npos, and npos + 1 wraps to 0,
  // which leaves an empty address.
  text = text.substr(0, text.find_last_not_of('/') + 1);
  const auto belongs = [](char c) {
    return isLetterOrDigit(c) || std::string_view(".:[]_-").find(c) != std::string_view::npos;
  };
  // An empty address passes and stands for no relay of its own. Neither a slash nor the payload's
  // separator belongs, so a path is refused and decode can count on exactly two fields.
  if (!std::all_of(text.begin(), text.end(), belongs)) return {};
  return std::string(text);
}

std::optional<std::string> SocialJoinSecret::encode(std::string_view relay, std::string_view room) {
  const auto address = sanitizeRelayAddr(relay), code = normalizeRoomCode(room);
  if (!address || !code) return {};
  std::string payload = std::string(PAYLOAD_PREFIX) + *address + "|" + *code;
  // Prefix, separator and room take 3 + 1 + 6 bytes, which leaves 118 for the address.
  if (payload.size() > MAX_PAYLOAD) return {};
  return payload;
}

std::optional<SocialJoinSecret::Decoded> SocialJoinSecret::decode(std::string_view payload) {
  if (payload.size() > MAX_PAYLOAD || !payload.starts_with(PAYLOAD_PREFIX)) return {};
  const auto fields = splitText(payload.substr(PAYLOAD_PREFIX.size()), "|");
  if (fields.size() != 2) return {};
  auto relay = sanitizeRelayAddr(fields[0]), room = normalizeRoomCode(fields[1]);
  if (!relay || !room) return {};
  return Decoded{std::move(*relay), std::move(*room)};
}

std::optional<std::string> ZebSessionId::encode(std::string_view payload) {
  if (!SocialJoinSecret::decode(payload)) return {};
  std::string secret = std::string(SECRET_PREFIX) + toBase64url(payload);
  // This limit is the tighter one: 93 bytes of payload become 124 signs and 127 with the prefix,
  // but 94 bytes no longer fit.
  if (secret.size() > MAX_SECRET) return {};
  return secret;
}

// Undoes the wrapping only; whether the payload holds a relay and a room is for
// SocialJoinSecret::decode to tell.
std::optional<std::string> ZebSessionId::decode(std::string_view secret) {
  if (!secret.starts_with(SECRET_PREFIX)) return {};
  return fromBase64url(secret.substr(SECRET_PREFIX.size()));
}

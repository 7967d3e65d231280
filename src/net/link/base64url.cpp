/*
 * Packs bytes into characters of 6 bits and back, using bits as a shift register whose lowest
 * waiting bits are still to be written.
 */
#include "net/link/base64url.h"

#include <cstdint>

std::string toBase64url(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() * 4 + 2) / 3);
  uint32_t bits = 0;
  int waiting = 0;
  for (const char byte : bytes) {
    bits = bits << 8 | uint8_t(byte);
    for (waiting += 8; waiting >= 6;) text += BASE64URL[bits >> (waiting -= 6) & 63];
  }
  // Zero bits fill up the rest: "M" leaves 01, which becomes 010000, so the text is "TQ".
  if (waiting > 0) text += BASE64URL[bits << (6 - waiting) & 63];
  return text;
}

std::optional<std::string> fromBase64url(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() * 3 / 4);
  uint32_t bits = 0;
  int waiting = 0;
  for (const char c : text) {
    const size_t value = BASE64URL.find(c);
    if (value == BASE64URL.npos) return {};
    bits = bits << 6 | uint32_t(value);
    if ((waiting += 6) >= 8) bytes += char(bits >> (waiting -= 8));
  }
  return bytes;
}

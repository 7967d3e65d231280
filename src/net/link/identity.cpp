/*
 * Turns an account id into a UUID-shaped token: the MD5 hash of the id behind a fixed prefix,
 * written as hyphenated hex.
 */
#include "net/link/identity.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <stdexcept>

std::string uuidText(const std::array<uint8_t, 16>& bytes) {
  std::string text;
  for (size_t i = 0; i < bytes.size(); ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
    text += fmt::format("{:02x}", bytes[i]);
  }
  return text;
}

std::string ZebIdentity::token(std::string_view accountId) {
  if (accountId.find_first_not_of(" \t\r\n\f\v") == accountId.npos)
    throw std::invalid_argument("A verified ZEB account ID is required");
  // Blanks matter only to the check above; the id is hashed as given, so a trailing blank makes
  // another token.
  const std::string name = "zeb:" + std::string(accountId);
  std::array<uint8_t, 16> hash{};
  if (!EVP_Digest(name.data(), name.size(), hash.data(), nullptr, EVP_md5(), nullptr))
    throw std::runtime_error("MD5 isn't available");
  hash[6] = (hash[6] & 0x0F) | 0x30;  // version 3
  hash[8] = (hash[8] & 0x3F) | 0x80;  // its variant
  return uuidText(hash);
}

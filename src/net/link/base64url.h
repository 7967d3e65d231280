// Bytes as text that needs no escaping in an address: RFC 4648, section 5, without padding.
#pragma once

#include <optional>
#include <string>
#include <string_view>

constexpr std::string_view BASE64URL = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

std::string toBase64url(std::string_view bytes);
std::optional<std::string> fromBase64url(std::string_view text);  // nothing when it holds any other character

// One gzip member (RFC 1952) at a time: the large frames of a game connection travel as such. Any thread.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

std::string kx_gzip(std::string_view data);
// The data of a member; nothing when it is damaged or holds more than the limit.
std::optional<std::string> kx_gunzip(std::string_view member, size_t limit);

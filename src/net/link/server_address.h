// Addresses of relays and private servers, as players type them and directories list them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

constexpr int RELAY_PORT = 47620;

// In the one form in which addresses are kept and compared: lower-case host, ":" and port. A host is a name
// or an IPv4 address; nothing comes back for anything else.
std::optional<std::string> normalizePrivateServer(std::string_view text);

// The tokens by which hosts know players.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

std::string uuidText(const std::array<uint8_t, 16>& bytes);  // in lower-case digits

namespace ZebIdentity {

// Names a verified player without showing the account id: the same account has the same token on every host.
// In the form of a name-based UUID, though no namespace is hashed. Throws std::invalid_argument for a blank
// id.
std::string token(std::string_view accountId);

}  // namespace ZebIdentity

// Names a verified player to a host without showing the account id: the same account has the same token on
// every host.
#pragma once

#include <string>
#include <string_view>

namespace ZebIdentity {

// In the form of a name-based UUID, though no namespace is hashed. Throws std::invalid_argument for a blank
// id.
std::string token(std::string_view accountId);

}  // namespace ZebIdentity

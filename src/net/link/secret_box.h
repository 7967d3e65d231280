// The two secrets that cross a game connection, a player's account token and the password of a dedicated
// server's own account, are encrypted for the key of whoever asks for them. What fails throws a
// std::runtime_error with the reason.
#pragma once

#include <string>
#include <string_view>

#include "net/link/host_key.h"

namespace MultiplayerAccountCrypto {

std::string publicKey(const HostKey& key);  // once it is ready, for the players

// ---- a player, with the key that came from the host
std::string protect(std::string_view publicKey, std::string_view token);
// Keeps no copy of the password; the caller wipes its own.
std::string protectSecret(std::string_view publicKey, std::string_view password);

std::string reveal(const HostKey& key, std::string_view text);  // the host: the token that was protected

}  // namespace MultiplayerAccountCrypto

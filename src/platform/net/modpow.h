// Powers of big numbers for the host's key. All numbers are unsigned, their highest byte first.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// base ^ exponent mod modulus, as long as the modulus. How long it takes tells nothing of the exponent but
// its length. Only for odd moduli of 4 to 256 bytes, a multiple of 4, and a base of the same length.
std::optional<std::vector<uint8_t>> kx_modpow(std::span<const uint8_t> base,
                                              std::span<const uint8_t> exponent,
                                              std::span<const uint8_t> modulus);

// Bytes that nobody can guess, for keys and codes; worlds come from their seeds instead. Any thread.
#pragma once

#include <cstdint>
#include <span>

bool kx_random(std::span<uint8_t> out);  // false when the system has none to give

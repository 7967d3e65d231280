// How the text protocols of shared games read a field.
#pragma once

#include <cstdint>
#include <string_view>

#include "store/text.h"

inline int32_t parseInt(std::string_view text, int32_t otherwise) {
  readInt(trimmed(text), otherwise);
  return otherwise;
}

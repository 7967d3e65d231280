// How the text protocols of shared games read a field.
#pragma once

#include <cstdint>
#include <string_view>

#include "store/text.h"

// Without the blanks and control characters around it.
inline std::string_view trimmed(std::string_view text) {
  const auto matters = [](char c) { return static_cast<unsigned char>(c) > ' '; };
  while (!text.empty() && !matters(text.front())) text.remove_prefix(1);
  while (!text.empty() && !matters(text.back())) text.remove_suffix(1);
  return text;
}

inline int32_t parseInt(std::string_view text, int32_t otherwise) {
  readInt(trimmed(text), otherwise);
  return otherwise;
}

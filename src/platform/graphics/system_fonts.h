// Fonts of the system, for the letters that the game's own typeface lacks.
#pragma once

#include <optional>
#include <string>

struct FontFile {
  std::string path;
  int index = 0;  // within a collection
};

std::optional<FontFile> systemFont(char32_t character);  // one that has this letter, if any does

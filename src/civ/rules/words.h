// Pieces of the messages that the rules put together.
#pragma once

#include <array>
#include <cctype>
#include <string>
#include <string_view>

#include "civ/model/rules_numbers.h"

inline std::string lower(std::string_view text) {
  std::string out(text);
  for (char& c : out) c = char(std::tolower(static_cast<unsigned char>(c)));
  return out;
}

inline std::string whole(double value) { return NumberText::fixed(NumberText::halfUp(value), 0); }

// 1 ship, 3 ships
inline std::string count(int number, std::string_view thing) {
  return std::to_string(number) + " " + std::string(thing) + (number == 1 ? "" : "s");
}

// What a people is, by species.
constexpr std::array<std::string_view, 3> SPECIES_WORD{"sea-dwelling", "land-dwelling", "machine"};

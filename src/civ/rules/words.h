// Pieces of the messages that the rules put together.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "store/number_text.h"
#include "store/text.h"

inline std::string whole(double value) { return NumberText::fixed(NumberText::halfUp(value), 0); }
inline std::string percent(double share) { return NumberText::fixed(100 * share, 0) + "%"; }

// 1 colony, 3 colonies
inline std::string count(int number, std::string_view one, std::string_view many) {
  return std::to_string(number) + " " + std::string(number == 1 ? one : many);
}
inline std::string count(int number, std::string_view thing) {
  return count(number, thing, std::string(thing) + "s");
}

// an escort, a freighter
inline std::string withArticle(std::string_view thing) {
  return (std::string_view("aeiou").find(thing.front()) == std::string_view::npos ? "a " : "an ") +
         std::string(thing);
}

inline std::string wholeDays(double number) { return count(int(NumberText::halfUp(number)), "day"); }

// What a people is, by species.
constexpr std::array<std::string_view, 3> SPECIES_WORD{"sea-dwelling", "land-dwelling", "machine"};

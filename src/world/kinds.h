// What kinds of worlds and stars there are. Saves and peers hold these numbers, and tables are indexed by
// them: they keep their places.
#pragma once

#include <array>
#include <string_view>

namespace World {
enum Type { ROCKY, DESERT, OCEAN, TERRAN, ICE, LAVA, TOXIC, GAS_GIANT, ICE_GIANT, COMET, BIO };

constexpr bool isGiant(int type) { return type == GAS_GIANT || type == ICE_GIANT; }
constexpr bool isMild(int type) { return type == OCEAN || type == TERRAN || type == BIO; }
}  // namespace World

namespace Star {
enum Kind {
  RED_DWARF,
  ORANGE_DWARF,
  SUN_LIKE,
  BLUE_GIANT,
  BINARY,
  WHITE_DWARF,
  PULSAR,
  BLACK_HOLE,
  SUPERMASSIVE,
};
constexpr std::array<std::string_view, 9> KIND_NAMES{"Red dwarf",  "Orange dwarf", "Sun-like star",
                                                     "Blue giant", "Binary stars", "White dwarf",
                                                     "Pulsar",     "Black hole",   "Supermassive black hole"};

constexpr bool isHole(int kind) { return kind >= BLACK_HOLE; }
// Long-lived, and not dead yet.
constexpr bool isCalm(int kind) { return kind <= SUN_LIKE || kind == BINARY; }
}  // namespace Star

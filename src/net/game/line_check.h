// Lines from other players, checked before anything uses them. What a record's own reader checks is left to
// it; here is what only shared games must fear: places outside the galaxy, and numbers without measure.
#pragma once

#include <string_view>

#include "net/game/keyed_lines.h"

constexpr int LARGEST_CIVILIZATION = 50000;  // things of a kind, in one that another player sends whole
constexpr double MOST_AMOUNT = 1e15;  // beyond, sums lose their small change, and later become infinite

// Throws Refused.
void checkLine(std::string_view line, int systems);

// Those that aren't known, and that they are no flood: of a kind there may be so many. Throws Refused.
void checkLines(const KeyedLines& lines, const KeyedLines& known, int systems, int most);

// Names and descriptions of special systems: the hand-made ones, then the notable systems and sites.
#pragma once

#include <string_view>

constexpr int SPECIALS_COUNT = 16 + 608;

// Empty when there is no such system.
std::string_view specialName(int special);
std::string_view specialDescription(int special);

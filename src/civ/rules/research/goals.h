// What the goals ask of the home system before the next age.
#pragma once

#include <string>

struct Civ;

namespace HomeGoal {

constexpr int FARM_LEVEL = 3;

int farmLevel(const Civ& civ);     // of the home world now
std::string text(const Civ& civ);  // what is done and what is missing, as one line of marks

}  // namespace HomeGoal

// What the panel of a world says of the industry on it: seams that give out, pollution, and what it is used
// for.
#pragma once

#include <string>
#include <vector>

struct Civ;

std::vector<std::string> industryLines(const Civ& civ, int sys, const std::string& world, int type);

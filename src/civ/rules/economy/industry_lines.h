// What the screens say of the industry on a world: seams that give out, pollution, and what it is used for.
#pragma once

#include <string>
#include <vector>

struct Civ;
struct Colony;

double smog(const Colony& colony);        // the people whom its pollution makes restless
const Colony* smoggiest(const Civ& civ);  // or null
std::vector<std::string> industryLines(const Civ& civ, int sys, const std::string& world, int type);

// Names and numbers as the sandbox shows them.
#pragma once

#include <string>

class Random;

std::string newBodyName(Random& rng);  // "Kazelo", "Tharin d"
std::string fmtMass(double mass);      // 65,000  45.7  5.68  0.123
std::string trimZeros3(double value);  // at most three decimals, at least one

// Chance that falls the same way in every build.
#pragma once

#include <random>

class Chance {
 public:
  explicit Chance(unsigned seed) : bits(seed) {}
  float upTo(float most) { return float(bits() >> 8) * 0x1p-24f * most; }
  float around(float most) { return upTo(2 * most) - most; }  // -most to most

 private:
  std::mt19937 bits;
};

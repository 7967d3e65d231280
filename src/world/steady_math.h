// The C library's functions for doubles differ in the last digit with what the processor can do; those for
// extended precision, rounded, are the same everywhere. Galaxies are made with them, as they are on every
// player's machine from the same numbers.
#pragma once

#include <cmath>

namespace Steady {

// Of a base above 0, or 0 to a power above 0. Much faster than the library's own.
inline double pow(double base, double exponent) {
  return double(std::exp2((long double)exponent * std::log2((long double)base)));
}
inline double log(double x) { return double(std::log((long double)x)); }
inline double sin(double x) { return double(std::sin((long double)x)); }
inline double cos(double x) { return double(std::cos((long double)x)); }
inline double atan2(double y, double x) { return double(std::atan2((long double)y, (long double)x)); }

}  // namespace Steady

// How fast the worlds of a civilization's galaxy move against its calendar.
#pragma once

namespace OrbitRate {

constexpr double STANDARD = 0.02, LEGACY = 0.2;

// What a file or a peer tells, or else the standard.
inline double checked(double rate) {
  constexpr double SLACK = 1e-6;  // files have it in single precision
  return rate >= STANDARD - SLACK && rate <= LEGACY + SLACK ? rate : STANDARD;
}

}  // namespace OrbitRate

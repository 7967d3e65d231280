// Numbers as players read them, the same whatever the locale.
#pragma once

#include <cmath>
#include <string>

struct NumberText {
  static std::string fixed(double value, int decimals);
  static std::string grouped(double value);  // 65,000

  static std::string fmt(double amount);       // 9.9, 250, 1.2k, 3.4M
  static std::string fmt1(double amount);      // 9.9, 250, 1200
  static std::string fmtRate(double perDay);   // +9.9, -1.2k
  static std::string fmtPop(double millions);  // 850M, 1.23B

  static double halfUp(double value);  // to a whole number, as every rule rounds
};

inline double NumberText::halfUp(double value) {
  const double floor = std::floor(value);
  return value - floor >= 0.5 ? floor + 1 : floor;
}

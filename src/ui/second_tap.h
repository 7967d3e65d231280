// Asks for a second tap before something that can't be undone.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class SecondTap {
 public:
  explicit SecondTap(int64_t within = 4000) : within(within) {}  // milliseconds

  // Both taps must mean the same thing; where a button can mean several, say which.
  bool armed(std::string_view what = {}) const;
  bool confirmed(std::string_view what = {});  // whether this tap was the second
  void disarm() { at = 0; }

 private:
  int64_t within, at = 0;
  std::string tapped;
};

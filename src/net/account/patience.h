// How long to leave a service alone that fails: 5 s, and after each further failure twice as long, up to five
// minutes.
#pragma once

#include <algorithm>
#include <cstdint>

class Patience {
 public:
  bool over(int64_t now) const { return now >= until; }
  bool failing() const { return until > 0; }
  void worked() { *this = {}; }
  void failed(int64_t now) {
    if (!over(now)) return;  // another request of the same try
    until = now + wait;
    wait = std::min(2 * wait, LONGEST);
  }

 private:
  static constexpr int64_t LONGEST = 300'000;
  int64_t until = 0, wait = 5'000;
};

// While somebody aims, time runs slowly for everybody: for some minutes at most, and not without a word.
#pragma once

#include <cstdint>

class SlowTime {
 public:
  void aims(bool now, int64_t nowMs) {
    if (now && !aiming && nowMs > endedAt + PAUSE_MS) since = nowMs, said = false;
    if (aiming && !now) endedAt = nowMs;
    aiming = now;
  }
  bool slows(int64_t nowMs) const { return aiming && nowMs < since + LONGEST_MS; }
  // Once: the others have waited long enough to be told why.
  bool tells(int64_t nowMs) {
    if (said || !slows(nowMs) || nowMs < since + UNSAID_MS) return false;
    return said = true;
  }

 private:
  static constexpr int64_t UNSAID_MS = 10'000, LONGEST_MS = 180'000;
  static constexpr int64_t PAUSE_MS = 10'000;  // a shorter one doesn't begin anew

  bool aiming = false, said = false;
  int64_t since = 0, endedAt = -PAUSE_MS;
};

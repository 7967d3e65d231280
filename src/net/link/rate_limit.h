// So many of something in so long a time.
#pragma once

#include <cstdint>

class RateLimit {
 public:
  // False when it is one too many.
  bool allows(int64_t nowMs, int most, int64_t withinMs = 1000) {
    if (nowMs - since >= withinMs) since = nowMs, count = 0;
    if (count >= most) return false;
    ++count;
    return true;
  }

 private:
  int64_t since = INT64_MIN / 2;
  int count = 0;
};

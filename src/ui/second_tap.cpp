#include "ui/second_tap.h"

#include "platform/platform.h"

bool SecondTap::armed(std::string_view what) const {
  return at && tapped == what && kx_time_now_ms() - at < within;
}

bool SecondTap::confirmed(std::string_view what) {
  constexpr int64_t DOUBLE_TAP = 300;  // too soon for an answer: nobody has read the question
  const int64_t now = kx_time_now_ms();
  const bool second = armed(what) && now - at >= DOUBLE_TAP;
  at = second ? 0 : now;
  tapped = what;
  return second;
}

#include "ui/second_tap.h"

#include "platform/platform.h"

bool SecondTap::armed(std::string_view what) const {
  return at && tapped == what && kx_time_now_ms() - at < within;
}

bool SecondTap::confirmed(std::string_view what) {
  const bool second = armed(what);
  at = second ? 0 : kx_time_now_ms();
  tapped = what;
  return second;
}

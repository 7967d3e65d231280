// A flight from one circle about a mass to another, everything else left out. It leaves along the first
// circle, which costs least.
#pragma once

#include <optional>

struct Transfer {
  double time = 0;
  double sweep = 0;  // the angle that it covers about the mass
  double speed = 0;  // on arrival, relative to what moves on the other circle

  // Nothing when it doesn't come so far.
  static std::optional<Transfer> between(double mass, double from, double speed, double to);
};

// Flights about a single mass, everything else left out: they tell where to look for the real ones.
#pragma once

#include <optional>

#include "world/vec2.h"

// From one circle to another. It leaves along the first, which costs least.
struct Transfer {
  double time = 0;
  double sweep = 0;  // the angle that it covers about the mass
  double speed = 0;  // on arrival, relative to what moves on the other circle

  // Nothing when it doesn't come so far.
  static std::optional<Transfer> between(double mass, double from, double speed, double to);
};

// From one place to another in a given time, less than a turn about the mass.
struct TimedTransfer {
  Vec2d leaving, arriving;  // velocities at its ends

  // Turns to the left, or to the right. Nothing for places that lie in line with the mass.
  static std::optional<TimedTransfer> between(double mass, Vec2d from, Vec2d to, double time, bool left);
};

// The velocity that is left far away from a mass; nothing when it falls back.
std::optional<Vec2d> escape(double mass, Vec2d place, Vec2d velocity);

#include "civ/view/launch/transfer.h"

#include <cmath>
#include <numbers>

std::optional<Transfer> Transfer::between(double mass, double from, double speed, double to) {
  constexpr double PI = std::numbers::pi;
  const double energy = speed * speed / 2 - mass / from, spin = from * speed;
  const double parameter = spin * spin / mass, e = std::fabs(parameter / from - 1);
  const double arrival = 2 * (energy + mass / to), along = spin / to;
  if (e < 1e-9 || std::fabs(e - 1) < 1e-9 || arrival < along * along) return {};

  // The angle past the periapsis there, and the time since.
  const double angle = std::acos(std::fmax(-1, std::fmin(1, (parameter / to - 1) / e)));
  const double axis = mass / std::fabs(2 * energy), pace = std::sqrt(axis * axis * axis / mass);
  const double half = std::sqrt(std::fabs(1 - e) / (1 + e)) * std::tan(angle / 2);
  double time;
  if (e < 1) {
    const double anomaly = 2 * std::atan(half);
    time = pace * (anomaly - e * std::sin(anomaly));
  } else {
    const double anomaly = 2 * std::atanh(half);
    time = pace * (e * std::sinh(anomaly) - anomaly);
  }
  const bool inward = to < from;  // it leaves from the apoapsis
  return Transfer{inward ? PI * pace - time : time, inward ? PI - angle : angle,
                  std::hypot(along - std::sqrt(mass / to), std::sqrt(arrival - along * along))};
}

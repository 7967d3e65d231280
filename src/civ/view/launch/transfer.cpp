#include "civ/view/launch/transfer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double PI = std::numbers::pi;

// (1 − cos √z) / z and (√z − sin √z) / √z³, which go on smoothly below 0.
struct Stumpff {
  double c, s;
  explicit Stumpff(double z) {
    const double q = std::sqrt(std::fabs(z));
    if (q < 0.01)
      c = 0.5 - z / 24, s = 1.0 / 6 - z / 120;
    else if (z > 0)
      c = (1 - std::cos(q)) / z, s = (q - std::sin(q)) / (q * z);
    else
      c = (1 - std::cosh(q)) / z, s = (q - std::sinh(q)) / (q * z);
  }
};

}  // namespace

std::optional<Transfer> Transfer::between(double mass, double from, double speed, double to) {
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

// In universal variables: the time grows with z, from the fastest hyperbola to an ellipse that takes for
// ever.
std::optional<TimedTransfer> TimedTransfer::between(double mass, Vec2d from, Vec2d to, double time,
                                                    bool left) {
  const double r1 = std::hypot(from.x, from.y), r2 = std::hypot(to.x, to.y);
  const double angle = std::atan2(cross(from, to), dot(from, to)) * (left ? 1 : -1);
  const double turn = angle < 0 ? angle + 2 * PI : angle;
  const double a = std::sin(turn) * std::sqrt(r1 * r2 / (1 - std::cos(turn)));
  if (!(std::fabs(a) > 1e-9 * (r1 + r2))) return {};

  double low = -60, high = 4 * PI * PI, y = 0;
  for (int i = 0; i < 50; ++i) {
    const double z = (low + high) / 2;
    const Stumpff f(z);
    y = r1 + r2 + a * (z * f.s - 1) / std::sqrt(f.c);
    const double x2 = y / f.c;
    const bool slower = y > 0 && x2 * std::sqrt(x2) * f.s + a * std::sqrt(y) > time * std::sqrt(mass);
    (slower ? high : low) = z;
  }
  if (!(y > 0)) return {};
  const double g = a * std::sqrt(y / mass);
  return TimedTransfer{(to - from * (1 - y / r1)) * (1 / g), (to * (1 - y / r2) - from) * (1 / g)};
}

std::optional<Vec2d> escape(double mass, Vec2d place, Vec2d velocity) {
  const double r = std::hypot(place.x, place.y), v2 = dot(velocity, velocity), left = v2 - 2 * mass / r;
  if (left <= 0) return {};
  // Towards the periapsis, as long as the orbit is eccentric.
  const Vec2d e = place * (v2 / mass - 1 / r) - velocity * (dot(place, velocity) / mass);
  const double eccentricity = std::max(1.0, std::hypot(e.x, e.y));  // straight up it may round to less
  const double past = std::acos(-1 / eccentricity) * (cross(place, velocity) < 0 ? -1 : 1);
  return Vec2d::polar(std::atan2(e.y, e.x) + past, std::sqrt(left));
}

/*
 * Shapes a ship's way as a row of points and reads places from it. relax() redraws the plain curve
 * for the present ends, lays the earlier offsets on it, then smooths and pushes the points in
 * rounds until they keep clear of obstacles. settle() does so from a fresh curve and scores the
 * result, so that callers can compare sides. at() needs one of the two to have run, and Pace
 * supplies the part of the way to ask it for.
 */
#include "civ/view/traffic/traffic_route.h"

#include <algorithm>
#include <cmath>

namespace {

using Point = Route::Point;

double size(Point a) { return std::sqrt(dot(a, a)); }
Point toward(double angle) { return {std::cos(angle), std::sin(angle)}; }

}  // namespace

// Ships are fanned around the middle of the group. With radius 10 and size 1 the spread is 0.24,
// so three ships stand at -0.24, 0 and 0.24 radians; a point without radius gets no spread.
double RouteEnd::facing(const RouteEnd& other, int ship, int count, double size) const {
  const double spread = radius > 0 ? std::min(0.45, 2.4 * size / radius) : 0;
  return std::atan2(other.y - y, other.x - x) + turn + (ship - (count - 1) / 2.0) * spread;
}

Point Route::spot(const RouteEnd& end, double angle, double size) {
  return Point{end.x, end.y} + toward(angle) * (end.radius + size);
}

void Route::setClearances(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles,
                          const Room& room) {
  constexpr double FAR = 1e18;
  blocked = false;
  for (Obstacle& o : obstacles) {
    const bool isFrom = o.body == from.body, isTo = o.body == to.body;
    const double reach = std::min(isFrom ? FAR : size(base.front() - Point{o.x, o.y}),
                                  isTo ? FAR : size(base.back() - Point{o.x, o.y}));
    // At its own end body a ship stands a full size off the surface, so 0.9 of it leaves the end
    // point outside the clearance.
    const double wanted =
        isFrom || isTo ? o.radius + 0.9 * room.size : 1.08 * o.radius + room.margin + room.gap;
    o.clearance = std::min(wanted, reach);  // a way can't keep off what its end lies in
    // An end 12 from the centre of a foreign body with radius 10 and margin 3 blocks the way, as
    // 12 is below 13.
    if (reach < o.radius + room.margin) blocked = true;
  }
}

void Route::drawCurve(Point out, Point in, double reach) {
  const Point p = base.front(), q = base.back();
  const Point bend = aside * (std::fabs(bow) * reach);
  // A cubic curve whose two handles are both moved aside. The middle moves by three quarters of
  // that: a bow of 0.2 over a length of 100 shifts the handles by 20 and the middle by 15.
  const Point c = p + out * (0.35 * reach) + bend, d = q + in * (0.35 * reach) + bend;
  for (size_t j = 1; j < LAST; ++j) {
    const double t = double(j) / LAST, s = 1 - t;
    base[j] = p * (s * s * s) + c * (3 * t * s * s) + d * (3 * t * t * s) + q * (t * t * t);
  }
}

void Route::relax(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles, const Room& room,
                  int rounds) {
  Points offsets;
  // Taken before the base changes, so that the pushed shape carries over when the ends move.
  for (size_t j = 0; j <= LAST; ++j) offsets[j] = points[j] - base[j];
  base.front() = spot(from, startAngle, room.size);
  base.back() = spot(to, endAngle, room.size);
  // Reads both ends of the base, so it has to follow the two lines above.
  setClearances(from, to, obstacles, room);

  const Point chord = base.back() - base.front();
  const double reach = std::max(size(chord), 1e-9);
  tiny = reach * 1e-9;
  aside = Point{-chord.y, chord.x} * ((bow < 0 ? -1 : 1) / reach);
  drawCurve(toward(startAngle), toward(endAngle), reach);
  points.front() = base.front(), points.back() = base.back();
  for (size_t j = 1; j < LAST; ++j) points[j] = base[j] + offsets[j];

  // Only what stands within the way's bounds can push it.
  for (int round = 0; round < rounds; ++round) {
    // Smoothing comes before the pushes, which leaves the last word in a round to the clearances.
    smooth();
    const auto [left, right] = std::ranges::minmax(points, {}, &Point::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &Point::y);
    const auto far = std::ranges::partition(obstacles, [&](const Obstacle& o) {
      return o.x + o.clearance > left.x && o.x - o.clearance < right.x && o.y + o.clearance > top.y &&
             o.y - o.clearance < bottom.y;
    });
    const std::span<const Obstacle> near(obstacles.begin(), far.begin());
    if (near.empty()) continue;
    pushPoints(near);
    pushSegments(near);
  }
  total = 0;
  for (size_t j = 1; j <= LAST; ++j) total += size(points[j] - points[j - 1]);
}

// Draws the offsets from the curve together, and a little back to it.
void Route::smooth() {
  Point before{};
  for (size_t j = 1; j < LAST; ++j) {
    const Point offset = points[j] - base[j], after = points[j + 1] - base[j + 1];
    // The weights add up to 0.99, so equal offsets of 10 shrink to 9.9 and the way slips back once
    // nothing holds it. The neighbour's old offset is kept in before, because its point has
    // already been changed.
    points[j] = base[j] + offset * 0.49 + (before + after) * 0.25;
    before = offset;
  }
}

Point Route::away(Point from, const Obstacle& o, double distance) const {
  // At the very centre there is no direction to push in, so the side of the bow is taken.
  return distance > tiny ? (from - Point{o.x, o.y}) * (1 / distance) : aside;
}

void Route::pushPoints(std::span<const Obstacle> near) {
  for (size_t j = 1; j < LAST; ++j) {
    Point& p = points[j];
    for (const Obstacle& o : near) {
      const Point centre{o.x, o.y}, v = p - centre;
      if (dot(v, v) < o.clearance * o.clearance) p = centre + away(p, o, size(v)) * o.clearance;
    }
  }
}

// Moves the ends of a segment so that its closest point comes clear; the ends of the way stay.
void Route::pushSegments(std::span<const Obstacle> near) {
  for (size_t i = 0; i < LAST; ++i) {
    const Point a = points[i], g = points[i + 1] - a;
    const double lengthSquared = dot(g, g);
    if (lengthSquared < 1e-18) continue;
    for (const Obstacle& o : near) {
      const Point centre{o.x, o.y};
      const double k = dot(centre - a, g) / lengthSquared;
      // Bodies beside the segment's ends are left to pushPoints(); this catches those that slip
      // between two points.
      if (!(k > 0 && k < 1)) continue;
      const Point closest = a + g * k, v = closest - centre;
      if (dot(v, v) >= o.clearance * o.clearance) continue;
      const double first = i == 0 ? 0 : 1 - k, second = i == LAST - 1 ? 0 : k;
      // Dividing by this makes the closest point move by just what it lacks. In mid-segment,
      // lacking 2, the weight is 0.5, the push 4 and both ends move by 2.
      const double weight = first * first + second * second;
      // Close to a fixed end the free point would be thrown far away.
      if (weight < 1e-12) continue;
      const double distance = size(v);
      const Point push = away(closest, o, distance) * ((o.clearance - distance) / weight);
      points[i] = points[i] + push * first;
      points[i + 1] = points[i + 1] + push * second;
    }
  }
}

double Route::settle(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles,
                     const Room& room) {
  // Makes the offsets zero, so relax() starts from the plain curve.
  points = base;
  relax(from, to, obstacles, room, 90);
  double turning = 0;
  for (size_t j = 1; j < LAST; ++j) {
    const Point a = points[j] - points[j - 1], b = points[j + 1] - points[j];
    turning += std::fabs(std::atan2(a.x * b.y - a.y * b.x, dot(a, b)));
  }
  // A length of 120 over a distance of 100 with 1 radian of turning scores 1.5.
  return 0.3 * turning + total / std::max(size(points.back() - points.front()), 1e-12);
}

// A smooth line through all points.
Route::Place Route::at(double t) const {
  const double u = LAST * std::clamp(t, 0.0, 1.0);
  const size_t i = std::min(size_t(u), LAST - 1);
  const double f = u - double(i);
  // The outermost points stand in for the neighbours they lack. The second value returned is the
  // slope per segment, good for a direction but not a speed.
  const Point p = points[i ? i - 1 : 0], q = points[i], r = points[i + 1], s = points[std::min(i + 2, LAST)];
  const Point one = r - p, two = p * 2 - q * 5 + r * 4 - s, three = q * 3 - p - r * 3 + s;
  return {(q * 2 + one * f + two * (f * f) + three * (f * f * f)) * 0.5,
          (one + two * (2 * f) + three * (3 * f * f)) * 0.5};
}

// All three curves run from 0 to 1. At half time they give 0.375 when rushing out, 0.625 when
// rushing in and 0.5 with a stop at both ends.
double Pace::way(double time) const {
  const double t = std::clamp(time, 0.0, 1.0);
  if (rushesOut) return t * t * (2 - t);
  if (rushesIn) return 1 - (1 - t) * (1 - t) * (1 + t);
  return t * t * (3 - 2 * t);
}

// The second derivative of way(), branch by branch, so the two have to change together. Negative
// values mean braking.
double Pace::push(double time) const {
  const double t = std::clamp(time, 0.0, 1.0);
  if (rushesOut) return 4 - 6 * t;
  if (rushesIn) return 2 - 6 * t;
  return 6 - 12 * t;
}

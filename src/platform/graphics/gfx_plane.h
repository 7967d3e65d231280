// Points, transforms and bounds in the pixels of a target.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace draw {

struct Point {
  float x = 0, y = 0;
  Point operator+(Point o) const { return {x + o.x, y + o.y}; }
  Point operator-(Point o) const { return {x - o.x, y - o.y}; }
  Point operator*(float k) const { return {x * k, y * k}; }
  bool operator==(const Point&) const = default;
};

inline float dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }
inline float length(Point p) { return std::sqrt(dot(p, p)); }
// (1, 0) becomes (0, 1), and (0, 1) becomes (-1, 0); the length stays.
inline Point quarterTurn(Point p) { return {-p.y, p.x}; }

// x' = a·x + c·y + e, y' = b·x + d·y + f
struct Affine {
  float a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  Point map(Point p) const { return {a * p.x + c * p.y + e, b * p.x + d * p.y + f}; }
  // For directions and distances: the shift by e and f is left out.
  Point mapVector(Point v) const { return {a * v.x + c * v.y, b * v.x + d * v.y}; }
  float determinant() const { return a * d - b * c; }
  bool operator==(const Affine&) const = default;

  // The right-hand one is applied first. Doubling times a shift by 3 takes x = 1 to (1 + 3) * 2 =
  // 8, so the product's own shift is 6.
  Affine operator*(const Affine& first) const {
    const Point x = mapVector({first.a, first.b}), y = mapVector({first.c, first.d});
    const Point origin = map({first.e, first.f});
    return {x.x, x.y, y.x, y.y, origin.x, origin.y};
  }

  // False, with out untouched, when everything ends on a line.
  bool invert(Affine& out) const {
    // A determinant of 0 gives infinity, and a NaN stays one; the negated comparison turns both
    // away. The result is complete before out is written, so out may be this very matrix.
    const float i = 1 / determinant();
    if (!(std::fabs(i) < 1e12f)) return false;
    out = {d * i, -b * i, -c * i, a * i, (c * f - d * e) * i, (b * e - a * f) * i};
    return true;
  }
};

struct Bounds {
  // Starts inside out, so the first include sets all four sides, and bounds that got nothing are
  // empty.
  float left = std::numeric_limits<float>::max(), top = left, right = -left, bottom = -left;

  bool isEmpty() const { return left >= right || top >= bottom; }
  bool meets(const Bounds& b) const {
    // Bounds that only touch don't meet.
    return left < b.right && right > b.left && top < b.bottom && bottom > b.top;
  }
  bool contains(const Bounds& b) const {
    return left <= b.left && top <= b.top && right >= b.right && bottom >= b.bottom;
  }
  void include(const Bounds& b) {
    left = std::min(left, b.left), top = std::min(top, b.top);
    right = std::max(right, b.right), bottom = std::max(bottom, b.bottom);
  }
  // A single point still leaves the bounds empty for isEmpty, but it counts as soon as another is
  // added.
  void include(Point p) { include({p.x, p.y, p.x, p.y}); }
  // Where the two don't meet, the result has no width or height or is inside out, which isEmpty
  // reports.
  void intersect(const Bounds& b) {
    left = std::max(left, b.left), top = std::max(top, b.top);
    right = std::min(right, b.right), bottom = std::min(bottom, b.bottom);
  }
};

}  // namespace draw

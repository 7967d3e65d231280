// A place, a way or a velocity in the plane: in single precision on the screen, in double precision in space.
#pragma once

#include <cmath>

template <class Number>
struct BasicVec2 {
  Number x = 0, y = 0;

  friend constexpr BasicVec2 operator+(BasicVec2 a, BasicVec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr BasicVec2 operator-(BasicVec2 a, BasicVec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr BasicVec2 operator*(BasicVec2 a, Number k) { return {a.x * k, a.y * k}; }
  friend constexpr Number dot(BasicVec2 a, BasicVec2 b) { return a.x * b.x + a.y * b.y; }
  friend constexpr Number cross(BasicVec2 a, BasicVec2 b) { return a.x * b.y - a.y * b.x; }
  constexpr BasicVec2 normal() const { return {-y, x}; }
  static BasicVec2 polar(Number angle, Number length = 1) {
    return {std::cos(angle) * length, std::sin(angle) * length};
  }
};

using Vec2 = BasicVec2<float>;
using Vec2d = BasicVec2<double>;

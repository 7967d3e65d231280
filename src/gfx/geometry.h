// Rectangles and affine transforms, in single precision. Y grows downward.
#pragma once

#include <array>
#include <span>

struct RectF {
  float left = 0, top = 0, right = 0, bottom = 0;

  RectF() = default;
  constexpr RectF(float l, float t, float r, float b) : left(l), top(t), right(r), bottom(b) {}

  void set(float l, float t, float r, float b) { *this = {l, t, r, b}; }
  void setEmpty() { *this = {}; }
  void offset(float dx, float dy) { left += dx, right += dx, top += dy, bottom += dy; }
  bool isEmpty() const { return left >= right || top >= bottom; }
  float width() const { return right - left; }
  float height() const { return bottom - top; }
  float centerX() const { return (left + right) * 0.5f; }
  float centerY() const { return (top + bottom) * 0.5f; }
  // Left and top edges belong to the rectangle, right and bottom don't.
  bool contains(float x, float y) const {
    return !isEmpty() && left <= x && x < right && top <= y && y < bottom;
  }
  static bool intersects(const RectF& a, const RectF& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
  }
};

// Row-major 3 × 3; x' = m0·x + m1·y + m2, y' = m3·x + m4·y + m5. The last row stays 0, 0, 1.
struct Matrix {
  std::array<float, 9> values{1, 0, 0, 0, 1, 0, 0, 0, 1};

  void reset() { *this = {}; }
  void setScale(float sx, float sy);
  void setRotate(float degrees, float px = 0, float py = 0);  // clockwise on the screen
  // Each of these applies after what the matrix already does.
  void postTranslate(float dx, float dy);
  void postScale(float sx, float sy);
  void postConcat(const Matrix& other);
  bool invert(Matrix& out) const;  // false, with out untouched, when singular
  void mapPoints(std::span<float> xy) const;
};

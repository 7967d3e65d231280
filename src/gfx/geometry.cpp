/*
 * Builds, combines and inverts affine transforms. The post operations multiply from the left, so
 * points pass through them in the order of the calls, whereas the set operations discard what was
 * there.
 */
#include "gfx/geometry.h"

#include <cmath>
#include <numbers>

namespace {

// left · m, where left has the rows (a, b, c), (d, e, f), (0, 0, 1).
void mulLeft(std::array<float, 9>& m, float a, float b, float c, float d, float e, float f) {
  // Both new rows need the old ones, so a column is read before it is written.
  for (size_t i = 0; i < 3; ++i) {
    const float top = m[i], middle = m[3 + i], bottom = m[6 + i];
    m[i] = a * top + b * middle + c * bottom;
    m[3 + i] = d * top + e * middle + f * bottom;
  }
}

}  // namespace

void Matrix::setScale(float sx, float sy) { values = {sx, 0, 0, 0, sy, 0, 0, 0, 1}; }

void Matrix::setRotate(float degrees, float px, float py) {
  const double radians = double(degrees) * std::numbers::pi / 180;
  const float s = float(std::sin(radians)), c = float(std::cos(radians));
  // The last column keeps the pivot in place: 90 degrees about (10, 0) gives the offsets 10 and
  // -10, which take (10, 0) to itself.
  values = {c, -s, px - (c * px - s * py), s, c, py - (s * px + c * py), 0, 0, 1};
}

void Matrix::postTranslate(float dx, float dy) { values[2] += dx, values[5] += dy; }

void Matrix::postScale(float sx, float sy) { mulLeft(values, sx, 0, 0, 0, sy, 0); }

void Matrix::postConcat(const Matrix& other) {
  const auto& o = other.values;
  mulLeft(values, o[0], o[1], o[2], o[3], o[4], o[5]);
}

bool Matrix::invert(Matrix& out) const {
  // These are copies, so out may be this very matrix.
  const auto [a, b, c, d, e, f, g, h, one] = values;
  const float det = a * e - b * d;
  if (std::fabs(det) < 1e-12f) return false;
  const float i = 1 / det;
  out.values = {e * i, -b * i, i * (b * f - c * e), -d * i, a * i, i * (c * d - a * f), 0, 0, 1};
  return true;
}

void Matrix::mapPoints(std::span<float> xy) const {
  const auto& m = values;
  // An odd value left over at the end stays untouched.
  for (size_t i = 0; i + 1 < xy.size(); i += 2) {
    const float x = xy[i], y = xy[i + 1];
    xy[i] = m[0] * x + m[1] * y + m[2];
    xy[i + 1] = m[3] * x + m[4] * y + m[5];
  }
}

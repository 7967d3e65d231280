/*
 * Builds paths as two lists that must stay in step: ops names each piece and coords holds its
 * numbers. The larger shapes are put together from moveTo, lineTo, cubicTo and close, so a reader
 * such as flatten has only the basic ops to handle. hasCurrent tells whether there is a point to
 * draw from; lines and curves supply one when it is missing.
 */
#include "gfx/path.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float PI = std::numbers::pi_v<float>;

}  // namespace

void Path::reset() {
  ops.clear();
  coords.clear();
  hasCurrent = false;
}

void Path::setFillType(FillType type) {
  evenOdd = type == FillType::EVEN_ODD || type == FillType::INVERSE_EVEN_ODD;
}

void Path::moveTo(float x, float y) {
  ops.push_back(MOVE);
  coords.insert(coords.end(), {x, y});
  hasCurrent = true;
}

void Path::lineTo(float x, float y) {
  // The first line of an empty path only sets its start, which lets arcTo begin a path without a
  // move of its own.
  if (!hasCurrent) return moveTo(x, y);
  ops.push_back(LINE);
  coords.insert(coords.end(), {x, y});
}

void Path::quadTo(float x1, float y1, float x2, float y2) {
  if (!hasCurrent) moveTo(0, 0);
  ops.push_back(QUAD);
  coords.insert(coords.end(), {x1, y1, x2, y2});
}

void Path::cubicTo(float x1, float y1, float x2, float y2, float x3, float y3) {
  if (!hasCurrent) moveTo(0, 0);
  ops.push_back(CUBIC);
  coords.insert(coords.end(), {x1, y1, x2, y2, x3, y3});
}

void Path::close() {
  // hasCurrent stays set: what follows goes on from the start of the closed contour.
  if (hasCurrent) ops.push_back(CLOSE);
}

void Path::addOval(float left, float top, float right, float bottom, Direction dir) {
  const float cx = (left + right) * 0.5f, cy = (top + bottom) * 0.5f;
  const float rx = (right - left) * 0.5f, ry = (bottom - top) * 0.5f;
  // Turns away empty and reversed rectangles, and the negation also catches sizes that are not
  // numbers.
  if (!(rx > 0 && ry > 0)) return;
  const float s = dir == Direction::CCW ? -1.0f : 1.0f;  // which way up the first quarter turns
  const float kx = rx * QUARTER_REACH, ky = ry * QUARTER_REACH * s, y = ry * s;
  // isOval in outline.cpp knows an oval by this sequence of one move, four cubics and a close, and
  // by its order of points, so both must change together.
  moveTo(cx + rx, cy);
  cubicTo(cx + rx, cy + ky, cx + kx, cy + y, cx, cy + y);
  cubicTo(cx - kx, cy + y, cx - rx, cy + ky, cx - rx, cy);
  cubicTo(cx - rx, cy - ky, cx - kx, cy - y, cx, cy - y);
  cubicTo(cx + kx, cy - y, cx + rx, cy - ky, cx + rx, cy);
  close();
}

void Path::addCircle(float x, float y, float radius, Direction dir) {
  if (radius > 0) addOval(x - radius, y - radius, x + radius, y + radius, dir);
}

void Path::addRect(float left, float top, float right, float bottom, Direction dir) {
  moveTo(left, top);
  if (dir == Direction::CCW) {
    lineTo(left, bottom);
    lineTo(right, bottom);
    lineTo(right, top);
  } else {
    lineTo(right, top);
    lineTo(right, bottom);
    lineTo(left, bottom);
  }
  close();
}

void Path::addRoundRect(const RectF& r, float rx, float ry) {
  if (!(r.width() > 0 && r.height() > 0)) return;
  // Radii are held between 0 and half a side, so that opposite corners can at most touch.
  rx = std::max(std::min(rx, r.width() / 2), 0.0f);
  ry = std::max(std::min(ry, r.height() / 2), 0.0f);
  const float kx = rx - rx * QUARTER_REACH,
              ky = ry - ry * QUARTER_REACH;  // from the corner to the control points
  moveTo(r.left + rx, r.top);
  lineTo(r.right - rx, r.top);
  cubicTo(r.right - kx, r.top, r.right, r.top + ky, r.right, r.top + ry);
  lineTo(r.right, r.bottom - ry);
  cubicTo(r.right, r.bottom - ky, r.right - kx, r.bottom, r.right - rx, r.bottom);
  lineTo(r.left + rx, r.bottom);
  cubicTo(r.left + kx, r.bottom, r.left, r.bottom - ky, r.left, r.bottom - ry);
  lineTo(r.left, r.top + ry);
  cubicTo(r.left, r.top + ky, r.left + kx, r.top, r.left + rx, r.top);
  close();
}

void Path::arcTo(const RectF& oval, float startAngle, float sweepAngle, bool forceMoveTo) {
  if (oval.isEmpty() || std::fabs(sweepAngle) < 0.001f) return;
  // One line for every ten degrees, within limits: 90 degrees take 9 lines, 20 take the least, 4.
  const int segments = std::clamp(int(std::ceil(std::fabs(sweepAngle) / 10)), 4, 48);
  const double start = double(startAngle) * std::numbers::pi / 180;
  const double step = double(sweepAngle) * std::numbers::pi / 180 / segments;
  const float rx = oval.width() * 0.5f, ry = oval.height() * 0.5f;
  for (int i = 0; i <= segments; ++i) {
    const double angle = start + i * step;
    const float x = oval.centerX() + rx * float(std::cos(angle));
    const float y = oval.centerY() + ry * float(std::sin(angle));
    if (i == 0 && forceMoveTo)
      moveTo(x, y);
    else
      lineTo(x, y);
  }
}

void Path::addPath(const Path& other) {
  if (other.isEmpty()) return;
  // A vector can't insert a range of its own elements, so a path that is added to itself is copied
  // first.
  if (&other == this) return addPath(Path(other));
  ops.insert(ops.end(), other.ops.begin(), other.ops.end());
  coords.insert(coords.end(), other.coords.begin(), other.coords.end());
  hasCurrent = other.hasCurrent;
}

void Path::transform(const Matrix& matrix) { matrix.mapPoints(coords); }

void Path::addCrescent(float x, float y, float radius, float cutX, float cutY, float cutRadius) {
  const float dx = cutX - x, dy = cutY - y, d = std::hypot(dx, dy);
  if (d >= radius + cutRadius) return addCircle(x, y, radius);  // the cut misses
  if (d + radius <= cutRadius) return;                          // and here it takes all
  if (d + cutRadius <= radius) {
    addCircle(x, y, radius);
    // Turned the other way, the inner circle brings the winding back to 0 and leaves a hole; the
    // even-odd rule gives the same.
    return addCircle(cutX, cutY, cutRadius, Direction::CCW);
  }
  // Half of what each circle sees of the line between the two crossings.
  const float toCut = std::atan2(dy, dx);
  // The law of cosines. The returns above leave only circles that cross, so d is not 0 and the
  // cosine is in range. With d 6 and both radii 5 it is 36 / 60 = 0.6: the crossings lie 0.927
  // radians to either side of the line between the centres.
  const float outer = std::acos((d * d + radius * radius - cutRadius * cutRadius) / (2 * d * radius));
  const float inner = std::acos((d * d + cutRadius * cutRadius - radius * radius) / (2 * d * cutRadius));
  const auto arc = [this](float cx, float cy, float r, float from, float to) {
    // A cubic comes close to an arc only over a short turn, so each covers a quarter at most.
    const int quarters = int(std::ceil(std::fabs(to - from) / (PI / 2)));
    // The length of the handles along the tangents. For a quarter turn it is 0.5523 * r, the same
    // as QUARTER_REACH; with falling angles it is negative and the handles point the other way.
    const float step = (to - from) / float(quarters), k = 4.0f / 3 * std::tan(step / 4) * r;
    for (int i = 0; i < quarters; ++i) {
      const float a = from + float(i) * step, b = a + step;
      const float ca = std::cos(a), sa = std::sin(a), cb = std::cos(b), sb = std::sin(b);
      cubicTo(cx + r * ca - k * sa, cy + r * sa + k * ca, cx + r * cb + k * sb, cy + r * sb - k * cb,
              cx + r * cb, cy + r * sb);
    }
  };
  moveTo(x + radius * std::cos(toCut + outer), y + radius * std::sin(toCut + outer));
  // The long way round the disc, away from the cut, to the second crossing.
  arc(x, y, radius, toCut + outer, toCut + 2 * PI - outer);
  // Falling angles lead back along the cut to the first crossing. It has to begin where the outer
  // arc ended, since cubicTo goes on from the last point.
  arc(cutX, cutY, cutRadius, toCut + PI + inner, toCut + PI - inner);
  close();
}

// A vector outline of moves, lines, curves and closes. Reset it and build it again each frame: the storage
// is kept.
#pragma once

#include <cstdint>
#include <vector>

#include "gfx/geometry.h"

class Path {
 public:
  enum class Direction { CW, CCW };  // clockwise as seen on the screen
  enum class FillType { WINDING, EVEN_ODD, INVERSE_WINDING, INVERSE_EVEN_ODD };
  enum Op : uint8_t { MOVE = 1, LINE, QUAD, CUBIC, CLOSE };  // 2, 2, 4, 6 and 0 floats in coords

  static constexpr float QUARTER_REACH = 0.5522848f;  // of the control points that make a quarter circle

  std::vector<uint8_t> ops;
  std::vector<float> coords;
  bool evenOdd = false;

  bool isEmpty() const { return ops.empty(); }
  void reset();  // keeps the fill rule
  void setFillType(FillType type);

  void moveTo(float x, float y);
  void lineTo(float x, float y);
  void quadTo(float x1, float y1, float x2, float y2);
  void cubicTo(float x1, float y1, float x2, float y2, float x3, float y3);
  void close();

  void addOval(float left, float top, float right, float bottom, Direction dir = Direction::CW);
  void addOval(const RectF& r, Direction dir = Direction::CW) {
    addOval(r.left, r.top, r.right, r.bottom, dir);
  }
  void addCircle(float x, float y, float radius, Direction dir = Direction::CW);
  void addRect(float left, float top, float right, float bottom, Direction dir = Direction::CW);
  void addRoundRect(const RectF& rect, float rx, float ry);
  void arcTo(const RectF& oval, float startAngle, float sweepAngle, bool forceMoveTo);
  void addPath(const Path& other);
  void transform(const Matrix& matrix);

  // A disc minus another disc, as one outline: the crescents of the icons.
  void addCrescent(float x, float y, float radius, float cutX, float cutY, float cutRadius);

 private:
  bool hasCurrent = false;
};

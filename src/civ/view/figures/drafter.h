// Draws the flat shapes that craft and ships are put together from, in units of the figure. A line finer than
// a pixel fades instead of staying a pixel wide, so a small figure keeps its colours.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <numbers>

#include "gfx/canvas.h"
#include "world/bodies/body_brush.h"

constexpr float TURN = 2 * std::numbers::pi_v<float>, DEGREES = 360 / TURN;  // a radian's

class Drafter {
 public:
  // Scales the canvas, which the caller restores.
  Drafter(Canvas& canvas, Paint& paint, Path& path, float unit);
  ~Drafter();

  Canvas& canvas;
  const float unit;  // pixels
  Path& path;        // for outlines of one's own

  Paint& fill(Argb color);
  Paint& fill(const Shader& shader);
  Paint& pen(Argb color, float width);
  Paint& contour(Argb color) { return pen(color, std::max(0.2f, 0.7f / unit)); }  // never fades away

  void rect(Argb color, const RectF& r) { canvas.drawRect(r, fill(color)); }
  void rounded(Argb color, const RectF& r, float radius) {
    canvas.drawRoundRect(r, radius, radius, fill(color));
  }
  void oval(Argb color, const RectF& r) { canvas.drawOval(r, fill(color)); }
  void disc(Argb color, Vec2 at, float radius) { canvas.drawCircle(at.x, at.y, radius, fill(color)); }
  // In a colour or a gradient.
  template <class Ink>
  void polygon(const Ink& ink, std::initializer_list<Vec2> corners) {
    path.reset();
    trace(path, corners);
    canvas.drawPath(path, fill(ink));
  }
  void glow(Vec2 at, float radius, std::initializer_list<Argb> colors, std::initializer_list<float> stops);

  void line(Argb color, float width, Vec2 a, Vec2 b) {
    canvas.drawLine(a.x, a.y, b.x, b.y, pen(color, width));
  }
  void lines(Argb color, float width, std::initializer_list<float> xyxy);
  void ring(Argb color, float width, Vec2 at, float radius) {
    canvas.drawCircle(at.x, at.y, radius, pen(color, width));
  }
  // About the origin; degrees.
  void arc(Argb color, float width, float radius, float start, float sweep);
  void arc(Argb color, float width, const RectF& oval, float start, float sweep) {
    canvas.drawArc(oval, start, sweep, false, pen(color, width));
  }

  // Whether something of this size can be made out.
  bool shows(float size) const { return size * unit >= 1; }
  static void trace(Path& path, std::initializer_list<Vec2> corners);  // adds a closed polygon
  static Argb blend(Argb a, Argb b, float t);                          // opaque

 private:
  Paint& paint;
};

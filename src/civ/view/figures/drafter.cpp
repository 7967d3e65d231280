/*
 * Sets up one borrowed paint for each shape, then hands the shape to the canvas. fill() brings the
 * paint to a known state and pen() builds on it, so a shape never inherits the style or gradient
 * of the one before. The destructor leaves the paint a plain black fill for its next user.
 */
#include "civ/view/figures/drafter.h"

#include <algorithm>

Drafter::Drafter(Canvas& canvas, Paint& paint, Path& path, float unit)
    : canvas(canvas), unit(unit), path(path), paint(paint) {
  canvas.scale(unit, unit);
  paint.strokeCap = Paint::BUTT;
  paint.clearShader();
  path.evenOdd = false;
}

Drafter::~Drafter() { fill(0xFF000000); }

Paint& Drafter::fill(Argb color) {
  if (paint.shader) paint.clearShader();
  paint.style = Paint::FILL;
  paint.color = color;
  return paint;
}

Paint& Drafter::fill(const Shader& shader) {
  paint.style = Paint::FILL;
  paint.color = 0xFF000000;
  paint.setShader(shader);
  return paint;
}

Paint& Drafter::pen(Argb color, float width) {
  // A width of 0.25 at 2 pixels a unit covers half a pixel, so an alpha of 176 becomes 88.
  const float cover = std::min(width * unit, 1.0f);
  fill(withAlpha(color, float(Color::alpha(color)) * cover));
  paint.style = Paint::STROKE;
  paint.strokeWidth = width;
  return paint;
}

void Drafter::trace(Path& path, std::initializer_list<Vec2> corners) {
  // Needs at least one corner, as the first is read unchecked.
  const Vec2* first = corners.begin();
  path.moveTo(first->x, first->y);
  for (const Vec2* p = first + 1; p != corners.end(); ++p) path.lineTo(p->x, p->y);
  path.close();
}

void Drafter::glow(Vec2 at, float radius, std::initializer_list<Argb> colors,
                   std::initializer_list<float> stops) {
  canvas.drawCircle(at.x, at.y, radius, fill(RadialGradient(at.x, at.y, radius, colors, stops)));
}

void Drafter::lines(Argb color, float width, std::initializer_list<float> xyxy) {
  canvas.drawLines({xyxy.begin(), xyxy.size()}, pen(color, width));
}

void Drafter::arc(Argb color, float width, float radius, float start, float sweep) {
  arc(color, width, {-radius, -radius, radius, radius}, start, sweep);
}

Argb Drafter::blend(Argb a, Argb b, float t) {
  t = std::clamp(t, 0.0f, 1.0f);
  // The opaque byte starts lowest and three shifts carry it to the top. Adding 0.5 rounds: halfway
  // from 0 to 255 gives 128.
  Argb out = 0xFF;
  for (const int shift : {16, 8, 0}) {
    const float from = float(a >> shift & 0xFF), to = float(b >> shift & 0xFF);
    out = out << 8 | Argb(from + (to - from) * t + 0.5f);
  }
  return out;
}

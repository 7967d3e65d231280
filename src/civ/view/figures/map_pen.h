// Draws signs at places of the galaxy map. All sizes are in interface units.
#pragma once

#include <initializer_list>
#include <string_view>

#include "gfx/canvas.h"
#include "sandbox/sim_view.h"
#include "world/vec2.h"

// Converts places of the galaxy into points on the screen and draws simple signs there. Points are
// in pixels, while radii, widths and offsets are multiplied by the density on the way to the
// canvas. Solid signs share one paint, which each call sets up again; dashes and text have paints
// of their own, prepared once, of which only the colour changes. Density and plane are taken when
// the pen is made.
class MapPen {
 public:
  using Point = GalaxyArt::Point;

  MapPen(SimView& sim, Canvas& canvas) : canvas(canvas), sim(sim), dp(sim.density), plane(sim.mapPlane()) {
    dashes.style = Paint::STROKE;
    dashes.strokeWidth = 1.5f * dp;
    dashes.setDash(6 * dp, 5 * dp);
    text.textAlign = Paint::CENTER;
    text.textSize = 9.5f * dp;
  }

  Canvas& canvas;
  SimView& sim;
  const float dp;
  const GalaxyArt::Plane plane;

  // To be asked before star(), at() or name() for an index that may be -1 or out of date, since
  // star() indexes unchecked.
  bool valid(int sys) const { return sys >= 0 && sys < int(sim.game.galaxy->systems.size()); }
  const Galaxy::StarSys& star(int sys) const { return sim.game.galaxy->systems[size_t(sys)]; }
  Point at(int sys) const { return plane.at(star(sys)); }
  // At a density of 2, a dx of 3 moves the point by 6 pixels.
  Point offset(Point p, float dx, float dy) const { return {p.x + dx * dp, p.y + dy * dp}; }

  void disc(Point p, float radius, Argb color) {
    paint.style = Paint::FILL;
    paint.color = color;
    canvas.drawCircle(p.x, p.y, radius * dp, paint);
  }
  void ring(Point p, float radius, float width, Argb color) {
    stroke(width, color);
    canvas.drawCircle(p.x, p.y, radius * dp, paint);
  }
  void arc(Point p, float radius, float width, Argb color, float start, float sweep) {
    stroke(width, color);
    // The arc is cut from the circle's bounding box, so the radius has to be in pixels like the
    // point.
    const float r = radius * dp;
    canvas.drawArc({p.x - r, p.y - r, p.x + r, p.y + r}, start, sweep, false, paint);
  }
  void line(Point a, Point b, float width, Argb color) {
    stroke(width, color);
    canvas.drawLine(a.x, a.y, b.x, b.y, paint);
  }
  void dashed(Point a, Point b, Argb color) {
    dashes.color = color;
    canvas.drawLine(a.x, a.y, b.x, b.y, dashes);
  }
  void dashedRing(Point p, float radius, Argb color) {
    dashes.color = color;
    canvas.drawCircle(p.x, p.y, radius * dp, dashes);
  }
  // Half is measured along the axes, not along the strokes: with 4, each stroke runs from corner
  // to corner of a square 8 wide.
  void cross(Point p, float half, float width, Argb color) {
    line(offset(p, -half, -half), offset(p, half, half), width, color);
    line(offset(p, -half, half), offset(p, half, -half), width, color);
  }

  // A closed shape around a place, turned to a heading: x forward, y to its right.
  using Corner = Vec2;
  void shape(Point p, float heading, std::initializer_list<Corner> corners, Argb fill, Argb edge = 0,
             float width = 0);

  void label(std::string_view words, Point p, Argb color) {
    text.color = color;
    canvas.drawText(words, p.x, p.y, text);
  }
  // Above a star, unless the top bar would cover it; higher while the star is selected.
  void name(std::string_view words, int sys, Argb color, float above = 13);

 private:
  void stroke(float width, Argb color) {
    // The style is set each time because disc() leaves the same paint on FILL.
    paint.style = Paint::STROKE;
    paint.strokeWidth = width * dp;
    paint.color = color;
  }

  Paint paint, dashes, text;
  Path path;
};

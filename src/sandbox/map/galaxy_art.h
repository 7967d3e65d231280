// A galaxy seen from above, for the map, the title and the create page: haze, dust, lanes, stars, black holes
// and wormholes, under one projection.
#pragma once

#include <string>
#include <vector>

#include "gfx/canvas.h"
#include "world/galaxy/galaxy.h"
#include "world/vec2.h"

class GalaxyArt {
 public:
  static double spin(int galaxyType);  // how fast the shape turns, 1 for a spiral

  using Point = Vec2;
  // Places the galaxy's own plane, turned about its centre, on the screen.
  struct Plane {
    double x = 0, y = 0;  // of the galaxy's centre
    double scale = 1;     // pixels per galaxy unit
    double cos = 1, sin = 0;
    RectF view;  // what lies outside is left out

    Point at(double gx, double gy) const {
      return {float(x + scale * (cos * gx - sin * gy)), float(y + scale * (sin * gx + cos * gy))};
    }
    Point at(const Galaxy::StarSys& sys) const { return at(sys.x, sys.y); }
    bool shows(Point p, float margin) const {
      return p.x > view.left - margin && p.x < view.right + margin && p.y > view.top - margin &&
             p.y < view.bottom + margin;
    }
  };

  GalaxyArt(Canvas& canvas, Paint& paint, float density, int frame)
      : canvas(canvas), paint(paint), dp(density), frame(frame) {}

  void haze(const Plane& plane, float radius);
  void dust(const Galaxy& galaxy, const Plane& plane, float unit);
  // A star as a dot of this radius, with its companion if it is a pair.
  void dot(const Galaxy::StarSys& sys, Point at, float radius, int alpha = 0xFF);
  void hazard(const Galaxy::StarSys& sys, Point at, float unit);
  void lifeRing(Point at, float radius, float width, Argb color);
  void hole(bool supermassive, Point at, float radius);
  void vortex(int spin, int64_t seed, bool detailed, Point at, float radius);  // a wormhole's mouth
  void wormhole(const Plane& plane, const Galaxy::StarSys& a, const Galaxy::StarSys& b, float unit,
                bool selected, bool pulses);

  static float dotRadius(int starKind, float unit);
  static float seconds();  // the clock of what moves here, which starts anew every 100 seconds
  Argb breathing() const;  // colour of the ring around living systems

 private:
  Point onArc(Point a, Point b, float u) const;

  Canvas& canvas;
  Paint& paint;
  const float dp;
  const int frame;
};

// Draws every kind of body.
#pragma once

#include "gfx/canvas.h"
#include "world/bodies/body.h"

class BodyRenderer {
 public:
  explicit BodyRenderer(float density) : density(density) {}

  double time = 0;  // surfaces turn on it; set before drawing
  float density;    // thresholds of detail are multiples of it

  // (lx, ly): unit vector on the screen toward the light. Radii and places are pixels; frame counts ticks.
  void drawPlanet(Canvas& canvas, Body& body, int frame, float x, float y, float r, float lx, float ly);
  void drawStar(Canvas& canvas, const Body& body, int frame, float x, float y, float r);
  // (dx, dy): toward the star that lights it; flux: the star's mass over the squared distance; (vx, vy): the
  // comet's velocity relative to the star.
  void drawCometTail(Canvas& canvas, const Body& comet, float sx, float sy, float sr, float dx, float dy,
                     double flux, float vx, float vy);

 private:
  Paint paint;
  Path path, part;  // their storage is kept between pictures
};

// Draws every kind of body, and builds the planets' surfaces. Surfaces and zones need no renderer and no
// canvas: rules ask them too.
#pragma once

#include <memory>

#include "gfx/canvas.h"
#include "world/bodies/body.h"
#include "world/bodies/body_look.h"

class BodyRenderer {
 public:
  using Look = BodyLook;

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

  static Look& look(Body& body);
  static std::shared_ptr<Look> build(const Body& body);
  static bool hasWater(Body& body) { return look(body).wet; }
  // 0 sea or outside, 1 plain land, 2 marked land.
  static int zoneAt(Body& body, float lon, float lat);
  static bool isLand(Body& body, float lon, float lat);

  static Argb lighten(Argb color);            // keeps alpha
  static Argb darkenTo(Argb color, float k);  // keeps alpha

 private:
  Paint paint;
  Path path, part;  // their storage is kept between pictures
};

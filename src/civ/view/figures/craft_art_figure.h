// The figures of craft, each put together from a handful of pieces: solar panels, pressure modules, boxes in
// gold foil, dishes, lamps. One unit is one unit of the interface; a craft that turns with its course looks
// along +x.
#pragma once

#include "civ/view/figures/drafter.h"

class CraftFigure {
 public:
  struct Pose {
    float heading = 0;  // radians
    float frames = 0;   // drive its lights and moving parts
    float burning = 0;  // frames, too, but those of a running clock: drive its exhaust
  };

  CraftFigure(Drafter& d, int kind, Argb color, const Pose& pose)
      : d(d), canvas(d.canvas), kind(kind), color(color), pose(pose), t(pose.frames) {}

  void draw();

 private:
  // ---- pieces
  void panel(int cells, const RectF& r);
  void module(const RectF& r);  // with a band in the craft's colour
  void foilBox(const RectF& r);
  void dish(Vec2 at, float size, float degrees);
  void truss(float angle, float from, float to, float half);  // radii from the centre
  void lamp(Argb color, Vec2 at, float delay = 0);            // lit for 10 frames of 60
  void hexagon(float radius);                                 // becomes the path

  // ---- figures
  void station();
  void satellite();
  void lab();
  void relay();
  void harvester();
  void mirror();
  void habitat();
  void terraformer();
  void collector();
  void gate();
  void starship();
  void spectrometer();
  void imager();
  void ringSurveyor();
  void radar();
  void starBase();
  void platform();

  Drafter& d;
  Canvas& canvas;
  const int kind;
  const Argb color;
  const Pose pose;
  const float t;
};

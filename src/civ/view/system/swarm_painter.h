// Draws what collectors have built around one star: rings and a cloud of panels at first, later a sphere.
// It is drawn in two passes, so that the star shines inside. The panels of a pass are gathered and drawn
// together, since each shape on its own would cost as much as all of them.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "civ/view/system/geo_sphere.h"
#include "world/bodies/body_brush.h"
#include "world/random.h"

// Collectors around a star.
struct Swarm {
  int count = 0, ready = 0, boosted = 0;
  int stage = 0;
  float growth = 1;  // of the animation after one or two have come, 0 to 1

  float readiness() const { return float(ready) / float(count); }
  float frameBuilt() const;    // share of the struts
  float sphereClosed() const;  // share of the panels
};

// The panels of a pass by their look, and the edges that catch the light.
struct SwarmBatch {
  Path lit, dark, glints;
  std::vector<float> litFaces, darkFaces;  // corners of a sphere's panels
};

struct SwarmPainter : Brush {
  using Point = GeoSphere::Point;
  // The backs of panels, dark before the star.
  static constexpr Argb BACK_READY = 0xF0181206, BACK_DARK = 0xF0141414;

  const Swarm& swarm;
  Vec2 centre;
  float r;  // of the star
  int32_t seed;
  float dp;
  double frame;
  bool front;
  SwarmBatch& batch;
  float hidden = 0;  // radius of the star's disc, behind which nothing of the back pass is seen

  void rings();
  void sphere();

 private:
  struct Ring {
    float radius, inclination, node, phase;
    int panels, number;
    bool ready;
  };

  float turnOf(double perFrame) const;
  static Point tilted(Point p);
  static Point onRing(float inclination, float node, float angle);
  Vec2 place(Point p, float radius) const { return {centre.x + radius * p.x, centre.y - radius * p.y}; }
  bool inPass(float depth) const { return (depth > 0) == front; }
  bool isHidden(std::initializer_list<Vec2> corners) const;

  void ring(const Ring& ring, float panelSize);
  void shards(Random& rng, int count, float nearest, float farthest, float panelSize);
  void panel(Vec2 at, float size, float depth, bool ready, bool glint, bool up);
  void drawPanels(float glintWidth);

  void halo(float radius);
  void faces(float radius, int count, float turn);
  void struts(float radius, int count, float turn);
  void core(float radius);
  void arrival(float radius, int from, int to, float turn);
};

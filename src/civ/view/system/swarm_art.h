// The structures that collectors form around the stars of the shown system, and how far each has come.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "civ/view/system/swarm_painter.h"
#include "world/bodies/body.h"

class CivView;

class SwarmArt {
 public:
  explicit SwarmArt(CivView& view) : view(view) {}

  void count();  // before the first pass of a frame
  void draw(Canvas& canvas, bool front);
  void placeLabels();  // where there is room

 private:
  struct Built {
    BodyPtr star;
    Swarm swarm;
    bool labelled = false;
  };
  struct Seen {
    int count, grownAt;  // the frame in which one or two came
  };
  struct Label {
    std::string text;
    float x, y, size;  // its middle, on the baseline
  };

  void follow(Built& built);
  Label labelOf(const Built& built) const;  // without text when the star is too small

  CivView& view;
  Paint paint;
  Path path;
  SwarmBatch batch;
  std::vector<Built> swarms;
  std::map<std::string, Seen> seen;  // by star
};

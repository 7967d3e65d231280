// The galaxy that turns behind the title. It follows the settings for a new galaxy, so that the title shows
// what those make; seed, name and shape are its own for the whole run.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gfx/canvas.h"
#include "world/galaxy/galaxy.h"

struct NewGalaxy;

class TitleGalaxy {
 public:
  TitleGalaxy();

  int64_t seed;  // 1 to 999999
  std::string name;
  int type = 0;

  void turn(int64_t nowNs);
  void draw(Canvas& canvas, Paint& paint, const NewGalaxy& settings, float density, int frame, float x,
            float y, float radius);

 private:
  void build(const NewGalaxy& settings);

  std::shared_ptr<Galaxy> galaxy;
  std::vector<float> lines;  // lanes of this frame
  double angle = 0;
  int64_t lastNs = 0;
};

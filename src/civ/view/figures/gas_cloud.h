// A soft cloud of gas between the stars. Its seed fixes colours and shape; the phase only turns it.
#pragma once

#include <array>
#include <cstdint>

#include "gfx/canvas.h"
#include "world/vec2.h"

struct GasCloud {
  static constexpr float REACH = 1.45f;  // of its farthest blobs; sizes are in those of the cloud
  struct Blob {
    double angle, distance;
    float radius;
    int opacity;
  };

  std::array<Argb, 2> colors;  // without alpha
  std::array<Blob, 9> blobs;

  explicit GasCloud(int64_t seed);
  void draw(Canvas& canvas, Vec2 centre, float radius, float opacity, float phase = 0) const;

  static std::array<Argb, 2> colorsOf(int64_t seed);
};

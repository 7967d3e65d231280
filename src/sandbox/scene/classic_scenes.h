// The scenes that need neither a galaxy nor the catalogue.
#pragma once

#include <string_view>

#include "sandbox/scene/scene.h"

struct ClassicScene {
  std::string_view title;
  double zoom = 0;  // units of density for one of length
};

// Fills an empty scene: 0 Solar System, 1 Binary Stars, 2 Protoplanetary Disk, 3 Lone Star.
ClassicScene buildClassicScene(Scene& scene, int index);

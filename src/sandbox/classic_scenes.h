// The scenes that need no galaxy.
#pragma once

#include <string>

#include "sandbox/scene.h"
#include "world/galaxy.h"

struct ClassicScene {
  std::string title;
  double zoom = 0;  // pixels per unit; 0: fit the span into the view
  double span = 0;  // outermost orbit
};

// Fills an empty scene: 0 Solar System, 1 Binary Stars, 2 Protoplanetary Disk, 3 Lone Star. Of 4, Unique
// System, the caller builds the bodies as for any other system, from the record that it passes here.
ClassicScene buildClassicScene(Scene& scene, int index, const Galaxy::StarSys* unique = nullptr);

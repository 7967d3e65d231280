#pragma once

#include <algorithm>
#include <cmath>

#include "world/bodies/body.h"

// The sphere in which a body holds others, as heavier bodies leave it. Their strongest tide counts, not their
// strongest pull: a star may pull a far moon harder than the planet does, but it pulls both alike.
class HillSphere {
 public:
  static constexpr double WHOLE_SYSTEM = 1e12;  // of the heaviest body

  void limit(double mass, double dx, double dy) {  // by a heavier body so far away
    const double d2 = dx * dx + dy * dy + 1e-9;
    tide = std::max(tide, mass / (d2 * std::sqrt(d2)));
  }
  double radius(double mass) const { return tide > 0 ? Body::cbrt(mass / (3 * tide)) : WHOLE_SYSTEM; }

 private:
  double tide = 0;
};

// Engines on a moon: they raise its orbit, throw it free of its planet, or brake it until it falls there.
// They only push; what comes of it the physics of the scene decide.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "civ/rules/events/bulletin.h"
#include "civ/rules/records.h"
#include "world/kepler.h"

struct Body;
struct Civ;

// A moon and its planet, as a tug finds them.
struct MoonAt {
  std::string moon, planet;
  double mass = 0, planetMass = 0, planetRadius = 0;
  double hill = 0;   // how far the planet holds moons
  OrbitState state;  // relative to the planet

  double meanDistance() const;  // of the near and the far end of its orbit
};

namespace Tugs {

std::string block(const Civ& civ, int sys, const MoonAt& at, int mode);  // why not, or empty
std::string start(Civ& civ, int sys, const MoonAt& at, int mode);        // why not, or empty

// What the engines change in a step of the scene. The mean distance when they were fixed says how far they
// raised it; 0 when nobody remembers.
struct Push {
  double vx = 0, vy = 0;
  bool ended = false;
  std::string told = {};  // of its end
};
Push push(Tug& tug, const MoonAt& at, double time, double startDistance = 0);
std::string lostPlanet(const Tug& tug);  // the moon has left it, or it is gone

}  // namespace Tugs

// A world falls on a heavier one, and is gone.
struct WorldCrash {
  int sys = 0;
  std::string heavy, light;
  double heavyMass = 0, lightMass = 0;
  double speed = 0, escape = 0;  // of their meeting; at which they would part for good
  bool intoStar = false;

  struct Losses {
    double killed = 0, othersKilled = 0;  // on the lighter one
    int victim = -1;                      // a rival
    double share = 0;                     // of the people on the heavier one, who are still to be struck
  };
};
// Nothing when one of them is no world, or too small a one.
std::optional<WorldCrash> crashOf(int sys, const Body& heavy, const Body& light, double speed);
WorldCrash::Losses strike(Civ& civ, const WorldCrash& crash);
Bulletin tell(const Civ& civ, const WorldCrash& crash, const WorldCrash::Losses& losses);

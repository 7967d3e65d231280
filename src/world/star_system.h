// A star system as galaxies list it: its stars and worlds, and what play adds to them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "gfx/color.h"

class Galaxy;

namespace World {

struct Moon {
  int tag = 0;  // 0 none
  Argb color = 0;
  double orbit = 0;  // from its world
  double mass = 0;
  std::string name;
  int type = 0;
};

// A world, a far companion star, or a summary of a stored world.
struct Planet {
  int tag = 0;    // 0 none, 1..18 built in, from 19 unique objects
  int host = -1;  // -1: circles the main star; else this far companion
  double orbit = 0;
  Argb color = 0;
  double mass = 0;
  std::vector<Moon> moons;
  std::string name;
  bool rings = false;
  int type = 0;  // World::Type
};

struct StarSys {
  int index = 0;  // place in systems, for good
  int64_t seed = 0;
  Galaxy* galaxy = nullptr;
  std::string name;
  int kind = 0;                                      // Star::Kind
  double mass = 0, partnerMass = 0, separation = 0;  // the last two only of binaries
  Argb color = 0;
  float x = 0, y = 0;          // now, in galaxy units
  float homeX = 0, homeY = 0;  // as generated
  bool life = false;           // has a living world
  int special = -1;            // 0..15 hand-made, then notable systems, then sites
  int hazardKind = -1;         // 0..11
  int magnetar = -1;           // row of the magnetar catalogue
  std::string extras;          // entries separated by ";"
  std::vector<Planet> planets, companions;

  // What play adds.
  double sweptX = 0, sweptY = 0;  // from home to where it rests, since it flew past another star
  bool born = false;
  int birthHost = -1;
  bool remnant = false;
  bool absorbed = false;
  int absorbedInto = -1;
  bool homeSeeded = false;
  bool charted = false;
  std::string storedBodies;           // snapshot of the changed system; empty: build it anew
  std::vector<std::string> arrivals;  // texts of bodies waiting to arrive
  int summaryMoons = 0;
  std::string summaryStar;  // empty until the stored system has been summarised
  std::vector<Planet> summaryPlanets;

  double totalMass() const { return mass + partnerMass; }
  double outerOrbit() const;
  int moonCount() const;
  const Planet* bioWorld() const;
  double restX() const { return homeX + sweptX; }
  double restY() const { return homeY + sweptY; }
  bool moved() const { return absorbed || x != homeX || y != homeY; }
};

}  // namespace World

// The shown system as those see it who plan a flight through it: every star and world, now and later.
#pragma once

#include "civ/rules/events/approach.h"
#include "civ/view/flight/ephemeris.h"
#include "world/galaxy/galaxy.h"

struct Civ;

class LiveSky {
 public:
  LiveSky() = default;
  LiveSky(const LiveSky&) = delete;
  LiveSky& operator=(const LiveSky&) = delete;

  // Null without a star. Valid until the next call.
  const Sky* look(const Civ& civ, const Galaxy::StarSys& system, const Scene& scene);

 private:
  Sky sky;
  Ephemeris ephemeris;
  std::vector<Ephemeris::Place> found;
  std::vector<OrbitState> places;
};

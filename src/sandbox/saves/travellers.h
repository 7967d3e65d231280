#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"

// A body on its way between stars; places and speeds in galaxy units.
struct Traveller {
  double x = 0, y = 0, vx = 0, vy = 0;
  Argb color = 0;
  bool blackHole = false, star = false;
  bool small = false;  // travels and arrives without announcements
  std::string name;
  std::string line;  // the body itself, as saves hold it

  static constexpr size_t MOST = 60;
  static constexpr Argb BLACK_HOLE = 0xFFB070FF;
  void describe(const Body& body);  // all but its place and line
};

// The bodies that wait at a system's edge, which then wait no more.
std::vector<BodyPtr> takeArrivals(Galaxy::StarSys& sys);

// Where each star stands and how far it holds what comes near, in galaxy units: flat, for the search of each
// frame.
struct StarReach {
  std::vector<float> x, y;
  std::vector<double> reach;  // negative for a star that is gone

  void renew(const Galaxy& galaxy);  // after worlds have changed
};

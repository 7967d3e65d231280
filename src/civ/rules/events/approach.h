// How something falls from the edge of a star system onto one of its worlds, and where a body on its way will
// pass.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "world/kepler.h"

// The shown system as far as it moves other bodies. All places are of one frame, the scene's.
struct Sky {
  struct World {
    std::string name;
    double radius = 0;
    bool colony = false;  // of the player's
    size_t body = 0;      // among those that pull
  };
  struct Star {
    double radius = 0;
    size_t body = 0;  // likewise
  };
  using Places = std::span<const OrbitState>;

  int sys = -1;
  double edge = 0;             // of the system, from its star
  std::vector<double> masses;  // of all that pulls, the star first; 0 for what doesn't
  std::vector<World> worlds;   // clear of the star
  std::vector<Star> stars;     // that one comes first
  // Of all that pulls, at a time from now. Valid until the next call.
  std::function<Places(double time)> placesAt;

  const World* find(std::string_view name) const;
  double orbitOf(const World& world) const;         // its distance from the star
  double starMassWithin(const World& world) const;  // of all stars that it circles
  double escapeSpeed(const World& world) const;
};

struct Approach {
  OrbitState start;  // relative to the star
  double time = 0;   // from there to the world

  // How it comes down on the world.
  struct Fall {
    double speed = 0;  // at the world, before that pulls
    double turn = 0;   // of its heading, from the way to the star
    double aside = 0;  // of the world's centre
  };
  static Approach plan(const Sky& sky, const Sky::World& world, const Fall& fall, double from);
  // From wherever it must be to come down after that time.
  static Approach within(const Sky& sky, const Sky::World& world, const Fall& fall, double time);

  // Whether a body of that radius comes down there, and no moon or star is in its way.
  bool clear(const Sky& sky, const Sky::World& world, double radius) const;
};

// The world that a body on its way will come closest to.
struct NearPass {
  const Sky::World* world = nullptr;
  double gap = 1e18;  // between their surfaces
  double time = 0;    // until then

  bool hits() const { return world && gap < 1.5 * world->radius; }
  // The body's place is relative to the star; it is followed until it leaves the system.
  static NearPass ahead(const Sky& sky, const OrbitState& body, double radius);
};

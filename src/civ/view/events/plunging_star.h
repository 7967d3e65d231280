// A star that comes into the shown system from another one: it falls into the system's own star, is caught on
// a wide orbit with the worlds that came along, or sweeps past. It keeps to a path and a pace of its own,
// however fast time runs, and disturbs nobody; where it ends, gravity takes over.
#pragma once

#include <vector>

#include "civ/rules/events/star_fates.h"
#include "world/bodies/body.h"
#include "world/kepler.h"
#include "world/vec2.h"

class SimView;

class PlungingStar {
 public:
  explicit PlungingStar(SimView& sim) : sim(sim) {}

  // One of the two systems that met is on show; the other one's star comes.
  void begin(const StarFate& fate, Galaxy::StarSys& shown, Galaxy::StarSys& other);
  void frame();
  // The bodies of the system as they will be afterwards: so they are stored, while it flies on.
  std::vector<BodyPtr> settled(std::vector<BodyPtr> bodies) const;
  void forget();
  bool underWay() const { return star != nullptr; }

 private:
  void fallIn(Galaxy::StarSys& other, double angle);
  void comeWithWorlds(Galaxy::StarSys& shown, Galaxy::StarSys& other, double angle);
  void sweepPast(Galaxy::StarSys& other, double angle, bool otherSide);
  void appear(const BodyPtr& body, Argb shock);

  struct Follower {
    BodyPtr body, about;
    OrbitState orbit;
  };

  bool travels() const;
  void approach();
  void merge();
  void sweep();
  void moveTo(Vec2d fromAnchor);
  void carryWorlds();
  void placeOnSweep();
  OrbitState caught() const;  // place and velocity in the scene
  void enterOrbit();
  void leave();

  SimView& sim;
  BodyPtr star, anchor;
  std::vector<Follower> followers;  // worlds and moons of a captured star, the heaviest first
  double time = 0;                  // of the scene, when they were moved last
  int course = StarFate::MERGED;
  double edge = 0;         // of the system, from its star
  double from = 0;         // where the fall began
  double orbit = 0;        // where a captured star is caught
  double gain = 0;         // of the system's star, when they merge
  double towards = 0;      // the other star's place in the galaxy: an angle
  double side = 1, t = 0;  // of a sweep, and its progress from -1 to 1
};

// Where the bodies of a scene will be: integrated once, in even steps, and shared by all predictions until
// the scene goes another way.
#pragma once

#include <span>
#include <vector>

#include "sandbox/scene/scene.h"

class Ephemeris {
 public:
  struct Place {
    double x, y, vx, vy;
  };

  // Follows the scene's bodies, rocks last, and the wanted ones; a mouth attracts nothing and just drifts on.
  void follow(const Scene& scene, std::span<const BodyPtr> wanted, const BodyPtr& mouth);
  // Of every body, at a time from now on; extends as far as it is asked.
  void at(double time, std::vector<Place>& places);

  std::vector<BodyPtr> bodies;  // by mass, heaviest first; then rocks, and those wanted besides

 private:
  static constexpr size_t MOST = 64;
  static constexpr double STEP = 0.05, LONGEST = 640;
  static constexpr double PUSHED = 5e-4;  // off its speed

  bool holds(const Scene& scene, std::span<const BodyPtr> wanted);
  void start(const Scene& scene, std::span<const BodyPtr> wanted, const BodyPtr& mouth);
  void accelerate();
  void extend();

  std::vector<Place> track;  // of all bodies at each step, one after the other
  std::vector<Place> now;    // at the track's end
  std::vector<double> mass, ax, ay;
  std::vector<Place> checked;
  double epoch = 0, elapsed = 0;      // scene time at which the track begins, and the time since
  size_t sceneBodies = 0, large = 0;  // the latter come first
};

// The gas about a star system: a supernova's cloud, the dust of a pocket or of a cloud at the galaxy's rim.
// It tints what is seen from inside.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "gfx/canvas.h"
#include "sandbox/map/still_picture.h"
#include "world/galaxy/galaxy.h"

struct Civ;
class SimView;

struct Nebula {
  static constexpr float REACH = 55;  // of a supernova's cloud, in galaxy units

  std::array<Argb, 2> colors{};
  float strength = 0;
  int64_t seed = 0;

  static std::optional<Nebula> at(const Civ& civ, const Galaxy::StarSys& sys);
  static double grown(double entry, double today);  // of a star in Civ::novae that has exploded
};

// The banks of gas are soft and slow: they are painted small, now and then, and shown enlarged.
class NebulaArt {
 public:
  explicit NebulaArt(SimView& sim) : sim(sim) {}

  bool drawSky(Canvas& canvas);    // as it looks from within gas; false: there is none here
  void drawCloud(Canvas& canvas);  // about the remnant of a supernova

 private:
  struct Drift {
    float x = 0, y = 0;  // by the camera, in pixels
  };
  Drift drift() const;
  float clock() const;
  void renew(const Galaxy::StarSys& sys);
  void paintBanks(const Galaxy::StarSys& sys);
  const BitmapPtr& cloudOf(const Galaxy::StarSys& sys);
  void drawBanks(Canvas& canvas) const;
  void drawMotes(Canvas& canvas, const Galaxy::StarSys& sys) const;

  SimView& sim;
  std::optional<Nebula> nebula;
  BitmapPtr banks;
  Drift paintedAt;
  int paintedFrame = 0;
  int64_t paintedOf = -1;  // game
  int paintedSys = -1, paintedWidth = 0, paintedHeight = 0;
  StillPicture sky;  // with the banks over its nebulae: each covers the whole view

  BitmapPtr cloud;
  int64_t cloudSeed = 0;
  int cloudFrame = 0;
};

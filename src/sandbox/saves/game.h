// One open game. Opening another builds a new one aside and swaps it in whole, so a failed load changes
// nothing. Caches of what a game holds carry its serial number in their key.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"

struct Civ;
class Guide;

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

// Where each star stands and how far it holds what comes near, in galaxy units: flat, for the search of each
// frame.
struct StarReach {
  std::vector<float> x, y;
  std::vector<double> reach;  // negative for a star that is gone

  void renew(const Galaxy& galaxy);  // after worlds have changed
};

struct Game {
  int64_t serial = 0;
  std::shared_ptr<Galaxy> galaxy;
  Galaxy::StarSys* currentSystem = nullptr;      // shown; null for a classic scene
  std::shared_ptr<Galaxy::StarSys> sceneSystem;  // record of a classic scene that has one
  std::shared_ptr<Guide> guide;
  std::shared_ptr<Civ> civ;
  int slotId = -1;
  std::vector<Traveller> travellers;
  double galTime = 0;  // the galaxy's clock: the sum of all steps
  // Where the shown star stood when the lanes were last built.
  const Galaxy::StarSys* laneStar = nullptr;
  float laneX = 0, laneY = 0;
  StarReach stars;
  std::set<int> unsavedSystems;  // stored or forgotten since the last save
  double orbitRate = 0.02;       // 0.02 Standard, 0.2 Legacy
  bool joinedWorld = false;      // came from a host and is never saved here
  bool lifeOnly = false;

  void markAllUnsaved() {
    if (!galaxy) return;
    for (const auto& sys : galaxy->systems) {
      if (!sys.storedBodies.empty()) unsavedSystems.insert(sys.index);
    }
  }
  bool civActive() const { return civ && galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
  bool here() const { return galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
};

// One open game. Opening another builds a new one aside and swaps it in whole, so a failed load changes
// nothing. Caches of what a game holds carry its serial number in their key.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "world/galaxy.h"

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
};

struct Game {
  int64_t serial = 0;
  std::shared_ptr<Galaxy> galaxy;
  Galaxy::StarSys* currentSystem = nullptr;  // shown; null for a classic scene
  std::shared_ptr<Guide> guide;
  std::shared_ptr<Civ> civ;
  int slotId = -1;
  std::vector<Traveller> travellers;
  double galTime = 0;        // the galaxy's clock: the sum of all steps
  double orbitRate = 0.02;   // 0.02 Standard, 0.2 Legacy
  bool joinedWorld = false;  // came from a host and is never saved here
  bool lifeOnly = false;

  bool civActive() const { return civ && galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
  bool here() const { return galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
};

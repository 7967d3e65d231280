// One open game. Opening another builds a new one aside and swaps it in whole, so a failed load changes
// nothing. Caches of what a game holds carry its serial number in their key.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "sandbox/saves/orbit_rate.h"
#include "sandbox/saves/travellers.h"
#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"

struct Civ;
class Guide;

struct Game {
  int64_t serial = 0;  // given when it opens
  std::shared_ptr<Galaxy> galaxy;
  Galaxy::StarSys* currentSystem = nullptr;      // shown; null for a classic scene
  std::string shownAs;                           // until it is open: the snapshot of what it showed
  std::vector<std::string> unread;               // until it is open: keys of its texts with damaged lines
  std::shared_ptr<Galaxy::StarSys> sceneSystem;  // record of a classic scene that has one
  std::shared_ptr<Guide> guide;
  std::shared_ptr<Civ> civ;
  int slotId = -1;
  int64_t savedAt = 0;  // what was opened
  std::vector<Traveller> travellers;
  double galTime = 0;  // the galaxy's clock: the sum of all steps
  // Where the shown star stood when the lanes were last built.
  const Galaxy::StarSys* laneStar = nullptr;
  float laneX = 0, laneY = 0;
  StarReach stars;
  std::set<int> unsavedSystems;  // stored or forgotten since the last save
  double orbitRate = OrbitRate::STANDARD;
  bool joinedWorld = false;  // belongs to a host and is never saved here
  bool lifeOnly = false;

  void rebuildLanes();  // after stars have moved or gone
  void markAllUnsaved() {
    if (!galaxy) return;
    for (const auto& sys : galaxy->systems) {
      if (!sys.storedBodies.empty()) unsavedSystems.insert(sys.index);
    }
  }
  bool civActive() const { return civ && galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
  bool here() const { return galaxy && currentSystem && currentSystem->galaxy == galaxy.get(); }
};

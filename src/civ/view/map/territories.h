// Whose space is whose on the galaxy map: the territories of the player and of all rivals known, and the wild
// regions between them.
#pragma once

#include <cstdint>
#include <future>

#include "civ/view/map/map_layers.h"
#include "civ/view/map/territories_outline.h"
#include "sandbox/map/still_picture.h"

class CivView;

class Territories {
 public:
  explicit Territories(CivView& view) : view(view) {}

  void frame();  // whatever is on show; a picture grows piece by piece while the map is open
  void draw(Canvas& canvas);
  void addButton();
  void toggleRegions();

 private:
  TerritorySources sources() const;
  std::vector<TerritorySources::Holder> holders() const;
  void update();
  void paint();
  MapLayer::View onScreen() const;

  CivView& view;
  bool regionsShown = false;  // in full colour

  // The outlines are found on a thread of their own; the old ones stay on show until then.
  TerritorySources wanted;
  std::future<TerritoryOutlines> search;
  TerritoryOutlines outlines;
  int64_t version = 0;
  int64_t game = -1, searchedGame = -1;
  int framesToLook = 0;

  MapLayer regions{0.5f}, territories{1};
  StillPicture whole;       // both
  int64_t lastPainted = 0;  // nanoseconds; 0 without pictures
};

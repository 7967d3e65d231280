// What flies for the player between worlds and stars, in the system on show and on the galaxy map.
#pragma once

#include <cstdint>
#include <string_view>

#include "civ/view/traffic/clashes.h"
#include "civ/view/traffic/merchant_ships.h"
#include "civ/view/traffic/site_marks.h"
#include "civ/view/traffic/traffic_shuttles.h"
#include "civ/view/traffic/traffic_vessels.h"

class SimView;

class Traffic {
 public:
  explicit Traffic(CivView& view)
      : merchants(view), view(view), shuttles(view), vessels(view), clashes(view, vessels), sites(view) {}

  void frame();

  void drawBehindBodies(Canvas& canvas);
  void reserveLabels() { sites.reserveLabels(); }
  void drawWorld(Canvas& canvas);  // under the craft
  void drawSites(Canvas& canvas);
  void drawMapLinks(MapPen& pen);
  void drawMapVessels(MapPen& pen) { vessels.drawMap(pen); }
  void drawMapSites(MapPen& pen) { sites.drawMap(pen); }

  MerchantShips merchants;

  // In which a star lies from another on the map, radians.
  static double mapDirection(SimView& sim, int from, int to);
  // Whether a label finds room among the others and beside the worlds; it then has it.
  static bool labelRoom(const SimView& sim, std::string_view text, float x, float y, float size);

 private:
  void notice();

  CivView& view;
  Shuttles shuttles;
  MapVessels vessels;
  Clashes clashes;
  SiteMarks sites;
  int64_t game = -1;
  int sys = -1;
};

// Merchants' ships: they fly to their world in the shown system, lie there and leave, and wander on the map.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "civ/rules/records.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "world/bodies/body.h"
#include "world/random.h"
#include "world/vec2.h"

class CivView;

class MerchantShips {
 public:
  explicit MerchantShips(CivView& view) : view(view) {}

  enum State : int { APPROACHING, LANDED, LEAVING };
  using Vec = Vec2d;
  struct Ship {
    int64_t trader = 0;  // its seed
    std::string name, world;
    Vec at, speed, push;  // units, and units a second
    Vec target;           // where its world was
    double cruise = 0, maxPush = 0;
    double angle = 0;   // of its place on the world
    double leaveR = 0;  // from the anchor; out there it vanishes
    State state = APPROACHING;
    int phase = 0;  // of its flame
  };
  std::vector<Ship> all;

  const Ship* of(const Trader& trader) const;
  bool spawn(const Trader& trader, bool landed);  // whether it could
  void leave(const Trader& trader);
  void systemLoaded();
  void frame();
  void draw(Canvas& canvas);
  void drawMap(Canvas& canvas);

 private:
  struct Motion {
    std::weak_ptr<const Body> body;
    Vec last, speed;
  };
  void meetArrivals();
  void watchBodies();
  bool step(Ship& ship, bool moving);  // false when it is gone
  void approach(Ship& ship, const Body& world);
  void steer(Ship& ship, Vec wish, const Body* world, double gap);
  void drawShip(Canvas& canvas, const Ship& ship);

  CivView& view;
  Random rng{78};  // of their flights alone: who looks on changes no trade
  std::unordered_map<const Body*, Motion> motions;
  Path figure;
  int spawned = 0;
};

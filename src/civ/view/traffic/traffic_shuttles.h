// Small ships that ply between two places: from stations and star bases to the worlds they serve, in convoys
// to other star bases, and along the links between those on the galaxy map.
#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/view/traffic/shuttle_schedule.h"
#include "civ/view/traffic/traffic_route.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "world/random.h"

class CivView;
class MapPen;

class Shuttles {
 public:
  explicit Shuttles(CivView& view) : view(view) {}

  void clear();  // when another system or game is on show
  void drawSystem(Canvas& canvas);
  void drawMap(MapPen& pen);

  // The settled world that is nearest to a star base.
  static const Colony* servedBy(const CivView& view, const CraftRec& base, const Body& body);

 private:
  struct Ship {
    explicit Ship(int64_t seed) : rng(seed) {}

    Route route;
    bool placed = false, back = false, flying = false;
    float wait = 0, elapsed = 0, duration = 0;                // seconds
    float heading = std::numeric_limits<float>::quiet_NaN();  // until it is first seen
    int64_t lastMs = 0;                                       // of the play clock
    Random rng;
  };
  // Ships between the same two ends.
  struct Group {
    int64_t key;  // of its first ship
    RouteEnd first, second;
    int count;
    float scale;
    Route::Room room;
    double gap;          // between the ends
    float tripTime = 0;  // seconds

    const RouteEnd& from(const Ship& ship) const { return ship.back ? second : first; }
    const RouteEnd& to(const Ship& ship) const { return ship.back ? first : second; }
    Pace pace(const Ship& ship) const { return {from(ship).passThrough, to(ship).passThrough}; }
  };
  struct MapShip {
    explicit MapShip(int64_t seed) : rng(seed) {}

    float progress = 0, wait = 0;
    bool back = false;
    int64_t lastMs = 0;
    Random rng;
  };
  struct Link {
    int a, b;
    std::string toA, toB;  // what a convoy's sign says
  };

  void findLinks();
  void gatherObstacles();
  RouteEnd endAt(const CraftRec& craft, const Body& body, float radius) const;
  RouteEnd endAt(const Body& world) const;

  // ---- who flies where
  void flyFromStation(Canvas& canvas, const CraftRec& station, const Body& body);
  void flyFromBase(Canvas& canvas, const CraftRec& base, const Body& body);
  void flyConvoys(Canvas& canvas, const CraftRec& base, const Body& body);
  void labelConvoy(Canvas& canvas, const std::string& text, const RouteEnd& base, float angle);

  // ---- how they fly
  void fly(Canvas& canvas, int64_t key, const RouteEnd& first, const RouteEnd& second, int count,
           float scale);
  void flyTogether(Canvas& canvas, int64_t key, const RouteEnd& first, const RouteEnd& second, int count,
                   float scale);
  Ship& shipOf(const Group& group, int i);
  void advance(Ship& ship, const Group& group, int i, float seconds);
  void launch(Ship& ship, const Group& group, int i);
  Route::Place placeOf(const Ship& ship, const Group& group) const;
  bool shows(const Ship& ship, const Group& group, Route::Point at) const;
  void drawTrail(Canvas& canvas, const Ship& ship, const Group& group, Route::Point at);
  void drawExhaust(Canvas& canvas, const Ship& ship, const Group& group, Route::Point at);
  void drawTrail(Canvas& canvas, std::span<const Vec2> points, Argb color);
  void drawExhaust(Canvas& canvas, Vec2 at, float heading, float push, float scale);
  void drawShuttle(Canvas& canvas, Argb color, float x, float y, float heading, float scale);
  ShuttleRhythm::Moment onMap(int64_t key, float length);  // between signs as many units apart
  template <typename Ships>
  void forget(Ships& ships, int64_t& checkedMs) const;

  CivView& view;
  std::unordered_map<int64_t, Ship> ships;
  std::unordered_map<int64_t, MapShip> mapShips;
  int64_t shipsCheckedMs = 0, mapShipsCheckedMs = 0;

  std::vector<Obstacle> obstacles;    // of this frame
  std::vector<const Colony*> served;  // by the station at hand
  std::vector<Link> links;            // as of a day
  double linksDay = -1;
  Path path;
};

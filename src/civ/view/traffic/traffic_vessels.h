// The player's freighters, tankers, miners and escorts: in the system on show, where their runs cross it, and
// between the stars of the galaxy map.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "civ/view/traffic/traffic_legs.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "world/vec2.h"

class Clashes;
class MapPen;

class MapVessels {
 public:
  explicit MapVessels(CivView& view) : view(view), legs(view) {}

  void clear();  // when another system or game is on show
  // Under the bodies; finds where everything is in this frame. Who is in a clash is drawn with that.
  void drawTrails(Canvas& canvas, const Clashes& clashes);
  void drawSystem(Canvas& canvas);
  void drawMap(MapPen& pen);
  // In the world; of those that were under way when last drawn, though they may be lost by now.
  std::optional<Vec2d> placeOf(std::string_view vessel) const;
  Vec2d ambush() { return legs.ambush(); }  // from the star: where raiders lie in wait

 private:
  // A vessel under way in the system.
  struct Flying {
    const Vessel* vessel;
    const VesselLegs::Leg* leg;
    float x, y, heading;
    float scale;
  };
  struct Line {
    Argb tint;
    int x0, y0, x1, y1;
    bool operator==(const Line&) const = default;
  };
  struct Docked {
    std::string_view world;
    int count;
  };
  using Spot = Vec2;

  void locate(const Clashes& clashes);
  Spot onScreen(const VesselLegs::Leg& leg, double covered) const;
  bool shows(float x, float y, float margin) const;
  void drawLeg(Canvas& canvas, const Flying& flying);
  void drawExhaust(Canvas& canvas, const Flying& flying);
  void drawAtWork(Canvas& canvas, const Vessel& vessel);
  void drawDocked(Canvas& canvas);
  int placeInConvoy(const Vessel& vessel) const;  // 0 on the line, then left and right of it by turns
  void drawBetweenStars(MapPen& pen, const Vessel& vessel) const;

  CivView& view;
  VesselLegs legs;
  std::vector<Flying> flying;  // of this frame
  std::vector<std::pair<std::string, Vec2d>> places;
  std::vector<Line> lines;  // drawn already in this frame
  std::vector<Docked> docked;
  std::vector<int64_t> lanes;
  Path path;
};

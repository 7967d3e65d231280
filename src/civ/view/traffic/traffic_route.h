// The way of a small ship between two places of a star system: a curve that the planets, moons and stars in
// between push aside, and that follows them as they move. Lengths are in world units.
#pragma once

#include <array>
#include <span>

#include "world/bodies/body.h"
#include "world/vec2.h"

// Where ships set out and arrive.
struct RouteEnd {
  const Body* body = nullptr;  // null for a point in space
  double x = 0, y = 0;
  double radius = 0;         // ships stand by their own size further out
  bool hidesParked = false;  // ships that wait here aren't seen
  bool passThrough = false;  // ships don't stop here
  double turn = 0;           // of where they stand, away from the side that looks at the other end

  // Of one ship of a group: they stand side by side.
  double facing(const RouteEnd& other, int ship, int count, double size) const;
};

struct Obstacle {
  const Body* body;
  double x, y, radius;
  double clearance = 0;  // ways keep as far from its centre
};

class Route {
 public:
  // What a ship needs to fly: its size, the room it leaves, and that between a way and a body.
  struct Room {
    double size, margin, gap;
  };
  using Point = Vec2d;
  struct Place {
    Point at, along;
  };

  double startAngle = 0, endAngle = 0;
  double bow = 0;  // of the curve to its left, in lengths of the straight line

  // Bends the way from its latest shape towards one clear of all obstacles, and puts those in another order.
  void relax(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles, const Room& room,
             int rounds);
  // The same from a fresh curve; answers how long and winding it is, 1 for a straight one.
  double settle(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles, const Room& room);

  Place at(double t) const;
  double length() const { return total; }
  bool crowded() const { return blocked; }  // an end is too near to something else

  static Point spot(const RouteEnd& end, double angle, double size);

 private:
  static constexpr size_t LAST = 32;
  using Points = std::array<Point, LAST + 1>;

  void setClearances(const RouteEnd& from, const RouteEnd& to, std::span<Obstacle> obstacles,
                     const Room& room);
  void drawCurve(Point out, Point in, double reach);
  void smooth();
  void pushPoints(std::span<const Obstacle> near);
  void pushSegments(std::span<const Obstacle> near);
  Point away(Point from, const Obstacle& obstacle, double distance) const;

  Points base{}, points{};  // the curve, and where its points were pushed to
  Point aside;              // unit normal of the straight line, towards the bow
  double tiny = 0;
  double total = 0;
  bool blocked = false;
};

// The part of the way covered after a part of the time, and how fast that speeds up.
struct Pace {
  bool rushesIn = false, rushesOut = false;  // doesn't stop at the start, or at the end

  double way(double time) const;
  double push(double time) const;
};

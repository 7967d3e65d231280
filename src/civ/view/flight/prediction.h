// Where a launch or a burn leads: the flight is computed ahead until a world captures the craft, it strikes
// something, or time runs out.
#pragma once

#include <string>
#include <vector>

#include "civ/view/flight/ephemeris.h"
#include "civ/view/flight/flight.h"
#include "world/vec2.h"

struct Prediction {
  enum End : int { NOWHERE, ARRIVES, IMPACT, WARNING, FAILURE };
  using Spot = Vec2d;
  struct Point {
    float x = 0, y = 0;
    float originX = 0, originY = 0;  // where the world it left is then
    float pull = 0;                  // share of the acceleration that is due to worlds it passes
  };
  struct Crossing {
    BodyPtr world;  // whose orbit the path crosses
    Spot at;        // where that world is then
  };

  std::vector<Point> path;
  End end = NOWHERE;
  std::string text;
  BodyPtr body;  // where it ended
  double days = 0;
  std::string bentBy;  // the world that bent it most
  std::vector<Crossing> crossings;

  Orbit orbit;  // after a capture
  Spot orbitCentre;
  bool marked = false;  // captured by a world other than the one it left, which is drawn where it will be
  Spot captureBody;

  BodyPtr nearest;  // in capture radii of its own
  double nearestShare = 1e18;

  // Of the destination, if there is one.
  bool missed = false;
  double missDistance = 1e18, ring = 0;  // of the closest approach, and within which it captures
  Spot closest, closestBody;

  bool impacted = false;
  Spot impact, impactBody;
};

// What a prediction starts from.
struct Course {
  const Body* craft = nullptr;  // null before a launch
  int kind = 0;
  std::string origin;  // the world it leaves
  FlightState state;
  double dv = 0;  // left for braking
  BodyPtr destination;
  bool destinationOnly = false;  // no other world captures it
  bool sure = false;             // only what arrives even if it goes a little otherwise counts
};

// The burn that leaves a craft on an orbit about a body, from its state relative to that.
struct Insertion {
  double vx, vy, dv;
};
std::optional<Insertion> insertion(const FlightState& relative, const Body& world);

class Predictor {
 public:
  static constexpr double LONGEST = 320;  // time units that it follows a flight

  explicit Predictor(CivView& view) : view(view) {}

  // Points of the path lie so far apart, or farther on long flights.
  void predict(const Course& course, double spacing, Prediction& result);

 private:
  friend struct FlightAhead;
  CivView& view;
  Ephemeris ephemeris;
};

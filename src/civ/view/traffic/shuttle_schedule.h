// The shuttles of a shared game. Each copy works out from the time of the scene where they are, so that all
// players see them in the same places and nothing is sent.
#pragma once

#include <cstdint>

#include "civ/view/traffic/traffic_route.h"

// When a ship flies and how far its way bends, from its key alone. Seconds of its clock.
struct ShuttleRhythm {
  double flight = 0, half = 0;  // of a trip; and with the wait after it
  double offset = 0;            // of the first trip
  double bend = 0;              // in lengths of the straight way

  struct Moment {
    bool back = false, flying = false;
    double progress = 1;  // of the trip, in time
  };

  static ShuttleRhythm of(int64_t ship);
  Moment at(double seconds) const;
};

struct ShuttleTrip : ShuttleRhythm::Moment {
  double heading = 0;
  Vec2d start, middle, end;  // of a quadratic curve

  Vec2d at(double progress) const;
  Vec2d along(double progress) const;
};

struct ShuttleGroup {
  int64_t key = 0;  // of its first ship
  int count = 1;
  RouteEnd first, second;
  double clearFirst = 0, clearSecond = 0;  // of where ships stand, from the ends' middles
  const Body* star = nullptr;              // ways lead around it

  ShuttleTrip trip(int ship, double sceneTime) const;

 private:
  void avoidStar(ShuttleTrip& trip, double side) const;
};

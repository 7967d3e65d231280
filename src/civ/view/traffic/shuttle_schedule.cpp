/*
 * Turns a ship's key and the scene time into a flight, with no state kept between calls.
 * ShuttleGroup::trip derives a rhythm from the key, finds the moment in its there-and-back cycle,
 * lays a quadratic curve between two ports and bends it off the star. ShuttleTrip::at then gives
 * the position.
 */
#include "civ/view/traffic/shuttle_schedule.h"

#include <cmath>

namespace {

constexpr double SECONDS = 5.2083333;  // of the ships' clock, in a unit of scene time

double ease(double t) { return t * t * (3 - 2 * t); }
double size(Vec2d v) { return std::hypot(v.x, v.y); }

// Neighbouring keys must give unlike rhythms, as a group numbers its ships in sequence; the
// unsigned products wrap by design.
uint64_t mixed(uint64_t ship) {
  uint64_t h = ship * 0x9E3779B97F4A7C15;
  h = (h ^ h >> 30) * 0xBF58476D1CE4E5B9;
  return h ^ h >> 27;
}

}  // namespace

ShuttleRhythm ShuttleRhythm::of(int64_t ship) {
  const uint64_t h = mixed(uint64_t(ship));
  const auto byte = [h](int shift) { return double(h >> shift & 0xFF) / 255; };
  ShuttleRhythm r;
  r.flight = 4.5 + 2.5 * byte(0);
  r.half = r.flight + 1.8 + 2.2 * byte(8);
  r.offset = 2 * r.half * double(h >> 16 & 0xFFFF) / 65535;
  r.bend = 0.22 + 0.14 * byte(24);
  return r;
}

ShuttleRhythm::Moment ShuttleRhythm::at(double seconds) const {
  const double period = 2 * half;
  // fmod keeps the sign of its input, so a negative time needs the second pass: with period 20, -3
  // becomes 17, seven seconds into the way back.
  const double phase = std::fmod(period + std::fmod(seconds + offset, period), period);
  Moment moment;
  moment.back = phase >= half;
  const double time = moment.back ? phase - half : phase;
  moment.flying = time < flight;
  if (moment.flying) moment.progress = time / flight;
  return moment;
}

Vec2d ShuttleTrip::at(double progress) const {
  const double t = ease(progress), s = 1 - t;
  return start * (s * s) + middle * (2 * t * s) + end * (t * t);
}

Vec2d ShuttleTrip::along(double progress) const {
  const double t = ease(progress);
  return (middle - start) * (2 * (1 - t)) + (end - middle) * (2 * t);
}

ShuttleTrip ShuttleGroup::trip(int ship, double sceneTime) const {
  const ShuttleRhythm rhythm = ShuttleRhythm::of(key + ship);
  ShuttleTrip trip{rhythm.at(sceneTime * SECONDS), {}, {}, {}, {}};

  const Vec2d a{first.x, first.y}, b{second.x, second.y}, way = b - a;
  const double spread = (ship - (count - 1) / 2.0) * 0.22;
  const double turnA = std::atan2(way.y, way.x) + first.turn + spread;
  const double turnB = std::atan2(-way.y, -way.x) + second.turn + spread;
  const Vec2d portA = a + Vec2d::polar(turnA, clearFirst), portB = b + Vec2d::polar(turnB, clearSecond);
  trip.start = trip.back ? portB : portA;
  trip.end = trip.back ? portA : portB;
  // The normal stays that of first to second on both ways, so the side must flip: ship 0 bends by
  // +1 out and -1 back.
  const double side = (ship % 2 != 0) != trip.back ? -1 : 1;  // out and back don't meet
  trip.middle = (portA + portB) * 0.5 + way.normal() * (rhythm.bend * side);
  if (star && star->alive && star != first.body && star != second.body) avoidStar(trip, side);

  const Vec2d ahead = trip.along(trip.progress);
  // A waiting ship has progress 1, so it stands at the trip's end and faces outward from that
  // world.
  trip.heading = trip.flying ? std::atan2(ahead.y, ahead.x) : trip.back ? turnA : turnB;
  return trip;
}

// Pulls the curve's middle away from the star, twice at most.
void ShuttleGroup::avoidStar(ShuttleTrip& trip, double side) const {
  const Vec2d centre{star->x, star->y}, way = Vec2d{second.x, second.y} - Vec2d{first.x, first.y};
  const double wanted = 1.45 * star->radius;
  for (int round = 0; round < 2; ++round) {
    Vec2d nearest;
    double distance = INFINITY;
    for (const double t : {0.25, 0.5, 0.75}) {
      const double s = 1 - t;
      const Vec2d from = trip.start * (s * s) + trip.middle * (2 * t * s) + trip.end * (t * t) - centre;
      if (size(from) < distance) nearest = from, distance = size(from);
    }
    if (distance >= wanted) return;
    const Vec2d out = distance > 1e-6 ? nearest * (1 / distance) : way.normal() * (side / size(way));
    // The middle weighs only half at t = 0.5, hence the doubling: for a gap of 45 it moves 90 and
    // the curve 45. Nearer the ends it yields less, which the second round makes up for.
    trip.middle = trip.middle + out * (2 * (wanted - distance));
  }
}

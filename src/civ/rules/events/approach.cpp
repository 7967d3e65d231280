#include "civ/rules/events/approach.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "world/vec2.h"

namespace {

constexpr double LONGEST = 600;  // of all ways
constexpr double STAR = 500;     // what weighs more bends ways from afar

// A light body among those of the sky: it is pulled, and pulls nothing.
class Flight {
 public:
  Flight(const Sky& sky, const OrbitState& state, double time) : sky(sky), state(state), time(time) {}

  // Drift, kick, drift. No longer than told, and backward when that is negative.
  double step(double most) {
    const double own = longestStep(sky.placesAt(time)), h = std::clamp(most, -own, own);
    drift(h / 2);
    const Sky::Places places = sky.placesAt(time + h / 2);
    for (size_t i = 0; i < places.size(); ++i) pull(places[i], sky.masses[i] * h);
    drift(h / 2);
    time += h;
    return std::fabs(h);
  }

  const Sky& sky;
  OrbitState state;
  double time;

 private:
  // Short beside a star, and beside a world that bends the way.
  double longestStep(Sky::Places places) const {
    double h = 1;
    for (size_t i = 0; i < places.size(); ++i) {
      if (sky.masses[i] == 0) continue;
      const OrbitState from = state - places[i];
      const double share = sky.masses[i] > STAR ? 0.004 : 0.05;
      h = std::min(h, share * from.distance() / (from.speed() + 1e-9));
    }
    return std::max(h, 0.001);
  }
  void drift(double h) {
    state.x += h * state.vx;
    state.y += h * state.vy;
  }
  void pull(const OrbitState& body, double impulse) {
    constexpr double SOFTENING2 = 0.01;
    const double dx = body.x - state.x, dy = body.y - state.y, d2 = dx * dx + dy * dy + SOFTENING2;
    const double k = impulse / (d2 * std::sqrt(d2));
    state.vx += k * dx;
    state.vy += k * dy;
  }
};

// How long a fall takes, as if all stars were one.
double timeOfFall(double mass, double orbit, const Approach::Fall& fall, double from) {
  const Vec2d v = Vec2d::polar(std::numbers::pi + fall.turn, fall.speed);
  OrbitState state{orbit, 0, v.x, v.y};
  const double step = std::max(0.01 * orbit / fall.speed, 0.05);
  double time = 0;
  while (state.distance() < from && time < LONGEST && kepler(state, mass, -step)) time += step;
  return time;
}

}  // namespace

const Sky::World* Sky::find(std::string_view name) const {
  const auto world = std::ranges::find(worlds, name, &World::name);
  return world == worlds.end() ? nullptr : &*world;
}

double Sky::orbitOf(const World& world) const {
  const Places places = placesAt(0);
  return (places[world.body] - places[0]).distance();
}

double Sky::starMassWithin(const World& world) const {
  const double orbit = orbitOf(world);
  const Places places = placesAt(0);
  double mass = 0;
  for (const Star& star : stars)
    if ((places[star.body] - places[0]).distance() < orbit) mass += masses[star.body];
  return mass;
}

double Sky::escapeSpeed(const World& world) const {
  return std::sqrt(2 * starMassWithin(world) / orbitOf(world));
}

Approach Approach::plan(const Sky& sky, const Sky::World& world, const Fall& fall, double from) {
  Approach approach;
  double time = timeOfFall(sky.starMassWithin(world), sky.orbitOf(world), fall, from);
  do {  // what begins outside the system counts as having left it
    approach = within(sky, world, fall, time);
    time *= 0.9;
  } while (approach.start.distance() > 0.95 * sky.edge && time > 1);
  return approach;
}

bool Approach::clear(const Sky& sky, const Sky::World& world, double radius) const {
  const NearPass first = NearPass::ahead(sky, start, radius);
  return first.world == &world && first.gap <= 0;
}

// Traced back from the meeting, through the system as it will be by then: from the ground, or from the
// nearest point of the way when it leads past.
Approach Approach::within(const Sky& sky, const Sky::World& world, const Fall& fall, double time) {
  Approach approach;
  approach.time = time;

  const Sky::Places then = sky.placesAt(approach.time);
  const OrbitState there = then[world.body], star = then[0];
  const double heading = std::atan2(star.y - there.y, star.x - there.x) + fall.turn;
  const Vec2d coming =
      Vec2d{star.vx, star.vy} + Vec2d::polar(heading, fall.speed) - Vec2d{there.vx, there.vy};
  const double speed = std::hypot(coming.x, coming.y),
               nearest = std::max(world.radius, std::fabs(fall.aside));
  const Vec2d way = coming * (1 / speed);
  const Vec2d from = way.normal() * fall.aside - way * std::sqrt(nearest * nearest - fall.aside * fall.aside);
  const Vec2d v = way * std::hypot(speed, std::sqrt(2 * sky.masses[world.body] / nearest));
  Flight flight(sky, there + OrbitState{from.x, from.y, v.x, v.y}, approach.time);
  while (flight.time > 1e-9) flight.step(-flight.time);
  approach.start = flight.state - sky.placesAt(0)[0];
  return approach;
}

NearPass NearPass::ahead(const Sky& sky, const OrbitState& body, double radius) {
  NearPass nearest;
  Flight flight(sky, sky.placesAt(0)[0] + body, 0);
  while (flight.time < 1.1 * LONGEST && nearest.gap > 0) {
    const double h = flight.step(1);
    const Sky::Places places = sky.placesAt(flight.time);
    const OrbitState out = flight.state - places[0];
    if (out.distance() > sky.edge && out.x * out.vx + out.y * out.vy > 0) break;
    const auto swallows = [&](const Sky::Star& star) {
      return (flight.state - places[star.body]).distance() < star.radius + radius;
    };
    if (std::ranges::any_of(sky.stars, swallows)) break;
    for (const Sky::World& world : sky.worlds) {
      // The closest of the way flown in this step.
      const OrbitState to = flight.state - places[world.body];
      const double v2 = to.vx * to.vx + to.vy * to.vy;
      const double back = std::clamp((to.x * to.vx + to.y * to.vy) / std::max(v2, 1e-18), 0.0, h);
      const double gap = std::hypot(to.x - back * to.vx, to.y - back * to.vy) - world.radius - radius;
      if (gap < nearest.gap) nearest = {&world, gap, flight.time - back};
    }
  }
  return nearest;
}

#include "civ/rules/events/approach.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "world/vec2.h"

namespace {

constexpr size_t NONE = size_t(-1);

// A light body among those of the sky: it is pulled, and pulls nothing.
class Flight {
 public:
  Flight(const Sky& sky, const OrbitState& state, double time, size_t unfelt = NONE)
      : sky(sky), state(state), time(time), unfelt(unfelt) {}

  // Drift, kick, drift: one look at the others a step. No longer than told, and backward when that is
  // negative.
  double step(double most) {
    const OrbitState from = state - sky.placesAt(time)[0];
    const double own = std::clamp(0.004 * from.distance() / (from.speed() + 1e-9), 0.004, 0.05);
    const double h = std::clamp(most, -own, own);
    drift(h / 2);
    const Sky::Places places = sky.placesAt(time + h / 2);
    for (size_t i = 0; i < places.size(); ++i)
      if (i != unfelt) pull(places[i], sky.masses[i] * h);
    drift(h / 2);
    time += h;
    return std::fabs(h);
  }

  const Sky& sky;
  OrbitState state;
  double time;

 private:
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

  const size_t unfelt;
};

// How long a fall takes, as if the star were alone.
double timeOfFall(const Sky& sky, double orbit, const Approach::Fall& fall, double from) {
  constexpr double LONGEST = 600;
  const Vec2d v = Vec2d::polar(std::numbers::pi + fall.turn, fall.speed);
  OrbitState state{orbit, 0, v.x, v.y};
  const double step = std::max(0.01 * orbit / fall.speed, 0.05);
  double time = 0;
  while (state.distance() < from && time < LONGEST && kepler(state, sky.masses[0], -step)) time += step;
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

double Sky::escapeSpeed(const World& world) const { return std::sqrt(2 * masses[0] / orbitOf(world)); }

Approach Approach::plan(const Sky& sky, const Sky::World& world, const Fall& fall, double from) {
  return within(sky, world, fall, timeOfFall(sky, sky.orbitOf(world), fall, from));
}

// Traced back from the meeting, through the system as it will be by then. The world's own pull only
// straightens the last of the way, so it is left out.
Approach Approach::within(const Sky& sky, const Sky::World& world, const Fall& fall, double time) {
  Approach approach;
  approach.time = time;

  const Sky::Places then = sky.placesAt(approach.time);
  const OrbitState there = then[world.body], star = then[0];
  const auto velocity = Vec2d::polar(std::atan2(star.y - there.y, star.x - there.x) + fall.turn, fall.speed);
  const Vec2d aside = velocity.normal() * (fall.aside / fall.speed);
  Flight flight(sky, {there.x + aside.x, there.y + aside.y, star.vx + velocity.x, star.vy + velocity.y},
                approach.time, world.body);
  while (flight.time > 1e-9) flight.step(-flight.time);
  approach.start = flight.state - sky.placesAt(0)[0];
  return approach;
}

NearPass NearPass::ahead(const Sky& sky, const OrbitState& body) {
  constexpr double FARTHEST = 160;
  NearPass nearest;
  Flight flight(sky, sky.placesAt(0)[0] + body, 0);
  while (flight.time < FARTHEST && nearest.gap > 0) {
    const double h = flight.step(1);
    const Sky::Places places = sky.placesAt(flight.time);
    if ((flight.state - places[0]).distance() > sky.edge) break;
    for (const Sky::World& world : sky.worlds) {
      // The closest of the way flown in this step.
      const OrbitState to = flight.state - places[world.body];
      const double v2 = to.vx * to.vx + to.vy * to.vy;
      const double back = std::clamp((to.x * to.vx + to.y * to.vy) / std::max(v2, 1e-18), 0.0, h);
      const double gap = std::hypot(to.x - back * to.vx, to.y - back * to.vy) - world.radius;
      if (gap < nearest.gap) nearest = {&world, gap, flight.time - back};
    }
  }
  return nearest;
}

#include "world/galaxy/moon_spacing.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>
#include <utility>

#include "world/bodies/body.h"
#include "world/steady_math.h"

namespace MoonSpacing {
namespace {

constexpr double MOON_FACTOR = 1.1;  // a moon is drawn at least this dense

// A moon while room is found for it.
struct Orbit {
  size_t row;  // in the planet's own list
  double need, plan;
  double step = 0;  // least ratio to the orbit of its inner neighbour
  double packed = 0;
};

// Finds room for moons that are sorted by their plans, the innermost first.
class Fitting {
 public:
  Fitting(const Host& host, std::span<const Galaxy::Moon> list, double hill, std::vector<Orbit> sorted)
      : planet(host), moons(list), hillRadius(hill), orbits(std::move(sorted)) {}

  void run() {
    for (;;) {
      if (orbits.empty()) return;
      findSteps();
      if (pack(std::max(orbits[0].need, orbits[0].plan)) || pack(orbits[0].need)) break;
      if (!dropLightest()) return;
    }
    if (planHolds()) {
      for (Orbit& orbit : orbits) orbit.packed = orbit.plan;
    } else {
      stretch();
    }
  }
  const std::vector<Orbit>& result() const { return orbits; }

 private:
  double limit() const { return (World::isGiant(planet.type) ? 0.36 : 0.4) * hillRadius; }

  void findSteps() {
    for (size_t i = 1; i < orbits.size(); ++i) {
      orbits[i].step = moonStep(planet, moons[orbits[i - 1].row], moons[orbits[i].row]);
    }
  }

  // Each moon as near as it may be; whether there is room for all.
  bool pack(double innermost) {
    orbits[0].packed = innermost;
    for (size_t i = 1; i < orbits.size(); ++i) {
      orbits[i].packed = std::max(orbits[i].need, orbits[i - 1].packed * orbits[i].step);
    }
    return orbits.back().packed <= limit();
  }

  // Moons with a tag stay, room or not.
  bool dropLightest() {
    const auto weight = [&](const Orbit& orbit) {
      const Galaxy::Moon& moon = moons[orbit.row];
      return std::tuple(moon.tag != 0, moon.mass, orbit.row);
    };
    const auto lightest = std::ranges::min_element(orbits, {}, weight);
    if (moons[lightest->row].tag != 0) return false;
    orbits.erase(lightest);
    return true;
  }

  bool planHolds() const {
    for (size_t i = 0; i < orbits.size(); ++i) {
      if (orbits[i].plan < orbits[i].need || orbits[i].plan > limit()) return false;
      if (i > 0 && orbits[i].plan < orbits[i - 1].plan * orbits[i].step) return false;
    }
    return true;
  }

  // Spreads the packed moons over the room there is.
  void stretch() {
    if (orbits.size() == 1) {
      const double most = (World::isGiant(planet.type) ? 0.34 : 0.4) * hillRadius;
      orbits[0].packed = std::max(orbits[0].need, std::min(orbits[0].plan, most));
      return;
    }
    const double outermost = orbits.back().packed;
    const double ratio = std::max(outermost, 0.34 * hillRadius) / outermost;
    const double base = Steady::pow(ratio, 1 / double(orbits.size() - 1));
    for (size_t i = 0; i < orbits.size(); ++i) orbits[i].packed *= Steady::pow(base, double(i));
  }

  const Host& planet;
  const std::span<const Galaxy::Moon> moons;
  const double hillRadius;
  std::vector<Orbit> orbits;  // of the moons still in
};

}  // namespace

double sizeOf(int type, double mass) { return Body::radiusOf(type, mass); }

double moonNeed(const Host& planet, const Galaxy::Moon& moon) {
  const double size = std::max(MOON_FACTOR * Body::cbrt(moon.mass), 0.15 * planet.radius);
  const double ring = planet.ringed ? std::fma(planet.radius, 2.35, 2 * size) : 0;
  const double need = std::max((planet.radius + size) * 1.4, std::max(2 * planet.radius, ring));
  if (moon.mass < 0.05 || planet.mass < 30 * moon.mass) return need;
  // The last digit of the constant matters: moons of saved worlds stand where it puts them.
  const double tidal =
      planet.radius * 1.4949999999999999 *
      (Body::cbrt(planet.mass) / planet.radius / (Body::cbrt(moon.mass) / sizeOf(moon.type, moon.mass)));
  return std::max(need, tidal);
}

double moonStep(const Host& planet, const Galaxy::Moon& inner, const Galaxy::Moon& outer) {
  const double gap = 2 * Body::cbrt((inner.mass + outer.mass) / (3 * planet.mass));
  if (gap >= 0.9) return 1e9;
  return std::max(World::isGiant(planet.type) ? 1.3 : 1.18, (1 + gap) / (1 - gap));
}

std::vector<double> moonDists(const Host& planet, std::span<const Galaxy::Moon> moons, double hillRadius) {
  std::vector<Orbit> orbits;
  double scale = 1;
  for (const Galaxy::Moon& moon : moons) {
    orbits.push_back({orbits.size(), moonNeed(planet, moon), moon.orbit});
    if (moon.orbit > 0) scale = std::max(scale, orbits.back().need / moon.orbit);
  }
  std::vector<double> distances;
  for (Orbit& orbit : orbits) distances.push_back(orbit.plan *= scale);
  if (hillRadius <= 0) return distances;

  std::ranges::stable_sort(orbits, {}, &Orbit::plan);
  Fitting fitting(planet, moons, hillRadius, std::move(orbits));
  fitting.run();
  std::ranges::fill(distances, std::numeric_limits<double>::quiet_NaN());
  for (const Orbit& orbit : fitting.result()) distances[orbit.row] = orbit.packed;
  return distances;
}

}  // namespace MoonSpacing

/*
 * Turns the present state of one body into short lines of text for its panel. bodyStats fills a
 * Stats for the one call and runs its steps, which append to a shared list: size first, then what
 * is special to a black hole or star, then motion, and climate and material class for the rest.
 * Nothing is kept between calls, so counts and orbits come fresh from the scene. The star system
 * may be null; zones are then worked out from the star's mass alone. Callers that cut the list
 * short lose the last lines first.
 */
#include "sandbox/hud/body_stats.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "civ/rules/words.h"
#include "sandbox/scene/names.h"
#include "store/number_text.h"
#include "world/bodies/black_hole.h"
#include "world/catalogue/materials.h"
#include "world/day.h"

namespace {

// Halves go up, so 12.5 becomes 13; formatting with no decimals would round it to the even 12.
double rounded(double x) { return std::floor(x + 0.5); }

// The table must not be empty and must rise in its first column. Values beyond either end get that
// end's result instead of being extrapolated.
double interpolate(std::span<const std::array<double, 2>> table, double x) {
  if (x <= table.front()[0]) return table.front()[1];
  for (size_t i = 1; i < table.size(); ++i) {
    const auto [x0, y0] = table[i - 1];
    const auto [x1, y1] = table[i];
    if (x <= x1) return y0 + (y1 - y0) * (x - x0) / (x1 - x0);
  }
  return table.back()[1];
}

// Spins are derived from the seed, so a body shows the same one each time. Seed 800 gives s = 100:
// 105 turns a second for a plain neutron star, 32 for a hybrid, or one turn in 3 seconds for a
// magnetar. Hybrid is tested first and wins if both flags are set.
std::string starLine(const Body& b) {
  const uint64_t s = uint64_t(b.seed) >> 3;
  if (b.starState == Body::WHITE_DWARF) {
    return "Class D  ·  Surface ~25,000 K  ·  Earth-sized and slowly cooling";
  }
  if (b.starState == Body::NEUTRON_STAR) {
    if (b.hybrid) {
      return fmt::format(
          "Spins {} times a second, in jolts  ·  ~20 km across  ·  Field ~10¹¹ tesla  ·  Quakes often",
          s % 40 + 12);
    }
    if (b.magnetar) {
      return fmt::format("Spins once every {} seconds  ·  ~20 km across  ·  Field ~10¹¹ tesla", s % 9 + 2);
    }
    return fmt::format("Spins {} times a second  ·  ~20 km across  ·  Surface ~600,000 K", s % 600 + 5);
  }
  // Pairs of log10 of the mass and temperature, in rising order for interpolate. A mass of 20000
  // has a logarithm of about 4.301, which gives some 5809 K, rounded to 5800; it is class G with
  // luminosity 1.0.
  constexpr std::array<std::array<double, 2>, 6> KELVIN{
      {{2.7, 2600}, {3.54, 3900}, {3.95, 5200}, {4.3, 5800}, {4.6, 8500}, {4.78, 20000}}};
  const char letter = b.mass < 3500    ? 'M'
                      : b.mass < 9000  ? 'K'
                      : b.mass < 25000 ? 'G'
                      : b.mass < 40000 ? 'F'
                                       : 'B';
  const double kelvin = rounded(interpolate(KELVIN, std::log10(b.mass)) / 100) * 100;
  // Brightness rises steeply with mass, so the decimals vary: 10000 gives 0.088, 40000 gives 11.
  const double light = std::pow(b.mass / 20000, 3.5);
  const std::string luminosity = light < 0.1  ? NumberText::fixed(light, 3)
                                 : light < 10 ? NumberText::fixed(light, 1)
                                              : NumberText::grouped(std::trunc(light));
  return fmt::format("Class {}  ·  Surface ~{} K  ·  Luminosity {}× Sun", letter, NumberText::grouped(kelvin),
                     luminosity);
}

struct Stats {
  const Scene& scene;
  Body& body;
  const Galaxy::StarSys* sys;
  double orbitRate;
  std::vector<std::string> lines;

  // Tells whether the centre is the body that dominates the other's motion where it is now; being
  // near is not enough.
  bool circles(const BodyPtr& other, const Body& centre) const {
    return scene.dominantAttractor(other.get(), other->x, other->y).get() == &centre;
  }

  void size() {
    std::string line = "Mass " + fmtMass(body.mass) + "  ·  Radius " + trimZeros3(body.radius);
    if (!body.isStar) {
      // Mass over radius squared, with a floor under the square so that a tiny or zero radius
      // doesn't divide by nothing.
      line += fmt::format("  ·  Gravity {:.2f}", body.mass / std::max(body.radius * body.radius, 0.01));
    }
    lines.push_back(std::move(line));
  }

  void blackHole() {
    const double reach = body.radius * PULL_ZONE;
    const auto inside = std::ranges::count_if(scene.bodies, [&](const BodyPtr& other) {
      return other.get() != &body && std::hypot(other->x - body.x, other->y - body.y) < reach;
    });
    lines.push_back(fmt::format("Event horizon {}  ·  Pull zone {}  ·  {} inside", trimZeros3(body.radius),
                                int(reach), ::count(int(inside), "body", "bodies")));
  }

  void planets() {
    int count = 0;
    for (const auto& other : scene.bodies) {
      count += !other->isStar && !other->moon && !other->small && circles(other, body);
    }
    // The scope marks are needed, as the local count hides the function of that name.
    const std::string planets = ::count(count, "planet");
    lines.push_back(body.starState
                        ? planets + " in orbit"
                        : fmt::format("Habitable zone ~{}  ·  {}", int(habitableZoneOf(body, sys)), planets));
  }

  void motion() {
    const BodyPtr attractor = scene.dominantAttractor(&body, body.x, body.y);
    // A star counts as a centre unless something heavier than a quarter of its own mass dominates
    // it: a star of 20000 needs an attractor above 5000 to be shown as orbiting.
    if (body.isStar && (!attractor || attractor->mass <= 0.25 * body.mass)) {
      return lines.push_back(
          fmt::format("Centre of its system  ·  speed {:.1f}", std::hypot(body.vx, body.vy)));
    }
    if (!attractor) return;
    if (body.fallInto) return lines.push_back("Falling into " + body.fallInto->name + "!");

    // Position and speed are taken relative to the centre, with a gravitational constant of 1. For
    // mu = 10000, distance 100 and a sideways speed of 10, the energy is 50 - 100 = -50, the
    // momentum 1000, the eccentricity 0 and the axis 100. The period is 62.8, or 3142 at an
    // orbitRate of 0.02.
    const Scene::Centre centre = scene.centreAround(*attractor, &body, body.x, body.y);
    const double mu = centre.mass + body.mass, dx = body.x - centre.x, dy = body.y - centre.y;
    const double vx = body.vx - centre.vx, vy = body.vy - centre.vy, d = std::hypot(dx, dy);
    const double energy = (vx * vx + vy * vy) / 2 - mu / d;
    // A bound orbit has negative energy. Leaving here also keeps zero out of the division for the
    // axis.
    if (energy >= 0) {
      return lines.push_back(fmt::format("Escaping {} at speed {:.1f}!", centre.name, std::hypot(vx, vy)));
    }
    const double momentum = dx * vy - dy * vx;
    // Rounding can push a circular orbit slightly below zero, which would have no square root.
    const double e = std::sqrt(std::max(0.0, 1 + 2 * energy * momentum * momentum / (mu * mu)));
    const double axis = -mu / (2 * energy);
    const double period = 2 * std::numbers::pi * std::sqrt(axis * axis * axis / mu) / orbitRate;
    lines.push_back(fmt::format("Orbits {}  ·  dist {}  ·  period {}  ·  ecc {:.2f}{}", centre.name, int(d),
                                fmtPeriod(period), e,
                                e > 0.6    ? " (wild)"
                                : e < 0.05 ? " (circular)"
                                           : ""));
  }

  const Body* lightingStar() const {
    const Body* best = nullptr;
    double brightest = 0;
    for (const auto& star : scene.bodies) {
      if (!star->isStar || star->blackHole || star->starState) continue;
      // Light falls with the square of the distance; the 1 avoids a division by zero. A star of
      // 5000 at 50 gives about 2 and outshines one of 20000 at 200, which gives 0.5.
      const double dx = star->x - body.x, dy = star->y - body.y, light = star->mass / (dx * dx + dy * dy + 1);
      if (light > brightest) brightest = light, best = star.get();
    }
    return best;
  }

  // The ratio r is the distance measured in habitable zones. With a zone of 150, a world at 180
  // has 1.2 and is temperate, one at 210 has 1.4 and is cold. Without a star r is infinite, so a
  // lava world still gets its molten line before the null test.
  std::string climate() const {
    const Body* star = lightingStar();
    const double r =
        star ? climateDistance(scene, body, *star, sys) / std::max(1.0, habitableZoneOf(*star, sys))
             : INFINITY;
    if (body.type == World::LAVA && !body.small && r >= 1.35) {
      return fmt::format("{}  ·  Molten: {}", star ? "Far from its star's warmth" : "No sunlight",
                         body.magnetar ? "field-heated" : "tidal heating");
    }
    if (!star) return "No sunlight  ·  Frozen";
    return std::string("Climate: ") + (r < 0.5    ? "Scorching"
                                       : r < 0.85 ? "Hot"
                                       : r < 1.35 ? "Temperate (habitable zone)"
                                       : r < 2.3  ? "Cold"
                                                  : "Frozen");
  }

  void world() {
    std::string line = climate();
    if (!body.moon && !body.small) {
      int moons = 0;
      for (const auto& other : scene.bodies) {
        // Moons are counted by mass and attraction, not by their moon flag.
        moons += !other->isStar && other->mass < body.mass && other.get() != &body && circles(other, body);
      }
      line += "  ·  " + ::count(moons, "moon");
    }
    lines.push_back(std::move(line));
    lines.push_back(Materials::classLine(body));
  }
};

}  // namespace

// Months have 30 days and years 360, so 45 days read as 1.5 months.
std::string fmtPeriod(double time) {
  const double days = time / World::DAY;
  if (days < 1) return fmt::format("{:.1f} hours", days * 24);
  if (days < 10) return fmt::format("{:.1f} days", days);
  if (days < 30) return fmt::format("{:.0f} days", rounded(days));
  if (days < 360) return fmt::format("{:.1f} months", days / 30);
  return fmt::format("{:.1f} years", days / 360);
}

// In a binary, a world far enough out is measured from the stars' common centre of mass, so its
// climate doesn't swing as they circle. With equal stars at -50 and 50, a world at 150 gets 150;
// one at 90 is within twice the star's own 50 and gets the plain 40.
double climateDistance(const Scene& scene, const Body& world, const Body& star, const Galaxy::StarSys* sys) {
  const double plain = std::hypot(world.x - star.x, world.y - star.y);
  if (!sys || sys->kind != Star::BINARY) return plain;
  double x = 0, y = 0, mass = 0;
  for (const auto& s : scene.bodies) {
    if (!s->isStar || !s->alive) continue;
    x += s->mass * s->x;
    y += s->mass * s->y;
    mass += s->mass;
  }
  if (mass <= 0) return plain;
  const double d = std::hypot(world.x - x / mass, world.y - y / mass);
  return d > 2 * std::hypot(star.x - x / mass, star.y - y / mass) ? d : plain;
}

// Companions are matched by name; a star not among them gets the zone of the system's main star.
// Without a system, a mass of 20000 gives 150.
double habitableZoneOf(const Body& star, const Galaxy::StarSys* sys) {
  if (!sys) return 150 * std::pow(star.mass / 20000, 0.9);
  const auto companion = std::ranges::find(sys->companions, star.name, &Galaxy::Planet::name);
  if (companion == sys->companions.end()) return Galaxy::habitableZone(*sys);
  return Galaxy::habitableZone(*sys, int(companion - sys->companions.begin()));
}

std::vector<std::string> bodyStats(const Scene& scene, Body& body, const Galaxy::StarSys* sys,
                                   double orbitRate) {
  Stats stats{scene, body, sys, orbitRate, {}};
  stats.size();
  if (body.blackHole) {
    stats.blackHole();
  } else if (body.isStar) {
    stats.lines.push_back(starLine(body));
    stats.planets();
  }
  stats.motion();
  if (!body.isStar) stats.world();
  // A member isn't moved out by a plain return, so the list would be copied without this.
  return std::move(stats.lines);
}

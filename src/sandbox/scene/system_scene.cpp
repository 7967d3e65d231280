/*
 * Turns the record of a star system into moving bodies and returns its living world, or null. The
 * main stars come first, then companion stars, then each planet with its moons, then the small
 * extras. That order matters: an orbit is set by the mass already placed inside it, and the extras
 * look at the finished worlds. Two random streams run through the whole build, so a change in the
 * order of draws changes the system.
 */
#include "sandbox/scene/system_scene.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

#include "sandbox/scene/moon_orbits.h"
#include "world/catalogue/magnetars.h"
#include "world/galaxy/moon_spacing.h"
#include "world/vec2.h"

namespace {

constexpr int64_t SYSTEM_STREAM = 0xF4914F6CDD1D, ORBITER_STREAM = 0x5EED;
constexpr int MAGNETAR_HAZARD = 0;

struct SystemBuilder {
  Scene& scene;
  const Galaxy::StarSys& sys;
  Random own, orbiters;  // what circles the stars, and what circles other bodies
  const double stars = sys.totalMass();
  std::vector<BodyPtr> companions;

  BodyPtr add(const std::string& name, Argb color, bool star, double x, double y, double vx, double vy,
              double mass) {
    return scene.bodies.emplace_back(std::make_shared<Body>(name, color, star, x, y, vx, vy, mass));
  }

  // What goes round at this distance goes round all the stars within it: their common centre and mass.
  struct Centre {
    Vec2d at, velocity;
    double mass;
  };
  static Centre centreOf(const Body& star) { return {{star.x, star.y}, {star.vx, star.vy}, star.mass}; }
  Centre centreWithin(double r) const {
    Centre centre{{}, {}, stars};
    // The index pairs each placed star with its record. While build is still adding companions,
    // only those already placed are counted.
    for (size_t i = 0; i < companions.size(); ++i) {
      if (sys.companions[i].orbit >= r) continue;
      const Body& star = *companions[i];
      centre.mass += star.mass;
      // A running weighted mean: after 10000 at x = 0, a star of 5000 at x = 300 has a share of
      // 1/3 and moves the centre to 100.
      const double share = star.mass / centre.mass;
      centre.at = centre.at + (Vec2d{star.x, star.y} - centre.at) * share;
      centre.velocity = centre.velocity + (Vec2d{star.vx, star.vy} - centre.velocity) * share;
    }
    return centre;
  }

  // On a circle about what lies within it, at a place of the system's own choice.
  BodyPtr circling(const std::string& name, Argb color, bool star, double r, double mass) {
    const Centre centre = centreWithin(r);
    const double angle = own.nextDouble() * std::numbers::pi * 2;
    const double speed = Scene::circularSpeed(centre.mass + mass, r);
    const double c = std::cos(angle), s = std::sin(angle);
    return add(name, color, star, centre.at.x + r * c, centre.at.y + r * s, centre.velocity.x - speed * s,
               centre.velocity.y + speed * c, mass);
  }

  void addStars() {
    if (sys.kind == Star::BINARY) {
      // The speed of one star relative to the other on a circle. Each gets the part set by its
      // partner's mass, so the centre of mass rests at the origin: masses 3 and 1 at separation 4
      // stand at -1 and 3.
      const double speed = std::sqrt(stars / sys.separation);
      add(sys.name + " A", 0, true, -(sys.separation * sys.partnerMass) / stars, 0, 0,
          -(speed * sys.partnerMass) / stars, sys.mass);
      add(sys.name + " B", 0, true, (sys.separation * sys.mass) / stars, 0, 0, (speed * sys.mass) / stars,
          sys.partnerMass);
      return;
    }
    const BodyPtr star = add(sys.name, 0, true, 0, 0, 0, 0, sys.mass);
    if (sys.kind == Star::PULSAR) {
      star->starState = Body::NEUTRON_STAR;
      star->magnetar = sys.hazardKind == MAGNETAR_HAZARD;
      star->hybrid = star->magnetar && sys.magnetar == Magnetars::HYBRID;
    }
    if (sys.kind == Star::WHITE_DWARF) star->starState = Body::WHITE_DWARF;
    if (Star::isHole(sys.kind)) star->starState = Body::COLLAPSING;
    star->updateRadius();
  }

  // A fresh world's distance from what it circles where it is closest.
  static double periapsis(const Body& body, const Centre& centre) {
    const Vec2d at = Vec2d{body.x, body.y} - centre.at, v = Vec2d{body.vx, body.vy} - centre.velocity;
    const double mu = body.mass + centre.mass, r = std::hypot(at.x, at.y);
    const double inverse = 2 / r - std::fma(v.y, v.y, v.x * v.x) / mu;
    // Zero or less means the orbit is not bound and has no axis, so the present distance stands
    // in.
    if (inverse <= 0) return r;
    const double axis = 1 / inverse, momentum = std::fma(at.x, v.y, -(at.y * v.x));
    // On a nearly circular orbit rounding can push the difference just below zero; max keeps the
    // root from giving NaN.
    return axis * (1 - std::sqrt(std::max(0.0, 1 - momentum * momentum / (mu * axis))));
  }

  void identify(Body& body, const std::string& name) {
    body.clearEvent();
    // The seed comes from the system and the name, not from a stream, so it does not depend on how
    // many bodies came before.
    body.seed = Body::worldSeed(sys.seed, name);
    body.spin = Body::spinOf(body.seed);
  }

  BodyPtr addWorld(const Galaxy::Planet& planet) {
    const bool hosted = planet.host >= 0 && planet.host < int(companions.size());
    const BodyPtr world = hosted ? scene.orbiter(companions[size_t(planet.host)], planet.name, planet.color,
                                                 false, planet.orbit, planet.mass, orbiters)
                                 : circling(planet.name, planet.color, false, planet.orbit, planet.mass);
    world->setType(planet.type);
    world->ringed = planet.rings;
    identify(*world, planet.name);
    const Centre centre = hosted ? centreOf(*companions[size_t(planet.host)]) : centreWithin(planet.orbit);
    // Taken at the closest approach, where the world's hold on its moons reaches least far.
    const double hill = periapsis(*world, centre) * Body::cbrt(planet.mass / (centre.mass * 3));
    // An index, since addMoons may move the vector's storage. The span is made only afterwards and
    // covers just this world's moons.
    const size_t first = scene.bodies.size();
    addMoons(world, planet.moons, hill);
    const auto moons = std::span(scene.bodies).subspan(first);
    if (!moons.empty()) settleMoons(*world, moons, centre.at - Vec2d{world->x, world->y}, centre.mass);
    return world;
  }

  void addMoons(const BodyPtr& world, const std::vector<Galaxy::Moon>& moons, double hill) {
    const auto distances =
        MoonSpacing::moonDists({world->type, world->mass, world->radius, world->ringed}, moons, hill);
    for (size_t i = 0; i < moons.size(); ++i) {
      const Galaxy::Moon& record = moons[i];
      // NaN marks a moon without a place; it is left out before it draws from orbiters.
      if (std::isnan(distances[i])) continue;
      const BodyPtr moon =
          scene.moon(world, record.name, record.color, false, distances[i], record.mass, orbiters);
      moon->setType(record.type);
      identify(*moon, record.name);
      if (const double least = 0.15 * world->radius; moon->radius < least && moon->mass > 0) {
        // Picks the density that makes density * cbrt(mass) equal least: for a world of radius 20
        // and a moon of mass 8, 3 / 2 = 1.5.
        moon->density = least / Body::cbrt(moon->mass);
        moon->updateRadius();
      }
    }
  }

  BodyPtr build(std::string_view homeWorld) {
    addStars();
    for (const auto& record : sys.companions) {
      companions.push_back(circling(record.name, 0, true, record.orbit, record.mass));
    }
    for (const auto& star : scene.bodies) identify(*star, star->name);
    BodyPtr living;
    for (const auto& planet : sys.planets) {
      const BodyPtr world = addWorld(planet);
      // With several BIO planets the last one is returned.
      if (planet.type == World::BIO) living = world;
    }
    // Runs before addExtras, so planets and moons get the flag but belts and swarms do not.
    if (sys.hazardKind == MAGNETAR_HAZARD) {
      for (const auto& body : scene.bodies) {
        if (!body->isStar) body->magnetar = true;
      }
    }
    addExtras(scene, sys, own, homeWorld);
    scene.zeroMomentum();
    return living;
  }
};

}  // namespace

BodyPtr populateSystem(Scene& scene, const Galaxy::StarSys& sys, std::string_view homeWorld) {
  return SystemBuilder{
      scene, sys, Random(sys.seed ^ SYSTEM_STREAM), Random(sys.seed ^ ORBITER_STREAM), sys.totalMass(), {}}
      .build(homeWorld);
}

double fittedZoom(double width, double height, double span) {
  // A span below 60 counts as 60, which also keeps the division from zero. A view of 1000 by 800
  // with span 440 gives 800 * 0.44 / 440 = 0.8.
  return std::clamp(std::min(width, height) * 0.44 / std::max(span, 60.0), 0.02, 300.0);
}

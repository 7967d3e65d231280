/*
 * Brings the live bodies of the shown system in line with the records of its sister world and the
 * home world's moons. The sister comes first: she gets the recorded type, or is made and put in
 * orbit about the centre that the home world circles. Then each recorded moon is paired with an
 * orbit; one that is missing is made, and one that strays is moved. Moons already near their
 * orbits are left alone, so repeated calls don't shift them.
 */
#include "civ/view/live_home.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "world/galaxy/home_system.h"
#include "world/random.h"

namespace {

// What the home world circles. A star that was captured lies far outside and has no part in it.
std::optional<Scene::Centre> centreOf(const Scene& scene, const Body& home) {
  const BodyPtr star = scene.dominantAttractor(&home, home.x, home.y);
  if (!star || !star->isStar) return {};
  return scene.centreAround(*star, &home, home.x, home.y);
}

// Every copy of a shared game must place these alike, so the rounding is fixed.
void putInOrbit(Body& b, const FlightState& centre, double mass, double r, double angle) {
  // The speed for a circle under softened gravity, where the pull is r * mass / soft^1.5. Without
  // the softening it would be sqrt(mass / r): a mass of 400 at a distance of 4 gives 10.
  const double soft = std::fma(r, r, Scene::SOFTENING2);
  const double speed = std::sqrt(r * (r * mass) / (soft * std::sqrt(soft)));
  const double c = std::cos(angle), s = std::sin(angle);
  b.x = std::fma(r, c, centre.x);
  b.y = std::fma(r, s, centre.y);
  b.vx = std::fma(-speed, s, centre.vx);
  b.vy = std::fma(speed, c, centre.vy);
}

// The world joins the scene with no orbit yet, so the caller must follow up with putInOrbit.
BodyPtr makeWorld(Scene& scene, const Galaxy::StarSys& sys, const auto& record, bool moon) {
  const auto body =
      std::make_shared<Body>(record.name, record.color, false, 0, 0, 0, 0, record.mass, sys.seed);
  body->setType(record.type);
  body->moon = moon;
  body->updateRadius();
  body->clearEvent();
  scene.bodies.push_back(body);
  return body;
}

double randomAngle(int64_t seed) { return Random(seed).nextDouble() * CivView::TAU; }

void settleSister(CivView& view, Galaxy::StarSys& sys) {
  const Galaxy::Planet* sister = sisterOf(sys);
  if (!sister) return;
  BodyPtr body = view.find(sister->name);
  if (body && body->type != sister->type) {
    body->setType(sister->type);
    body->clearEvent();
    body->color = sister->color;
  } else if (!body) {
    const BodyPtr home = view.find(view.civ().homeWorld);
    const auto centre = home ? centreOf(view.sim.scene, *home) : std::nullopt;
    if (!centre) return;
    body = makeWorld(view.sim.scene, sys, *sister, false);
    putInOrbit(*body, {centre->x, centre->y, centre->vx, centre->vy}, centre->mass + sister->mass,
               sister->orbit, randomAngle(sys.seed));
  }
  for (Colony& c : view.civ().colonies)
    if (c.sys == sys.index && c.world == sister->name) c.type = sister->type;
}

std::vector<double> orbitsFor(const Galaxy::StarSys& sys, const Galaxy::Planet& planet, const Body& home,
                              const Scene::Centre& centre) {
  const size_t moons = planet.moons.size();
  std::vector<double> masses;
  for (const Galaxy::Moon& m : planet.moons) masses.push_back(m.mass);
  const double distance = std::hypot(home.x - centre.x, home.y - centre.y);
  // A home of mass 3 about a centre of mass 1000 has a Hill radius of a tenth of its distance,
  // since the cube root of 3 / 3000 is 0.1.
  const double radius = 0.5 * Body::cbrt(home.mass),
               hill = distance * Body::cbrt(home.mass / (3 * centre.mass));
  // Asks for one orbit per moon, changing the terms while there are too few: a binary starts with
  // 0.75 of the Hill radius, the second try takes all of it, and the last goes by count without
  // the masses. The result may still be short, so settleMoons stops at the shorter list.
  auto band = moonBand(masses, radius, sys.kind == Star::BINARY ? 0.75 * hill : hill, home.mass, 6);
  if (band.size() < moons) band = moonBand(masses, radius, hill, home.mass, 4);
  if (band.size() < moons) band = moonBand(int(moons), radius, hill);
  return band;
}

void settleMoons(CivView& view, const Galaxy::StarSys& sys) {
  const auto planet = std::find_if(sys.planets.rbegin(), sys.planets.rend(),
                                   [&](const Galaxy::Planet& p) { return p.name == view.civ().homeWorld; });
  const BodyPtr home = view.find(view.civ().homeWorld);
  const auto centre = home ? centreOf(view.sim.scene, *home) : std::nullopt;
  if (planet == sys.planets.rend() || !centre) return;
  const std::vector<double> band = orbitsFor(sys, *planet, *home, *centre);
  view.flight->computeHill();
  for (size_t i = 0; i < std::min(planet->moons.size(), band.size()); ++i) {
    const Galaxy::Moon& record = planet->moons[i];
    BodyPtr moon = view.find(record.name);
    double angle;
    if (moon) {
      const double dx = moon->x - home->x, dy = moon->y - home->y, d = std::hypot(dx, dy);
      // A moon that circles home at 0.8 to 1.25 of its orbit stays put: for an orbit of 10,
      // between 8 and 12.5. Others are moved to the orbit but keep their direction from home.
      if (view.flight->hostOf(*moon) == home && d > 0.8 * band[i] && d < 1.25 * band[i]) continue;
      angle = std::atan2(dy, dx);
    } else {
      angle = randomAngle(sys.seed + int64_t(i));
      moon = makeWorld(view.sim.scene, sys, record, true);
    }
    putInOrbit(*moon, FlightState::of(*home), home->mass + record.mass, band[i], angle);
  }
}

}  // namespace

void settleHome(CivView& view, Galaxy::StarSys& sys) {
  settleSister(view, sys);
  settleMoons(view, sys);
}

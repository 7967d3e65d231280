/*
 * Fills the shown system with craft on circular orbits to load the simulation, and takes them away
 * again. Hosts are picked first, then each craft gets a host, a distance, an angle and a kind from
 * one seeded generator, is listed with the civilization and receives a body in flight. The
 * returned list is what removeFleet needs to undo the flight side later.
 */
#include "bench/stress_fleet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "bench/benchmark.h"
#include "civ/view/flight/flight.h"

namespace {

constexpr int CRAFT = 120;
constexpr int FREE_EACH = 4;  // one in so many circles the star under gravity, the others ride on rails
constexpr std::array KINDS{Civ::ORBITAL_STATION, Civ::SURVEY_SATELLITE, Civ::ORBITAL_LAB,
                           Civ::COMM_RELAY,      Civ::GAS_HARVESTER,    Civ::HYPERSPECTRAL_IMAGER,
                           Civ::ORBITAL_IMAGER,  Civ::RING_SURVEYOR,    Civ::SUBSURFACE_RADAR,
                           Civ::DEFENCE_PLATFORM};

double roomAround(const CivView& view, const Body& body) { return 0.4 * view.flight->hillOf(body); }

std::vector<BodyPtr> hostsOf(const CivView& view, const BodyPtr& anchor) {
  std::vector<BodyPtr> hosts;
  for (const BodyPtr& body : view.sim.scene.bodies) {
    // Room above two radii keeps farthest above nearest in launchStressFleet, since nearest is 1.6
    // radii and the other limit is 9.
    if (body->alive && body != anchor && !body->small && roomAround(view, *body) > 2 * body->radius)
      hosts.push_back(body);
  }
  return hosts;
}

}  // namespace

std::vector<Civ::CraftPtr> launchStressFleet(CivView& view) {
  // Comes before roomAround, which reads hillOf for the hosts and again for each orbit.
  view.flight->computeHill();
  const BodyPtr anchor = view.sim.scene.anchorBody();
  const Galaxy::StarSys* const system = view.sysAt(view.shownSystem());
  if (!anchor || !system) return {};
  const std::vector<BodyPtr> hosts = hostsOf(view, anchor);
  std::vector<Civ::CraftPtr> fleet;
  // The fixed seed repeats the fleet only while the draws keep their order; an added draw changes
  // all that follow.
  Random rng(Benchmark::SEED);
  for (int i = 0; i < CRAFT; ++i) {
    // Gives 30 free craft and 90 on rails, or 120 free ones when no body qualifies as host.
    const bool free = i % FREE_EACH == 0 || hosts.empty();
    const BodyPtr host = free ? anchor : hosts[size_t(rng.nextInt(int(hosts.size())))];
    const double share = rng.nextDouble(), nearest = 1.6 * host->radius;
    const double farthest = std::min(roomAround(view, *host), 9 * host->radius);
    // With share 0.5 a free craft circles at 0.625 of the outer orbit; about a host of radius 10
    // with room 60 it circles at 16 + 0.5 * 44 = 38.
    const double r =
        free ? system->outerOrbit() * (0.15 + 0.95 * share) : nearest + share * (farthest - nearest);
    const double angle = CivView::TAU * rng.nextDouble(), speed = Scene::circularSpeed(host->mass, r);
    const double x = std::cos(angle), y = std::sin(angle);

    const auto craft = std::make_shared<CraftRec>();
    craft->sys = system->index;
    craft->kind = KINDS[size_t(rng.nextInt(int(KINDS.size())))];
    craft->name = "Craft " + std::to_string(i + 1);
    craft->ref = host->name;
    craft->placed = !free;
    if (!free) craft->world = host->name;
    // The velocity is at right angles to the radius, as a circle needs. This state is relative to
    // the host, whose own motion is added only for the body.
    const FlightState orbit{r * x, r * y, -speed * y, speed * x};
    craft->x = orbit.x, craft->y = orbit.y, craft->vx = orbit.vx, craft->vy = orbit.vy;
    view.civ().craft.push_back(craft);
    view.flight->spawnBody(craft, FlightState::of(*host) + orbit);
    fleet.push_back(craft);
  }
  return fleet;
}

void removeFleet(CivView& view, std::vector<Civ::CraftPtr>& fleet) {
  for (const Civ::CraftPtr& craft : fleet) {
    // The craft may have lost its body already; flight must forget it either way.
    if (const BodyPtr body = craft->live.lock()) body->alive = false;
    view.flight->forget(craft);
  }
  fleet.clear();
}

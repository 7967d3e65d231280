/*
 * Places vessels on a run inside the system on show. frame() has to succeed first, since it sets
 * the system, the centre and the edge that the rest reads. of() then finds the two ends a vessel
 * flies between here and how far it has come, and keeps a leg with its arc under the vessel's
 * name. at() turns that leg and progress into a position that follows the bodies as they move.
 * Routes between systems are kept for a day and serve both passing vessels and ambush().
 */
#include "civ/view/traffic/traffic_legs.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "civ/rules/rivals/pirates.h"
#include "civ/view/civ_view.h"
#include "civ/view/traffic/traffic.h"
#include "store/text.h"
#include "world/galaxy/scene_scale.h"

namespace {

// The part of the day already gone comes off the timer, so the result falls smoothly between days:
// a timer of 5 at 0.25 gives 4.75.
double daysLeft(const Vessel& v, double sinceMidnight) {
  return std::max(0.0, v.timer - std::clamp(sinceMidnight, 0.0, 1.0));
}

}  // namespace

double VesselLegs::runPart(const Vessel& v, double sinceMidnight) {
  if (v.state == Vessel::DOCKED) return 0;
  if (v.state == Vessel::MINING) return 1;
  if (v.legDays <= 0) return 0;
  // With 2.5 of 10 days left this is 0.25, so an outbound vessel is at 0.75; on the way home it is
  // at 0.25, as the value then falls from 1 to 0.
  const double left = daysLeft(v, sinceMidnight) / v.legDays;
  return std::clamp(v.state == Vessel::OUTBOUND ? 1 - left : left, 0.0, 1.0);
}

void VesselLegs::clear() {
  legs.clear();
  routes.clear();
  routesDay = -1;
}

bool VesselLegs::frame() {
  sys = view.shownSystem();
  centre = view.sim.scene.anchorBody();
  searched = false;
  // Tested before edgeRadius(), which reads the centre and the system without a check.
  if (sys < 0 || !centre) return false;
  edge = edgeRadius();
  return true;
}

double VesselLegs::edgeRadius() const {
  double farthest = 0;
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (b->alive && b->isPlanet())
      farthest = std::max(farthest, std::hypot(b->x - centre->x, b->y - centre->y));
  }
  if (farthest > 0) return 1.25 * farthest;
  return 0.6 * sysRadius(*view.sysAt(sys));
}

// ---- which part of a run

std::optional<VesselLegs::Progress> VesselLegs::of(const Vessel& vessel) {
  const Civ& civ = view.civ();
  if (vessel.state != Vessel::OUTBOUND && vessel.state != Vessel::HOMEBOUND) return {};
  if (!civ.inGalaxy(vessel.home) || !civ.inGalaxy(vessel.target)) return {};
  // The two don't overlap: passing() gives up in the home and target systems, nearEnd() in all
  // others.
  std::optional<Ends> ends = nearEnd(vessel);
  if (!ends) ends = passing(vessel);
  if (!ends) return {};

  Leg& leg = legs[vessel.name];
  const bool same = leg.target == vessel.target && leg.state == vessel.state && leg.runs == vessel.runs &&
                    leg.previous == ends->previous && leg.next == ends->next && leg.from == ends->from &&
                    leg.to == ends->to;
  if (!same) {
    // The old entry stays as it was, so the comparison fails again until frame() has reset the
    // flag.
    if (searched) return {};  // it waits for the next frame
    searched = true;
    leg = {.from = ends->from,
           .to = ends->to,
           .start = offset(ends->from, ends->previous),
           .end = offset(ends->to, ends->next),
           .arc = {},
           .state = vessel.state,
           .target = vessel.target,
           .runs = vessel.runs,
           .previous = ends->previous,
           .next = ends->next};
    leg.arc = CoastArc::search(leg.start, leg.end, centre->mass, centre->radius);
  }
  // The pointer leads into the map. It survives the adding of other vessels, but not clear().
  return Progress{&leg, std::clamp(ends->covered, 0.0, 1.0)};
}

std::optional<VesselLegs::Ends> VesselLegs::nearEnd(const Vessel& v) const {
  if (sys != v.home && sys != v.target) return {};
  const bool outbound = v.state == Vessel::OUTBOUND;
  const double run = runPart(v, view.sinceMidnight());
  // A run within one system is shown whole, from body to body; others show just their first or
  // last part here.
  if (v.home == v.target) {
    const BodyPtr home = endOf(v, false), target = endOf(v, true);
    if (!home || !target || home == target) return {};
    return outbound ? Ends{.from = home, .to = target, .covered = run}
                    : Ends{.from = target, .to = home, .covered = 1 - run};
  }
  const bool atTarget = sys == v.target;
  // Outbound at 0.06 in the home system gives 0.5, halfway to the edge. At 0.94 in the target
  // system it is 0.5 too, but there the vessel is coming in, so covered is 1 - away.
  const double away = (atTarget ? 1 - run : run) / NEAR;  // from the world, 1 at the edge
  const BodyPtr end = away <= 1 ? endOf(v, atTarget) : nullptr;
  if (!end) return {};
  const int other = atTarget ? v.home : v.target;
  return outbound == atTarget ? Ends{.to = end, .previous = other, .covered = 1 - away}
                              : Ends{.from = end, .next = other, .covered = away};
}

// Each system on the way takes an equal part of the time.
std::optional<VesselLegs::Ends> VesselLegs::passing(const Vessel& v) {
  if (sys == v.home || sys == v.target || v.legDays <= 0) return {};
  const std::vector<int>& route = routeOf(v);
  const int count = int(route.size());
  if (count <= 2) return {};
  // The route runs in the direction of flight, so time flown is counted both ways. Halfway along
  // five systems gives 2.5: the third system, half crossed.
  const double part = std::clamp(1 - daysLeft(v, view.sinceMidnight()) / v.legDays, 0.0, 1.0) * count;
  const int k = std::min(int(part), count - 1);
  // The first and last entries are left to nearEnd(), and a middle one counts just while it is the
  // system on show.
  if (k < 1 || k >= count - 1 || route[size_t(k)] != sys) return {};
  return Ends{.previous = route[size_t(k - 1)], .next = route[size_t(k + 1)], .covered = part - k};
}

// Searched for once a day: lanes open and close.
const std::vector<int>& VesselLegs::routeOf(const Vessel& v) {
  const Civ& civ = view.civ();
  if (routesDay != std::floor(civ.day)) {
    routesDay = std::floor(civ.day);
    routes.clear();
  }
  const bool outbound = v.state == Vessel::OUTBOUND;
  const int from = outbound ? v.home : v.target, to = outbound ? v.target : v.home;
  // Both system numbers share one key, and a vessel heading home asks for the reverse pair, which
  // has its own entry.
  const auto [at, added] = routes.try_emplace(int64_t(from) << 32 | to);
  if (added) at->second = Pirates::path(civ, from, to);
  return at->second;
}

// Beside the way that most vessels take out of here, else towards the pirates' base.
VesselLegs::Point VesselLegs::ambush() {
  constexpr double ANYWHERE = 0.7, DEPTH = 0.72;
  if (!frame()) return {};
  std::map<int, int> taken;
  for (const Vessel& v : view.civ().vessels) {
    if (!v.away() || v.home == v.target) continue;
    const std::vector<int>& route = routeOf(v);
    for (size_t i = 0; i < route.size(); ++i) {
      if (route[i] != sys) continue;
      if (i > 0) ++taken[route[i - 1]];
      if (i + 1 < route.size()) ++taken[route[i + 1]];
    }
  }
  // Among equals the first wins, which is the lowest system number because the map is sorted.
  const auto busiest = std::ranges::max_element(taken, {}, [](const auto& way) { return way.second; });
  const int towards = busiest == taken.end() ? view.civ().pirates.system : busiest->first;
  const bool known = towards != sys && view.civ().inGalaxy(towards);
  return Point::polar(known ? Traffic::mapDirection(view.sim, sys, towards) : ANYWHERE, DEPTH * edge);
}

// ---- its ends

BodyPtr VesselLegs::endOf(const Vessel& v, bool target) const {
  const auto& bodies = view.sim.scene.bodies;
  if (!target) {
    if (const BodyPtr home = view.find(v.homeBody)) return home;
  } else if (v.kind == Vessel::MINER) {
    const auto rock = [](const BodyPtr& b) { return b->alive && b->small && b->name == "Asteroid"; };
    if (const auto rocks = std::ranges::count_if(bodies, rock)) {
      // The name picks the rock, so a miner keeps its rock while the list stays the same. Adding
      // the count lifts a negative remainder: -3 of 7 rocks becomes 4.
      auto nth = (utf16Hash(v.name) % rocks + rocks) % rocks;
      return *std::ranges::find_if(bodies, [&](const BodyPtr& b) { return rock(b) && nth-- == 0; });
    }
  } else if (v.kind == Vessel::TANKER) {
    for (const auto& craft : view.civ().craft) {
      if (craft->sys != sys || craft->kind != Civ::GAS_HARVESTER) continue;
      if (const BodyPtr body = craft->live.lock(); body && body->alive) return body;
      break;
    }
  }
  // From here on the choice widens from a port to the heaviest world and then to the centre, so
  // after a successful frame() there is an end to fly to.
  if (const Colony* port = portFor(v, target))
    if (const BodyPtr body = view.find(port->world)) return body;
  BodyPtr heaviest;
  for (const BodyPtr& b : bodies) {
    if (b->alive && b->isWorld() && (!heaviest || b->mass > heaviest->mass)) heaviest = b;
  }
  return heaviest ? heaviest : centre;
}

// The largest colony with a spaceport, else the largest.
const Colony* VesselLegs::portFor(const Vessel& v, bool target) const {
  const Colony* best = nullptr;
  for (const Colony& c : view.civ().colonies) {
    // Within the home system the target can't be the home world, or the run would end where it
    // began.
    if (c.sys != sys || (target && sys == v.home && c.world == v.homeBody)) continue;
    // The spaceport decides first, and population just between equals: 3 with a port beats 9
    // without.
    if (!best || (c.spaceport != best->spaceport ? c.spaceport : c.pop > best->pop)) best = &c;
  }
  return best;
}

VesselLegs::Point VesselLegs::offset(const BodyPtr& body, int towards) const {
  if (body) return {body->x - centre->x, body->y - centre->y};
  const double angle = Traffic::mapDirection(view.sim, sys, towards);
  return {edge * std::cos(angle), edge * std::sin(angle)};
}

// The arc was made for bodies that have moved on since: each end drags its side of it along.
VesselLegs::Point VesselLegs::at(const Leg& leg, double covered) const {
  const double t = std::clamp(covered, 0.0, 1.0), a = t * double(CoastArc::STEPS);
  // At the very end a is 72, so the last segment is used with a fraction of 1 and i + 1 stays
  // within the array.
  const size_t i = std::min(size_t(a), CoastArc::STEPS - 1);
  const Point p = leg.arc.points[i], q = leg.arc.points[i + 1];
  Point at{centre->x + p.x + (q.x - p.x) * (a - double(i)), centre->y + p.y + (q.y - p.y) * (a - double(i))};
  const auto drag = [&](const BodyPtr& body, Point then, double share) {
    if (!body || !body->alive) return;
    at.x += (body->x - centre->x - then.x) * share;
    at.y += (body->y - centre->y - then.y) * share;
  };
  // Eases the hold from one end to the other: at a quarter of the way the start still has about
  // 0.84 of it.
  const double late = t * t * (3 - 2 * t);
  drag(leg.from, leg.start, 1 - late);
  // Measured from where the arc really ends, which need not be the goal, so that the vessel still
  // arrives at the body.
  drag(leg.to, leg.arc.points.back(), late);
  return at;
}

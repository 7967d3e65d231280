#include "net/game/system_limits.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <span>
#include <string_view>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/view/flight/flight.h"
#include "net/game/body_match.h"
#include "platform/platform.h"
#include "sandbox/scene/scene.h"
#include "world/bodies/host.h"

namespace {

using Bodies = SystemLimits::Bodies;
using Civs = SystemLimits::Civs;
using Course = SystemLimits::Course;

bool alike(double a, double b, double most) { return a / b < most && a / b > 1 / most; }

// A star or a world; a shard may be called anything.
bool has(const Bodies& bodies, std::string_view name) {
  return std::ranges::any_of(bodies, [name](const BodyPtr& b) { return !b->small && b->name == name; });
}

// Stars end and moons are pushed by the host's word alone: its civilization comes first.
bool starEnded(const Civs& civs, int system) {
  const Civ& host = *civs.front();
  return std::ranges::any_of(host.novae, [=](const auto& n) { return n.first == system && n.second <= 0; }) ||
         std::ranges::any_of(host.collisions, [=](const Civ::Encounter& e) {
           return (e.sys == system || e.other == system) && e.daysLeft <= 0;
         });
}

bool settled(const Civs& civs, int system, std::string_view world) {
  return std::ranges::any_of(civs, [&](const Civ* civ) {
    return std::ranges::any_of(civ->colonies,
                               [&](const Colony& c) { return c.sys == system && c.world == world; });
  });
}

bool tugged(const Civs& civs, int system, std::string_view moon) {
  return std::ranges::any_of(civs.front()->tugs,
                             [&](const Tug& t) { return t.sys == system && t.body == moon; });
}

// Several bodies as one.
struct Centre {
  FlightState state;
  double mass = 0;

  void add(const FlightState& s, double m) {
    mass += m;
    const FlightState way = s - state;
    const double share = m / mass;
    state = state + FlightState{way.x * share, way.y * share, way.vx * share, way.vy * share};
  }
};

// What a body circles, of those that are heavier: one, or a star and all others that are much closer to it.
std::vector<size_t> circled(std::span<const BodyPtr> heavier, const Body& b) {
  const BodyPtr* host = hostAt(heavier, &b, b.x, b.y);
  if (!host) return {};
  std::vector<size_t> found{size_t(host - heavier.data())};
  const auto distance = [&host](const Body& o) { return std::hypot(o.x - (*host)->x, o.y - (*host)->y); };
  for (size_t i = 0; (*host)->isStar && i < heavier.size(); ++i)
    if (heavier[i]->isStar && &heavier[i] != host && distance(*heavier[i]) < Scene::CLOSE_PAIR * distance(b))
      found.push_back(i);
  return found;
}

Course courseOf(const FlightState& s, double mass) {
  const double spin = s.spin(), energy = s.speed() * s.speed() / 2 - mass / s.distance();
  const double width = spin * spin / mass;
  const double e = std::sqrt(std::max(0.0, 1 + 2 * energy * width / mass));
  return {std::copysign(width / (1 + e), spin), width / (1 - e)};
}

// The same orbit, in the direction in which the other state is.
FlightState turned(const FlightState& s, const FlightState& toward) {
  const double angle = std::atan2(toward.y, toward.x) - std::atan2(s.y, s.x);
  const double c = std::cos(angle), d = std::sin(angle);
  return {s.x * c - s.y * d, s.x * d + s.y * c, s.vx * c - s.vy * d, s.vx * d + s.vy * c};
}

}  // namespace

// Places each star and world about what it circles, from the heaviest on, and all together where they were.
void SystemLimits::place(const Civs& civs, int system, const Bodies& own,
                         const std::map<BodyPtr, BodyPtr>& told) {
  constexpr double SAME_ORBIT = 1.1;
  const bool ended = starEnded(civs, system);
  auto& worlds = first[system];
  std::vector<FlightState> was, said, is;
  Centre before, after;
  for (const BodyPtr& b : own) {
    const auto there = told.find(b);
    was.push_back(FlightState::of(*b));
    said.push_back(there == told.end() ? was.back() : FlightState::of(*there->second));
    Centre hostWas, hostSaid, hostIs;
    for (const size_t i : circled(std::span(own).first(is.size()), *b)) {
      hostWas.add(was[i], own[i]->mass);
      hostSaid.add(said[i], own[i]->mass);
      hostIs.add(is[i], own[i]->mass);
    }
    const FlightState orbit = was.back() - hostWas.state;
    FlightState wanted = said.back() - hostSaid.state;
    const bool pushed = b->moon && tugged(civs, system, b->name);
    if (pushed) worlds.erase(b->name);
    const double mass = hostWas.mass + b->mass;
    const World world{b, b->mass, b->radius, courseOf(orbit, mass)};
    const Course from = worlds.try_emplace(b->name, world).first->second.course, to = courseOf(wanted, mass);
    const bool near =
        alike(to.nearest, from.nearest, SAME_ORBIT) && alike(to.farthest, from.farthest, SAME_ORBIT);
    if (hostWas.mass > 0 && !near && !pushed && !ended) wanted = turned(orbit, wanted);
    is.push_back(hostIs.state + wanted);
    if (there != told.end()) before.add(was.back(), b->mass), after.add(is.back(), b->mass);
  }
  for (size_t i = 0; i < own.size(); ++i)
    if (const auto there = told.find(own[i]); there != told.end())
      (is[i] + (before.state - after.state)).apply(*there->second);
}

void SystemLimits::keep(const Civs& civs, int system, const Bodies& now, Bodies& then) {
  constexpr double SAME_SIZE = 2;
  const bool ended = starEnded(civs, system);
  if (ended) first.erase(system);
  const auto& worlds = first[system];
  Bodies own = now;
  for (const auto& [name, world] : worlds)  // it came while the guest's last list was on its way
    if (!has(now, name) && has(then, name)) own.push_back(world.body);
  const Bodies found = matchBodies(then, own);
  std::map<BodyPtr, BodyPtr> told;
  for (size_t i = 0; i < then.size(); ++i)
    if (found[i]) told.emplace(found[i], then[i]);
  std::erase_if(own, [](const BodyPtr& b) { return b->small || b->visitorKind; });
  std::ranges::stable_sort(own, std::greater(), &Body::mass);
  place(civs, system, own, told);

  // Stars, visitors and worlds with colonies stay what they are. A visitor's visit may end; a new one comes
  // by the host's days alone.
  const auto stays = [&](const Body& b, const Body& as) {
    if (b.isStar || b.visitorKind || settled(civs, system, b.name)) return true;
    const auto world = worlds.find(b.name);
    return !b.small && world != worlds.end() &&
           !(as.isWorld() && as.moon == b.moon && alike(as.mass, world->second.mass, SAME_SIZE) &&
             alike(as.radius, world->second.radius, SAME_SIZE));
  };
  // Nothing else of a world changes, but that it gets heavier by what falls on it. New rocks are light and
  // few: a rain of others would turn a home into a giant, or fill every system with comets.
  constexpr double ROCK_MASS = 1e-6, ROCK_DENSITY = 2;
  constexpr int MOST_ROCKS = 100, ROCKS_MS = 600'000;
  const auto mayCome = [&](const Body& b) {
    return b.small && !b.isStar && rocks.allows(kx_time_uptime_ms(), MOST_ROCKS, ROCKS_MS);
  };
  Bodies kept;
  for (size_t i = 0; i < then.size(); ++i) {
    const BodyPtr &b = then[i], &known = found[i];
    const bool same = known && stays(*known, *b);
    if (same || (known && !ended)) {
      FlightState::of(*b).apply(*known);
      if (!b->visitorKind) known->visitorKind = 0;
      const double mass = same || (known->small && b->mass > known->mass) ? known->mass : b->mass;
      if (std::exchange(known->mass, mass) < mass) known->accreted();
      kept.push_back(known);
      continue;
    }
    b->visitorKind = 0;
    if (!ended) {
      b->mass = std::min(b->mass, ROCK_MASS);
      b->density = std::min(b->density, ROCK_DENSITY);
    }
    const bool world = known && !known->small;
    if (world || (kept.size() < Scene::MAX_BODIES && (ended || mayCome(*b)))) kept.push_back(b);
  }
  then = std::move(kept);
}

// No player makes a star vanish, nor a world with a colony, nor most of a system; a star that ends does.
bool SystemLimits::mayLose(const Civs& civs, int system, const Bodies& now, const Bodies& then) {
  const auto worlds = [](const Bodies& bodies) { return std::ranges::count_if(bodies, &Body::isWorld); };
  const auto before = firstWorlds.try_emplace(system, worlds(now)).first->second, left = worlds(then);
  if (starEnded(civs, system)) return true;
  const Civs host{civs.front()};  // others could claim to live on any rock
  const auto needed = [&](const BodyPtr& b) {
    const bool there = std::ranges::any_of(
        then, [&b](const BodyPtr& o) { return o->small == b->small && o->name == b->name; });
    return !there && (b->isStar || settled(b->small ? host : civs, system, b->name));
  };
  return std::ranges::none_of(now, needed) && (2 * left >= before || left >= worlds(now));
}

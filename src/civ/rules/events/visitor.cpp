/*
 * Brings comets and interstellar objects and decides whether they hit a world. rollVisits rolls
 * for the watched systems whether one comes and on what course; a visit is then played out in one
 * of two ways. In the shown system rollArrival plans a real approach, Visitor::body makes the body
 * that flies it, and touch turns a collision into a Strike. Elsewhere settleVisit goes straight to
 * a Strike, or to a Passage that brings science. Both ways take mass and name from the same
 * helpers.
 */
#include "civ/rules/events/visitor.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/words.h"

namespace {

constexpr double SMALL_BELOW = 0.3;

// By kind, comets first.
struct Habit {
  // COMET and ROCK fill these fields by position, so adding or reordering one means changing both
  // tables.
  double perDay, hits;  // chances: of one a day at an orbit rate of 1, and of a hit
  double great, greatMass, greatSpread, mass, spread;
  double spreadAngle;  // radians, about the way to the star
  double from;         // it enters at so many times the world's distance
  double remoteSpeed;  // in that of escape, where nobody watches
  double science, scienceSpread;
};
constexpr Habit COMET{0.025, 0.08, 0.06, 0.22, 0.1, 0.02, 0.1, 2, 2.4, 1.1, 4, 10};
constexpr Habit ROCK{1.0 / 120, 0.12, 0.1, 0.25, 0.15, 0.03, 0.2, 2.8, 2, 2.2, 15, 15};
const Habit& habitOf(int kind) { return kind == Strike::COMET ? COMET : ROCK; }

double rollMass(const Habit& h, Random& dice) {
  // One draw picks the class and, squared, the size, which favours light ones: a comet at x = 0.5
  // gets 0.02 + 0.1 * 0.25 = 0.045. Ordinary comets stay under 0.12 and great ones start at 0.22,
  // so nameOf can tell them apart at 0.2.
  const double x = dice.nextDouble();
  return x < h.great ? h.greatMass + h.greatSpread * dice.nextDouble() : h.mass + h.spread * x * x;
}

std::string nameOf(int kind, double mass, std::string_view newName) {
  constexpr double GREAT = 0.2;
  const std::string_view title = kind != Strike::COMET ? "Interstellar object "
                                 : mass >= GREAT       ? "Great Comet "
                                                       : "Comet ";
  return std::string(title) + std::string(newName);
}

// One of the player's own every other time, where there are any.
template <class World>
const World& pick(const std::vector<World>& worlds, const std::vector<World>& own, Random& dice) {
  // The list of worlds must not be empty. It holds the player's own too, so a single own world
  // among four is picked with a chance of 0.5 + 0.5 / 4 = 0.625.
  const bool ours = !own.empty() && dice.nextBoolean();
  const std::vector<World>& among = ours ? own : worlds;
  return among[size_t(dice.nextInt(int(among.size())))];
}

double speedAt(int kind, double escape, Random& dice) {
  const double draw = dice.nextDouble();
  if (kind == Strike::COMET) return escape * (1.05 + 0.15 * draw);
  // The draw sets the speed left over far from the star, 2.2 to 3.2 times that of a circular
  // orbit, and the squares add as energies do. An escape speed of 10 gives about 18.5 to 24.7.
  return std::hypot(escape, escape / std::numbers::sqrt2 * (2.2 + draw));
}

// From the world's centre to where it is aimed.
double asideOf(int course, double radius, double orbit, Random& dice) {
  // Both draws are made on every course. A hit is aimed within 0.3 of the radius, a close pass at
  // 5 to 15 radii, a wide one at a quarter to three quarters of the orbit but at least 20 radii.
  const double side = dice.nextBoolean() ? 1 : -1, draw = dice.nextDouble();
  switch (course) {
    case Visit::HIT: return radius * (draw - 0.5) * 0.6;
    case Visit::CLOSE: return side * radius * (5 + 10 * draw);
    default: return side * std::max(20 * radius, orbit * (0.25 + 0.5 * draw));
  }
}

}  // namespace

std::vector<Visit> rollVisits(const Civ& civ, int shownSystem, double orbitRate, Random& dice) {
  constexpr double CLOSE = 0.3;
  // Being a set, it has the shown system rolled once even when the player has a colony there.
  std::set<int> watched{shownSystem};
  for (const Colony& c : civ.colonies)
    if (c.active) watched.insert(c.sys);
  std::vector<Visit> visits;
  for (const int sys : watched) {
    if (!civ.inGalaxy(sys) || civ.galaxy->systems[size_t(sys)].absorbed) continue;
    // Dividing the draw raises the chance with the orbit rate: at a rate of 2 a comet comes on
    // draws under 0.05 instead of 0.025. A rate of 0 gives infinity or NaN, which the negated test
    // rejects.
    const double draw = dice.nextDouble() / orbitRate;
    if (!(draw < COMET.perDay + ROCK.perDay)) continue;
    const int kind = draw < COMET.perDay ? Strike::COMET : Strike::INTERSTELLAR;
    const bool hit = dice.nextDouble() < habitOf(kind).hits;
    const bool close = !hit && dice.nextDouble() < CLOSE;
    visits.push_back({sys, kind, hit ? Visit::HIT : close ? Visit::CLOSE : Visit::WIDE});
  }
  return visits;
}

// ---- in the shown system

BodyPtr Visitor::body(const Body& star, Argb cometColor) const {
  constexpr Argb ROCK = 0xFF8A7F74, IRON = 0xFFB8B0A8;
  const bool comet = kind == Strike::COMET;
  const Argb color = comet ? cometColor : kind == Strike::SLUG ? IRON : ROCK;
  auto body = std::make_shared<Body>(name, color, false, star.x + state.x, star.y + state.y,
                                     star.vx + state.vx, star.vy + state.vy, mass);
  // This mark is what endsVisit and touch look for when the body meets another.
  body->visitorKind = kind;
  body->small = small;
  body->setType(comet ? World::COMET : World::ROCKY);
  return body;
}

std::optional<Arrival> rollArrival(const Sky& sky, const Visit& visit, std::string_view newName,
                                   Random& dice) {
  constexpr double LIGHTEST = 0.05;  // that chance finds
  std::vector<const Sky::World*> worlds, own;
  for (const Sky::World& w : sky.worlds) {
    if (sky.masses[w.body] < LIGHTEST) continue;
    worlds.push_back(&w);
    if (w.colony) own.push_back(&w);
  }
  if (worlds.empty()) return {};
  const Sky::World& world = *pick(worlds, own, dice);
  const Habit& habit = habitOf(visit.kind);
  const double orbit = sky.orbitOf(world);
  // It enters at least 120 beyond the world's orbit unless the edge is too near: a comet starts at
  // 240 for an orbit of 100, and at 170 for one of 50.
  const double from = std::min(std::max(habit.from * orbit, orbit + 120), 0.85 * sky.edge);
  const double mass = rollMass(habit, dice), radius = Body::radiusOf(World::ROCKY, mass);
  Arrival arrival;
  arrival.course = visit.course;
  Approach approach;
  // Only a planned hit is tried again, with new speed, angle and aim. If the fourth path is
  // blocked too, it is flown all the same but counted as a close pass, so the arrival is not
  // alarming.
  for (int tries = 4; tries > 0; --tries) {
    Approach::Fall fall;
    fall.speed = speedAt(visit.kind, sky.escapeSpeed(world), dice);
    fall.turn = (dice.nextDouble() - 0.5) * habit.spreadAngle;
    fall.aside = asideOf(visit.course, world.radius, orbit, dice);
    approach = Approach::plan(sky, world, fall, from);
    if (visit.course != Visit::HIT || approach.clear(sky, world, radius)) break;
    if (tries == 1) arrival.course = Visit::CLOSE;  // something is always in the way
  }

  arrival.world = world.name;
  arrival.time = approach.time;
  arrival.alarming = arrival.course == Visit::HIT && world.colony;
  Visitor& v = arrival.visitor;
  v.sys = sky.sys;
  v.kind = visit.kind;
  v.mass = mass;
  v.name = nameOf(v.kind, v.mass, newName);
  v.small = v.mass < SMALL_BELOW;
  v.state = approach.start;
  return arrival;
}

Bulletin tell(const Civ& civ, const Arrival& a) {
  const Visitor& v = a.visitor;
  const bool comet = v.kind == Strike::COMET;
  const std::string place = civ.systemName(v.sys);
  if (a.course == Visit::WIDE)
    return {v.sys, "",
            comet ? v.name + " is falling in through " + place
                  : v.name + " is crossing " + place + " from beyond the galaxy"};
  const std::string threat = a.course != Visit::HIT ? ""
                             : comet                ? " · it could strike " + a.world + "!"
                                                    : " · on course for " + a.world + "!";
  return {v.sys, "",
          (comet ? v.name + " is falling in toward " + place + "'s inner worlds"
                 : v.name + " streaks into " + place + " from beyond the galaxy") +
              threat};
}

bool endsVisit(const Body& visitor, const Body& other) {
  return visitor.visitorKind && !other.small && !other.craftKind;
}

std::optional<Strike> touch(Civ& civ, int sys, Body& visitor, const Body& other, const Body* star,
                            Random& dice) {
  if (!endsVisit(visitor, other)) return {};
  // Clearing the kind first makes this an ordinary body, so a second contact cannot give another
  // strike.
  const int kind = std::exchange(visitor.visitorKind, 0);
  if (other.isStar) {
    civ.tell(visitor.name + " plunged into " + other.name);
    return {};
  }
  // Speed is compared with that of escape from the star at the other body's distance, the scale
  // remoteSpeed also uses, so impactShare can serve both ways. Without a star the divisor is 1.
  const double escape =
      star ? std::sqrt(2 * star->mass / std::max(std::hypot(other.x - star->x, other.y - star->y), 1.0)) : 1;
  const double speed = std::hypot(visitor.vx - other.vx, visitor.vy - other.vy);
  return rollStrike(sys, other.name, visitor.name, kind,
                    impactShare(visitor.mass, speed / std::max(escape, 1e-6)), dice);
}

// ---- elsewhere

Settled settleVisit(const Civ& civ, const Visit& visit, std::string_view newName, Random& dice) {
  if (!civ.inGalaxy(visit.sys)) return {};
  const Habit& habit = habitOf(visit.kind);
  const double mass = rollMass(habit, dice);
  std::string name = nameOf(visit.kind, mass, newName);

  if (visit.course != Visit::HIT) {
    // A miss yields a Passage only where Havoc::present holds, and then in half the cases;
    // otherwise the result is empty.
    if (!Havoc::present(civ, visit.sys) || dice.nextDouble() >= 0.5) return {};
    const double science = NumberText::halfUp(habit.scienceSpread * dice.nextDouble()) + habit.science;
    return Passage{visit.sys, std::move(name), visit.kind, science};
  }
  std::vector<std::string> worlds, own;
  // Moons are candidates like planets, and only an active colony makes a world the player's own
  // for pick.
  const auto add = [&](const std::string& world) {
    worlds.push_back(world);
    const Colony* c = civ.colony(visit.sys, world);
    if (c && c->active) own.push_back(world);
  };
  for (const Galaxy::Planet& p : civ.galaxy->systems[size_t(visit.sys)].planets) {
    add(p.name);
    for (const Galaxy::Moon& m : p.moons) add(m.name);
  }
  if (worlds.empty()) return {};
  const std::string& world = pick(worlds, own, dice);
  // For a comet this is 0.88 to 1.32 times the escape speed.
  const double speed = habit.remoteSpeed * (0.8 + 0.4 * dice.nextDouble());
  return rollStrike(visit.sys, world, std::move(name), visit.kind, impactShare(mass, speed), dice);
}

Passage::Losses strike(Civ& civ, const Passage& p) {
  civ.res[Civ::SCIENCE] += p.science;
  return {};
}

Bulletin tell(const Civ& civ, const Passage& p, const Passage::Losses&) {
  const std::string place = civ.systemName(p.sys);
  return {p.sys, "",
          (p.kind == Strike::COMET ? p.visitor + " swept through " + place + " · its tail lit the skies"
                                   : p.visitor + " passed through " + place +
                                         " from beyond the galaxy · a rare sample of another star's rock") +
              " (+" + whole(p.science) + " Science)"};
}

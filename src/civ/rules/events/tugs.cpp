/*
 * Fixes engines to a moon, works out how they push it, and settles what follows when worlds
 * collide. start asks block for a reason to refuse, takes the price and adds a Tug; push then
 * returns a change of velocity for a step of the scene, while burnLeft in the Tug carries the
 * progress from one step to the next. When bodies meet, crashOf decides whether they count as
 * worlds, strike removes the lighter one's colonies and the tug, and tell reports the dead.
 */
#include "civ/rules/events/tugs.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/events/weapons.h"
#include "civ/rules/lost_world.h"
#include "civ/rules/rivals/arms.h"
#include "store/text.h"
#include "world/bodies/body.h"

double MoonAt::meanDistance() const {
  // This is the semi-major axis from distance and speed, with a gravitational constant of 1. On a
  // circle of radius 100, speed squared over mass is 1/100, which gives 1 / (2/100 - 1/100) = 100.
  return 1 / (2 / state.distance() - state.speed() * state.speed() / (planetMass + mass));
}

namespace Tugs {

namespace {

constexpr double DAY = 0.192;  // of engine time, on the clock of a scene at its standard pace
constexpr double EDGE = 0.45;  // of the planet's hold, which no raised orbit comes near
constexpr std::array<double, 3> THRUST{0.2, 1.6, 1.2};  // by job

// burnLeft runs on below zero after the planned burn; how far below says how long the engines have
// overrun, which brake and push use to give up.
void run(Tug& tug, double time) { tug.burnLeft -= time / DAY; }
void spend(Tug& tug) { tug.burnLeft = std::min(tug.burnLeft, 0.0); }

// Two bodies' way about each other, as far as the engines must know it.
struct Shape {
  double periapsis, apoapsis;  // the second without end for a moon that is leaving

  Shape(const OrbitState& s, double mass) {
    // Energy and spin are per unit of mass. The clamp to 0 keeps rounding on a nearly circular
    // orbit from putting a negative number under the root; an energy of 0 or more means escape,
    // marked by 1e18.
    const double r = s.distance(), v = s.speed(), energy = v * v / 2 - mass / r,
                 spin = s.x * s.vy - s.y * s.vx;
    const double e = std::sqrt(std::max(0.0, 1 + 2 * energy * spin * spin / (mass * mass)));
    periapsis = spin * spin / (mass * (1 + e));
    apoapsis = energy < 0 ? -mass / (2 * energy) * (1 + e) : 1e18;
  }
};

}  // namespace

std::string block(const Civ& civ, int sys, const MoonAt& at, int mode) {
  constexpr double HEAVIEST = 0.6;
  if (std::string why = Weapons::reachBlock(civ, sys); !why.empty()) return why;
  if (at.planet.empty()) return "Tugs move moons: this world circles the star itself";
  if (!civ.has(Tech::ORBITAL_TUGS)) return "Research Orbital Tugs first";
  if (Arms::pacifist(civ)) return "Your doctrine of Pacifism forbids it";
  if (at.mass > HEAVIEST) return "Too heavy: tugs can move moons, not worlds this big";
  const CivRules::Cost cost = Arms::tugCost(at.mass);
  if (!civ.afford(cost)) return "Needs " + Civ::costText(cost);
  if (std::ranges::any_of(civ.tugs, [&](const Tug& t) { return t.sys == sys && t.body == at.moon; }))
    return "Engines already push " + at.moon;
  // The limit is 0.8 * 0.45 = 0.36 of the hold, below the 0.45 at which push cuts the engines, so
  // there is room left to raise.
  if (mode == Arms::RAISE_ORBIT && at.state.distance() > 0.8 * EDGE * at.hill)
    return "It is already near the edge of " + at.planet + "'s pull: any higher and it would tear loose";
  std::string why = Arms::warNeed(Weapons::ownerOf(civ, sys, at.moon));
  if (why.empty() && mode == Arms::DROP) why = Arms::warNeed(Weapons::ownerOf(civ, sys, at.planet));
  return why;
}

std::string start(Civ& civ, int sys, const MoonAt& at, int mode) {
  if (std::string why = block(civ, sys, at, mode); !why.empty()) return why;
  civ.pay(Arms::tugCost(at.mass));
  // For a drop no owner is noted here: strike charges that atrocity when the moon comes down.
  const Rival* owner = mode == Arms::DROP ? nullptr : Weapons::ownerOf(civ, sys, at.moon);
  const double days = Arms::TUG_JOBS[size_t(mode)].days;
  civ.tugs.push_back({sys, mode, at.moon, at.planet, days, days, owner != nullptr});
  const std::string job = mode == Arms::RAISE_ORBIT ? "raise its orbit"
                          : mode == Arms::DROP      ? "drop it on " + at.planet
                                                    : "push it free of " + at.planet;
  civ.tell("Engines fixed to " + at.moon + " begin to " + job + ". They burn while this system is on screen");
  if (owner)
    Arms::atrocity(
        civ, Arms::MOVED_WORLD, owner,
        "you began to move " + at.moon + ", a world of the " + owner->name + ", with its people on it");
  return {};
}

std::string lostPlanet(const Tug& tug) {
  return tug.mode == Arms::THROW_FREE
             ? tug.body + " has broken free of its planet: it circles the star on its own now"
             : "The engines on " + tug.body + " shut down: it no longer circles a planet";
}

// Against its way, until it grazes the planet; the rest is the fall.
static Push brake(Tug& tug, const MoonAt& at, double time, double thrust) {
  // Once the lowest point lies well inside the planet, gravity finishes the fall. The push is
  // empty but not marked as ended, since strike still needs the tug to see that the moon was
  // dropped.
  if (Shape(at.state, at.planetMass + at.mass).periapsis < 0.85 * at.planetRadius) {
    spend(tug);
    return {};
  }
  const OrbitState& s = at.state;
  // x and y form the unit vector across the line to the planet, and along is the signed speed on
  // it. The change is limited to that speed, so braking can stop the sideways motion but never
  // reverse it.
  const double r = s.distance(), x = -s.y / r, y = s.x / r, along = s.vx * x + s.vy * y;
  const double burn = tug.burnLeft > 0 ? std::min(time, tug.burnLeft * DAY) : time;
  const double change = -std::copysign(std::min(std::fabs(along), burn * thrust), along);
  run(tug, time);
  Push push{change * x, change * y};
  // Braking goes on past the plan for twice as long again: a 10 day burn gives up below -20.
  push.ended = tug.burnLeft < -2 * tug.burnDays;
  if (push.ended) push.told = "The engines on " + tug.body + " burned out before it fell";
  return push;
}

Push push(Tug& tug, const MoonAt& at, double time, double startDistance) {
  const double r = at.state.distance(), v = at.state.speed(), mass = at.planetMass + at.mass;
  if (!(tug.burnDays > 0)) return {0, 0, true};
  if (!(r > 0) || !(v > 0) || !(mass > 0)) return {};
  // At an unchanged distance the full burn adds the job's THRUST factor times the circular speed.
  // With a circular speed of 10 and 5 days, raising gives 0.2 * 10 / 0.96, about 2.08 per unit of
  // engine time.
  const double thrust = THRUST[size_t(tug.mode)] * std::sqrt(mass / r) / (tug.burnDays * DAY);
  if (tug.mode == Arms::DROP) return brake(tug, at, time, thrust);

  const bool raising = tug.mode == Arms::RAISE_ORBIT;
  if (raising) {
    const double apoapsis = Shape(at.state, mass).apoapsis;
    // Spending the burn here makes the next test end the job in this same step, before another
    // push could carry the moon further out.
    if (apoapsis < 1e18 && apoapsis > EDGE * at.hill) spend(tug);
    if (tug.burnLeft <= 0) {
      if (apoapsis >= 1e18) return {0, 0, true, lostPlanet(tug)};
      const std::string far = Civ::fixed(at.meanDistance() / std::max(startDistance, 1e-9), 1);
      return {0, 0, true,
              startDistance > 0
                  ? at.moon + " now circles " + at.planet + " " + far + " times as far out as before"
                  : at.moon + "'s new orbit is set"};
    }
  } else if (tug.burnLeft < -tug.burnDays) {
    // Throwing free may overrun by one more burnDays: a 10 day job is judged once burnLeft is
    // below -10.
    if (Shape(at.state, mass).apoapsis >= 1e18) return {0, 0, true, lostPlanet(tug)};  // on its way out
    return {0, 0, true, "The engines on " + at.moon + " burned out: it is still bound to " + at.planet};
  }
  const double burn = tug.burnLeft > 0 ? std::min(time, tug.burnLeft * DAY) : time;
  run(tug, time);
  const double k = burn * thrust / v;
  return {k * at.state.vx, k * at.state.vy};
}

}  // namespace Tugs

// ---- worlds that collide

std::optional<WorldCrash> crashOf(int sys, const Body& heavy, const Body& light, double speed) {
  constexpr double LIGHTEST = 0.005;
  const auto world = [](const Body& b) { return !b.craftKind && !b.small && !b.visitorKind; };
  if (!world(heavy) || !world(light) || light.isStar || light.mass < LIGHTEST) return {};
  const double reach = std::max(heavy.radius + light.radius, 1e-9);
  return WorldCrash{sys,
                    heavy.name,
                    light.name,
                    heavy.mass,
                    light.mass,
                    speed,
                    std::sqrt(2 * (heavy.mass + light.mass) / reach),
                    heavy.isStar};
}

WorldCrash::Losses strike(Civ& civ, const WorldCrash& c) {
  WorldCrash::Losses losses;
  const auto tug = [&] {
    // Engines on the lighter body are looked for first. The mode has to be read before the erase,
    // after which the pointer no longer stands for this tug.
    Tug* t = civ.tugOn(c.sys, c.light);
    return t ? t : civ.tugOn(c.sys, c.heavy);
  }();
  const bool dropped = tug && tug->mode == Arms::DROP;
  if (tug) civ.tugs.erase(civ.tugs.begin() + (tug - civ.tugs.data()));

  const auto onIt = [&c](const auto& colony) { return colony.sys == c.sys && colony.world == c.light; };
  std::erase_if(civ.colonies, [&](const Colony& colony) {
    if (!onIt(colony) || civ.isHome(colony)) return false;
    if (colony.active) losses.killed += colony.pop;
    return true;
  });
  std::erase_if(civ.rivalColonies, [&](const RCol& colony) {
    if (!onIt(colony)) return false;
    losses.othersKilled += colony.pop;
    losses.victim = colony.rival;
    return true;
  });
  // The player's home colony survives the erase above, so the world is given up only when no
  // colony of the player remains on it.
  if (!civ.colony(c.sys, c.light)) loseWorld(civ, c.sys, c.light);
  const bool onInhabited = !c.intoStar && Weapons::inhabited(civ, c.sys, c.heavy);
  if (const Rival* owner = c.intoStar ? nullptr : Weapons::ownerOf(civ, c.sys, c.heavy))
    losses.victim = owner->id;
  // With a light mass 1/100 of the heavy one and a meeting at escape speed, the share is (0.4 +
  // 0.25) * 1 = 0.65. Slow meetings count as half the escape speed, and 0.95 is the ceiling.
  if (onInhabited)
    losses.share = std::min(0.95, (40 * c.lightMass / std::max(c.heavyMass, 1e-9) + 0.25) *
                                      std::sqrt(std::max(0.5, c.speed / std::max(c.escape, 1e-9))));
  if (dropped && (onInhabited || losses.killed + losses.othersKilled > 0))
    Arms::atrocity(civ, Arms::DROPPED_MOON, civ.rival(losses.victim),
                   "you dropped the moon " + c.light + " on " + c.heavy);
  return losses;
}

Bulletin tell(const Civ& civ, const WorldCrash& c, const WorldCrash::Losses& l) {
  if (l.killed + l.othersKilled <= 0) return {};
  const Rival* victim = civ.rival(l.victim);
  return {c.sys, "WORLDS COLLIDE · " + upper(c.light),
          c.light + " crashed into " + c.heavy + " and is gone. " +
              (l.killed > 0 ? Civ::fmtPop(l.killed) + " of your people died with it. " : "") +
              (l.othersKilled > 0 ? Civ::fmtPop(l.othersKilled) + " people of the " +
                                        (victim ? victim->name : "others") + " died with it."
                                  : "")};
}

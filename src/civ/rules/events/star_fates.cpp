/*
 * Moves stars that are on their way to another and changes those that exploded, merged, were
 * captured or came to rest. StarFates::follow drives it: it places each flying star, lets due
 * collect what has happened by now, applies that in order of day and rebuilds the lanes if stars
 * moved for good. The set of kinds and systems in done keeps a fate from being applied twice. The
 * first call replays the past and returns nothing; later calls return the new fates, which tell
 * puts into words.
 */
#include "civ/rules/events/star_fates.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/events/stars_meet.h"
#include "civ/rules/events/supernova.h"
#include "world/bodies/body.h"
#include "world/catalogue/tags.h"
#include "world/day.h"
#include "world/galaxy/scene_scale.h"
#include "world/vec2.h"

namespace {

using StarSys = Galaxy::StarSys;
using Encounter = Civ::Encounter;

// Has to hold before Way is built, which divides by the length, and before either index is used.
bool sound(const Civ& civ, const Encounter& e) {
  return civ.inGalaxy(e.sys) && civ.inGalaxy(e.other) && e.sys != e.other && e.length > 0;
}

// ---- in flight

// Seen from the host: how much of the first distance is left, and how far round it the star has come.
struct Way {
  double share, turn;

  // Faster and faster, up to a tenth of the distance; then around, and as far away as it came from.
  explicit Way(const Encounter& e) {
    // p runs from 0 to 1 during the approach, w from 0 to 1 during the swing afterwards. With a
    // length of 100 and 50 days left, p is 0.5 and the share 1 - 0.9 * 0.25 = 0.775. At the
    // meeting both formulas give 0.1, so the star doesn't jump.
    const double p = std::clamp(1 - e.daysLeft / e.length, 0.0, 1.0);
    const double w = std::clamp(-e.daysLeft / (StarsMeet::SWING * e.length), 0.0, 1.0);
    share = e.daysLeft > 0 ? 1 - 0.9 * p * p : 0.1 + 0.9 * std::pow(w, 1.3);
    // Stays 0 until the meeting, then eases in and out up to 1.9 radians. Odd and even systems
    // swing round in opposite directions.
    turn = (e.sys % 2 ? -1 : 1) * 1.9 * w * w * (3 - 2 * w);
  }
  Vec2d from(Vec2d start) const { return turned(start, turn) * share; }
  // Undoes from(). The share never falls below 0.1, so the division holds even at the closest
  // point.
  Vec2d back(Vec2d place) const { return turned(place, -turn) * (1 / share); }

 private:
  static Vec2d turned(Vec2d v, double angle) { return v * std::cos(angle) + v.normal() * std::sin(angle); }
};

// Of its flight a save holds only where the star is: where it set out is then traced back.
void traceBack(StarSys& flung, const StarSys& host, const Encounter& e) {
  // A star still at its home has no flight to trace; its resting place is then already where it
  // sets out.
  if (!flung.moved()) return;
  const Vec2d centre{host.restX(), host.restY()};
  const Vec2d start = centre + Way(e).back(Vec2d{flung.x, flung.y} - centre);
  flung.sweptX = start.x - flung.homeX;
  flung.sweptY = start.y - flung.homeY;
}

void fly(StarSys& flung, const StarSys& host, const Encounter& e) {
  const Vec2d centre{host.restX(), host.restY()};
  // Reckoned from the resting place, not from where the star is now, so repeated calls add up no
  // error and the same day gives the same place.
  const Vec2d place = centre + Way(e).from(Vec2d{flung.restX(), flung.restY()} - centre);
  flung.x = float(place.x);
  flung.y = float(place.y);
}

// Makes the present place the resting one, as an offset from home. Without this step, lanes would
// go on leading to where the star set out.
void comeToRest(StarSys& flung) {
  flung.sweptX = double(flung.x) - flung.homeX;
  flung.sweptY = double(flung.y) - flung.homeY;
}

// ---- what is left

void leaveRemnant(StarSys& s) {
  constexpr double PULSAR_MASS = 9000;
  constexpr Argb SCORCHED = 0xFF8A5A9A;
  s.remnant = true;
  s.kind = Star::PULSAR;
  s.mass = PULSAR_MASS;
  s.partnerMass = s.separation = 0;
  s.companions.clear();
  s.life = false;
  s.color = Galaxy::kindColor(s);
  for (Galaxy::Planet& p : s.planets) {
    // The companions are gone, so a world that circled one would hold an index to nothing; it now
    // belongs to the remnant itself.
    p.host = -1;
    p.moons.clear();
    // Giants lose their moons too but keep their type and colour.
    if (World::isGiant(p.type)) continue;
    p.type = World::LAVA;
    p.color = SCORCHED;
    p.tag = Tag::STRANGE;
  }
}

void absorb(const StarSys& host, StarSys& flung) {
  // The absorbed system keeps its entry in the list, since other systems are found by their index.
  flung.absorbed = true;
  flung.absorbedInto = host.index;
  flung.x = host.x;
  flung.y = host.y;
}

// Its worlds move out as far as their years ask for: so near to a heavier star they would lose their moons.
void merge(StarSys& host, const StarSys& flung) {
  const double before = host.totalMass();
  host.mass += StarsMet::KEPT * flung.totalMass();
  // A year stays the same when the orbit grows with the cube root of the mass: 1.331 times the
  // mass makes orbits 1.1 times as wide. Worlds of a companion are left alone, as its own mass
  // hasn't changed.
  const double wider = Body::cbrt(host.totalMass() / before);
  host.separation *= wider;
  for (auto* list : {&host.planets, &host.companions})
    for (Galaxy::Planet& p : *list)
      if (p.host < 0) p.orbit *= wider;
  if (host.kind <= Star::ORANGE_DWARF) ++host.kind;
  host.color = Galaxy::kindColor(host);
}

void capture(StarSys& host, const StarSys& flung, const std::set<std::string>& kept) {
  Galaxy::Planet star;
  star.name = flung.name;
  // Asked for before the star joins the companions, so the orbit is chosen from the system as it
  // was.
  star.orbit = StarsMeet::captureOrbit(host);
  star.mass = flung.totalMass();
  star.color = Body::starColor(star.mass);
  // The size before the push is the new star's index, 0 for a first companion. The worlds that
  // came along refer to it as their host.
  const int place = int(host.companions.size());
  host.companions.push_back(std::move(star));
  for (Galaxy::Planet world : flung.planets) {
    if (!kept.contains(world.name)) continue;
    world.host = place;
    host.life |= world.type == World::BIO;
    host.planets.push_back(std::move(world));
  }
}

// Every game throws them the same way.
std::vector<StarFate::Rogue> flingWorlds(const StarSys& host, const StarSys& flung,
                                         const std::set<std::string>& kept, double orbitRate) {
  constexpr size_t MOST = 6;
  // Seeded by the flung star. Worlds that are kept use up no draws, so the order of planets and
  // the two draws for each rogue decide every path.
  Random dice(flung.seed ^ 0x2C0607E);
  // Points from the host toward the flung star's home: the worlds scatter back that way, up to 1.3
  // radians to either side.
  const double from = std::atan2(double(flung.homeY) - host.homeY, double(flung.homeX) - host.homeX);
  const double distance = sysRadius(host) / SCENE_UNITS * 1.6;
  std::vector<StarFate::Rogue> rogues;
  for (const Galaxy::Planet& world : flung.planets) {
    if (kept.contains(world.name) || rogues.size() == MOST) continue;
    const double angle = from + (dice.nextDouble() - 0.5) * 2.6;
    const double speed = (0.12 + 0.33 * dice.nextDouble()) / (World::DAY * orbitRate);
    const auto way = Vec2d::polar(angle);
    rogues.push_back(
        {world, host.x + distance * way.x, host.y + distance * way.y, speed * way.x, speed * way.y});
  }
  return rogues;
}

void apply(Civ& civ, StarFate& fate, double orbitRate) {
  StarSys& sys = civ.galaxy->systems[size_t(fate.sys)];
  // An explosion has no host, only -1, so it must be dealt with before the host is looked up.
  if (fate.kind == StarFate::EXPLODED) return leaveRemnant(sys);
  if (fate.kind == StarFate::CAME_TO_REST) return comeToRest(sys);
  if (fate.kind == StarFate::SWEPT_PAST) return;
  StarSys& host = civ.galaxy->systems[size_t(fate.host)];
  const bool captured = fate.kind == StarFate::CAPTURED;
  // A save, or the host of a shared game, may have marked the star as absorbed before.
  const auto kept = captured ? StarsMeet::closeWorlds(host, sys) : std::set<std::string>();
  // The close worlds are picked before the host changes. It has to grow before the rest are flung,
  // and the star is marked as absorbed last.
  captured ? capture(host, sys, kept) : merge(host, sys);
  fate.rogues = flingWorlds(host, sys, kept, orbitRate);  // from outside the wider system
  absorb(host, sys);
}

}  // namespace

// What has come about since the last look, the earliest first: a star that captured another and exploded
// later has lost it again.
std::vector<StarFate> StarFates::due(const Civ& civ) {
  std::vector<StarFate> fates;
  const auto add = [&](int kind, int sys, int host, double day) {
    // Remembered by kind and system, so a star can be captured once and still explode later.
    if (done.emplace(kind, sys).second) fates.push_back({kind, sys, host, day});
  };
  for (const auto& [sys, entry] : civ.novae)
    if (entry <= 0 && civ.inGalaxy(sys))
      add(StarFate::EXPLODED, sys, -1, civ.day - daysSince(entry, civ.day));
  for (const Encounter& e : civ.collisions) {
    if (!sound(civ, e)) continue;
    // daysLeft is negative after the meeting: on day 500, -20 gives day 480.
    const double met = civ.day + e.daysLeft;
    if (e.daysLeft > 0) {  // a star that once swept past another may fly again
      done.erase({StarFate::SWEPT_PAST, e.sys});
      done.erase({StarFate::CAME_TO_REST, e.sys});
    } else if (e.outcome != StarsMeet::NEAR_MISS) {
      add(e.outcome == StarsMeet::CAPTURE ? StarFate::CAPTURED : StarFate::MERGED, e.sys, e.other, met);
    } else {
      add(StarFate::SWEPT_PAST, e.sys, e.other, met);
      if (!StarsMeet::underWay(e))
        add(StarFate::CAME_TO_REST, e.sys, e.other, met + StarsMeet::SWING * e.length);
    }
  }
  // Stable, so fates of the same day keep the order they were added in, with explosions first.
  std::ranges::stable_sort(fates, {}, &StarFate::day);
  return fates;
}

std::vector<StarFate> StarFates::follow(Civ& civ, double orbitRate) {
  if (!civ.galaxy) return {};
  const bool past = !caughtUp;
  caughtUp = true;
  // The order matters: stars at rest are settled, then those in flight are placed, and only then
  // are fates applied, which use these places.
  if (past) settleThoseAtRest(civ);
  for (const Encounter& e : civ.collisions) {
    // A near miss flies on until its rest is noted in done. On the call that ends the swing it is
    // therefore still moved to its last place, which comeToRest then fixes.
    const bool arrived = e.outcome != StarsMeet::NEAR_MISS || done.contains({StarFate::CAME_TO_REST, e.sys});
    if (!sound(civ, e) || (e.daysLeft <= 0 && arrived)) continue;
    StarSys& flung = civ.galaxy->systems[size_t(e.sys)];
    const StarSys& host = civ.galaxy->systems[size_t(e.other)];
    // Needed once only, after a load; from then on the resting place is known.
    if (past) traceBack(flung, host, e);
    fly(flung, host, e);
  }
  std::vector<StarFate> fates = due(civ);
  for (StarFate& fate : fates) apply(civ, fate, orbitRate);
  const auto movesLanes = [](const StarFate& f) {
    return f.kind != StarFate::EXPLODED && f.kind != StarFate::SWEPT_PAST;
  };
  // Once for all fates together. The first call also rebuilds for any encounter, as the galaxy was
  // built knowing none of them.
  if (std::ranges::any_of(fates, movesLanes) || (past && !civ.collisions.empty())) rebuildLanes(civ);
  return past ? std::vector<StarFate>() : fates;
}

// Before any way is traced back: it may lead toward one of these.
void StarFates::settleThoseAtRest(Civ& civ) {
  for (const Encounter& e : civ.collisions) {
    if (!sound(civ, e) || e.outcome != StarsMeet::NEAR_MISS || StarsMeet::underWay(e)) continue;
    StarSys& star = civ.galaxy->systems[size_t(e.sys)];
    // A star whose place doesn't show its flight is left out here; follow then carries it to the
    // end of its way and due notes its rest.
    if (!star.moved()) continue;
    comeToRest(star);
    done.emplace(StarFate::CAME_TO_REST, e.sys);
  }
}

void StarFates::rebuildLanes(Civ& civ) {
  struct Flying {
    StarSys& star;
    float x, y;
  };
  std::vector<Flying> flying;
  for (const Encounter& e : civ.collisions) {
    if (!sound(civ, e) || !StarsMeet::underWay(e)) continue;
    StarSys& star = civ.galaxy->systems[size_t(e.sys)];
    // The place in flight is set aside, the star put back where it set out while lanes are drawn,
    // and then returned to exactly that place.
    flying.push_back({star, star.x, star.y});
    star.x = float(star.restX());
    star.y = float(star.restY());
  }
  civ.galaxy->rebuildLanes();
  for (const Flying& f : flying) {
    f.star.x = f.x;
    f.star.y = f.y;
  }
}

Bulletin tell(const Civ& civ, const StarFate& fate) {
  // Has to come before the names are asked for, since an explosion's host is -1.
  if (fate.kind == StarFate::EXPLODED || fate.kind == StarFate::CAME_TO_REST) return {};
  const std::string flung = civ.systemName(fate.sys), host = civ.systemName(fate.host);
  const size_t lost = fate.rogues.size();
  const std::string wanderers =
      lost == 0   ? ""
      : lost == 1 ? " One world is now a rogue planet, wandering between the stars: watch for it near your "
                    "systems."
                  : " " + std::to_string(lost) +
                        " worlds are now rogue planets, wandering between the stars: watch for them near "
                        "your systems.";
  MapGlow glow{.color = 0xFFFFE0B8, .size = 26, .life = 14};
  if (fate.kind == StarFate::SWEPT_PAST)
    return {fate.sys, "GALAXY NEWS · NEAR MISS",
            flung + " has swept past " + host +
                " and is heading away. The pass stirred up the comet clouds of both systems and scrambled "
                "signals for a while, but every world held on.",
            glow};
  if (fate.kind == StarFate::CAPTURED) {
    const StarSys& system = civ.galaxy->systems[size_t(fate.host)];
    // Counted after the capture, so the new star is among the companions. A single star with its
    // first companion makes 2, a binary one 3, and beyond that the number is written out.
    const size_t stars = system.companions.size() + (system.kind == Star::BINARY ? 2 : 1);
    const std::string word = stars == 2 ? "binary" : stars == 3 ? "trinary" : std::to_string(stars) + "-star";
    glow.size = 40, glow.life = 20;
    return {fate.host, "GALAXY NEWS · STAR CAPTURED",
            host + " has captured " + flung + " into a wide orbit: it is now a " + word + " system. " +
                flung + "'s closest worlds came along with it; the rest were flung into the dark." +
                wanderers,
            glow};
  }
  glow = {.color = 0xFFFFD8A8, .size = 64, .life = 28};
  return {fate.host, "GALAXY NEWS · STELLAR COLLISION",
          flung + " has plunged into " + host + ". The two stars have merged into one brighter star, " +
              flung + "'s worlds were flung into the dark, and a glowing cloud is spreading where they met." +
              wanderers,
          glow};
}

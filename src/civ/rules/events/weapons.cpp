/*
 * Lets the player fire slugs at worlds and wreck stars. Each weapon goes through a block check
 * that returns a reason or an empty string, a strike() that pays and changes the state, and a
 * tell() that words the bulletin. Neither strike() repeats the check, so it must be asked first. A
 * slug in flight is an entry in civ.slugs with an arrival day, and in the shown system also a body
 * of the same name. There watchSlugs() settles the entry; in other systems landSlugs() does.
 */
#include "civ/rules/events/weapons.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/rivals/arms.h"
#include "civ/rules/words.h"
#include "world/day.h"

namespace Weapons {

namespace {

// Read here by the price check alone: strike() pays for a slug through Arms::pay, not with this
// constant.
constexpr CivRules::Cost SLUG_COST{150, 0, 200, 80, 0};
constexpr std::string_view PACIFIST = "Your doctrine of Pacifism forbids it";

// In words, as a sentence needs it.
std::string priceBlock(const Civ& civ, const CivRules::Cost& cost) {
  if (civ.afford(cost)) return {};
  // The whole price is named, not just what is short. Costs of 150, 0 and 200 give two parts
  // joined by "and"; the zero is left out.
  std::vector<std::string> parts;
  for (size_t r = 0; r < cost.size(); ++r)
    if (cost[r] > 0) parts.push_back(Civ::fmt(cost[r]) + " " + lower(Civ::RES_NAMES[r]));
  std::string text = "Needs ";
  for (size_t i = 0; i < parts.size(); ++i)
    text += (i == 0 ? "" : i + 1 == parts.size() ? " and " : ", ") + parts[i];
  return text;
}

}  // namespace

// The extern declaration in the header gives this external linkage. Without it a constexpr at
// namespace scope would be private to this file.
constexpr CivRules::Cost STAR_COST{2000, 0, 0, 1500, 800};

bool known(const Civ& civ) {
  return civ.has(Tech::KINETIC_BOMBARDMENT) || civ.has(Tech::ORBITAL_TUGS) ||
         civ.has(Tech::STELLAR_DESTABILISER);
}

const Rival* ownerOf(const Civ& civ, int sys, std::string_view world) {
  const RCol* colony = civ.rivalAt(sys, world);
  return colony ? civ.rival(colony->rival) : nullptr;
}

bool inhabited(const Civ& civ, int sys, std::string_view world) {
  const Colony* colony = civ.colony(sys, world);
  return (colony && colony->active) || civ.rivalAt(sys, world);
}

std::string reachBlock(const Civ& civ, int sys) {
  return Havoc::playerIn(civ, sys) ? "" : "You need a colony or a craft in this system to reach it";
}

std::string slugBlock(const Civ& civ, int sys, std::string_view world) {
  // The first reason that applies is the one shown, so the order runs from what bars the weapon
  // altogether to what is wrong with this target.
  if (std::string why = reachBlock(civ, sys); !why.empty()) return why;
  if (!civ.has(Tech::KINETIC_BOMBARDMENT)) return "Research Kinetic Bombardment first";
  if (Arms::pacifist(civ)) return std::string(PACIFIST);
  // Rounded up, so that 0.3 days left reads as one day and not as none.
  if (civ.armsCooldown > 0) return "The mass driver reloads · " + wholeDays(std::ceil(civ.armsCooldown));
  if (std::string why = priceBlock(civ, SLUG_COST); !why.empty()) return why;
  // An inactive colony counts as your own here too, whereas inhabited() asks for an active one.
  if (civ.colony(sys, world)) return "That is your own world";
  return Arms::warNeed(ownerOf(civ, sys, world));
}

std::string starBlock(const Civ& civ, int sys) {
  if (std::string why = reachBlock(civ, sys); !why.empty()) return why;
  if (!civ.has(Tech::STELLAR_DESTABILISER)) return "Research the Stellar Destabiliser first";
  if (Arms::pacifist(civ)) return std::string(PACIFIST);
  if (std::string why = priceBlock(civ, STAR_COST); !why.empty()) return why;
  if (sys == civ.homeSys) return "Not your own sun";
  // The second value is the days left: above zero the star is still collapsing, otherwise it is
  // gone. Either way it can't be doomed twice.
  for (const auto& [star, days] : civ.novae)
    if (star == sys) return days > 0 ? "This star is already collapsing" : "This star has already exploded";
  // The star takes everybody with it, so the need for war must be met with the owner of each rival
  // colony there, not just one.
  for (const RCol& c : civ.rivalColonies)
    if (c.sys == sys)
      if (const std::string why = Arms::warNeed(civ.rival(c.rival)); !why.empty())
        return why + " (their people live here)";
  return {};
}

}  // namespace Weapons

// ---- slugs

constexpr std::string_view SLUG_NAME = "Slug ";

// Adds the two speeds as energies do, by their squares: sqrt(1 + 2.5² / 2) makes about 2.03 times
// the escape speed. aimSlug() and hastenSlugs() must share it, or a slug put ahead would fly at
// another pace than it was fired with.
static double slugSpeed(const Sky& sky, const Sky::World& world) {
  const double escape = sky.escapeSpeed(world);
  return std::hypot(escape, 2.5 * escape / std::numbers::sqrt2);
}

Bombardment aimSlug(const Sky& sky, const Sky::World& world, std::string_view newName, double orbitRate,
                    Random& dice) {
  // The start lies at twice the orbit or 120 beyond it, whichever is farther, but within 85% of
  // the edge. An orbit of 100 starts from 220, one of 300 from 600, if the edge allows.
  const double orbit = sky.orbitOf(world), from = std::min(0.85 * sky.edge, std::max(2 * orbit, orbit + 120));
  Approach::Fall fall;
  fall.speed = slugSpeed(sky, world);
  const double radius = Body::radiusOf(World::ROCKY, Weapons::SLUG_MASS);
  Approach approach;
  // Up to four random approaches are tried for one with a clear way. If none is clear, the last
  // one is flown all the same, so a slug always gets a path.
  for (int tries = 4; tries > 0; --tries) {
    fall.turn = 0.8 * (dice.nextDouble() - 0.5);
    fall.aside = 0.3 * (dice.nextDouble() - 0.5) * world.radius;
    approach = Approach::plan(sky, world, fall, from);
    if (approach.clear(sky, world, radius)) break;
  }

  Bombardment b;
  b.world = world.name;
  b.share = impactShare(Weapons::SLUG_MASS, fall.speed / sky.escapeSpeed(world));
  // Flight time becomes days through the length of a day at this orbit rate, which must therefore
  // not be zero.
  b.days = approach.time / (World::DAY * orbitRate);
  b.slug.sys = sky.sys;
  b.slug.name = std::string(SLUG_NAME) + std::string(newName);
  b.slug.kind = Strike::SLUG;
  b.slug.mass = Weapons::SLUG_MASS;
  b.slug.state = approach.start;
  return b;
}

Bombardment::Losses strike(Civ& civ, const Bombardment& b) {
  Arms::pay(civ);
  // The entry holds an absolute day, so it needs no countdown: fired on day 40 with 12 days to
  // fly, it is due on day 52.
  civ.slugs.push_back({b.slug.sys, b.world, b.slug.name, b.share, civ.day + b.days});
  // The owner is null on a world without a rival colony, and then there is no atrocity to answer
  // for.
  if (const Rival* owner = Weapons::ownerOf(civ, b.slug.sys, b.world))
    Arms::atrocity(civ, Arms::BOMBARDMENT, owner,
                   "you bombarded " + b.world + " of the " + owner->name + " from space");
  return {};
}

Bulletin tell(const Civ&, const Bombardment& b, const Bombardment::Losses&) {
  return {b.slug.sys, "",
          b.slug.name + " fired at " + b.world + " · it lands in about " + wholeDays(std::max(1.0, b.days))};
}

std::vector<Strike> landSlugs(Civ& civ, int shownSystem, Random& dice) {
  std::vector<Strike> strikes;
  // The predicate runs once for each slug, so each that is due rolls its strike once and leaves in
  // the same pass. Slugs of the shown system stay, since their bodies do the hitting. One whose
  // system is not in the galaxy is dropped without a strike.
  std::erase_if(civ.slugs, [&](const Slug& s) {
    if (s.sys == shownSystem || civ.day < s.arriveDay) return false;
    if (civ.inGalaxy(s.sys))
      strikes.push_back(rollStrike(s.sys, s.target, s.name, Strike::SLUG, s.hitChance, dice));
    return true;
  });
  return strikes;
}

// The name is the only link between an entry and its body, so names of slugs must not repeat.
static BodyPtr bodyOf(std::span<const BodyPtr> bodies, const Slug& slug) {
  const auto body = std::ranges::find_if(bodies, [&](const BodyPtr& b) { return b->name == slug.name; });
  return body == bodies.end() ? nullptr : *body;
}

void watchSlugs(Civ& civ, int shownSystem, std::span<const BodyPtr> bodies) {
  constexpr double PATIENCE = 30;
  std::erase_if(civ.slugs, [&](const Slug& s) {
    if (s.sys != shownSystem) return false;
    const BodyPtr body = bodyOf(bodies, s);
    // No living visitor carries this entry any more, so it is dropped without a word.
    if (!body || !body->alive || !body->visitorKind) return true;
    if (civ.day <= s.arriveDay + PATIENCE) return false;
    // With its kind cleared the body is no longer a visitor. Due on day 100, a slug is given up
    // once the day is past 130.
    body->visitorKind = 0;
    civ.tell(s.name + " missed " + s.target + " and is lost in the dark");
    return true;
  });
}

void resumeSlugs(const Civ& civ, int shownSystem, std::span<const BodyPtr> bodies) {
  for (const BodyPtr& b : bodies) {
    // The prefix alone marks a body as a slug, so no other body may have a name that starts with
    // it.
    if (!b->alive || !b->name.starts_with(SLUG_NAME)) continue;
    // An entry that landSlugs() removed has had its strike already; its body must die, or it could
    // hit again.
    b->alive = std::ranges::any_of(civ.slugs,
                                   [&](const Slug& s) { return s.sys == shownSystem && s.name == b->name; });
    b->small = true;
    // watchSlugs() drops the entry of a body without a kind, so this has to run before it on a
    // system that is shown again.
    b->visitorKind = Strike::SLUG;
  }
}

void hastenSlugs(const Civ& civ, const Sky& sky, const Body& star, double orbitRate,
                 std::span<const BodyPtr> bodies) {
  for (const Slug& slug : civ.slugs) {
    const BodyPtr body = slug.sys == sky.sys ? bodyOf(bodies, slug) : nullptr;
    const Sky::World* const world = sky.find(slug.target);
    // Both are in flight time, not in days, to compare with the times of the approach.
    const double day = World::DAY * orbitRate, left = (slug.arriveDay - civ.day) * day;
    if (!body || !world || left <= 0) continue;
    const OrbitState way{body->x - star.x, body->y - star.y, body->vx - star.vx, body->vy - star.vy};
    // Two days of slack leave a slug alone that is nearly on time. With 10 days left, one that
    // needs 11 flies on, while one that needs 15 is moved.
    if (NearPass::ahead(sky, way, body->radius).time <= left + 2 * day) continue;
    const OrbitState ahead = Approach::within(sky, *world, {.speed = slugSpeed(sky, *world)}, left).start;
    // The path is relative to the star, so the star's own place and speed are added back.
    body->x = star.x + ahead.x;
    body->y = star.y + ahead.y;
    body->vx = star.vx + ahead.vx;
    body->vy = star.vy + ahead.vy;
  }
}

// ---- a star's end

static Destabilised::Losses scorch(Civ& civ, int sys) {
  constexpr double KEPT = 0.4;
  Destabilised::Losses losses;
  for (Colony& c : civ.colonies) {
    // Of the player's colonies, the home world and inactive ones are spared; the loop below takes
    // rival colonies without exception.
    if (c.sys != sys || !c.active || civ.isHome(c)) continue;
    // Counted before the thinning, from the full population: of 1000 people 600 are booked as
    // dead.
    losses.killed += (1 - KEPT) * c.pop;
    Havoc::thin(c.pop, KEPT);
  }
  for (RCol& c : civ.rivalColonies) {
    if (c.sys != sys) continue;
    losses.othersKilled += (1 - KEPT) * c.pop;
    Havoc::thin(c.pop, KEPT);
  }
  Havoc::darken(civ, sys, 60);
  return losses;
}

Destabilised::Losses strike(Civ& civ, const Destabilised& star) {
  civ.pay(Weapons::STAR_COST);
  const Rival* victim = nullptr;
  for (const RCol& c : civ.rivalColonies)
    if (c.sys == star.sys) victim = civ.rival(c.rival);
  const std::string name = civ.systemName(star.sys);
  // A doomed star kills nobody yet, so the losses stay zero and only its countdown is entered.
  if (star.explodes) {
    civ.novae.emplace_back(star.sys, Weapons::DOOMED_DAYS);
    Arms::atrocity(civ, Arms::KILLED_STAR, victim, "you set " + name + " on the road to a supernova");
    return {};
  }
  const Destabilised::Losses losses = scorch(civ, star.sys);
  // A flare over empty worlds is no atrocity.
  if (losses.killed + losses.othersKilled > 0)
    Arms::atrocity(civ, Arms::KILLED_STAR, victim,
                   "you forced " + name + " into a superflare that scorched its worlds");
  return losses;
}

Bulletin tell(const Civ& civ, const Destabilised& star, const Destabilised::Losses& l) {
  const std::string name = civ.systemName(star.sys);
  if (star.explodes) {
    const bool ours = civ.ownsColonyIn(star.sys);
    return {star.sys,
            "GALAXY NEWS · A STAR MADE TO DIE",
            "Your engines have torn at the core of " + name +
                ". It will collapse into a supernova in about " + whole(Weapons::DOOMED_DAYS) +
                " days, taking every world in the system with it." +
                (ours ? " Evacuate your own people now!" : ""),
            {},
            ours ? Bulletin::CRISIS : Bulletin::WARNING};
  }
  // The first clause speaks of their dead and the second joins on to it, so "and" follows a toll
  // of theirs and "but" follows none.
  std::string toll = l.othersKilled > 0 ? Civ::fmtPop(l.othersKilled) + " of their people died"
                                        : "nobody of theirs lived there";
  if (l.killed > 0)
    toll += l.othersKilled > 0 ? ", and " + Civ::fmtPop(l.killed) + " of yours"
                               : ", but " + Civ::fmtPop(l.killed) + " of your people died";
  return {star.sys, "SUPERFLARE · " + upper(name),
          name +
              " is too light to explode, but your engines forced a superflare from it. Its light scorched "
              "every world in the system: " +
              toll + "."};
}

/*
 * Flings one star toward another and settles what their meeting does to those who live there.
 * rollStarFlung picks a random host and the nearest eligible star and rolls the outcome at once;
 * strike stores the pair in civ.collisions, which free and underWay read to keep a star out of a
 * second encounter. When they meet, the other strike closes that entry, shocks the host and,
 * unless the star sweeps past, calls moveOrLose. That removes the colonies that perish, moves the
 * rest, then their supply, and last redirects traffic to the host.
 */
#include "civ/rules/events/stars_meet.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/events/havoc.h"
#include "civ/rules/words.h"

namespace {

double homeDistance(const Galaxy::StarSys& a, const Galaxy::StarSys& b) {
  return std::hypot(double(a.homeX) - b.homeX, double(a.homeY) - b.homeY);
}

const Galaxy::StarSys& star(const Civ& civ, int sys) { return civ.galaxy->systems[size_t(sys)]; }

// Whose people would lose their first world.
std::set<int> homes(const Civ& civ) {
  std::set<int> systems{civ.homeSys};
  for (const Rival& r : civ.rivals)
    if (!r.eliminated) systems.insert(r.capitalSys);
  return systems;
}

const Galaxy::StarSys* nearestFree(const Civ& civ, const Galaxy::StarSys& host, const std::set<int>& homes) {
  // The comparison is strict, so the first of equally near stars wins. The result points into
  // civ.galaxy->systems and is null when no star qualifies.
  const Galaxy::StarSys* nearest = nullptr;
  for (const Galaxy::StarSys& s : civ.galaxy->systems) {
    if (&s == &host || homes.contains(s.index) || !StarsMeet::free(civ, s)) continue;
    if (!nearest || homeDistance(s, host) < homeDistance(*nearest, host)) nearest = &s;
  }
  return nearest;
}

double outermostOrbit(const Galaxy::StarSys& host) {
  double outer = 0;
  for (const Galaxy::Planet& p : host.planets)
    if (p.host < 0) outer = std::max(outer, p.orbit);
  for (const Galaxy::Planet& star : host.companions) outer = std::max(outer, star.orbit);
  return outer;
}

int rollOutcome(Random& dice) {
  const double draw = dice.nextDouble();
  if (draw < StarsMeet::MERGES) return StarsMeet::MERGE;
  return draw < StarsMeet::MERGES + StarsMeet::CAPTURES ? StarsMeet::CAPTURE : StarsMeet::NEAR_MISS;
}

// Whatever is on its way to a star that is gone flies on to the one that took it.
void redirect(Civ& civ, int from, int to) {
  // The return value says whether the field changed, so that a starship's destination name is
  // rewritten along with its destination.
  const auto turn = [from, to](int& sys) {
    if (sys != from) return false;
    sys = to;
    return true;
  };
  for (Starship& s : civ.starships) {
    turn(s.from);
    if (turn(s.to)) s.toName = civ.systemName(to);
  }
  for (Trader& t : civ.traders)
    for (int* sys : {&t.at, &t.from, &t.to}) turn(*sys);
  for (RivalSupply::Ship& s : civ.rivalShips)
    for (int* sys : {&s.at, &s.next, &s.to}) turn(*sys);
  for (Pirates::Raider& r : civ.raiders)
    for (int* sys : {&r.at, &r.next, &r.target}) turn(*sys);
  for (Rival& r : civ.rivals)
    for (int* sys : {&r.leaseSys, &r.rentSys}) turn(*sys);
  // explodedOn stores past explosions as negative numbers, and those entries stay; a positive one
  // has not happened yet and goes with the star.
  std::erase_if(civ.novae, [from](const auto& nova) { return nova.first == from && nova.second > 0; });
  Havoc::abandon(civ, from);
}

// A world that comes along brings its works.
void moveColony(Civ& civ, Colony& c, int host) {
  // Mine, docks and vessels are all found by old system plus world name, so the old number is kept
  // before c.sys is overwritten.
  const int from = c.sys;
  if (const auto dug = civ.mined.extract(Civ::key(from, c.world)); !dug.empty())
    civ.mined[Civ::key(host, c.world)] = dug.mapped();
  for (Dock& d : civ.docks)
    if (d.system == from && d.body == c.world) d.system = host;
  for (Vessel& v : civ.vessels)
    if (v.home == from && v.homeBody == c.world) v.home = host;
  c.sys = host;
  c.sysName = civ.systemName(host);
}

// What served the colonies that come along serves them there.
void moveSupply(Civ& civ, int from, int host) {
  for (Freight& f : civ.freight)
    for (int* end : {&f.fromSys, &f.toSys})
      if (*end == from) *end = host;
  // A route between the flung star and its host now starts and ends in the same system, so it is
  // dropped.
  std::erase_if(civ.freight, [host](const Freight& f) { return f.fromSys == host && f.toSys == host; });
  for (Vessel& v : civ.vessels)
    for (int* to : {&v.target, &v.rerouted})
      if (*to == from && v.kind != Vessel::MINER) *to = host;  // belts stay behind
  for (Sites::Site& site : civ.sites)
    if (site.system == from) site.system = host;
  for (int m = 0; m < Materials::KEYS; ++m) civ.addMat(host, m, civ.matStockOf(from, m));
  for (const Supply::Load& l : civ.supplyLoads)  // their way ends here
    if (l.from == from || l.to == from) civ.addMat(host, l.material, l.amount);
}

StarsMet::Losses moveOrLose(Civ& civ, const StarsMet& met, const std::set<std::string>& kept) {
  StarsMet::Losses losses;
  // Erasing comes first: whatever still carries the old system number afterwards is on a world
  // that comes along, so the loops that move things need no second test. An empty set, as a merger
  // passes, leaves nothing to move.
  std::erase_if(civ.rivalColonies,
                [&](const RCol& c) { return c.sys == met.sys && !StarsMeet::comesAlong(kept, c.world); });
  for (RCol& c : civ.rivalColonies)
    if (c.sys == met.sys) c.sys = met.host;

  losses.colonies = int(std::erase_if(civ.colonies, [&](const Colony& c) {
    return c.sys == met.sys && !StarsMeet::comesAlong(kept, c.world);
  }));
  for (Colony& c : civ.colonies) {
    if (c.sys != met.sys) continue;
    moveColony(civ, c, met.host);
    Havoc::thin(c.pop, 0.85);
    ++losses.moved;
  }
  losses.craft = Havoc::loseCraft(civ, met.sys);
  // Goods and routes follow if at least one of the player's colonies did. This precedes redirect,
  // which finishes by abandoning the old system.
  if (losses.moved) moveSupply(civ, met.sys, met.host);
  redirect(civ, met.sys, met.host);
  return losses;
}

}  // namespace

namespace StarsMeet {

bool underWay(const Civ::Encounter& e) {
  // A near miss stays under way while the star swings on: with a length of 150 and SWING 0.6,
  // until daysLeft falls to -90. Other outcomes end at 0.
  return e.daysLeft > 0 || (e.outcome == NEAR_MISS && e.daysLeft > -SWING * e.length);
}

bool free(const Civ& civ, const Galaxy::StarSys& sys) {
  if (sys.absorbed || Star::isHole(sys.kind) || Galaxy::isSite(sys) || sys.index >= civ.galaxy->base())
    return false;
  // A near miss that has run out frees both stars again. A merger or capture bars them as long as
  // its entry stands, and so does an entry in civ.novae, whether the explosion is past or still to
  // come.
  return std::ranges::none_of(civ.collisions,
                              [&sys](const Civ::Encounter& e) {
                                return (e.sys == sys.index || e.other == sys.index) &&
                                       (underWay(e) || e.outcome != NEAR_MISS);
                              }) &&
         std::ranges::none_of(civ.novae, [&sys](const auto& nova) { return nova.first == sys.index; });
}

double captureOrbit(const Galaxy::StarSys& host) { return std::max(260.0, 2.5 * outermostOrbit(host)); }

std::set<std::string> closeWorlds(const Galaxy::StarSys& host, const Galaxy::StarSys& flung) {
  // For an outermost orbit of 200 this is 0.22 * 320 = 70.4, and it is at least 57.2. The flung
  // star's planets with a negative host are measured against it.
  const double close = 0.22 * std::max(260.0, 1.6 * outermostOrbit(host));
  std::set<std::string> worlds;
  for (const Galaxy::Planet& p : flung.planets)
    if (p.host < 0 && p.orbit < close) worlds.insert(p.name);
  return worlds;
}

std::set<std::string> keptWorlds(const Galaxy::StarSys& host, const Galaxy::StarSys& flung) {
  // Before the capture the distance rule decides. Afterwards the host has gained bodies, which
  // could shift that rule's limit, so the planets found by name under both stars are the answer.
  if (!flung.absorbed) return closeWorlds(host, flung);
  std::set<std::string> kept;
  for (const Galaxy::Planet& p : flung.planets)
    if (std::ranges::find(host.planets, p.name, &Galaxy::Planet::name) != host.planets.end())
      kept.insert(p.name);
  return kept;
}

bool comesAlong(const std::set<std::string>& kept, std::string_view world) {
  return std::ranges::any_of(kept, [world](const std::string& planet) {
    // The name must end there or go on with a space: a kept "Ara" brings "Ara" and "Ara b" along,
    // but not "Arans".
    return world.starts_with(planet) && (world.size() == planet.size() || world[planet.size()] == ' ');
  });
}

}  // namespace StarsMeet

// ---- it begins

std::optional<StarFlung> rollStarFlung(const Civ& civ, Random& dice, const std::set<int>& others) {
  const Galaxy& galaxy = *civ.galaxy;
  const auto active = std::ranges::count_if(civ.collisions, StarsMeet::underWay);
  // Encounters under way are capped at 6 percent of base(), though the cap is at least three: 120
  // stars allow 7, 40 allow 3.
  if (active >= std::max(3, int(0.06 * galaxy.base()))) return {};
  constexpr int BARRED = 1;  // spirals come first; theirs meet near the core
  const double reach = galaxy.type <= BARRED ? 0.3 * galaxy.extent() : 1e18;
  std::set<int> spared = homes(civ);
  spared.insert(others.begin(), others.end());
  // A draw fails when the host is taken, too far out or barred, or when no star is left to fling
  // at it. Thirty failures mean no event.
  for (int i = 0; i < 30; ++i) {
    const Galaxy::StarSys& host = star(civ, dice.nextInt(galaxy.base()));
    if (!StarsMeet::free(civ, host) || std::hypot(host.homeX, host.homeY) > reach) continue;
    if (others.contains(host.index)) continue;
    if (const Galaxy::StarSys* flung = nearestFree(civ, host, spared))
      return StarFlung{flung->index, host.index, rollOutcome(dice)};
  }
  return {};
}

StarFlung::Losses strike(Civ& civ, const StarFlung& f) {
  const Civ::Encounter encounter{f.sys, f.host, StarsMeet::DAYS, StarsMeet::DAYS, f.outcome};
  // Entries are looked up by the flung star and find returns the first, so an earlier entry is
  // overwritten; a second one would stay hidden behind it.
  const auto earlier = std::ranges::find(civ.collisions, f.sys, &Civ::Encounter::sys);
  if (earlier != civ.collisions.end())
    *earlier = encounter;
  else
    civ.collisions.push_back(encounter);
  return {};
}

Bulletin tell(const Civ& civ, const StarFlung& f, const StarFlung::Losses&) {
  const std::string flung = civ.systemName(f.sys), host = civ.systemName(f.host);
  const bool ours = civ.hasColonyIn(f.sys);
  const auto e = std::ranges::find(civ.collisions, f.sys, &Civ::Encounter::sys);
  const double days = e == civ.collisions.end() ? StarsMeet::DAYS : e->daysLeft;
  constexpr double PAST = 1 - StarsMeet::MERGES - StarsMeet::CAPTURES;
  return {f.sys,
          "GALAXY NEWS · STARS ON A COLLISION COURSE",
          flung + " has been flung toward " + host + ". In about " + wholeDays(std::ceil(days)) +
              " they will meet. Astronomers give it a " + percent(StarsMeet::MERGES) +
              " chance that the stars collide and merge, " + percent(StarsMeet::CAPTURES) + " that " + host +
              " captures " + flung + " as a companion star, and " + percent(PAST) + " that it sweeps past." +
              (ours ? " If they collide, your people on " + flung + " are lost: evacuate now!" : ""),
          {},
          ours ? Bulletin::CRISIS : Bulletin::WARNING};
}

// ---- they meet

StarsMet::Losses strike(Civ& civ, const StarsMet& met) {
  if (!civ.inGalaxy(met.sys) || !civ.inGalaxy(met.host)) return {};
  const auto flight = std::ranges::find(civ.collisions, met.sys, &Civ::Encounter::sys);
  // Without a record of the approach, one is added as already over. Otherwise the remaining days
  // are cut to 0 when the stars meet early, while a value already below 0 stays.
  if (flight == civ.collisions.end())
    civ.collisions.push_back({met.sys, met.host, 0, StarsMeet::DAYS, met.outcome});
  else
    flight->daysLeft = std::min(flight->daysLeft, 0.0);
  // Of the host's people, those who live on; and the days without power there.
  struct Shock {
    double kept, dark;
  };
  const Shock shock = met.outcome == StarsMeet::NEAR_MISS ? Shock{0.98, 8}
                      : met.outcome == StarsMeet::CAPTURE ? Shock{0.95, 10}
                                                          : Shock{0.75, 20};
  Havoc::thinPlayer(civ, met.host, shock.kept);
  Havoc::darken(civ, met.host, shock.dark);
  if (met.outcome == StarsMeet::NEAR_MISS) {
    Havoc::thinPlayer(civ, met.sys, shock.kept);
    Havoc::darken(civ, met.sys, shock.dark);
    return {};
  }
  if (met.outcome == StarsMeet::CAPTURE)
    return moveOrLose(civ, met, StarsMeet::keptWorlds(star(civ, met.host), star(civ, met.sys)));
  // Of the three outcomes only a merger thins the other peoples at the host, and its empty set of
  // kept worlds means that every colony at the flung star is lost.
  Havoc::thinOthers(civ, met.host, shock.kept);
  return moveOrLose(civ, met, {});
}

Bulletin tell(const Civ& civ, const StarsMet& met, const StarsMet::Losses& l) {
  if (!l.colonies && !l.moved && !l.craft) return {};
  const bool captured = met.outcome == StarsMeet::CAPTURE;
  return {
      met.host, "",
      std::string(captured ? "The capture" : "The collision") + " cost you " +
          count(l.colonies, "colony", "colonies") + " and " + std::to_string(l.craft) + " craft" +
          (l.moved ? "; " + std::to_string(l.moved) + " came along with " + civ.systemName(met.sys) : "")};
}

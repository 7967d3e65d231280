/*
 * Sends hardened surveys and mining rigs from crewed star bases to hazardous systems. why gives
 * the first reason against a trip, and send starts with it: once it passes, a base is sure to be
 * in reach, the price is taken and a starship with its travel days and hazard joins civ.starships.
 * Reach and speed grow with technology, and a magnetar's dead zone across the straight way stops a
 * trip. Only send changes civ; distances need civ.galaxy to be there.
 */
#include "civ/rules/fleet/hazard_missions.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/tech_factors.h"
#include "civ/rules/words.h"
#include "world/catalogue/magnetars.h"

namespace Hazard {

// The radius of a magnetar's dead zone, in the galaxy's own units, as blocker uses it.
double field(const Galaxy& galaxy) { return 45 * galaxy.scale; }

namespace {

bool magnetar(const Galaxy::StarSys& s) { return s.hazardKind == MAGNETAR; }

double reach(const Civ& civ, const Galaxy::StarSys& target) {
  const double speed =
      150 + (civ.has(Tech::FUSION_TORCH) ? 70 : 0) + (civ.has(Tech::ANTIMATTER_CATAPULT) ? 80 : 0);
  return civ.galaxy->scale * speed * (magnetar(target) ? 1.8 : 1);
}

// The nearest crewed base; -1 when none is so near.
int baseWithin(const Civ& civ, const Galaxy::StarSys& target, double distance) {
  int base = -1;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (!Civ::baseActive(*c) || !civ.inGalaxy(c->sys)) continue;
    const double d = Galaxy::distance(civ.galaxy->systems[size_t(c->sys)], target);
    if (d > distance) continue;
    base = c->sys;
    // The limit shrinks to each base found, so the last one to pass is the nearest.
    distance = d;
  }
  return base;
}

// A magnetar whose dead zone lies across the straight way.
const Galaxy::StarSys* blocker(const Galaxy& galaxy, const Galaxy::StarSys& from, const Galaxy::StarSys& to) {
  const double dx = to.x - from.x, dy = to.y - from.y, length2 = dx * dx + dy * dy;
  for (const Galaxy::StarSys& s : galaxy.systems) {
    // Both ends are skipped by address, so from and to must be the galaxy's own systems and not
    // copies.
    if (!magnetar(s) || s.absorbed || &s == &from || &s == &to) continue;
    const double mx = s.x - from.x, my = s.y - from.y;
    // How far along the way the closest point lies, held between the two ends so that a magnetar
    // behind the start or past the target is measured from that end. On a way from (0, 0) to (100,
    // 0) at scale 1, one at (50, 40) gives 0.5 and a distance of 40, which is under 45 and blocks.
    const double along = length2 > 0 ? std::clamp((mx * dx + my * dy) / length2, 0.0, 1.0) : 0;
    if (std::hypot(mx - along * dx, my - along * dy) < field(galaxy)) return &s;
  }
  return nullptr;
}

}  // namespace

double arriveLoss(const Civ& civ, int kind) {
  // A magnetar has its own fixed risk; the other kinds take theirs from their danger.
  const double chance = kind == MAGNETAR ? 0.1 : ARRIVE_LOSS[size_t(KINDS[size_t(kind)].danger)];
  return chance * civ.hzShield();
}

int source(const Civ& civ, const Galaxy::StarSys& target) {
  return baseWithin(civ, target, reach(civ, target));
}

std::string why(const Civ& civ, const Galaxy::StarSys& target, bool rig) {
  if (magnetar(target)) {
    if (!civ.has(Tech::FARADAY_HULLS)) return "Needs Faraday Hulls";
  } else {
    if (!civ.has(Tech::HAZARD_NAVIGATION)) return "Needs Hazard Navigation";
    if (rig && !civ.has(Tech::HAZARD_MINING_RIGS)) return "Needs Hazard Mining Rigs";
  }
  if (rig && !civ.hzCharted.contains(target.index)) return "Survey it first";
  const int base = source(civ, target);
  if (base < 0)
    return baseWithin(civ, target, 1e18) < 0 ? "Needs a crewed star base" : "Too far from your star bases";
  // Only the way from the nearest base is tried, even if one farther off has a clear way.
  const auto* across = blocker(*civ.galaxy, civ.galaxy->systems[size_t(base)], target);
  return across ? "Blocked by " + across->name + "'s dead zone" : "";
}

int days(const Civ& civ, const Galaxy::StarSys& from, const Galaxy::StarSys& to) {
  // A distance of 100 at scale 1 takes 12 + 40 = 52 days; both technologies make that 52 * 0.49 =
  // 25.48, so 25.
  double days = 12 + 0.4 * Galaxy::distance(from, to) / civ.galaxy->scale;
  if (civ.has(Tech::FUSION_TORCH)) days *= 0.7;
  if (civ.has(Tech::ANTIMATTER_CATAPULT)) days *= 0.7;
  return int(Civ::halfUp(days));
}

Cost cost(const Civ& civ, const Galaxy::StarSys& target, bool rig) {
  Cost price = magnetar(target) ? (rig ? Magnetars::RIG_COST : Magnetars::SURVEY_COST)
               : rig            ? RIG_COST
                                : SURVEY_COST;
  price[Civ::STRUCTURALS] *= TechFactors::nanofabrication(civ);
  return price;
}

Outcome send(Civ& civ, const Galaxy::StarSys& target, bool rig) {
  if (std::string reason = why(civ, target, rig); !reason.empty()) return refused(std::move(reason));
  const Cost price = cost(civ, target, rig);
  if (!civ.afford(price)) return refused(civ.missing(price));
  civ.pay(price);

  // source can't give -1 here, because why has just found a base with the same search.
  const Galaxy::StarSys& base = civ.galaxy->systems[size_t(source(civ, target))];
  Starship ship;
  ship.from = base.index;
  ship.to = target.index;
  ship.daysLeft = ship.daysTotal = days(civ, base, target);
  ship.name = (rig ? "Rig " : "Hardened Survey ") + std::to_string(++civ.craftSeq) + civ.craftTag;
  ship.toName = target.name;
  ship.kind = Civ::SURVEY_SATELLITE;
  // Stored one higher than the kind, so whoever reads it has to take one off.
  ship.hazard = target.hazardKind + 1;
  ship.hzMode = rig ? Starship::RIG : Starship::HARDENED_SURVEY;

  // The text is put together before the ship is moved into the list, which may leave its name
  // empty.
  std::string text = ship.name + " left " + base.name + " for " + target.name + " · " +
                     whole(ship.daysTotal) + " days off the lanes · " +
                     whole(100 * arriveLoss(civ, target.hazardKind)) + "% risk on arrival";
  if (rig && magnetar(target))
    text += " · the field wears it out in about 700 days, if no starquake comes first";
  if (rig && target.magnetar == Magnetars::HYBRID)
    text +=
        " · here starquakes come about every 200 days, and the haul swings with the star, tripling when it "
        "glitches";
  civ.starships.push_back(std::move(ship));
  return {Outcome::DEPARTED, std::move(text)};
}

int rigsAt(const Civ& civ, int system) {
  return int(std::count_if(civ.hzRigs.begin(), civ.hzRigs.end(),
                           [system](const HzRig& r) { return r.sys == system; }));
}

std::vector<const Galaxy::StarSys*> byDistance(const Civ& civ) {
  const auto& systems = civ.galaxy->systems;
  std::vector<const Galaxy::StarSys*> bases;
  for (const Civ::CraftPtr& c : civ.craft)
    if (Civ::baseActive(*c) && civ.inGalaxy(c->sys)) bases.push_back(&systems[size_t(c->sys)]);
  // Without a crewed base the distances are taken from the home system. If that is missing too,
  // they all stay at the maximum and the stars keep the galaxy's order.
  if (bases.empty() && civ.inGalaxy(civ.homeSys)) bases.push_back(&systems[size_t(civ.homeSys)]);

  std::vector<std::pair<double, const Galaxy::StarSys*>> found;
  for (const Galaxy::StarSys& star : systems) {
    if (star.hazardKind < 0 || star.absorbed) continue;
    double nearest = std::numeric_limits<double>::max();
    for (const auto* base : bases) nearest = std::min(nearest, Galaxy::distance(*base, star));
    found.emplace_back(nearest, &star);
  }
  // A stable sort keeps stars at equal distance in the galaxy's order, so the list doesn't shuffle
  // between calls.
  std::ranges::stable_sort(found, {}, &std::pair<double, const Galaxy::StarSys*>::first);
  std::vector<const Galaxy::StarSys*> stars;
  for (const auto& [distance, star] : found) stars.push_back(star);
  return stars;
}

}  // namespace Hazard

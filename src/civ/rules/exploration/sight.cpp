/*
 * Works out which star systems the player sees: those within sensor range of a colony or craft,
 * counted in jumps, and those in view of a telescope, measured on the map. sees() answers for one
 * system as things stand, while renew() adds to civ.seen, from which nothing is taken here. aim()
 * and switchMode() set the angle and mode that all telescopes share and that the next look reads.
 */
#include "civ/rules/exploration/sight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"

namespace {

// Sensor range must stay below this, or systems without a way would count as near.
constexpr int NO_WAY = 99;
constexpr double TAU = 2 * std::numbers::pi;
constexpr double WIDE = 3.4, DEEP = 7.5;  // lanes that it reaches

double bearing(const Galaxy::StarSys& from, const Galaxy::StarSys& to) {
  return std::atan2(double(to.y - from.y), double(to.x - from.x));
}

// Level 2 is the measure: level 1 gives 0.75, level 3 gives 1.25.
double levelFactor(int level) { return 1 + (level - 2) * 0.25; }

struct Telescope {
  const Galaxy::StarSys* from;
  double reach;
};

// The pointers lead into civ.galaxy->systems, so the list is for use at once and must not be kept.
std::vector<Telescope> telescopes(const Civ& civ) {
  std::vector<Telescope> all;
  for (const auto& [site, level] : civ.observatories()) {
    if (!civ.inGalaxy(site)) continue;
    const double reach = civ.scopeAimed ? Sight::deep(*civ.galaxy, level) : Sight::wide(*civ.galaxy, level);
    all.push_back({&civ.galaxy->systems[size_t(site)], civ.scopeViewSys(site) * reach});
  }
  return all;
}

bool inView(const Civ& civ, const std::vector<Telescope>& scopes, const Galaxy::StarSys& sys) {
  return std::ranges::any_of(scopes, [&](const Telescope& scope) {
    const double distance = Galaxy::distance(*scope.from, sys);
    if (!civ.scopeAimed) return distance <= scope.reach;
    // The remainder folds the difference into half a turn either way. Bearings of 3.1 and -3.1
    // differ by 6.2, but fold to about -0.08 and so lie within the cone.
    const double off = std::remainder(bearing(*scope.from, sys) - civ.scopeAngle, TAU);
    // A telescope's own system has no bearing, so it is let in by distance alone.
    return distance < 1e-6 || (distance <= scope.reach && std::fabs(off) <= Sight::CONE);
  });
}

}  // namespace

double Sight::laneLength(const Galaxy& galaxy) {
  // Without lanes there is no mean; a fixed length avoids the division by zero.
  if (!galaxy.laneCount()) return 60;
  double sum = 0;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i)
    sum += Galaxy::distance(galaxy.systems[size_t(galaxy.laneA[i])], galaxy.systems[size_t(galaxy.laneB[i])]);
  return sum / galaxy.laneCount();
}

std::vector<int> Sight::distances(const Civ& civ) {
  std::vector<int> sources;
  for (const Colony& c : civ.colonies)
    if (civ.inGalaxy(c.sys)) sources.push_back(c.sys);
  for (const Civ::CraftPtr& c : civ.craft)
    if (civ.inGalaxy(c->sys)) sources.push_back(c->sys);
  // Wormholes don't help to see farther.
  std::vector<int> far =
      civ.galaxy->hops(sources, NO_WAY, {}, std::vector<uint8_t>(civ.galaxy->systems.size(), 1));
  // Left at -1, a system without a way would pass each test for being within range.
  std::ranges::replace(far, -1, NO_WAY);
  return far;
}

bool Sight::sees(const Civ& civ, const Galaxy::StarSys& sys) {
  if (sys.hazardKind >= 0 && civ.hzCharted.contains(sys.index)) return true;
  // Each call measures the whole map again. For many systems, measure once as renew() does.
  return distances(civ)[size_t(sys.index)] <= civ.sensorRange() || inView(civ, telescopes(civ), sys);
}

void Sight::renew(Civ& civ, int shown) {
  if (!civ.fog) return;
  const std::vector<int> far = distances(civ);
  const std::vector<Telescope> scopes = telescopes(civ);
  const int range = civ.sensorRange();
  for (const Galaxy::StarSys& sys : civ.galaxy->systems) {
    if (civ.seen.contains(sys.index)) continue;
    if (sys.charted || far[size_t(sys.index)] <= range || inView(civ, scopes, sys))
      civ.seen.insert(sys.index);
  }
  if (shown >= 0) civ.seen.insert(shown);
}

// With a mean lane of 60, level 2 reaches 204 wide and 450 deep, before the factor for the
// telescope's site.
double Sight::wide(const Galaxy& galaxy, int level) { return levelFactor(level) * laneLength(galaxy) * WIDE; }
double Sight::deep(const Galaxy& galaxy, int level) { return levelFactor(level) * laneLength(galaxy) * DEEP; }

Outcome Sight::aim(Civ& civ, int target) {
  if (!civ.inGalaxy(target)) return {};
  const Galaxy::StarSys& to = civ.galaxy->systems[size_t(target)];
  const Galaxy::StarSys* nearest = nullptr;
  for (const auto& [site, level] : civ.observatories()) {
    // An array in the target system has no direction to it, so the nearest of the others sets the
    // angle. The rest look along the same angle from their own places, and may miss the target.
    if (!civ.inGalaxy(site) || site == target) continue;
    const Galaxy::StarSys& from = civ.galaxy->systems[size_t(site)];
    if (!nearest || Galaxy::distance(from, to) < Galaxy::distance(*nearest, to)) nearest = &from;
  }
  if (!nearest) return {};
  civ.scopeAngle = bearing(*nearest, to);
  return {Outcome::DONE, "Telescope aimed at " + to.name};
}

Outcome Sight::switchMode(Civ& civ, int target) {
  civ.scopeAimed = !civ.scopeAimed;
  if (!civ.scopeAimed) return {Outcome::DONE, "Telescope on wide survey: everything near the array"};
  // The result is dropped on purpose: if there is nothing to aim at, the former angle stays and
  // the switch still counts.
  aim(civ, target);
  return {Outcome::DONE,
          "Telescope focused: it sees much further, in one narrow direction. Tap a star and Aim"};
}

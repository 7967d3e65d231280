// What lies between the stars: sites of the catalogue, and the deadly stars off the lanes.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "store/text.h"
#include "world/catalogue/hazard.h"
#include "world/catalogue/magnetars.h"
#include "world/catalogue/notables.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/galaxy/system_spec.h"
#include "world/steady_math.h"

namespace {

// Adds sites and hazard stars to a galaxy and turns stray stars into hazards. addSites and
// addHazards try random spots against grids of what stands already, append a system where one fits
// and fill it from a catalogue spec, while convertStrays rebuilds stars in place. Each pass has a
// generator seeded from the galaxy, and a system's contents use one seeded from its own seed, so a
// changed spec does not shift the places of other systems. Magnetars get their catalogue entries
// at the end of addHazards, once the last star is in.
constexpr double PI = std::numbers::pi;

double farthest(const Galaxy& galaxy) {
  double r = 0;
  for (const auto& sys : galaxy.systems) r = std::max(r, lengthOf(double(sys.x), double(sys.y)));
  return r;
}

// The kind whose share of the weights the draw falls into.
int drawKind(Random& rng, int first) {
  double total = 0;
  for (size_t k = size_t(first); k < Hazard::KINDS.size(); ++k) total += Hazard::KINDS[k].weight;
  double t = total * rng.nextDouble();
  for (size_t k = size_t(first); k < Hazard::KINDS.size(); ++k) {
    // Takes off one weight after another until the draw falls below zero: with weights 3 and 1, a
    // draw of 3.2 leaves 0.2 and then -0.8, so the second kind is chosen.
    if ((t -= Hazard::KINDS[k].weight) < 0) return int(k);
  }
  return first;
}

double remainder(double value, double period) {
  // The quotient is cut toward zero, so the result keeps the sign of the value, unlike
  // std::remainder: -7 with period 3 gives -1.
  return std::fma(-period, double(truncInt(value / period)), value);
}

// How far a system lies off the arms, the bar or the ring, in widths of that band.
double offBand(const Galaxy& g, const Galaxy::StarSys& sys) {
  const double x = sys.x, y = sys.y, r = lengthOf(x, y), angle = Steady::atan2(y, x);
  switch (g.type) {
    case 0:
      if (r < 260) return 0;
      return std::fabs(remainder(std::fma(-g.winding, r, angle), 2 * PI / g.arms)) / 0.145;
    case 1: {
      if (r < 1.05 * g.barLength) return 0;
      const double wound = g.winding * std::fma(-0.9, g.barLength, r);
      return std::fabs(remainder(std::fma(-1.1, wound, angle - g.barAngle), PI)) * 8;
    }
    case 3: {
      const double e = lengthOf(x, y / 0.92);
      // The ring's middle is at 680 and a width is 95, so e = 870 gives 2.
      return e < 300 ? 0 : std::fabs(e - 680) / 95;
    }
    // Other types count as all band, so convertStrays turns nothing there.
    default: return 0;
  }
}

// From one of the specs of its kind.
void makeHazard(Galaxy::StarSys& sys, int kind) {
  sys.hazardKind = kind;
  Random rng(sys.seed ^ 4860477);
  const auto& specs = Hazard::KINDS[size_t(kind)].specs;
  const std::string_view spec = specs[size_t(rng.nextInt(int32_t(specs.size())))];
  buildSpec(sys, spec, rng);
  // Set after buildSpec, so that these values hold whatever the spec brought.
  sys.life = false;
  sys.special = -1;
  if (kind == Hazard::MAGNETAR) sys.color = Magnetars::COLOR;
}

void makeMagnetar(Galaxy::StarSys& sys, int entry) {
  constexpr int THUNDER_MOONS = 18;
  sys.magnetar = entry;
  Random rng(sys.seed ^ 239335);
  buildSpec(sys, Magnetars::CATALOGUE[size_t(entry)].spec, rng);
  const double zone = Galaxy::habitableZone(sys);
  for (auto& world : sys.planets) {
    world.type = Magnetars::forced(world.type, world.orbit, zone);
    for (auto& moon : world.moons) {
      // A moon is judged by its world's orbit, not its own.
      moon.type = Magnetars::forced(moon.type, world.orbit, zone);
      if (entry == THUNDER_MOONS && moon.type != World::ICE) {
        moon.type = World::LAVA;
        moon.color = 0xFFFF6A3C;
      }
    }
  }
  sys.life = false;
  sys.special = -1;
  sys.color = entry == Magnetars::HYBRID ? Magnetars::HYBRID_COLOR : Magnetars::COLOR;
}

// Deals the named magnetars out. The hybrid takes the place of one of them.
void nameMagnetars(Galaxy& galaxy) {
  const uint64_t seed = uint64_t(galaxy.seed);
  Random deal(int64_t(seed * 31337 + 7));
  std::vector<int> deck;
  std::vector<Galaxy::StarSys*> dealt;
  for (auto& sys : galaxy.systems) {
    if (sys.hazardKind != Hazard::MAGNETAR) continue;
    // The deck is filled again when it runs out, so no entry comes twice before all have come
    // once.
    if (deck.empty()) {
      for (int i = 0; i < Magnetars::HYBRID; ++i) deck.push_back(i);
      deal.shuffle(deck);
    }
    makeMagnetar(sys, deck.back());
    deck.pop_back();
    // The pointers stay good because nothing is appended in this function.
    dealt.push_back(&sys);
  }
  if (!dealt.empty())
    makeMagnetar(*dealt[size_t(Random(int64_t(seed * 7919 + 101)).nextInt(int32_t(dealt.size())))],
                 Magnetars::HYBRID);
}

std::string freeName(Random& rng, GalaxyBuilder::Names& taken, bool hazard) {
  for (;;) {
    std::string name = GalaxyBuilder::nameStem(rng);
    if (hazard && rng.nextInt(3) == 0) name.append(" ").append(Hazard::SUFFIX[size_t(rng.nextInt(10))]);
    // A name is taken with its suffix, so one stem may serve twice if the suffixes differ.
    if (taken.insert(name).second) return name;
  }
}

Galaxy::StarSys& append(Galaxy& galaxy, Random& rng, float x, float y, GalaxyBuilder::Names& taken,
                        bool hazard) {
  // Callers finish with this reference before they append another system.
  Galaxy::StarSys& sys = galaxy.systems.emplace_back();
  sys.seed = rng.nextLong();
  sys.index = int(galaxy.systems.size()) - 1;
  sys.galaxy = &galaxy;
  sys.x = sys.homeX = x;
  sys.y = sys.homeY = y;
  sys.name = freeName(rng, taken, hazard);
  return sys;
}

}  // namespace

void GalaxyBuilder::addSites() {
  const uint64_t seed = uint64_t(galaxy.seed);
  Random rng(int64_t(seed * 6151 + 11));
  const size_t before = galaxy.systems.size();
  const bool late = galaxy.version >= 8;
  // 660 systems give 30 tries from version 8 on and 19 before. A try that finds no spot in 300
  // attempts is given up, so fewer sites may result.
  const int tries = late ? std::max(std::min(roundHalfUp(double(float(before) / 22)), 100), 4)
                         : std::max(std::min(roundHalfUp(double(float(before) / 35)), 60), 3);
  std::vector<int> rows(Notables::SITES);
  std::iota(rows.begin(), rows.end(), 0);
  if (late) Random(int64_t(seed * 7 + 5)).shuffle(rows);

  const double reach = farthest(galaxy);
  PointGrid stars(reach, 57), sites(reach, 150);
  for (const auto& sys : galaxy.systems) stars.add(sys.index, sys.x, sys.y);
  Names taken = takenNames();
  int placed = 0;
  for (int i = 0; i < tries; ++i) {
    for (int attempt = 0; attempt < 300; ++attempt) {
      // The square root spreads the spots evenly over the area, from about 0.21 to 0.95 of the
      // reach.
      const double r = reach * std::sqrt(std::fma(0.95, rng.nextDouble(), 0.05)) * 0.95;
      const double angle = rng.nextDouble() * PI * 2;
      const float x = float(r * Steady::cos(angle)), y = float(r * Steady::sin(angle));
      const auto closer = [x, y](double limit) {
        return [=](const PointGrid::Point& p) { return lengthOf(p.x - x, p.y - y) < limit; };
      };
      const auto within = [x, y](const PointGrid::Point& p) { return lengthOf(p.x - x, p.y - y) <= 170; };
      // A spot needs no star within 55, at least one within 170 and no site within 150. Sites
      // placed here do not enter the stars' grid, so they cannot serve as the star nearby.
      if (stars.visit(x, y, 55, closer(55)) || !stars.visit(x, y, 170, within) ||
          sites.visit(x, y, 150, closer(150))) {
        continue;
      }
      Galaxy::StarSys& sys = append(galaxy, rng, x, y, taken, false);
      // Counting what is placed rather than tried uses each shuffled row once before one repeats.
      const int row = late ? rows[size_t(placed % Notables::SITES)] : rng.nextInt(8);
      sys.special = row + Galaxy::FIRST_SITE;
      Random own(sys.seed ^ 333621);
      buildSpec(sys, Notables::CATALOGUE[size_t(Notables::SYSTEMS + row)].spec, own);
      if (Notables::brownSite(row)) sys.color = 0xFFB4583A;
      sys.life = false;
      sites.add(sys.index, x, y);
      ++placed;
      break;
    }
  }
}

// Stars well off the galaxy's band turn deadly where they stand.
int GalaxyBuilder::convertStrays() {
  Random rng(int64_t(uint64_t(galaxy.seed) * 7919 + 5));
  int converted = 0;
  for (auto& sys : galaxy.systems) {
    if (sys.special >= 0 || sys.kind == Star::BLACK_HOLE || sys.kind == Star::SUPERMASSIVE ||
        sys.hazardKind >= 0 || sys.index == 0)
      continue;
    // Within the band the first test decides and nothing is drawn. Beyond it, eight stars in ten
    // are turned.
    if (offBand(galaxy, sys) < 1.6 || rng.nextInt(10) > 7) continue;
    const int kind = drawKind(rng, Hazard::MAGNETAR + 1);
    // Must come before makeHazard, which clears life.
    if (sys.life) --galaxy.lifeCount;
    makeHazard(sys, kind);
    ++converted;
  }
  return converted;
}

void GalaxyBuilder::addHazards() {
  constexpr double MAGNETAR_REACH = 55, CORE = 125;
  Random rng(int64_t(uint64_t(galaxy.seed) * 9973 + 29));
  const double gap = std::max(0.55 * spacing, 9.0), reach = farthest(galaxy);
  // Magnetars keep 55 away from ordinary stars but not from other hazards, hence a second grid
  // without those.
  PointGrid ordinaryStars(reach, 57), all(reach, 57);
  for (const auto& sys : galaxy.systems) {
    all.add(sys.index, sys.x, sys.y);
    if (sys.hazardKind < 0) ordinaryStars.add(sys.index, sys.x, sys.y);
  }
  Names taken = takenNames();
  int placed = 0;
  for (int i = 0; i < hazards; ++i) {
    int kind = drawKind(rng, Hazard::MAGNETAR);
    for (int attempt = 0; attempt < 120; ++attempt) {
      const bool shaped = galaxy.version >= 9 ? rng.nextInt(10) <= 6 : rng.nextInt(5) <= 1;
      Spot at;
      if (shaped) {
        at = position(rng, false);
      } else {
        const double r = reach * std::sqrt(std::fma(0.98, rng.nextDouble(), 0.02)) * 1.02;
        const double angle = rng.nextDouble() * PI * 2;
        at = {r * Steady::cos(angle), r * Steady::sin(angle), false};
      }
      const auto closer = [&at](double limit) {
        return [&at, limit](const PointGrid::Point& p) {
          return lengthOf(double(p.x) - at.x, double(p.y) - at.y) < limit;
        };
      };
      if (lengthOf(at.x, at.y) < CORE || all.visit(at.x, at.y, gap, closer(gap))) continue;
      if (kind == Hazard::MAGNETAR &&
          ordinaryStars.visit(at.x, at.y, MAGNETAR_REACH, closer(MAGNETAR_REACH))) {
        // For the first 100 attempts a magnetar looks for another spot; after that it gives up its
        // kind instead.
        if (attempt < 100) continue;
        kind = 1 + rng.nextInt(3);  // no room for its field: something milder
      }
      Galaxy::StarSys& sys = append(galaxy, rng, float(at.x), float(at.y), taken, true);
      makeHazard(sys, kind);
      all.add(sys.index, sys.x, sys.y);
      ++placed;
      break;
    }
  }
  // Counts the stars added here, not those that convertStrays turned.
  galaxy.hazardStars = placed;
  nameMagnetars(galaxy);
}

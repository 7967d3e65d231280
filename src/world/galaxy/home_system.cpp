/*
 * Turns one world of a system into a living home with moons and sees to it that there is a sister
 * world to settle as well. The order counts: the home's mass decides how far out it must lie, and
 * mass and orbit together decide where its moons fit. Only then is a sister looked for, changed or
 * inserted, and last the whole system is spaced again. Worlds are passed as pointers into the
 * system's list, so an insertion makes them stale and the home's has to be handed back. All draws
 * come from the system's seed, so the same system and arguments lead to the same result. The two
 * forms of moonBand work out moon orbits from plain numbers alone.
 */
#include "world/galaxy/home_system.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <limits>
#include <string>
#include <utility>

#include "world/bodies/body.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/steady_math.h"

namespace {

using Planet = Galaxy::Planet;
using StarSys = Galaxy::StarSys;

using enum World::Type;
constexpr int AQUATIC = 0;  // species

struct NewMoon {
  double mass;
  int type;
};
// Stand in when fewer than two of the home's own moons can stay, innermost first.
constexpr std::array<NewMoon, 2> NEW_MOONS{{{0.012, ROCKY}, {0.007, ICE}}};

double innermostMoon(double planetRadius, double hillRadius) {
  return std::max(2.6 * planetRadius, 0.11 * hillRadius);
}

double radiusOf(const Planet& world) { return 0.5 * Body::cbrt(world.mass); }

// Its Hill radius as a share of its orbit.
double hillShare(const StarSys& sys, const Planet& world) {
  // A world of mass 6 around a total of 20000 gives about 0.046, so its Hill radius is some 4.6%
  // of its orbit.
  return Body::cbrt(world.mass / (3 * sys.totalMass()));
}

// How far apart two orbits are, whichever is the inner one.
double gap(double orbit, double other) { return std::abs(Steady::log(orbit / other)); }

// The named world, or else the one that suits best as it is.
Planet* chooseHome(StarSys& sys, std::string_view name) {
  // Searches from the end of the list, so the last match wins.
  const auto last = [&](auto&& suits) {
    const auto found = std::find_if(sys.planets.rbegin(), sys.planets.rend(), suits);
    return found == sys.planets.rend() ? nullptr : &*found;
  };
  if (Planet* named = last([&](const Planet& world) { return !name.empty() && world.name == name; }))
    return named;
  if (Planet* living = last([](const Planet& world) { return world.type == BIO; })) return living;
  if (Planet* mild = last([](const Planet& world) { return world.type == OCEAN || world.type == TERRAN; })) {
    return mild;
  }
  const double zone = Galaxy::genHz(sys);
  const auto nearest =
      std::ranges::min_element(sys.planets, {}, [&](const Planet& world) { return gap(world.orbit, zone); });
  // Null only when the system has no planets; otherwise even a giant may be chosen.
  return nearest == sys.planets.end() ? nullptr : &*nearest;
}

void bringToLife(Planet& home, Random& rng) {
  // A world that lives already keeps its colour and rings and takes no draws, which leaves the
  // generator as it was for settleMoons.
  if (home.type != BIO) {
    home.type = BIO;
    const float hue = std::fma(rng.nextFloat(), 80.0f, 95.0f);
    const float saturation = std::fma(rng.nextFloat(), 0.2f, 0.6f);
    const float value = std::fma(rng.nextFloat(), 0.2f, 0.55f);
    home.color = Body::hsv(hue, saturation, value);
    home.rings = false;
  }
  // Tiny worlds jump to 5 and others are held within 3 to 9: 0.9 becomes 5, 1.5 becomes 3 and 20
  // becomes 9.
  home.mass = home.mass < 1 ? 5 : std::clamp(home.mass, 3.0, 9.0);
}

// Moves the main star's other worlds from an orbit on outward, until each keeps its distance from the one
// before.
void spread(StarSys& sys, const Planet& home, double beyond, double from, double firstStep, double step) {
  // Worlds only ever move outward. From 100 with steps of 1.5 and 1.35, worlds at 120 and 180 go
  // to 150 and 202.5. This needs them in order of their orbits.
  double least = from * firstStep;
  for (Planet* world : GalaxyBuilder::worldsByOrbit(sys)) {
    if (world == &home || world->orbit < beyond) continue;
    world->orbit = std::max(world->orbit, least);
    least = world->orbit * step;
  }
}

// Far enough out to keep moons, with its outer neighbours out of the way.
void makeRoom(StarSys& sys, Planet& home) {
  const double before = home.orbit;
  // Solved for the orbit at which the Hill radius is 17 times the home's own. Even at the least
  // mass of 3 the two new moons then fit, at 2.6 and about 5.9 radii, within the limit of 6.8.
  // Binaries need 22, as settleMoons counts only 0.75 of their Hill radius.
  const double least = radiusOf(home) * (sys.kind == Star::BINARY ? 22 : 17) / hillShare(sys, home);
  home.orbit = std::max(before, least);
  // Starts at the old orbit, so worlds that the home has just passed on its way out are pushed
  // ahead of it too.
  spread(sys, home, before, home.orbit, 1.5, 1.35);
}

void settleMoons(const StarSys& sys, Planet& home, Random& rng) {
  std::vector<Galaxy::Moon>& moons = home.moons;
  // Orbits are handed out by index from the inside, so the moons must be in that order to keep it.
  std::ranges::stable_sort(moons, {}, &Galaxy::Moon::orbit);
  const double hillRadius = home.orbit * hillShare(sys, home) * (sys.kind == Star::BINARY ? 0.75 : 1);
  const auto bandFor = [&](const auto& list, auto mass) {
    std::vector<double> masses;
    for (const auto& moon : list) masses.push_back(moon.*mass);
    return moonBand(masses, radiusOf(home), hillRadius, home.mass, 6);
  };
  std::vector<double> band = bandFor(moons, &Galaxy::Moon::mass);
  // Outer moons without an orbit are dropped. The band has one orbit even for no moons, hence the
  // smaller of both sizes.
  moons.resize(std::min(moons.size(), band.size()));
  if (moons.size() < 2) {
    band = bandFor(NEW_MOONS, &NewMoon::mass);
    moons.clear();
    for (size_t i = 0; i < band.size(); ++i) {
      Galaxy::Moon moon;
      moon.mass = NEW_MOONS[i].mass;
      moon.type = NEW_MOONS[i].type;
      moon.color = Body::planetColor(moon.type, rng);
      moon.name = home.name + ' ' + Galaxy::roman(int(i) + 1);
      moons.push_back(std::move(moon));
    }
  }
  for (size_t i = 0; i < moons.size(); ++i) moons[i].orbit = band[i];
}

template <typename Suits>
int drawSisterTag(Random& rng, Suits&& suits) {
  std::vector<int> tags;
  for (int tag = Tag::TIDAL; tag <= Tag::STARGAZER; ++tag) {
    if (suits(Tag::sisterType(tag))) tags.push_back(tag);
  }
  // At least one tag must suit, or there is nothing to pick from. ensureSister always accepts
  // TERRAN or the type of a world that suited already.
  return tags[size_t(rng.nextInt(int(tags.size())))];
}

// Of the main star's worlds without a tag, the one nearest to the home; null when none suits within the
// limit.
template <typename Suits>
Planet* nearestWorld(StarSys& sys, const Planet& home, double limit, Suits&& suits) {
  Planet* nearest = nullptr;
  for (Planet& world : sys.planets) {
    const bool free = &world != &home && world.host < 0 && world.tag == Tag::NONE && suits(world.type);
    if (!free || gap(world.orbit, home.orbit) >= limit) continue;
    nearest = &world;
    // The limit shrinks to the best so far, so each later world has to be strictly nearer.
    limit = gap(world.orbit, home.orbit);
  }
  return nearest;
}

// Just outside the home's orbit, or just inside when only there is room; else room is made outside.
double freeOrbit(StarSys& sys, const Planet& home) {
  double inner = 0, outer = std::numeric_limits<double>::infinity();  // the home's neighbours
  for (const Planet* world : GalaxyBuilder::worldsByOrbit(sys)) {
    if (world->orbit < home.orbit) inner = world->orbit;
    if (world->orbit > home.orbit) outer = std::min(outer, world->orbit);
  }
  const double outside = 1.55 * home.orbit, inside = home.orbit / 1.55;
  // For a home at 100 the new orbit is 155, and the next world must be at 217 or beyond.
  if (outer >= 1.4 * outside) return outside;
  // For the same home this is about 64.5, with the inner neighbour at 46 or less. The last test
  // keeps the sister from ending up too near the star.
  if (inner <= inside / 1.4 && inside > 0.35 * Galaxy::genHz(sys)) return inside;
  spread(sys, home, home.orbit, outside, 1.4, 1.4);
  return outside;
}

std::string freeName(const StarSys& sys) {
  std::string name = sys.name + " b";
  while (std::ranges::find(sys.planets, name, &Planet::name) != sys.planets.end()) ++name.back();
  return name;
}

// Returns the home, which the new world may have moved in memory.
Planet* addSister(StarSys& sys, Planet* home, int tag, Random& rng) {
  Planet sister;
  sister.name = freeName(sys);
  sister.tag = tag;
  sister.type = Tag::sisterType(tag);
  sister.mass = 1.2 + rng.nextDouble();
  sister.color = Body::planetColor(sister.type, rng);
  // Has to come before the place in the list is looked up, as it may move other worlds.
  sister.orbit = freeOrbit(sys, *home);
  const auto before = [&](const Planet& world) { return world.orbit >= sister.orbit; };
  const auto place = std::ranges::find_if(sys.planets, before);
  // Kept as indices, because the insertion may move the list and leave both the pointer and the
  // iterator stale.
  const ptrdiff_t homeIndex = home - sys.planets.data(), index = place - sys.planets.begin();
  sys.planets.insert(place, std::move(sister));
  // The home shifts by one when the sister went in at or before it: index 2 becomes 3 for an
  // insertion at 1, but stays 2 for one at 3.
  return &sys.planets[size_t(homeIndex + (index <= homeIndex))];
}

// A second world to settle: one that is there already, one that is changed, or a new one. Returns the home.
Planet* ensureSister(StarSys& sys, Planet* home, int species) {
  if (sisterOf(sys)) return home;
  // Differs from the seed in ensureHome, so what was drawn for the home has no effect on the
  // sister.
  Random rng(sys.seed ^ 0x5157E2);
  const auto suits = [&](int type) { return type == TERRAN || (type == OCEAN && species == AQUATIC); };
  if (Planet* natural = nearestWorld(sys, *home, std::numeric_limits<double>::infinity(), suits)) {
    // The world fits as it is, so it only gets a tag that matches its type and keeps its looks.
    natural->tag = drawSisterTag(rng, [&](int type) { return type == natural->type; });
    return home;
  }
  constexpr double NEARBY = 0.9555114450274363;  // within a factor of 2.6
  const int tag = drawSisterTag(rng, suits);
  // Takes the types below GAS_GIANT as the ones that may be changed, so their order in World::Type
  // matters. Mass and orbit stay as they were.
  Planet* changed = nearestWorld(sys, *home, NEARBY, [](int type) { return type < GAS_GIANT; });
  if (!changed) return addSister(sys, home, tag, rng);
  changed->tag = tag;
  changed->type = Tag::sisterType(tag);
  changed->color = Body::planetColor(changed->type, rng);
  changed->rings = false;
  return home;
}

}  // namespace

Planet* sisterOf(StarSys& sys) {
  const auto sister = std::ranges::find_if(sys.planets, Tag::isSister, &Planet::tag);
  return sister == sys.planets.end() ? nullptr : &*sister;
}

Planet* ensureHome(StarSys& sys, std::string_view worldName, int species) {
  Planet* home = chooseHome(sys, worldName);
  if (!home) return nullptr;
  Random rng(sys.seed ^ 0x5EED);
  bringToLife(*home, rng);
  makeRoom(sys, *home);
  settleMoons(sys, *home, rng);
  // The old pointer may be stale after this call, so the result must replace it before the home is
  // used again.
  home = ensureSister(sys, home, species);
  Galaxy::spaceFrom(sys, *home);
  Galaxy::spaceGiants(sys);
  Galaxy::refitBelts(sys);
  Galaxy::fitMoons(sys);
  return home;
}

std::vector<double> moonBand(std::span<const double> masses, double planetRadius, double hillRadius,
                             double planetMass, double spacing) {
  const double limit = 0.4 * hillRadius;
  // Never beyond the limit, so there is always at least one orbit, even for an empty list.
  std::vector<double> orbits{std::min(innermostMoon(planetRadius, hillRadius), limit)};
  for (size_t i = 1; i < masses.size(); ++i) {
    const double share = (masses[i] + masses[i - 1]) / (3 * std::max(planetMass, 1e-9));
    // Neighbours shall lie spacing mutual Hill radii apart, measured at the mean of their orbits.
    // Solved for the ratio of the orbits, that gives (1 + half) / (1 - half). Masses of 0.012 and
    // 0.007 around 5 with a spacing of 6 give a half of 0.325 and a ratio of 1.96.
    const double half = Body::cbrt(share) * spacing * 0.5;
    // Near 1 the formula grows without bound and then turns negative. The 99 overshoots the limit
    // instead, which ends the band.
    const double factor = half < 0.9 ? std::max((1 + half) / (1 - half), 1.25) : 99;
    const double orbit = factor * orbits.back();
    if (orbit > limit) break;
    orbits.push_back(orbit);
  }
  return orbits;
}

std::vector<double> moonBand(int moons, double planetRadius, double hillRadius) {
  const double first = innermostMoon(planetRadius, hillRadius), limit = 0.2 * hillRadius;
  if (moons < 2 || limit <= 1.25 * first) {
    if (limit > 1.25 * first) return {first, limit};
    return {std::min(first, limit)};
  }
  // Equal ratios put the last moon on the limit: 3 moons from 2 to 8 get 2, 4 and 8. Where that
  // would crowd them, the step stays at 1.25 and fewer fit.
  const double step = std::max(Steady::pow(limit / first, 1.0 / (moons - 1)), 1.25);
  std::vector<double> orbits;
  // The small margin keeps rounding from costing the last moon its orbit at the limit.
  for (double orbit = first; orbit <= limit * 1.0001 && int(orbits.size()) < moons; orbit *= step) {
    orbits.push_back(orbit);
  }
  return orbits;
}

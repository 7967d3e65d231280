/*
 * Checks how a starting system is chosen and how its worlds are rearranged into a home with moons
 * and a sister world. The first cases work on whole galaxies and tell which systems are safe to
 * start in, and that a seed alone brings the same worlds back. The others hand small systems made
 * by hand to ensureHome, which changes the system it is given, and then look at the home, at the
 * worlds pushed aside and at what sisterOf finds. The last one tests the spacing of moons on its
 * own.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "world/catalogue/tags.h"
#include "world/galaxy/galaxy.h"
#include "world/galaxy/home_system.h"
#include "world/random.h"

namespace {

using Planet = Galaxy::Planet;
using StarSys = Galaxy::StarSys;

using enum World::Type;
// Handed to ensureHome as plain ints 0, 1 and 2, so the order counts.
enum Species { AQUATIC, TERRESTRIAL, ROBOTIC };

Planet world(std::string name, int type, double orbit, double mass = 1) {
  Planet planet;
  planet.name = std::move(name);
  planet.type = type;
  planet.orbit = orbit;
  planet.mass = mass;
  return planet;
}

// Around a sun-like star, where a home has room for its moons from an orbit of 333 on.
StarSys systemOf(std::vector<Planet> planets) {
  StarSys sys;
  sys.name = "Test";
  sys.seed = 77;
  sys.kind = 2;
  sys.mass = 20000;
  sys.planets = std::move(planets);
  return sys;
}

// The pointer leads into sys.planets and holds until that vector changes; it is null if no world
// has the name.
const Planet* find(const StarSys& sys, std::string_view name) {
  const auto found = std::ranges::find(sys.planets, name, &Planet::name);
  return found == sys.planets.end() ? nullptr : &*found;
}

// Two systems with equal text agree in extras, names, types, tags, colours and orbits, the latter
// to six decimals. Masses and rings are not compared.
std::string describe(const StarSys& sys) {
  std::string text = sys.extras;
  for (const Planet& planet : sys.planets) {
    text += '\n' + planet.name + ' ' + std::to_string(planet.type) + ' ' + std::to_string(planet.tag) + ' ' +
            std::to_string(planet.color) + ' ' + std::to_string(planet.orbit);
    for (const auto& moon : planet.moons) text += ", " + moon.name + ' ' + std::to_string(moon.orbit);
  }
  return text;
}

}  // namespace

TEST(Homes, ANewGameStartsInASafeSystem) {
  Galaxy galaxy("", 1, 0, 330, 30, 1);
  Random rng(galaxy.seed);
  const StarSys* home = galaxy.randomHabitable(rng);
  ASSERT_TRUE(home);
  EXPECT_EQ(home->index, 301);
  EXPECT_EQ(home->name, "Praquago");
  // Starting the stream again would lead to the same home, so it is the second argument that must
  // rule it out.
  Random again(galaxy.seed);
  EXPECT_NE(galaxy.randomHabitable(again, home), home);
}

TEST(Homes, OnlyCalmSystemsAreSafe) {
  const StarSys calm = systemOf({world("b", BIO, 150)});
  EXPECT_TRUE(Galaxy::naturalSpawnHome(calm));
  // Each entry changes one thing in a system that has just passed, so a refusal can have no other
  // cause. In hazardKind, magnetar, special and host a 0 already counts as set.
  const std::function<void(StarSys&)> spoilers[]{
      [](StarSys& s) { s.absorbed = true; },    [](StarSys& s) { s.remnant = true; },
      [](StarSys& s) { s.born = true; },        [](StarSys& s) { s.hazardKind = 0; },
      [](StarSys& s) { s.magnetar = 0; },       [](StarSys& s) { s.special = 0; },
      [](StarSys& s) { s.kind = 3; },           [](StarSys& s) { s.kind = 5; },
      [](StarSys& s) { s.planets[0].host = 0; }};
  for (const auto& spoil : spoilers) {
    StarSys sys = calm;
    spoil(sys);
    EXPECT_FALSE(Galaxy::naturalSpawnHome(sys));
  }
}

TEST(Homes, ASeedGivesALifelessSystemTheSameWorldsAgain) {
  // Finds the first safe system without life. Both galaxies below have the same arguments, so the
  // search ends at the same system in each; the galaxy must hold one, since the result is
  // dereferenced at once.
  const auto lifeless = [](Galaxy& galaxy) -> StarSys& {
    return *std::ranges::find_if(
        galaxy.systems, [](const StarSys& sys) { return Galaxy::safeCivilizationSpawn(sys) && !sys.life; });
  };
  Galaxy galaxy("", 8, 0, 330, 30, 1);
  StarSys& sys = lifeless(galaxy);
  const std::string before = describe(sys);
  // Two refusals, one for a last argument of 0 and one for a charted system, must both leave the
  // worlds as they were.
  EXPECT_FALSE(galaxy.seedHomeInPristineSystem(sys, 5, 0));
  sys.charted = true;
  EXPECT_FALSE(galaxy.seedHomeInPristineSystem(sys, 5, 128));
  sys.charted = false;
  EXPECT_EQ(describe(sys), before);
  ASSERT_TRUE(galaxy.seedHomeInPristineSystem(sys, 5, 128));
  EXPECT_TRUE(Galaxy::naturalSpawnHome(sys));

  Galaxy loaded("", 8, 0, 330, 30, 1);
  StarSys& same = lifeless(loaded);
  // The seed that the system carries after seeding is all that is handed over, as in a saved game.
  ASSERT_TRUE(loaded.applyHomeSeed(same, sys.seed));
  EXPECT_EQ(describe(same), describe(sys));
  // Applying the same seed again succeeds and changes nothing, while another seed is refused once
  // a home is set.
  EXPECT_TRUE(loaded.applyHomeSeed(same, sys.seed));
  EXPECT_FALSE(loaded.applyHomeSeed(same, sys.seed + 1));
  EXPECT_EQ(describe(same), describe(sys));
}

TEST(HomeSystem, ChoosesTheNamedOrTheMildestWorld) {
  const StarSys sys = systemOf({world("a", BIO, 60), world("b", DESERT, 100), world("c", BIO, 160),
                                world("d", TERRAN, 300), world("e", ROCKY, 500)});
  // Works on a copy, so that one choice does not alter the system for the next.
  const auto homeOf = [](StarSys copy, std::string_view name) {
    return ensureHome(copy, name, ROBOTIC)->name;
  };
  EXPECT_EQ(homeOf(sys, "b"), "b");
  // Both a and c are BIO, and the one at 160 is preferred to the one at 60. A name that no world
  // has counts like no name.
  EXPECT_EQ(homeOf(sys, ""), "c");
  EXPECT_EQ(homeOf(sys, "gone"), "c");
  // The type goes before the orbit: TERRAN at 60 beats ROCKY at 150. Among three ROCKY worlds the
  // orbit decides, and 140 beats 60 and 400.
  EXPECT_EQ(homeOf(systemOf({world("b", TERRAN, 60), world("c", ROCKY, 150)}), ""), "b");
  EXPECT_EQ(homeOf(systemOf({world("b", ROCKY, 60), world("c", ROCKY, 140), world("d", ROCKY, 400)}), ""),
            "c");
  StarSys empty = systemOf({});
  EXPECT_EQ(ensureHome(empty, "", ROBOTIC), nullptr);
}

TEST(HomeSystem, MakesTheHomeLiveable) {
  struct Case {
    double mass, expected;
  };
  // A mass of 4 stays, 2 is raised to 3 and 12 is lowered to 9, but 0.5 becomes 5, so light worlds
  // are not simply lifted to the lower limit.
  for (const auto [mass, expected] : {Case{0.5, 5}, {2, 3}, {4, 4}, {12, 9}}) {
    StarSys sys = systemOf({world("b", DESERT, 100), world("c", DESERT, 150, mass),
                            world("d", GAS_GIANT, 200, 40), world("e", ROCKY, 210)});
    sys.planets[1].rings = true;
    sys.planets[1].moons.resize(1);
    const Planet* home = ensureHome(sys, "c", TERRESTRIAL);
    EXPECT_EQ(home->mass, expected);
    EXPECT_EQ(home->type, BIO);
    EXPECT_FALSE(home->rings);
    ASSERT_EQ(home->moons.size(), 2u);
    EXPECT_EQ(home->moons[0].name, "c I");
    EXPECT_EQ(home->moons[1].name, "c II");
    // For a star of 20000 this is 8.5 * cbrt(60000), about 332.8, so the home moves out from 150.
    // The worlds beyond must give way: d from 200 to 499 or more, and e from 210 to 674 or more.
    EXPECT_NEAR(home->orbit, 8.5 * std::cbrt(3 * sys.mass), 1e-6);
    EXPECT_GE(find(sys, "d")->orbit, 1.5 * home->orbit * 0.999999);
    EXPECT_GE(find(sys, "e")->orbit, 1.35 * find(sys, "d")->orbit * 0.999999);
  }
}

TEST(HomeSystem, FindsASisterWorld) {
  struct Case {
    const char* what;
    std::vector<Planet> others;  // beside a home at 1000
    int species;
    std::string sister;
    double orbit;
  };
  Planet tagged = world("x", DESERT, 5000);
  tagged.tag = Tag::HARBOUR;
  // A tagged world comes first, then a natural one at whatever distance, then a desert near enough
  // to change. Otherwise a world is made at 1.55 times the home's orbit, or at 1000 / 1.55, about
  // 645, when a giant at 2000 crowds the outer place.
  const Case cases[]{
      {"one that is there", {world("t", TERRAN, 900), tagged}, TERRESTRIAL, "x", 5000},
      {"a natural one, however far", {world("t", TERRAN, 9000), world("d", DESERT, 500)}, ROBOTIC, "t", 9000},
      {"an ocean for an aquatic people", {world("o", OCEAN, 2000)}, AQUATIC, "o", 2000},
      {"a desert that changes", {world("d", DESERT, 2500)}, TERRESTRIAL, "d", 2500},
      {"a desert too far away", {world("d", DESERT, 2700)}, TERRESTRIAL, "Test b", 1550},
      {"a new one with a free letter",
       {world("Test b", GAS_GIANT, 3000, 20), world("Test c", GAS_GIANT, 6000, 20)},
       TERRESTRIAL,
       "Test d",
       1550},
      {"a new one inside", {world("g", GAS_GIANT, 2000, 20)}, TERRESTRIAL, "Test b", 1000 / 1.55},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    std::vector<Planet> planets = c.others;
    planets.push_back(world("home", BIO, 1000, 5));
    std::ranges::sort(planets, {}, &Planet::orbit);
    StarSys sys = systemOf(planets);
    const Planet* home = ensureHome(sys, "home", c.species);
    EXPECT_EQ(home->name, "home");
    const Planet* sister = sisterOf(sys);
    ASSERT_TRUE(sister);
    EXPECT_EQ(sister->name, c.sister);
    EXPECT_NEAR(sister->orbit, c.orbit, 1e-9);
    // World x got its DESERT type from the test and not from its tag, so the two need not agree.
    if (sister->name != "x") {
      EXPECT_EQ(sister->type, Tag::sisterType(sister->tag));
    }
    EXPECT_TRUE(std::ranges::is_sorted(sys.planets, {}, &Planet::orbit));
  }
}

TEST(HomeSystem, FitsEveryHomeOfAGalaxy) {
  Galaxy galaxy("", 6, 1, 1000, 100, 1);
  int homes = 0;
  for (StarSys& sys : galaxy.systems) {
    if (!Galaxy::naturalSpawnHome(sys)) continue;
    SCOPED_TRACE(sys.name);
    const Planet* home = ensureHome(sys, "", homes++ % 3);
    ASSERT_TRUE(home);
    EXPECT_GE(home->moons.size(), 2u);
    const Planet* sister = sisterOf(sys);
    ASSERT_TRUE(sister);
    EXPECT_NE(sister, home);
    for (const Planet& other : sys.planets) {
      if (&other == home) continue;
      const double ratio = other.orbit / home->orbit;
      // No other world may come within a factor of 1.17: a home at 400 keeps the orbits from about
      // 342 to 468 to itself.
      EXPECT_TRUE(ratio > 1.17 || ratio < 1 / 1.17) << other.name << ' ' << ratio;
    }
  }
  // Without this the test would also pass if the loop had skipped all systems.
  EXPECT_GT(homes, 100);
}

TEST(MoonBand, KeepsMoonsApartAndWithinReach) {
  const std::vector<double> light{0.01, 0.01, 0.01, 0.01, 0.01, 0.01};
  const std::vector<double> orbits = moonBand(light, 1, 20, 5, 6);
  EXPECT_DOUBLE_EQ(orbits[0], 2.6);
  // Six moons at the bare step of 1.25 would end at 2.6 * 1.25^5, about 7.93 and still within 8,
  // yet the band must leave at least one out.
  EXPECT_LT(orbits.size(), light.size());
  EXPECT_LE(orbits.back(), 8);
  for (size_t i = 1; i < orbits.size(); ++i) EXPECT_GE(orbits[i], 1.25 * orbits[i - 1]);
  // Without any moons there is still one orbit, at 0.4 of the third argument.
  EXPECT_EQ(moonBand({}, 1, 2, 5, 6), std::vector{0.4 * 2});

  EXPECT_EQ(moonBand(1, 1, 20), (std::vector{2.6, 4.0}));
  EXPECT_EQ(moonBand(3, 1, 10), std::vector{2.0});
  // Vectors are compared exactly, so the second orbit is written as the product it comes from,
  // which may differ from 4.0 in the last bit.
  EXPECT_EQ(moonBand(2, 1, 20), (std::vector{2.6, 2.6 * (4 / 2.6)}));
}

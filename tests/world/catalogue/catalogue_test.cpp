/*
 * Builds systems from their compact text specs and checks the catalogues that ship with the game
 * as well as the syntax itself. A bad spec throws std::invalid_argument, so for hazards and
 * magnetars it is enough that building them returns.
 */
#include <gtest/gtest.h>

#include <set>
#include <vector>

#include "world/catalogue/hazard.h"
#include "world/catalogue/magnetars.h"
#include "world/catalogue/notables.h"
#include "world/galaxy/galaxy.h"
#include "world/galaxy/system_spec.h"
#include "world/random.h"

namespace {

// The fixed seed makes whatever the builder draws at random the same in every run.
Galaxy::StarSys built(std::string_view name, std::string_view spec) {
  Galaxy::StarSys sys;
  sys.name = name;
  Random rng(11);
  buildSpec(sys, spec, rng);
  return sys;
}

}  // namespace

TEST(Catalogue, EverySpecBuildsAndEveryWorldKeepsItsOrbit) {
  std::set<std::string_view> names;
  for (const auto& entry : Notables::CATALOGUE) {
    SCOPED_TRACE(entry.name);
    EXPECT_TRUE(names.insert(entry.name).second);
    EXPECT_FALSE(entry.description.empty());
    const auto sys = built(entry.name, entry.spec);
    EXPECT_GT(sys.mass, 0);
    // One entry for each star: host -1, the main star, uses index 0 and companion n uses n + 1.
    // Orbits are compared only round the same star, in the order of the spec. After a world at 100
    // the next must be at 125 or beyond.
    std::vector<double> last(sys.companions.size() + 1);
    for (const auto& world : sys.planets) {
      EXPECT_GE(world.orbit, 1.25 * last[size_t(world.host + 1)]);
      last[size_t(world.host + 1)] = world.orbit;
    }
  }
  for (const auto& kind : Hazard::KINDS) {
    for (const auto spec : kind.specs) built(kind.name, spec);
  }
  for (const auto& entry : Magnetars::CATALOGUE) built(entry.name, entry.spec);
}

// The companion at 1500 is named "Reach B" and the first planet takes "Core" from its n field. The
// second is therefore the first to need a letter, b, and h0 puts the third round companion 0.
TEST(Catalogue, ASpecSaysEverything) {
  const auto sys =
      built("Reach",
            "S1:6500 C6000@1500 P1.55:1.2:0:gIRON:nCore P3:50:7:m2:qTEMPLE/0 P32:1.5:1:h0 Xdust/0.2/0.4/60");
  ASSERT_EQ(sys.planets.size(), 3u);
  EXPECT_EQ(sys.companions[0].name, "Reach B");
  EXPECT_EQ(sys.planets[0].name, "Reach Core");
  EXPECT_EQ(sys.planets[0].tag, 19);
  EXPECT_EQ(sys.planets[0].color, 0xFF8D9DB4u);
  EXPECT_EQ(sys.planets[1].name, "Reach b");  // a name of its own took no letter
  ASSERT_FALSE(sys.planets[1].moons.empty());
  EXPECT_EQ(sys.planets[1].moons[0].tag, 19 + 5);
  EXPECT_EQ(sys.planets[2].host, 0);
  EXPECT_TRUE(sys.extras.starts_with("dust/"));
}

TEST(Catalogue, MalformedSpecsThrow) {
  // Among these are a star without a mass, a mass that isn't a number, an unknown letter and h0 in
  // a system that has no companion.
  for (const char* spec :
       {"S1", "Sx:1", "B:1:2", "P1:2", "P1:2:0:gNONE", "P1:2:0:h0", "P9:60:7:m9", "Xring/p3/4"}) {
    EXPECT_THROW(built("x", spec), std::invalid_argument) << spec;
  }
}

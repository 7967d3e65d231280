// Visitors are aimed by a forecast; here they fly through the real scene.
#include <gtest/gtest.h>

#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/events/visitor.h"
#include "civ/rules/events/weapons.h"
#include "civ/view/events/live_sky.h"
#include "sandbox/scene/system_scene.h"

namespace {

// Keeps the first body that is struck; a later impact can't overwrite it.
struct Witness : NoHooks {
  std::string struck;
  bool civActive() const override { return true; }
  void visitorImpact(Body&, Body& other) override {
    if (struck.empty()) struck = other.name;
  }
};

// Each comet is checked twice: by a fresh forecast from its place in the scene, and by flying
// until it strikes something or is 2% and one unit of time overdue.
TEST(VisitorFlight, NearlyAllStrikeTheWorldThatIsNamed) {
  constexpr int COMETS = 20;
  Galaxy galaxy("Test", 7, 0, 120, 30, 0);
  Civ civ;
  Random dice(5);
  int flown = 0, hits = 0, foretold = 0;
  // Systems that give no sky or no arrival are passed over without counting, so the check on flown
  // below makes sure that there were enough.
  for (size_t i = 0; flown < COMETS && i < galaxy.systems.size(); ++i) {
    const Galaxy::StarSys& sys = galaxy.systems[i];
    Witness witness;
    Scene scene(witness, 1);
    populateSystem(scene, sys);
    LiveSky live;
    const Sky* sky = live.look(civ, sys, scene);
    const Visit visit{sys.index, flown % 2 ? Strike::INTERSTELLAR : Strike::COMET, Visit::HIT};
    const auto arrival = sky ? rollArrival(*sky, visit, "Kazelo", dice) : std::nullopt;
    if (!arrival) continue;
    ++flown;

    const BodyPtr comet = arrival->visitor.body(*scene.anchorBody(), 0xFFFFFFFF);
    scene.bodies.push_back(comet);
    const NearPass pass = NearPass::ahead(*live.look(civ, sys, scene), arrival->visitor.state, comet->radius);
    foretold +=
        pass.hits() && pass.world->name == arrival->world && std::fabs(pass.time / arrival->time - 1) < 0.05;
    while (witness.struck.empty() && scene.time < 1.02 * arrival->time + 1) scene.advance(0.05, 700000);
    hits += witness.struck == arrival->world;
  }
  EXPECT_EQ(flown, COMETS);
  EXPECT_GE(hits, 19);
  EXPECT_GE(foretold, 19);
}

TEST(VisitorFlight, ASlugLandsOnItsDayAlthoughItsSystemStoodStill) {
  // A day takes 9.6 * 0.02 = 0.192 of the scene's time.
  constexpr double RATE = 0.02, DAY = 9.6 * RATE;
  Galaxy galaxy("Test", 7, 0, 120, 30, 0);
  Civ civ;
  Random dice(5);
  int fired = 0, hits = 0;
  for (size_t i = 0; fired < 10 && i < galaxy.systems.size(); ++i) {
    const Galaxy::StarSys& sys = galaxy.systems[i];
    Witness witness;
    Scene scene(witness, 1);
    populateSystem(scene, sys);
    LiveSky live;
    const Sky* sky = live.look(civ, sys, scene);
    if (!sky || sky->worlds.empty()) continue;
    ++fired;
    const Bombardment shot = aimSlug(*sky, sky->worlds.front(), "X", RATE, dice);
    scene.bodies.push_back(shot.slug.body(*scene.anchorBody(), 0xFFFFFFFF));
    civ.slugs = {{sys.index, shot.world, shot.slug.name, shot.share, shot.days}};
    // The Civ says that 60% of the flight is over, while the slug still stands where it was fired.
    // hastenSlugs has to make up for that, so that it lands within the other 40%.
    civ.day = 0.6 * shot.days;
    hastenSlugs(civ, *live.look(civ, sys, scene), *scene.anchorBody(), RATE, scene.bodies);
    const double left = 0.4 * shot.days * DAY;
    while (witness.struck.empty() && scene.time < 1.05 * left + 1) scene.advance(0.05, 700000);
    // Too early counts as a miss too. For a flight of 100 days 7.68 are left, and the strike has
    // to fall between about 5.9 and 9.1.
    hits += witness.struck == shot.world && scene.time > 0.9 * left - 1;
  }
  EXPECT_EQ(fired, 10);
  EXPECT_GE(hits, 9);
}

}  // namespace

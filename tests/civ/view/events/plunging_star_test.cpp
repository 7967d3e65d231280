// A star that falls into the shown system leaves there what the galaxy remembers of it.
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "civ/rules/events/stars_meet.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/hud_fixture.h"
#include "sandbox/saves/stored_systems.h"
#include "world/day.h"

namespace {

class PlungingStarTest : public CivGameTest {};

TEST_F(PlungingStarTest, AMergedStarIsAsHeavyWhetherWatchedOrNot) {
  SimView& sim = run->view;
  const int host = view->shownSystem();
  const std::string name = sim.scene.anchorBody()->name;
  for (const int flung : view->galaxy().neighbours(host)) {
    if (!StarsMeet::free(civ(), *view->sysAt(flung))) continue;
    // The heavier of two stars stays, but under the name that the system has.
    view->sysAt(flung)->mass = 3 * view->sysAt(host)->mass;
    view->catastrophes->happen(StarsMet{flung, host, StarsMeet::MERGE});
    view->catastrophes->frame();
    const double remembered = view->sysAt(host)->mass;

    // A save in the middle of it holds what comes of it, and doesn't end it.
    const size_t bodies = sim.scene.bodies.size();
    sim.storeCurrentSystem();
    const auto saved = parseSnapshot(sim.game.currentSystem->storedBodies);
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->bodies.size(), bodies - 1);
    EXPECT_NEAR(saved->bodies.front()->mass, remembered, 0.001 * remembered);
    EXPECT_EQ(sim.scene.bodies.size(), bodies);

    sim.paused = false;
    for (int i = 0; i < 2000 && view->catastrophes->meets(host); ++i) run->steps(1);
    EXPECT_NEAR(sim.scene.anchorBody()->mass, remembered, 0.001 * remembered);
    EXPECT_EQ(sim.scene.anchorBody()->name, name);
    return;
  }
  FAIL() << "no star nearby can be flung";
}

// Farther out by the cube root, or the heavier star would take their moons.
TEST_F(PlungingStarTest, WorldsKeepTheirYearsAndMoonsWhenTheirStarMerges) {
  SimView& sim = run->view;
  const int host = view->shownSystem();
  const auto orbit = [&sim](const Body& b) {
    const BodyPtr star = sim.scene.anchorBody();
    return std::hypot(b.x - star->x, b.y - star->y);
  };
  std::map<BodyPtr, double> worlds;
  std::vector<BodyPtr> moons;
  for (const BodyPtr& b : sim.scene.bodies) {
    if (b->moon) moons.push_back(b);
    if (!b->isStar && !b->moon && !b->small) worlds[b] = orbit(*b);
  }
  const auto others = view->galaxy().neighbours(host);
  const auto flung =
      std::ranges::find_if(others, [this](int sys) { return StarsMeet::free(civ(), *view->sysAt(sys)); });
  ASSERT_NE(flung, others.end());
  view->sysAt(*flung)->mass = 10 * view->sysAt(host)->mass;
  view->catastrophes->happen(StarsMet{*flung, host, StarsMeet::MERGE});
  view->catastrophes->frame();
  sim.paused = false;
  for (int i = 0; i < 2000 && view->catastrophes->meets(host); ++i) run->steps(1);
  const double year = 365 * World::DAY * sim.game.orbitRate;
  for (int frame = 0; frame < 500; ++frame) sim.scene.advance(year / 500, 1e6);
  for (const auto& [world, before] : worlds) {
    EXPECT_TRUE(world->alive) << world->name;
    EXPECT_NEAR(orbit(*world), 2 * before, 0.2 * before) << world->name;
  }
  for (const BodyPtr& moon : moons) EXPECT_TRUE(moon->alive) << moon->name;
}

}  // namespace

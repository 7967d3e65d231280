/*
 * Plays whole games through Run and SimView to check what outlasts a single visit to a system:
 * stars thrown out, systems moved on the map, worlds kept beside a new star, belts of double stars
 * and the text of a changed galaxy. The tests alter bodies directly or by touch events, let the
 * game step, then compare scene and galaxy. A reload is a second Run on the same home, after the
 * first was closed.
 */
#include <algorithm>
#include <cmath>

#include "sandbox/game_fixture.h"
#include "sandbox/saves/galaxy_state.h"
#include "sandbox/scene/system_scene.h"
#include "world/catalogue/hazard.h"

TEST_F(GameTest, AStarThrownOutArrivesElsewhereAndIsThereAfterAReload) {
  {
    Run run(home);
    run.newGalaxy(2000);
    SimView& v = run.view;
    auto& galaxy = *v.game.galaxy;
    // From the system farthest from the centre toward its nearest neighbour.
    const auto far =
        std::ranges::max_element(galaxy.systems, {}, [](const auto& s) { return std::hypot(s.x, s.y); });
    run.travel(*far);
    // The starting system and those with a radius above 2000 count as 1e9 away, so none of them is
    // picked while a smaller one exists.
    const auto near = std::ranges::min_element(galaxy.systems, {}, [&](const auto& s) {
      return &s == &*far || sysRadius(s) > 2000 ? 1e9 : Galaxy::distance(s, *far);
    });
    const double dx = near->x - far->x, dy = near->y - far->y, d = std::hypot(dx, dy), edge = sysRadius(*far);
    // Both start 3.1 edge radii out on the line to the neighbour and fly along it at 4000; the
    // second lies 50 further in x and weighs 850 instead of 900.
    for (const double apart : {0, 50})  // a pair
      v.scene.bodies.push_back(std::make_shared<Body>("Exile", 0xFFFFFFFF, true, dx / d * edge * 3.1 + apart,
                                                      dy / d * edge * 3.1, dx / d * 4000, dy / d * 4000,
                                                      900 - apart));
    run.steps(2);
    EXPECT_FALSE(std::ranges::any_of(v.scene.bodies, [](const auto& b) { return b->name == "Exile"; }));
    // The limit turns a traveller that never arrives into a failed check below instead of an
    // endless loop.
    for (int i = 0; i < 4000 && !v.game.travellers.empty(); ++i) run.steps();
    EXPECT_TRUE(v.game.travellers.empty());
    v.onClose();
  }
  Run run(home);
  run.view.command(Cmd::CONTINUE);
  auto& systems = run.view.game.galaxy->systems;
  const auto waiting = std::ranges::find_if(systems, [](const auto& s) { return !s.arrivals.empty(); });
  ASSERT_NE(waiting, systems.end());
  run.travel(*waiting);
  EXPECT_TRUE(std::ranges::any_of(run.view.scene.bodies, [](const auto& b) { return b->name == "Exile"; }));
}

TEST_F(GameTest, AStarLeavesItsPlaceOnTheMapWithAllThatShinesThere) {
  Run run(home);
  run.newGalaxy();
  SimView& v = run.view;
  const Galaxy::StarSys& sys = *v.game.currentSystem;
  const double mass = 3 * v.scene.anchorBody()->mass;
  v.scene.bodies.push_back(std::make_shared<Body>("Captive", 0xFFFFFFFF, true, 20000, 0, 0, 0, mass));
  v.paused = false;
  run.steps(2);
  EXPECT_EQ(sys.x, sys.homeX);
  // An equal shift keeps the distances between the bodies, so only the place of the whole group
  // changes.
  for (const BodyPtr& b : v.scene.bodies) b->x += 40000;
  run.steps(2);
  EXPECT_NEAR(sys.x, sys.homeX + 150, 1);
}

// Also when it is slid out from a world, which is selected then.
TEST_F(GameTest, ANewStarLeavesTheOldOneItsWorlds) {
  Run run(home);
  run.newGalaxy();
  SimView& v = run.view;
  const BodyPtr star = v.scene.anchorBody(), world = v.scene.bodies[1];
  v.setMode(ToolId::STAR);
  const double before = world->vx - star->vx;
  v.onTouchEvent(MotionEvent::pointer(MotionEvent::DOWN, v.camera.wx(world->x), v.camera.wy(world->y)));
  EXPECT_EQ(v.selected, world);
  for (const int action : {MotionEvent::MOVE, MotionEvent::UP})
    v.onTouchEvent(MotionEvent::pointer(action, 200, 200));
  EXPECT_NEAR(world->vx - star->vx, before, 1e-9);
  double momentum = 0;
  for (const BodyPtr& b : v.scene.bodies) momentum += b->mass * b->vx;
  // The old star is moving by now, so the total stays below a hundredth of its momentum only if
  // the other bodies balance it.
  EXPECT_LT(std::fabs(momentum), 0.01 * star->mass * std::fabs(star->vx));
}

// Their rocks are too fast for the heavier star alone.
TEST_F(GameTest, BeltsOfCloseDoubleStarsStay) {
  Run run(home);
  run.newGalaxy(2000);
  SimView& v = run.view;
  int visits = 0;
  for (auto& sys : v.game.galaxy->systems) {
    if (sys.hazardKind < 0 || Hazard::KINDS[size_t(sys.hazardKind)].name != "Twin Furnace") continue;
    run.travel(sys);
    const size_t bodies = v.scene.bodies.size();
    run.steps(2);
    // Up to two bodies may be lost. The 2 is added on the left because these sizes are unsigned
    // and a subtraction could wrap.
    EXPECT_GE(v.scene.bodies.size() + 2, bodies) << sys.name;  // a rock may meet another
    if (++visits == 12) break;
  }
  EXPECT_GT(visits, 0);
}

TEST_F(GameTest, WhatHappenedToAGalaxyComesBack) {
  Run run(home);
  run.newGalaxy();
  Game& game = run.view.game;
  auto& systems = game.galaxy->systems;
  systems[3].x += 40;
  systems[5].absorbed = true;
  systems[5].absorbedInto = 3;
  systems[6].arrivals.push_back("1.0\t2.0\t3.0\t0.0\t0.0\tx\t0\t0\t0\t0\t1\t-1\t0\t0\t0\t0.5\t7");
  game.galaxy->rebuildLanes();
  const std::string text = galState(game);

  const Galaxy& g = *game.galaxy;
  Game other;
  // The same seed and settings build the galaxy as it began; the text must then bring back the
  // shift, the absorption and the arrival.
  other.galaxy =
      std::make_shared<Galaxy>(g.name, g.seed, g.type, g.starCount, g.lifePercent, g.lanesAndHazard);
  loadGalState(other, text);
  EXPECT_EQ(galState(other), text);
  EXPECT_EQ(other.galaxy->laneA, g.laneA);
  EXPECT_EQ(other.galaxy->laneB, g.laneB);
}

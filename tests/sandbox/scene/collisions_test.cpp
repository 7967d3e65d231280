/*
 * Checks what collisions, tides and crashes do to bodies: who survives, what debris appears and
 * whether mass and momentum are kept. Most tests place two bodies in contact, call collide
 * directly and then prune, which takes the dead out of the list. Others step the scene, so that it
 * finds the contacts itself. The totals taken before are compared with those after.
 */
#include "sandbox/scene_fixture.h"

namespace {

class CollisionsTest : public SceneTest {
 protected:
  bool civilization = false;
  bool civActive() const override { return civilization; }

  // Dust is mass that leaves the scene; it takes its momentum along.
  void expectKept(const Totals& before, double dustVx, double dustVy) {
    // Missing mass is taken to be dust that left at the given velocity. Its momentum is added
    // back, so a wrong velocity fails even when the mass is right.
    const Totals after = totals();
    const double dust = before.mass - after.mass;
    EXPECT_GE(dust, -1e-12);
    EXPECT_NEAR(after.px + dust * dustVx, before.px, 1e-9);
    EXPECT_NEAR(after.py + dust * dustVy, before.py, 1e-9);
  }
  int debris() const {
    return int(
        std::count_if(scene.bodies.begin(), scene.bodies.end(), [](const BodyPtr& b) { return b->small; }));
  }
};

TEST_F(CollisionsTest, SlowWorldsMerge) {
  const BodyPtr big = add("Big", false, 6, 0, 0, 1, 2), small = add("Small", false, 1, 1.3, 0, -1, 2);
  const Totals before = totals();
  scene.collide(small, big);
  scene.prune();
  ASSERT_EQ(scene.bodies, std::vector{big});
  EXPECT_DOUBLE_EQ(big->mass, 7);
  EXPECT_DOUBLE_EQ(big->radius, 0.5 * Body::cbrt(7));
  EXPECT_EQ(gone, std::vector<std::string>{"Small"});
  expectKept(before, 0, 0);
}

TEST_F(CollisionsTest, FastWorldsShatter) {
  const BodyPtr big = add("Big", false, 6, 0, 0, 3, 1), small = add("Small", false, 3, 1.5, 0, -9, 1);
  const Totals before = totals();
  scene.collide(big, small);
  scene.prune();
  EXPECT_GE(debris(), 3);
  EXPECT_FALSE(small->alive);
  // The dust leaves with the common centre of mass: here (6*3 - 3*9) / 9 = -1 in x and 1 in y.
  expectKept(before, before.px / before.mass, before.py / before.mass);

  const size_t count = scene.bodies.size();
  scene.advance(0.3, BALANCED);
  EXPECT_EQ(scene.bodies.size(), count) << "fragments drift apart before they can merge";
}

TEST_F(CollisionsTest, WhatStrikesAPeoplesWorldLeavesItWholeAndInItsOrbit) {
  civilization = true;
  // The comet weighs 0.3, so the first world is thirty times lighter than what strikes it and must
  // still keep its mass and course.
  for (const double mass : {0.01, 3.0, 30.0}) {
    SCOPED_TRACE(mass);
    scene.clearScene();
    const BodyPtr world = add("World", false, mass, 0, 0, 0, 8);
    const BodyPtr comet = add("Comet", false, 0.3, 0.8 * world->radius, 0, -20, 8);
    comet->small = true;
    comet->visitorKind = 1;
    scene.collide(world, comet);
    scene.prune();
    EXPECT_EQ(scene.bodies, std::vector{world});
    EXPECT_NEAR(world->mass, mass, 0.011 * mass);
    EXPECT_NEAR(std::hypot(world->vx, world->vy - 8), 0, 0.02);
  }
}

TEST_F(CollisionsTest, GlancingWorldsBounceAndLoseDebris) {
  const BodyPtr big = add("Big", false, 6, 0), small = add("Small", false, 3, 0.7, 1.3, -4, 0);
  const Totals before = totals();
  // A quarter of the speed along the line of centres comes back, and a little of that across is lost.
  const double length = std::hypot(0.7, 1.3), nx = 0.7 / length, ny = 1.3 / length;
  const double along = -0.25 * -4 * nx, across = 0.85 * 4 * ny;
  // The lighter body moves with the centre of mass plus 6/9 of the relative velocity, the other
  // body's share of the mass. The dust is expected to leave with that velocity.
  const double vx = before.px / 9 + 6.0 / 9 * (along * nx - across * ny);
  const double vy = before.py / 9 + 6.0 / 9 * (along * ny + across * nx);
  scene.collide(big, small);
  scene.prune();
  EXPECT_TRUE(big->alive && small->alive);
  EXPECT_GE(debris(), 2);
  EXPECT_LT(small->mass, 3);
  expectKept(before, vx, vy);
}

TEST_F(CollisionsTest, FullSceneMakesDustOnly) {
  const BodyPtr big = add("Big", false, 6, 0), small = add("Small", false, 3, 1.5, 0, -12, 0);
  while (scene.bodies.size() < Scene::MAX_BODIES - 2) add("Far", false, 0.001, 1e5);
  // What would have been debris is lost as dust, so the survivor stays below 6 + 3 = 9.
  scene.collide(big, small);
  scene.prune();
  EXPECT_EQ(debris(), 0);
  EXPECT_LT(big->mass, 9);
}

TEST_F(CollisionsTest, StarsMergeByWhatTheyAre) {
  struct Pair {
    int state;
    double mass;  // of each
    const char* toast;
    bool survives, hole;
  };
  // The pairs sit on both sides of each limit: white dwarfs explode from 4000 together, leaving
  // neither, and neutron stars become a hole from 12000.
  for (const Pair& pair : {Pair{Body::NORMAL, 9000, "Stellar collision!", true, false},
                           {Body::WHITE_DWARF, 1999, "Stellar collision!", true, false},
                           {Body::WHITE_DWARF, 2000, "Type Ia SUPERNOVA!", false, false},
                           {Body::NEUTRON_STAR, 5999, "KILONOVA!", true, false},
                           {Body::NEUTRON_STAR, 6000, "KILONOVA!", true, true}}) {
    SCOPED_TRACE(pair.mass);
    scene.clearScene();
    toasts.clear();
    const BodyPtr a = add("A", true, pair.mass, 0), b = add("B", true, pair.mass, 1, 0, -500, 0);
    a->starState = b->starState = pair.state;
    scene.collide(a, b);
    // Only the text up to the first exclamation mark counts, since names may follow it.
    EXPECT_EQ(toasts.front().substr(0, toasts.front().find('!') + 1), pair.toast);
    EXPECT_EQ(a->alive, pair.survives);
    EXPECT_EQ(a->blackHole, pair.hole);
    EXPECT_FALSE(b->alive);
  }
}

TEST_F(CollisionsTest, TidesTearLooseWorldsOnly) {
  add("Star", true, 20000, 0);
  // Only this one is both of type 7 and heavy enough. Rocky lacks the type, the pebble the mass,
  // and the dwarf is a star.
  add("Giant", false, 5, 60, 0, 0, 18)->setType(7);
  add("Rocky", false, 5, 0, -60, 18, 0);
  add("Pebble", false, 0.01, -60, 0, 0, -18)->setType(7);
  add("Dwarf", true, 600, 0, 60);
  scene.step(0.001);
  EXPECT_EQ(gone, std::vector<std::string>{"Giant"});
  EXPECT_EQ(debris(), 7);
  // The seven fragments hold nine tenths of the giant, 4.5 of 5; the rest is lost.
  EXPECT_NEAR(totals().mass, 20000 + 0.9 * 5 + 5 + 0.01 + 600, 1e-9);
}

TEST_F(CollisionsTest, CraftCrashUnlessOnRails) {
  // A world of 1000 has the radius 0.5 * 10 = 5, so the probe at 4.9 is inside it and the station
  // at 5.1 is not.
  const BodyPtr world = add("World", false, 1000, 0), craft = add("Probe", false, 1e-6, 4.9);
  const BodyPtr above = add("Station", false, 1e-6, 0, 5.1);
  craft->craftKind = above->craftKind = 1;
  rails = true;
  scene.step(1e-6);
  EXPECT_TRUE(gone.empty());
  rails = false;
  scene.step(1e-6);
  EXPECT_EQ(gone, std::vector<std::string>{"Probe"});
  EXPECT_EQ(toasts, std::vector<std::string>{"Probe crashed into World"});
  // The comparison is exact, so not even the probe's 1e-6 may be added to the world.
  EXPECT_EQ(world->mass, 1000);
}

TEST_F(CollisionsTest, BodiesKilledOutsideLeaveTheScene) {
  add("Star", true, 20000, 0);
  add("Merged", true, 20000, 500)->alive = false;
  const BodyPtr planet = add("Planet", false, 1, 400);
  scene.advance(0.16, BALANCED);
  EXPECT_EQ(scene.bodies.size(), 2u);
  // The dead star is 100 away and the living one 400, so it would pull sixteen times as hard the
  // other way. A negative speed shows that it left before it could.
  EXPECT_LT(planet->vx, 0) << "the dead still attract";
}

}  // namespace

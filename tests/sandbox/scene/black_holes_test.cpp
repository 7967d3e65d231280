/*
 * Checks how black holes take in other bodies: at once in a collision, or slowly once a body is
 * captured, which fallInto marks until the hole has swallowed it or is gone. Each test sets up a
 * few bodies, steps the scene and reads masses, marks and toasts.
 */
#include "sandbox/scene_fixture.h"

namespace {

class BlackHolesTest : public SceneTest {};

TEST_F(BlackHolesTest, AlwaysSwallowEvenWhatIsHeavier) {
  const BodyPtr hole = addHole(25000, 0), star = add("Star", true, 35000, 20);
  scene.collide(star, hole);
  EXPECT_FALSE(star->alive);
  EXPECT_TRUE(hole->alive && hole->blackHole);
  EXPECT_DOUBLE_EQ(hole->mass, 60000);
}

TEST_F(BlackHolesTest, CaptureAndConsumeStars) {
  const BodyPtr hole = addHole(60000, 0), star = add("Star", true, 1000, 20, 0, 0, 50);
  const BodyPtr comet = add("Comet", false, 0.01, 0, 14, 60, 0);
  comet->small = true;
  const Totals before = totals();
  scene.step(0.001);
  EXPECT_EQ(star->fallInto, hole);
  EXPECT_EQ(comet->fallInto, hole);
  EXPECT_EQ(toasts, std::vector<std::string>{"Star is being torn apart by Hole!"});

  scene.advance(14.5, BALANCED);
  EXPECT_EQ(scene.bodies, std::vector{hole});
  EXPECT_DOUBLE_EQ(hole->mass, before.mass);
  // The hole was at rest, so its momentum at the end is what the star brought: 1000 times 50,
  // within a thousandth.
  EXPECT_NEAR(hole->mass * hole->vy, before.py, 1e-3 * before.py);
  EXPECT_GT(hole->feedGlow, 1);
  EXPECT_EQ(toasts.back(), "Hole swallowed Star");
}

TEST_F(BlackHolesTest, DeadHoleReleasesItsPrey) {
  addHole(60000, 0);
  const BodyPtr star = add("Star", true, 1000, 20, 0, 0, 50);
  const double radius = star->radius;
  scene.advance(2, BALANCED);
  EXPECT_LT(star->radius, radius);
  // The hole was added first and so has index 0.
  scene.removeBody(0);
  scene.step(0.01);
  EXPECT_EQ(star->fallInto, nullptr);
  EXPECT_EQ(star->radius, radius);
}

TEST_F(BlackHolesTest, SpareParkedCraftAndTheHeavy) {
  addHole(60000, 0);
  // Half of the hole's 60000 is 30000, so this star is just too heavy to be captured.
  const BodyPtr craft = add("Station", false, 1e-6, 12), star = add("Star", true, 30001, 0, 20);
  craft->craftKind = 1;
  rails = true;
  scene.step(1e-6);
  EXPECT_EQ(craft->fallInto, nullptr);
  EXPECT_EQ(star->fallInto, nullptr) << "more than half the hole's mass";
  rails = false;
  scene.step(1e-6);
  EXPECT_NE(craft->fallInto, nullptr);
}

}  // namespace

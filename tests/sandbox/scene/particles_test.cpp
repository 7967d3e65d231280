/*
 * Covers the short-lived things of a scene: the fixed pool of particles, and the flashes kept in
 * fx. Particles are told apart by their x or color, since their slots may change as others die.
 */
#include "sandbox/scene_fixture.h"

namespace {

class ParticlesTest : public SceneTest {};

TEST_F(ParticlesTest, FullPoolTakesTheOldestSlots) {
  for (int i = 0; i < Particles::MAX + 2; ++i) scene.addParticle(0, i, 0, 0, 0, 1);
  EXPECT_EQ(scene.particles.count, Particles::MAX);
  // Each x is the number of the call that wrote it, so the last two calls are seen to have gone to
  // slots 0 and 1, while slot 2 keeps its first value.
  EXPECT_EQ(scene.particles.x[0], Particles::MAX);
  EXPECT_EQ(scene.particles.x[1], Particles::MAX + 1);
  EXPECT_EQ(scene.particles.x[2], 2);
}

TEST_F(ParticlesTest, DieOfAgeOrInsideABody) {
  add("Star", true, 20000, 0);
  scene.addParticle(1, 10, 0, 0, 0, 10);
  // A life of about 0.022 lasts through one update but not two.
  scene.addParticle(2, 500, 0, 0, 0, 2 / 90.0f);
  scene.addParticle(3, 500, 0, 0, 0, 10);
  scene.updateParticles(0.16);
  ASSERT_EQ(scene.particles.count, 2);
  EXPECT_LT(scene.particles.x[1], 500) << "the star attracts it";
  scene.updateParticles(0.16);
  ASSERT_EQ(scene.particles.count, 1);
  EXPECT_EQ(scene.particles.color[0], 3u);
}

TEST_F(ParticlesTest, FlashesLastTheirTimeAndAreNumbers) {
  scene.addFx(0, true, NAN, 0, 1, 1);
  scene.addFx(0, true, 0, INFINITY, 1, 1);
  scene.addFx(0, true, 0, 0, NAN, 1);
  EXPECT_TRUE(scene.fx.empty());
  scene.addFx(0, true, 0, 0, 5, 0.6f);
  // At 60 frames a second, 0.6 seconds are 36 frames: the flash is still there after 35 and gone
  // after the next.
  for (int frame = 1; frame < 36; ++frame) scene.ageEffects();
  EXPECT_EQ(scene.fx.size(), 1u);
  scene.ageEffects();
  EXPECT_TRUE(scene.fx.empty());
}

TEST_F(ParticlesTest, TheFlashOfAnImpactStaysWithTheWorld) {
  const BodyPtr world = add("World", false, 5, 100), rock = add("Rock", false, 0.01, 100 + world->radius);
  scene.collide(world, rock);
  ASSERT_FALSE(scene.fx.empty());
  for (const Fx& flash : scene.fx) EXPECT_EQ(flash.on, world);
}

}  // namespace

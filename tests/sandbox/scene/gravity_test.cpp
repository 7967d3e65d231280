/*
 * Checks the pull between bodies and on particles against a plain reference form, bit for bit, and
 * then watches whole runs of the scene: an orbit, the limit on substeps, the removal of unusable
 * bodies, and wind and well. Bodies are added to the fixture's scene first; then
 * computeAccelerations() fills ax and ay once, or advance() carries time on. Random bodies come
 * from fixed seeds, so a failure repeats exactly.
 */
#include "sandbox/scene/gravity.h"

#include <numbers>
#include <utility>

#include "sandbox/plain_gravity.h"
#include "sandbox/scene_fixture.h"

namespace {

class GravityTest : public SceneTest {
 protected:
  // Bodies of every kind, some of them close together.
  void fill(int count) {
    // The generator starts afresh with each call, so the 2 bodies of a short fill are also the
    // first 2 of a longer one.
    Random rng(3);
    for (int i = 0; i < count; ++i) {
      const double x = 300 * rng.nextGaussian();
      const double y = 300 * rng.nextGaussian();
      const double vx = 5 * rng.nextGaussian();
      const double vy = 5 * rng.nextGaussian();
      // The exponential keeps each mass above zero and spreads it widely: a draw of 1 gives about
      // 7.4, a draw of -2 about 0.018.
      const BodyPtr body = add("Rock", false, std::exp(2 * rng.nextGaussian()), x, y, vx, vy);
      body->small = rng.nextInt(3) > 0;
      body->mutualCollide = rng.nextBoolean();
      body->spawnGroup = rng.nextInt(3);
      body->age = 3 * rng.nextDouble();
      if (rng.nextInt(20) == 0) body->fallInto = scene.bodies.front();
    }
  }
  std::vector<std::pair<double, double>> accelerations() const {
    std::vector<std::pair<double, double>> out;
    for (const auto& body : scene.bodies) out.emplace_back(body->ax, body->ay);
    return out;
  }
};

TEST_F(GravityTest, PackedSweepEqualsTheDefinition) {
  for (const int count : {1, 2, 7, 61}) {
    scene.clearScene();
    fill(count);
    const double bound = plainGravity(scene.bodies);
    // The copy has to be taken here, because computeAccelerations() writes to the same ax and ay.
    // The comparison is exact, so even a different order of summing could fail it.
    const auto expected = accelerations();
    scene.computeAccelerations();
    EXPECT_EQ(accelerations(), expected) << count;
    EXPECT_EQ(scene.stepBound, bound) << count;
  }
}

TEST_F(GravityTest, EveryProcessorGetsTheSameBits) {
  if (!laneGravity()) GTEST_SKIP() << "this processor has the plain form only";
  PairSweep plain;
  Random rng(8);
  plain.clear(50);
  for (int i = 0; i < 50; ++i) {
    const double x = 50 * rng.nextGaussian();
    const double y = 50 * rng.nextGaussian();
    plain.add(PairSweep::Kind(rng.nextInt(PairSweep::KINDS)), x, y, 1 + i, 8);
  }
  // Both forms need the same untouched input, so the copy is made before either has run.
  PairSweep lanes = plain;
  PLAIN_GRAVITY.pairs(plain);
  laneGravity()->pairs(lanes);
  // Without at least one near pair, the next comparison would only match two empty lists.
  EXPECT_FALSE(plain.near.empty());
  EXPECT_EQ(lanes.near, plain.near);
  // Only the first 50 entries belong to bodies; anything beyond them is cut off before comparing.
  plain.ax.resize(50), lanes.ax.resize(50);
  EXPECT_EQ(lanes.ax, plain.ax);

  for (int i = 0; i < 48; ++i) scene.addParticle(0, i, -i, 0, 0, 1);
  Particles other = scene.particles;
  const Pull pull{10, -12, 300, 1, 20};
  PLAIN_GRAVITY.particles(pull, scene.particles);
  laneGravity()->particles(pull, other);
  EXPECT_EQ(other.ax, scene.particles.ax);
  EXPECT_EQ(other.life, scene.particles.life);
}

TEST_F(GravityTest, CircularOrbitKeepsItsPeriodAndRadius) {
  const BodyPtr star = add("Star", true, 20000, 0);
  const BodyPtr planet = scene.orbiter(star, "Planet", 0, false, 150, 6, scene.rng);
  scene.zeroMomentum();
  const auto angle = [&] { return std::atan2(planet->y - star->y, planet->x - star->x); };
  double turned = 0, last = angle();
  while (turned < 100 * 2 * std::numbers::pi) {
    scene.advance(0.16, BALANCED);
    const double now = angle();
    // The angle jumps from pi to -pi once a turn. From 3.1 to -3.1 the plain difference is -6.2,
    // which remainder() turns into the true small step of 0.083.
    turned += std::remainder(now - last, 2 * std::numbers::pi);
    last = now;
    ASSERT_NEAR(std::hypot(planet->x - star->x, planet->y - star->y), 150, 0.0002);
  }
  // Time per radian times 2 pi is the mean period over the hundred turns. With a gravitational
  // constant of 1, theory gives 2 pi * sqrt(150^3 / 20006) = 81.61, the planet's own mass of 6
  // included.
  EXPECT_NEAR(scene.time / turned * 2 * std::numbers::pi, 81.61, 0.005);
}

TEST_F(GravityTest, BudgetLimitsSubstepsButNotTime) {
  add("A", true, 30000, -4);
  add("B", true, 30000, 4, 0, 0, 50);  // too close for steps of any size
  for (int i = 0; i < 98; ++i) add("Rock", false, 1, 100 + 10 * i);
  double told = 0;
  scene.advance(2.56, BALANCED, [&told](double h) { told += h; });
  // There are 100 bodies, and 100 * 100 pairs go into the budget of 700000 exactly 70 times.
  EXPECT_LE(scene.lastSubsteps, 70);
  EXPECT_NEAR(scene.time, 2.56, 1e-9);
  // The callback hears the length of each substep, and these have to add up to the whole frame
  // although the budget made them coarser.
  EXPECT_NEAR(told, 2.56, 1e-9);
}

TEST_F(GravityTest, WhatIsNoNumberOrTooFarLeavesAlone) {
  add("Star", true, 20000, 0);
  add("Broken", false, 1, 50)->vx = NAN;
  add("Lost", false, 1, 1000000.5);
  const BodyPtr edge = add("Edge", false, 1, 999999);
  scene.advance(0.16, BALANCED);
  EXPECT_EQ(gone, (std::vector<std::string>{"Broken", "Lost"}));
  ASSERT_EQ(scene.bodies.size(), 2u);
  // A NaN that took part in the pull would have spread to the other bodies, so a finite speed here
  // shows that Broken went in time.
  EXPECT_TRUE(std::isfinite(edge->vx));
}

TEST_F(GravityTest, ToolsPullAndBlow) {
  const BodyPtr star = add("Star", true, 20000, 0);
  const BodyPtr dust = add("Dust", false, 0.001, 1000), rock = add("Rock", false, 10, 1000, 1);
  scene.windStar = star;
  scene.computeAccelerations();
  // The star lies on the negative side, so a positive ax means the wind outweighs its pull on the
  // dust.
  EXPECT_GT(dust->ax, 0);
  EXPECT_LT(rock->ax, 0) << "too heavy for the wind";
  // The wind goes first, so that what is measured next comes from the well and the bodies alone.
  scene.windStar = nullptr;
  scene.well = {true, 1e6, 1000, 500};
  scene.computeAccelerations();
  EXPECT_GT(dust->ay, 1);
  EXPECT_GT(star->ay, 0);
}

}  // namespace

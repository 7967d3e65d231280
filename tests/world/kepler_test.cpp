/*
 * Moves a body around a mass with kepler and checks that a circle closes, that a path can be run
 * backwards, and that a fall into the centre is reported by false.
 */
#include "world/kepler.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

constexpr double MASS = 8000, RADIUS = 120;
// Kepler's third law: 120^3 / 8000 is 216, and 2 * pi * sqrt(216) is about 92.3.
const double PERIOD = 2 * std::numbers::pi * std::sqrt(RADIUS * RADIUS * RADIUS / MASS);

OrbitState circular() { return {RADIUS, 0, 0, std::sqrt(MASS / RADIUS)}; }

TEST(Kepler, ClosesACircleInAsManyStepsAsItNeeds) {
  EXPECT_NEAR(PERIOD / keplerStep(circular(), MASS), 1571, 1);
  OrbitState s = circular();
  ASSERT_TRUE(kepler(s, MASS, PERIOD));
  EXPECT_LT((s - circular()).distance(), 0.00004 * RADIUS);
  EXPECT_NEAR(s.distance(), RADIUS, 1e-10 * RADIUS);
}

TEST(Kepler, RunsBackTheWayItCame) {
  const OrbitState start{200, 30, -4, 6};
  OrbitState s = start;
  kepler(s, MASS, 40);
  kepler(s, MASS, -40);
  EXPECT_LT((s - start).distance(), 1e-3);
}

TEST(Kepler, AStraightFallEnds) {
  OrbitState s{50, 0, 0, 0};
  EXPECT_FALSE(kepler(s, MASS, 1000));
  EXPECT_TRUE(std::isfinite(s.x + s.vx));
  // Starts in the centre itself, at distance zero.
  OrbitState there{0, 0, 1, 1};
  EXPECT_FALSE(kepler(there, MASS, 1));
}

}  // namespace

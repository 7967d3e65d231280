#include "civ/view/traffic/shuttle_schedule.h"

#include <gtest/gtest.h>

namespace {

// Other programs of the same game fly them alike.
TEST(ShuttleSchedule, FliesAsEverywhere) {
  const ShuttleRhythm rhythm = ShuttleRhythm::of(int64_t(1358966791) * 16);
  EXPECT_NEAR(rhythm.flight, 5.6569, 1e-4);
  EXPECT_NEAR(rhythm.half, 9.1392, 1e-4);
  EXPECT_NEAR(rhythm.offset, 0.2970, 1e-4);
}

TEST(ShuttleSchedule, LeadsAroundTheStar) {
  Body star("Sun", 0, true, 0, 0, 0, 0, 20000);
  const ShuttleGroup group{.key = 160,
                           .count = 2,
                           .first = {.x = -100, .y = 0.01},
                           .second = {.x = 100, .y = 0.01},
                           .clearFirst = 1,
                           .clearSecond = 1,
                           .star = &star};
  for (int ship = 0; ship < 2; ++ship) {
    const ShuttleTrip trip = group.trip(ship, 3);
    for (double t = 0; t <= 1; t += 0.01) {
      const Vec2d p = trip.at(t);
      EXPECT_GT(std::hypot(p.x, p.y), star.radius);
    }
  }
}

}  // namespace

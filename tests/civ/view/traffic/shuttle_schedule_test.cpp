/*
 * Checks the timetable of shuttles, which follows from a key and the time alone, and the path of a
 * trip. A rhythm splits each round into two halves, out and back, each a flight followed by a
 * wait.
 */
#include "civ/view/traffic/shuttle_schedule.h"

#include <gtest/gtest.h>

namespace {

// Other players' copies fly them alike.
TEST(ShuttleSchedule, FliesAsEverywhere) {
  const ShuttleRhythm rhythm = ShuttleRhythm::of(int64_t(1358966791) * 16);
  EXPECT_NEAR(rhythm.flight, 5.6569, 1e-4);
  EXPECT_NEAR(rhythm.half, 9.1392, 1e-4);
  EXPECT_NEAR(rhythm.offset, 0.2970, 1e-4);
}

TEST(ShuttleSchedule, FliesOutWaitsAndComesBack) {
  const ShuttleRhythm rhythm = ShuttleRhythm::of(4711);
  // Taking off the offset lands on the start of an outward half. Six is even; an odd number of
  // halves would begin with the way back.
  const double start = 6 * rhythm.half - rhythm.offset, flight = rhythm.flight, half = rhythm.half;
  struct Case {
    double after;
    bool back, flying;
    double progress;
  };
  for (const auto& [after, back, flying, progress] : {Case{flight / 4, false, true, 0.25},
                                                      {(flight + half) / 2, false, false, 1},
                                                      {half + flight / 2, true, true, 0.5},
                                                      {half + (flight + half) / 2, true, false, 1}}) {
    const ShuttleRhythm::Moment moment = rhythm.at(start + after);
    EXPECT_EQ(moment.back, back) << after;
    EXPECT_EQ(moment.flying, flying) << after;
    EXPECT_NEAR(moment.progress, progress, 1e-6) << after;
  }
}

// The ends lie on opposite sides with y at 0.01, so a straight line would run almost through the
// star's middle. Both ships have to bend around it.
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

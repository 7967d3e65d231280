/*
 * Feeds made-up times and day counts to PaceClock and SlowTime and checks what they answer. The
 * times are set by hand, so no test waits for a real clock. Both are stateful: an answer depends
 * on the calls before it, so their order counts.
 */
#include "net/game/pace_clock.h"

#include <gtest/gtest.h>

#include "net/game/slow_time.h"

namespace {

constexpr int64_t FRAME = 1'000'000'000 / 60;

TEST(PaceClock, ALongFrameMovesFurther) {
  PaceClock clock;
  int64_t now = 1;
  EXPECT_EQ(clock.frameScale(now), 1);
  for (int i = 0; i < 50; ++i) clock.frameScale(now += FRAME);
  EXPECT_NEAR(clock.scale(), 1, 1e-6);
  EXPECT_NEAR(clock.frameScale(now += 3 * FRAME), 3, 1e-6);        // at once
  // A quarter of the way from 3 to 3.3: 3 + 0.3 / 4 = 3.075.
  EXPECT_NEAR(clock.frameScale(now += 3.3 * FRAME), 3.075, 1e-3);  // little by little
  EXPECT_EQ(clock.frameScale(now += 40 * FRAME), 1);               // nobody watched
}

// Days passed here and at the host, per snapshot.
double paceAfter(double local, double host, int snapshots) {
  PaceClock clock;
  double day = 0;
  for (int i = 0; i < snapshots; ++i) {
    // The factor feeds back into the local days, so it settles at host / local: 1 / 0.5 = 2.
    clock.passed(local * clock.factor());
    clock.compare({.speed = 3, .day = day += host, .unsteady = false}, 1 + i * 1000);
  }
  return clock.factor();
}

TEST(PaceClock, AGuestKeepsItsHostsPace) {
  EXPECT_NEAR(paceAfter(1, 1, 20), 1, 1e-9);
  EXPECT_NEAR(paceAfter(0.5, 1, 40), 2, 0.05);
  EXPECT_NEAR(paceAfter(2, 1, 40), 0.5, 0.05);
  // Catching up would take a factor of 1000; it stops at 4.
  EXPECT_EQ(paceAfter(0.001, 1, 100), 4);
}

TEST(PaceClock, NothingIsMeasuredAcrossAChangeOfSpeed) {
  PaceClock clock;
  for (int i = 0; i < 20; ++i) {
    clock.passed(1);
    clock.compare({.speed = i % 2, .day = 3.0 * i, .unsteady = false}, 1 + i * 1000);
  }
  EXPECT_EQ(clock.factor(), 1);
}

TEST(SlowTime, LastsForSomeMinutesAndIsToldOnce) {
  SlowTime time;
  int told = 0;
  for (int second = 0; second < 600; ++second) {
    const int64_t now = 1000 * second;
    time.aims(second % 9 > 0, now);  // lets go for a moment again and again
    // Aiming starts at second 1, and 180 seconds later it is over.
    EXPECT_EQ(time.slows(now), second % 9 > 0 && second < 181) << second;
    told += time.tells(now);
  }
  EXPECT_EQ(told, 1);
  time.aims(false, 600'000);
  time.aims(true, 620'000);
  EXPECT_TRUE(time.slows(620'000));
}

}  // namespace

/*
 * Checks how the view carries the calendar past midnight, and what it leaves undone when its
 * session may not decide. A tick moves the clock by scene time, and each midnight passed runs the
 * daily rules on the Civ. The second test swaps the session in the middle, so that the same kind
 * of news meets both a guest and a player alone.
 */
#include <gtest/gtest.h>

#include "civ/view/events/news.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud_fixture.h"
#include "world/day.h"

namespace {

struct Guest : NoSession {
  bool live() const override { return true; }
  bool ownsGalaxy() const override { return false; }
  bool decides() const override { return false; }
  bool mayChangeTime() const override { return false; }
};

class DaysTest : public CivGameTest {
 protected:
  SimView& sim() { return run->view; }
};

TEST_F(DaysTest, TheCalendarGoesOnWhereItWasSaved) {
  civ().day = 7.9;
  Vessel& ship = civ().vessels.emplace_back();
  ship.home = ship.target = civ().homeSys;
  ship.state = Vessel::OUTBOUND;
  ship.timer = ship.legDays = 5;
  // From 7.9 to 7.95 no day ends, so the timer holds. The next tick leads to 8.05: one day off the
  // timer, and 0.05 since midnight.
  view->tick(0.05 * World::DAY);
  EXPECT_EQ(ship.timer, 5);
  view->tick(0.1 * World::DAY);  // past midnight
  EXPECT_EQ(ship.timer, 4);
  EXPECT_NEAR(view->sinceMidnight(), 0.05, 1e-9);
}

TEST_F(DaysTest, AGuestThrowsNoDiceAndLeavesTheClockAlone) {
  const SessionPtr alone = std::exchange(sim().session, std::make_shared<Guest>());
  const double day = civ().day;
  const auto stocks = civ().res;
  civ().rivalsPlaced = false;
  civ().traders.clear();
  sim().paused = false;
  sim().options.eventActions[2] = Options::PAUSE;
  view->tick(3 * World::DAY);
  view->news->publish({.headline = "COLLISION COURSE", .text = "Two stars meet", .grade = Message::CRISIS});
  // Three days pass on the clock, but none of their daily rules may touch the Civ.
  EXPECT_NEAR(civ().day, day + 3, 1e-9);
  EXPECT_EQ(civ().res, stocks);
  EXPECT_FALSE(civ().rivalsPlaced);
  EXPECT_TRUE(civ().traders.empty());
  EXPECT_FALSE(sim().paused);

  sim().session = alone;
  view->news->publish(
      {.headline = "A GIANT IS DYING", .text = "Its core gives way", .grade = Message::CRISIS});
  EXPECT_TRUE(sim().paused);
  EXPECT_EQ(view->hub->feed.size(), 2u);
}

}  // namespace

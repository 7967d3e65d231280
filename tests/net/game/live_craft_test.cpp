/*
 * Checks that followRecords() brings the bodies of the scene into line with craft records that
 * other players have changed. Each test edits a record or a body, calls it and compares the two; a
 * record's place is measured from its world, so the body is expected at the world's place plus the
 * record's.
 */
#include "net/game/live_craft.h"

#include "civ/view/hud_fixture.h"

namespace {

class LiveCraftTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    body = station(*homeWorld());
    // Makes the record for the new station, so craft[0] exists only after this.
    view->syncCrafts();
    record = civ().craft[0];
  }

  BodyPtr body;
  Civ::CraftPtr record;
};

TEST_F(LiveCraftTest, BodiesFollowWhatOthersDid) {
  EXPECT_TRUE(followRecords(*view, true).empty());
  EXPECT_EQ(record->live.lock(), body);

  record->x *= 2;  // burned by another player
  record->y *= 2;
  followRecords(*view, true);
  EXPECT_NEAR(body->x, homeWorld()->x + record->x, 1e-9);

  const auto launched = std::make_shared<CraftRec>(*record);
  launched->name = "Station 2b";
  // The copied record still points to the first craft's body; without this it would seem to have
  // one already.
  launched->live.reset();
  civ().craft.push_back(launched);
  followRecords(*view, true);
  ASSERT_TRUE(launched->live.lock());

  const auto arrived = std::make_shared<CraftRec>(*launched);
  arrived->name = "Station 3b";
  arrived->live.reset();
  arrived->x = arrived->y = 0;  // as it comes from another star
  civ().craft.push_back(arrived);
  followRecords(*view, true);
  ASSERT_TRUE(arrived->live.lock());
  // An offset of zero would be the middle of the world, so a place away from it must have been
  // found.
  EXPECT_GT(std::hypot(arrived->x, arrived->y), 1);
  std::erase(civ().craft, arrived);

  launched->sys = civ().homeSys + 1;
  std::erase(civ().craft, record);
  followRecords(*view, true);
  run->steps(2);
  EXPECT_FALSE(body->alive);
  EXPECT_FALSE(launched->live.lock());
  EXPECT_EQ(civ().craft, std::vector{launched});
}

TEST_F(LiveCraftTest, WhatAnotherPlayerParkedAtAWormholeStaysThere) {
  const auto mouth = std::make_shared<Body>("Wormhole to Vega", 0, false, 500, 0, 0, 0, 1e-7);
  run->view.worm.body = mouth;
  // The record names the wormhole, yet its place is still measured from the home world.
  record->world = mouth->name;
  record->x *= 3;
  followRecords(*view, true);
  EXPECT_NEAR(body->x, homeWorld()->x + record->x, 1e-9);
  EXPECT_TRUE(view->flight->atMouth(*record));
}

// A snapshot is always a little late; only what is far from its way is put back.
TEST_F(LiveCraftTest, NothingJumpsWhereOthersSteer) {
  const double x = body->x;
  const auto turnRecord = [this](double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    // Keeps the old values, as the new y needs the x from before the turn.
    const FlightState at{record->x, record->y, record->vx, record->vy};
    record->x = at.x * c - at.y * s;
    record->y = at.x * s + at.y * c;
    record->vx = at.vx * c - at.vy * s;
    record->vy = at.vx * s + at.vy * c;
  };
  turnRecord(0.3);
  EXPECT_TRUE(followRecords(*view, false).empty());
  EXPECT_EQ(body->x, x);
  // The turns add up to 1.8, too far to be lateness, while 0.3 alone left the body where it was.
  turnRecord(1.5);
  followRecords(*view, false);
  EXPECT_NEAR(body->x, homeWorld()->x + record->x, 1e-9);
}

TEST_F(LiveCraftTest, CraftThatOthersBrakedIntoOrbitStaysToo) {
  view->flight->unrail(*body);
  // Only the body leaves; the record still has its orbit, and that must win.
  body->x += 4;  // on its way past
  body->vy += 3;
  EXPECT_TRUE(followRecords(*view, false).empty());
  EXPECT_NEAR(body->x, homeWorld()->x + record->x, 1e-9);
  run->steps(2);
  EXPECT_TRUE(view->flight->railed(*body));
}

}  // namespace

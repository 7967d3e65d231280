/*
 * Checks how a player's scene follows the lists of bodies sent by another. now() writes the scene
 * as such a list; a test then alters the scene, hands the list to receive() and calls smooth()
 * step by step to see the difference shrink. Other tests cover bodies that appear or vanish, lists
 * that are out of date, and reading and splitting the text.
 */
#include "net/game/body_sync.h"

#include "civ/view/hud_fixture.h"
#include "net/game/body_match.h"
#include "sandbox/saves/stored_systems.h"

namespace {

class BodySyncTest : public CivGameTest {
 protected:
  void SetUp() override {
    // The base must be set up first, since run and view are used right after.
    CivGameTest::SetUp();
    scene().time = 10;
    run->view.paused = false;
    sync = std::make_unique<BodySync>(*view);
    // The search result is used unchecked, so the home world needs a moon.
    moon = *std::ranges::find_if(
        scene().bodies, [this](const BodyPtr& b) { return planetOf(scene().bodies, *b) == homeWorld(); });
  }
  Scene& scene() { return run->view.scene; }
  SystemBodies now(bool snap = false) {
    return {view->shownSystem(), scene().time, snap, bodiesText(scene().bodies)};
  }

  std::unique_ptr<BodySync> sync;
  BodyPtr moon;
};

TEST_F(BodySyncTest, ASmallDifferenceGoesAwayUnseen) {
  const SystemBodies theirs = now();
  const BodyPtr world = homeWorld();
  const double x = world->x, between = world->x - moon->x;
  world->x += 2;
  moon->x += 2;
  sync->receive(theirs);
  // Receiving doesn't move anything yet; the gap is worked off by smooth(), 7% a step. From 2 it
  // goes to 1.86 after one step and to next to nothing after 301.
  EXPECT_NEAR(world->x, x + 2, 1e-9);
  sync->smooth(1);
  EXPECT_NEAR(world->x, x + 2 * 0.93, 0.01);
  for (int i = 0; i < 300; ++i) sync->smooth(1);
  EXPECT_NEAR(world->x, x, 0.001);
  EXPECT_NEAR(world->x - moon->x, between, 0.01);
}

TEST_F(BodySyncTest, AMoonCatchesUpOnItsOrbit) {
  const BodyPtr world = homeWorld();
  const SystemBodies theirs = now();
  // The moon's place and speed relative to its world are turned by 0.3 radians. Turning leaves the
  // distance as it was, so the distance must hold at every step while the moon catches up.
  const FlightState about = FlightState::of(*world), was = FlightState::of(*moon) - about;
  const double c = std::cos(0.3), s = std::sin(0.3);
  (about + FlightState{was.x * c - was.y * s, was.x * s + was.y * c, was.vx * c - was.vy * s,
                       was.vx * s + was.vy * c})
      .apply(*moon);
  sync->receive(theirs);
  for (int i = 0; i < 200; ++i) {
    sync->smooth(1);
    const FlightState at = FlightState::of(*moon) - FlightState::of(*world);
    EXPECT_NEAR(at.distance(), was.distance(), 0.02 * was.distance());
  }
  EXPECT_NEAR((FlightState::of(*moon) - about - was).distance(), 0, 0.01);
}

TEST_F(BodySyncTest, BodiesComeAndGo) {
  const BodyPtr gone = neighbour();
  const SystemBodies whole = now(true);
  // removeBody() takes an index, hence the subtraction. The full list has to be written before
  // this and the shorter one after it.
  scene().removeBody(size_t(std::ranges::find(scene().bodies, gone) - scene().bodies.begin()));
  const SystemBodies without = now(true);
  sync->receive(whole);
  EXPECT_TRUE(view->find(gone->name));
  sync->receive(without);
  run->steps();
  EXPECT_FALSE(view->find(gone->name));
}

// The list is older than what is on show; both belong to one motion.
TEST_F(BodySyncTest, AnOldListIsCarriedOn) {
  const SystemBodies theirs = now();
  // Twenty steps of 0.005 put the scene 0.1 ahead of the list. Fifty smoothing steps would close
  // about 97% of a gap, so the bodies stay put only if the list is brought up to the scene's time.
  for (int i = 0; i < 20; ++i) scene().advance(0.005, 1e6);
  std::vector<FlightState> places;
  for (const BodyPtr& b : scene().bodies) places.push_back(FlightState::of(*b));
  sync->receive(theirs);
  for (int i = 0; i < 50; ++i) sync->smooth(1);
  for (size_t i = 0; i < places.size(); ++i)
    EXPECT_LT((FlightState::of(*scene().bodies[i]) - places[i]).distance(), 0.03) << scene().bodies[i]->name;
}

TEST_F(BodySyncTest, OnlySoundBodiesAreRead) {
  SystemBodies bodies = now();
  const std::string text = bodies.text();
  EXPECT_EQ(SystemBodies::read(text)->lines, bodies.lines);
  // A header without one readable body is refused, but a bad line among good ones is merely
  // skipped.
  EXPECT_FALSE(SystemBodies::read("3\t1.0\t1\n"));
  EXPECT_FALSE(SystemBodies::read("3\t1.0\t1\nnonsense\n"));
  EXPECT_EQ(SystemBodies::read("3\t1.0\t1\nnonsense\n" + bodies.lines)->lines, bodies.lines);

  std::vector<SystemBodies> systems(5000, bodies);
  size_t count = 0;
  for (const std::string& message : savedTexts(systems)) {
    // A message may hold 2 MiB, so 5000 systems are split up, and none may get lost between
    // messages.
    EXPECT_LE(message.size(), size_t(2) << 20);
    count += readSaved(message).size();
  }
  EXPECT_EQ(count, systems.size());
}

}  // namespace

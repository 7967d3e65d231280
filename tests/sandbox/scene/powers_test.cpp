// The powers as a hand uses them, in the classic scenes.
#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>

#include "sandbox/game_fixture.h"

namespace {

// These are the numbers that setMode() takes; those of the scenes below go to loadPreset().
enum ToolId { FLING = 1, PLANET = 2, WELL = 6, DETONATE = 8, STABILIZE = 9 };
enum Scenes { SOLAR_SYSTEM, BINARY_STARS };

class PowersTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    run.emplace(home);
    show(SOLAR_SYSTEM);
  }
  // The seed is set before the preset is loaded, so whatever the preset draws at random is the
  // same in each test. The step at the end lets one frame pass before a test reads positions on
  // the screen.
  void show(int scene) {
    v().openSandbox();
    v().scene.rng.setSeed(5);
    v().loadPreset(scene);
    v().hudHidden = true;  // no control covers a body
    run->steps();
  }
  SimView& v() { return run->view; }
  // The name has to be in the scene, since the result of the search is dereferenced without a
  // check. The pointer returned keeps the body readable even after the scene has dropped it.
  BodyPtr find(std::string_view name) {
    const auto& bodies = v().scene.bodies;
    return *std::ranges::find(bodies, name, [](const auto& b) { return std::string_view(b->name); });
  }
  void touch(int action, float x, float y) { v().onTouchEvent(MotionEvent::pointer(action, x, y)); }
  void tap(const Body& b) {
    // The place is worked out once for both events, so the finger lifts where it came down even if
    // the first event moves the body or the camera.
    const float x = v().camera.wx(b.x), y = v().camera.wy(b.y);
    touch(MotionEvent::DOWN, x, y);
    touch(MotionEvent::UP, x, y);
  }
  // The fingers lie on one level, half to the left and half to the right of x, so (x, y) is the
  // middle of the pinch and 2 * half its width.
  void twoFingers(int action, float x, float y, float half) {
    MotionEvent event = MotionEvent::pointer(action, x - half, y);
    event.pointerCount = 2;
    event.xs[1] = x + half;
    event.ys[1] = y;
    v().onTouchEvent(event);
  }

  std::optional<Run> run;
};

}  // namespace

TEST_F(PowersTest, AFlungBodyFollowsItsDottedPath) {
  v().setMode(FLING);
  const BodyPtr mars = find("Mars");
  const float x = v().camera.wx(mars->x), y = v().camera.wy(mars->y);
  touch(MotionEvent::DOWN, x, y);
  touch(MotionEvent::MOVE, x + 30, y + 15);
  run->steps();
  const std::vector<Vec2> path = v().aimPath();
  // The loop below reads 50 points, and the path has to be copied before the release ends the aim.
  ASSERT_GT(path.size(), 50u);
  touch(MotionEvent::UP, x + 30, y + 15);

  const double start = v().scene.time;
  for (int i = 0; i < 50; ++i) {
    // Point i of the path is due (4 * i + 1) * 0.04 after the release: the first at 0.04, the last
    // one checked at 7.88.
    const double due = start + (4 * i + 1) * 0.04;
    while (v().scene.time < due) run->steps();
    // Whole frames rarely end just when a point is due. The body is therefore taken back along its
    // present velocity by the time it is late, and then compared.
    const double late = v().scene.time - due;
    const double dx = mars->x - mars->vx * late - double(path[size_t(i)].x),
                 dy = mars->y - mars->vy * late - double(path[size_t(i)].y);
    ASSERT_LT(std::hypot(dx, dy), 1.5) << "point " << i;
  }
}

TEST_F(PowersTest, ADetonatedWorldLeavesEightFragmentsThatDriftOn) {
  v().setMode(DETONATE);
  const BodyPtr mars = find("Mars");
  mars->mass = 1;
  tap(*mars);
  const auto debris = [this] {
    return std::ranges::count(v().scene.bodies, "Debris", [](const auto& b) { return b->name; });
  };
  EXPECT_FALSE(mars->alive);
  EXPECT_EQ(debris(), 8);
  run->steps(60);
  // Still eight a second's worth of frames later: none has fallen back together with another or
  // been lost.
  EXPECT_EQ(debris(), 8);
}

TEST_F(PowersTest, AStabilizedWorldKeepsItsSense) {
  v().setMode(STABILIZE);
  const BodyPtr mars = find("Mars"), sun = find("Sun");
  // Only the sign matters: it tells which way round the orbit goes.
  const auto spin = [&] { return mars->x * (mars->vy - sun->vy) - mars->y * (mars->vx - sun->vx); };
  // The factor of -0.8 turns the orbit round and also makes it too slow for a circle. Stabilizing
  // has to mend the speed but keep the new direction, so the product with the earlier spin stays
  // positive.
  mars->vx *= -0.8;
  mars->vy *= -0.8;
  const double before = spin();
  tap(*mars);
  run->steps(30);
  EXPECT_GT(before * spin(), 0);
  EXPECT_NEAR(std::hypot(mars->x - sun->x, mars->y - sun->y), 200, 2);
}

TEST_F(PowersTest, WorldsOfAPairOfStarsCircleBoth) {
  show(BINARY_STARS);
  const BodyPtr world = find("Eden");
  v().scene.stabilize(world);
  EXPECT_EQ(v().toasts.back().text, "Eden now circles Alpha and Beta");
  double least = 1e9, most = 0;
  for (int i = 0; i < 2000; ++i) {
    v().scene.advance(0.3, 1e6);
    // The distance is taken from the origin, so the test also relies on the centre of the two
    // stars staying there.
    const double r = std::hypot(world->x, world->y);
    least = std::min(least, r);
    most = std::max(most, r);
  }
  EXPECT_GT(least, 400);
  EXPECT_LT(most, 480);
}

TEST_F(PowersTest, MoonsBelongToTheirPlanetAndNothingHoldsTheSun) {
  show(SOLAR_SYSTEM);
  const Scene& scene = v().scene;
  // The last pair matters as much as the moons: Earth has the Moon close by, yet its host is the
  // Sun.
  for (const auto& [moon, host] : {std::pair{"Phobos", "Mars"}, {"Moon", "Earth"}, {"Earth", "Sun"}}) {
    const BodyPtr body = find(moon);
    ASSERT_TRUE(body) << moon;
    EXPECT_EQ(scene.dominantAttractor(body.get(), body->x, body->y)->name, host);
  }
  v().scene.stabilize(find("Sun"));
  EXPECT_EQ(v().toasts.back().text, "There's nothing for Sun to orbit.");
}

TEST_F(PowersTest, ASecondFingerEndsAnAimAndPinchingKeepsThePoint) {
  v().setMode(PLANET);
  // While paused, no body can merge or vanish, so the count at the end changes only if the
  // broken-off aim places a planet after all.
  v().paused = true;
  const size_t bodies = v().scene.bodies.size();
  touch(MotionEvent::DOWN, 400, 300);
  touch(MotionEvent::MOVE, 430, 300);
  EXPECT_TRUE(v().isAiming());
  twoFingers(MotionEvent::POINTER_DOWN, 500, 300, 70);
  EXPECT_FALSE(v().isAiming());
  // This is the point of the world in the middle between the fingers. In ten moves the middle goes
  // to (560, 340) and the half width from 70 to 150, and the point has to be under the new middle
  // in spite of the zoom.
  const double x = v().camera.sxToWorld(500), y = v().camera.syToWorld(300);
  for (int i = 1; i <= 10; ++i)
    twoFingers(MotionEvent::MOVE, 500 + 6 * float(i), 300 + 4 * float(i), 70 + 8 * float(i));
  EXPECT_NEAR(v().camera.wx(x), 560, 0.1);
  EXPECT_NEAR(v().camera.wy(y), 340, 0.1);
  twoFingers(MotionEvent::POINTER_UP, 560, 340, 150);
  touch(MotionEvent::UP, 560, 340);
  EXPECT_EQ(v().scene.bodies.size(), bodies);
}

TEST_F(PowersTest, BackTakesTheTouchThatIsUnderWay) {
  v().setMode(WELL);
  touch(MotionEvent::DOWN, 900, 200);
  EXPECT_TRUE(v().scene.well.on);
  v().onBack();  // to the pause menu
  touch(MotionEvent::UP, 900, 200);
  // The finger was lifted while the menu was open. Back in the scene, the well must not go on
  // pulling for a touch that has ended.
  v().onBack();
  EXPECT_FALSE(v().scene.well.on);

  v().setMode(DETONATE);
  const BodyPtr mars = find("Mars");
  v().onBack();
  const float x = v().camera.wx(mars->x), y = v().camera.wy(mars->y);
  // Now the other way round: the touch begins between the two calls of onBack() and ends after the
  // second, so its UP must not set off the tool on Mars.
  touch(MotionEvent::DOWN, x, y);
  v().onBack();
  touch(MotionEvent::UP, x, y);
  EXPECT_TRUE(mars->alive);
}

TEST_F(PowersTest, TheMenuClosesWithItsListScrolled) {
  v().hudHidden = false;
  for (const float scroll : {0.0f, 20.0f, 60.0f}) {
    v().onUi(Cmd::POWERS);
    run->steps();
    v().screens.top().scrollBy(scroll);
    // The list has to be laid out again after scrolling before the rectangle of the button is
    // asked for.
    run->steps();
    const RectF close = v().uiById(Cmd::POWERS_CLOSE)->rect;
    touch(MotionEvent::DOWN, close.centerX(), close.centerY());
    touch(MotionEvent::UP, close.centerX(), close.centerY());
    EXPECT_EQ(v().screens.top().name(), "system") << scroll;
  }
}

TEST_F(PowersTest, TheTouchThatClosesHelpDoesNothingElse) {
  v().setMode(DETONATE);
  const BodyPtr mars = find("Mars");
  v().onUi(Cmd::HELP);
  run->steps();
  // A tap is a DOWN and an UP; if the first closes the help, the second must still not reach the
  // tool. The same tap afterwards does, which shows that the tool was ready all along.
  tap(*mars);
  EXPECT_EQ(v().screens.top().name(), "system");
  EXPECT_TRUE(mars->alive);
  tap(*mars);
  EXPECT_FALSE(mars->alive);
}

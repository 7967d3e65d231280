/*
 * Speeds the sandbox up with the camera following Earth, closes that world's panel and checks for
 * thirty frames that it stays within a third of the view's size from the middle.
 */
#include <algorithm>
#include <cmath>

#include "sandbox/game_fixture.h"

TEST_F(GameTest, AFastWorldStaysInViewWhileItsPanelCloses) {
  Run run(home);
  SimView& v = run.view;
  v.command(Cmd::SINGLEPLAYER);
  v.command(Cmd::SANDBOX);
  const auto earth = std::ranges::find(v.scene.bodies, "Earth", &Body::name);
  ASSERT_NE(earth, v.scene.bodies.end());
  const BodyPtr world = *earth;
  v.selected = world;
  v.camera.setFollow(true);
  v.camera.zoom = 17;
  for (int i = 0; i < 5; ++i) v.command(Cmd::FASTER);
  run.steps(40);
  const double x = world->x, y = world->y;
  double way = 0;  // in pixels
  v.command(Cmd::BODY_CLOSE);
  for (int i = 0; i < 30; ++i) {
    run.steps();
    // The farthest it got from its start; without a long way, a camera standing still could pass
    // as well.
    way = std::max(way, std::hypot(world->x - x, world->y - y) * v.camera.zoom);
    EXPECT_NEAR(v.camera.wx(world->x), v.width / 2.0, v.width / 3.0) << i;
    EXPECT_NEAR(v.camera.wy(world->y), v.height / 2.0, v.height / 3.0) << i;
  }
  EXPECT_GT(way, 3 * v.width) << "it must be fast";
}

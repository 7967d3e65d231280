#include "sandbox/scene/system_scene.h"

#include "sandbox/scene_fixture.h"

// Or it would soon fall among the stars.
TEST_F(SceneTest, AWorldBeyondACompanionCirclesBothStars) {
  Galaxy::StarSys sys;
  sys.kind = Star::BLACK_HOLE;
  sys.mass = 60000;
  sys.companions.emplace_back().mass = 15000;
  sys.companions[0].orbit = 300;
  sys.planets.emplace_back().mass = 40;
  sys.planets[0].orbit = 1200;
  populateSystem(scene, sys);
  ASSERT_EQ(scene.bodies.size(), 3u);

  const Body& world = *scene.bodies[2];
  for (int frame = 0; frame < 6000; ++frame) {
    scene.advance(0.16, BALANCED);
    const Body &hole = *scene.bodies[0], &star = *scene.bodies[1];
    const double share = star.mass / (hole.mass + star.mass);
    const double x = hole.x + (star.x - hole.x) * share, y = hole.y + (star.y - hole.y) * share;
    ASSERT_NEAR(std::hypot(world.x - x, world.y - y), 1200, 120);
  }
}

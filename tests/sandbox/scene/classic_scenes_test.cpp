/*
 * Builds the ready-made scenes and checks their size and momentum, and that the solar system stays
 * together for twenty years at slow and fast play.
 */
#include "sandbox/scene/classic_scenes.h"

#include "sandbox/scene_fixture.h"

namespace {

class ClassicScenes : public SceneTest {};

constexpr double EARTH_YEAR = 81.61;

TEST_F(ClassicScenes, SolarSystemLasts) {
  // The frames are 0.16 and 2.56 long, so the fast run must keep energy and spin just as well with
  // far fewer calls.
  for (const double speed : {1.0, 16.0}) {
    SCOPED_TRACE(speed);
    scene.clearScene();
    buildClassicScene(scene, 0);
    const Totals start = totals();
    while (scene.time < 20 * EARTH_YEAR) scene.advance(speed * 0.16, BALANCED);
    const Totals end = totals();
    EXPECT_EQ(scene.bodies.size(), 20u);
    EXPECT_NEAR(end.energy / start.energy, 1, 1e-5);
    EXPECT_NEAR(end.spin / start.spin, 1, 1e-12);
    EXPECT_NEAR(std::hypot(end.px, end.py), 0, 1e-9);
    for (size_t i = 0; i < scene.bodies.size(); ++i) {
      const Body& moon = *scene.bodies[i];
      if (!moon.moon) continue;
      // Moons follow their planet in the list, so the nearest earlier body that is no moon is the
      // host. Reordering the scene would break this search.
      size_t planet = i;
      while (scene.bodies[planet]->moon) --planet;
      const Body& host = *scene.bodies[planet];
      EXPECT_LT(std::hypot(moon.x - host.x, moon.y - host.y), 20) << moon.name;
    }
  }
}

TEST_F(ClassicScenes, AllScenesFillAnEmptyOne) {
  const size_t sizes[] = {20, 9, 141, 1};
  for (int index = 0; index < 4; ++index) {
    scene.clearScene();
    const ClassicScene built = buildClassicScene(scene, index);
    EXPECT_EQ(scene.bodies.size(), sizes[index]) << built.title;
    EXPECT_GT(built.zoom, 0);
    const Totals t = totals();
    EXPECT_NEAR(std::hypot(t.px, t.py), 0, index == 1 ? 1000 : 1e-9) << built.title;
    for (const auto& body : scene.bodies) EXPECT_EQ(body->event, Body::Event::NONE);
  }
}

}  // namespace

/*
 * Builds star systems from hand-made descriptions with populateSystem(), runs them for thousands
 * of frames and checks that planets and moons keep their places. Each description is filled in
 * completely first, then turned into bodies in the scene and advanced. Where chance has a part,
 * the seeds 1 to 6 are tried, each in a cleared scene.
 */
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
    // The centre of mass lies this share of the way from the hole to the star: 15000 / 75000 =
    // 0.2, so about 60 of the 300 between them. The world has to circle that point, not the hole.
    const double share = star.mass / (hole.mass + star.mass);
    const double x = hole.x + (star.x - hole.x) * share, y = hole.y + (star.y - hole.y) * share;
    ASSERT_NEAR(std::hypot(world.x - x, world.y - y), 1200, 120);
  }
}

TEST_F(SceneTest, AWorldOfAClosePairStaysWhenOneStarGrows) {
  Galaxy::StarSys sys;
  sys.kind = Star::BINARY;
  sys.mass = 7800;
  sys.partnerMass = 4900;
  sys.separation = 90;
  sys.planets.emplace_back().mass = 2;
  sys.planets[0].orbit = 240;
  for (sys.seed = 1; sys.seed <= 6; ++sys.seed) {
    scene.clearScene();
    populateSystem(scene, sys);
    scene.growStar(scene.bodies[0], 40000);
    // The distance below is measured from the origin, so the system must not drift away as a
    // whole.
    scene.zeroMomentum();
    for (int frame = 0; frame < 2000; ++frame) scene.advance(0.16, BALANCED);
    const Body& world = *scene.bodies.back();
    // The pair grows from 12700 to 52700. An orbit that keeps its period widens with the cube root
    // of the mass, here from 240 to about 386.
    EXPECT_NEAR(std::hypot(world.x, world.y), 240 * std::cbrt(52700.0 / 12700), 60) << "seed " << sys.seed;
  }
}

// The star's pull would make them swing in and out until they meet.
TEST_F(SceneTest, MoonsOfAGiantStayWhereverItStarts) {
  Galaxy::StarSys sys;
  sys.kind = Star::SUN_LIKE;
  sys.mass = 17400;
  Galaxy::Planet& giant = sys.planets.emplace_back();
  giant.type = World::GAS_GIANT;
  giant.mass = 49;
  giant.orbit = 420;
  for (const double orbit : {11, 14}) {
    Galaxy::Moon& moon = giant.moons.emplace_back();
    moon.mass = 0.017;
    moon.orbit = orbit;
  }
  sys.companions.emplace_back().mass = sys.mass;  // with a giant of its own
  sys.companions[0].orbit = 5000;
  // The copy takes the moons along, so it has to come after the loop. The vector may move its
  // planets here, so giant must not be used from now on.
  sys.planets.push_back(giant);
  sys.planets[1].host = 0;
  for (sys.seed = 1; sys.seed <= 6; ++sys.seed) {
    scene.clearScene();
    populateSystem(scene, sys);
    for (int frame = 0; frame < 20000; ++frame) scene.advance(0.16, BALANCED);
    // Two stars, two giants and two moons for each giant: one body fewer means that something has
    // met or been lost.
    EXPECT_EQ(scene.bodies.size(), 8u) << "seed " << sys.seed;
  }
}

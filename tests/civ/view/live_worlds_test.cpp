/*
 * Checks that what is known about worlds keeps up with the bodies in the scene: a moon's planet is
 * still known after leaving its system, a lost planet goes from the map's summary, and settling
 * the home system leaves its moons in place when a second star is there.
 */
#include "civ/view/hud_fixture.h"
#include "civ/view/live_home.h"

using LiveWorldsTest = CivGameTest;

TEST_F(LiveWorldsTest, AMoonKeepsItsPlanetWhileAnotherSystemIsOnShow) {
  const auto& systems = civ().galaxy->systems;
  const int home = civ().homeSys;
  std::string moon;
  for (const Galaxy::Planet& p : systems[size_t(home)].planets)
    if (p.name == civ().homeWorld) moon = p.moons.at(0).name;
  station(*homeWorld());
  EXPECT_EQ(civ().worlds->parentOf(home, moon), civ().homeWorld);

  run->view.storeCurrentSystem();
  run->view.enterSystem(civ().galaxy->systems[size_t(home ? 0 : 1)]);
  // The home bodies must have been put away, or the question below could be answered from the
  // scene on show.
  ASSERT_FALSE(systems[size_t(home)].storedBodies.empty());
  EXPECT_EQ(civ().worlds->parentOf(home, moon), civ().homeWorld);
}

TEST_F(LiveWorldsTest, TheMapShowsNoWorldThatIsGone) {
  const std::string lost = neighbour()->name;
  std::erase(run->view.scene.bodies, neighbour());
  run->view.openGalaxy();
  run->steps();
  const auto& worlds = run->view.game.currentSystem->summaryPlanets;
  EXPECT_FALSE(worlds.empty());
  EXPECT_EQ(std::ranges::find(worlds, lost, &Galaxy::Planet::name), worlds.end());
}

TEST_F(LiveWorldsTest, AStarCapturedFarOutLeavesTheMoonsOfHomeWhereTheyAre) {
  auto& bodies = run->view.scene.bodies;
  // The newcomer is twice as heavy as the body that anchors the system, so choosing by mass alone
  // would pick the wrong centre.
  const double mass = 2 * run->view.scene.anchorBody()->mass;
  bodies.push_back(std::make_shared<Body>("Captive", 0xFFFFFFFF, true, 20000, 0, 0, 0, mass));
  std::vector<std::pair<BodyPtr, double>> moons;
  for (const BodyPtr& b : bodies)
    if (b->moon && view->flight->hostOf(*b) == homeWorld()) moons.emplace_back(b, b->x);
  ASSERT_FALSE(moons.empty());
  settleHome(*view, *run->view.game.currentSystem);
  for (const auto& [moon, x] : moons) EXPECT_EQ(moon->x, x) << moon->name;
}

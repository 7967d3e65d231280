#include "civ/view/hud_fixture.h"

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

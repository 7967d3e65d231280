/*
 * Travels to a system known to live, removes its BIO bodies and checks that the map no longer
 * counts it as living and drops the selection once only life is shown.
 */
#include <algorithm>

#include "sandbox/game_fixture.h"

TEST_F(GameTest, TheMapKnowsThatALivingWorldIsGone) {
  Run run(home);
  SimView& v = run.view;
  run.newGalaxy();
  auto& systems = v.game.galaxy->systems;
  const auto living = std::ranges::find_if(systems, [&](auto& sys) { return v.knownToLive(sys); });
  ASSERT_NE(living, systems.end());
  run.travel(*living);
  run.steps(2);
  std::erase_if(v.scene.bodies, [](const BodyPtr& b) { return b->type == World::BIO; });
  v.openGalaxy();
  EXPECT_FALSE(v.knownToLive(*living));
  v.command(Cmd::MAP_LIFE_ONLY);
  EXPECT_FALSE(v.map.selected) << "it isn't shown among the living";
}

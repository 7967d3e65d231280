#include <chrono>
#include <stdexcept>
#include <thread>

#include "sandbox/game_fixture.h"
#include "sandbox/menus/world_load.h"

TEST_F(GameTest, AGalaxyBuiltAsideIsHandedOver) {
  Run run(home);
  SimView& v = run.view;
  WorldLoad::World opened;
  v.worldLoad =
      std::make_shared<WorldLoad>("Generating world", "Far", false, [&](auto world) { opened = world; });
  v.worldLoad->build([] { return std::make_shared<Galaxy>("Far", 7, 0, 300, 30, 1); });
  for (int i = 0; i < 400 && v.worldLoad; ++i) {
    run.steps();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  ASSERT_TRUE(opened);
  EXPECT_EQ(opened->name, "Far");
}

TEST_F(GameTest, AFailedBuildSaysSoAndADroppedOneStops) {
  Run run(home);
  SimView& v = run.view;
  v.worldLoad = std::make_shared<WorldLoad>("Loading world", "", true);
  v.worldLoad->build([]() -> WorldLoad::World { throw std::invalid_argument("damaged"); });
  while (v.worldLoad) run.steps();
  EXPECT_EQ(v.toasts.back(), "Couldn't open that galaxy");

  v.worldLoad = std::make_shared<WorldLoad>("Generating world", "Huge", false, [](auto) { FAIL(); });
  v.worldLoad->build([] { return std::make_shared<Galaxy>("Huge", 7, 0, 10000, 30, 1); });
  v.worldLoad = nullptr;
  run.steps();
}

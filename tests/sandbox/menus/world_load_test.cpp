/*
 * Opens the WorldLoad screen with builders that succeed, throw or are abandoned, while frames go
 * on. The result reaches the callback or a toast through those frames, so the tests must keep
 * stepping.
 */
#include <chrono>
#include <stdexcept>
#include <thread>

#include "sandbox/game_fixture.h"
#include "sandbox/menus/world_load.h"

TEST_F(GameTest, AGalaxyBuiltAsideIsHandedOver) {
  Run run(home);
  SimView& v = run.view;
  WorldLoad::World opened;
  v.screens.open<WorldLoad>(v, "Generating world", "Far", false, [&](auto world) { opened = world; })
      .build([] { return std::make_shared<Galaxy>("Far", 7, 0, 300, 30, 1); });
  for (int i = 0; i < 400 && !opened; ++i) {
    run.steps();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  ASSERT_TRUE(opened);
  EXPECT_EQ(opened->name, "Far");
}

TEST_F(GameTest, AFailedBuildSaysSoAndADroppedOneStops) {
  Run run(home);
  SimView& v = run.view;
  v.screens.open<WorldLoad>(v, "Loading world", "", true).build([]() -> WorldLoad::World {
    throw std::invalid_argument("damaged");
  });
  while (v.screens.find<WorldLoad>()) run.steps();
  EXPECT_EQ(v.toasts.back().text, "Couldn't open that galaxy");

  v.screens.open<WorldLoad>(v, "Generating world", "Huge", false, [](auto) { FAIL(); }).build([] {
    return std::make_shared<Galaxy>("Huge", 7, 0, 10000, 30, 1);
  });
  // Closed right after the build began: its callback, which would fail the test, must not run in
  // the next frame or later.
  v.screens.close<WorldLoad>();
  run.steps();
}

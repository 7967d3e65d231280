// A run, as the player of a saved galaxy starts it from the title.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "bench/benchmark.h"
#include "platform/host.h"
#include "sandbox/game_fixture.h"
#include "sandbox/menus/title.h"

namespace {

// Time is set by hand, 50 ms a frame, so a run of a minute and a half needn't take that long.
constexpr int FPS = 20;
constexpr int64_t FRAME = 1'000'000'000 / FPS;

class BenchmarkTest : public GameTest {
 protected:
  // Starts the benchmark through the menus as a player would, and returns from the constructor
  // only once it runs. The galaxy made before it is the one that must survive.
  struct Player {
    explicit Player(const std::filesystem::path& home) : game(home) {
      hostHomeDir(home);
      hostFreezeClock(1'700'000'000'000);
      view.civView = &civilization;
      game.newGalaxy();
      view.openTitleMenu();
      view.command(Cmd::OPTIONS);
      view.command(Cmd::BENCHMARK);
      while (!benchmark.running()) pass(1);
      saved = view.saves.slots.front().savedAt;  // when the benchmark took its place
    }
    // The clock belongs to the whole process, so a frozen one would reach into later tests.
    ~Player() { hostRunClock(); }
    // The uptime moves on first, so that the benchmark and the view see the same moment. Each
    // frame reports 2 ms of work, which the average must give back.
    void pass(int frames) {
      while (frames-- > 0) {
        hostSetUptime(now += FRAME);
        const ShownFrame shown{now, 2'000'000};
        benchmark.frame({&shown, 1});
        kx_gfx_begin_frame(view.width, view.height);
        view.frame();  // what isn't drawn is played all the same
        kx_gfx_end_frame();
      }
    }
    // Counts simulated time from the first running frame. A benchmark that never ends is given up
    // at 100 s, which then fails the upper bound of the test.
    double secondsUntilEnd() {
      const int64_t start = now;
      while (benchmark.running() && now - start < 100 * 1'000'000'000LL) pass(1);
      return double(now - start) / 1e9;
    }
    // Back at the options, with the player's galaxy as it was.
    void expectNothingSaved() {
      EXPECT_EQ(view.screens.top().name(), "benchmark results");
      view.onBack();
      EXPECT_EQ(view.screens.top().name(), "options");
      view.saves.refresh(game.store());
      // The one slot must be there before front() is used, hence ASSERT.
      ASSERT_EQ(view.saves.slots.size(), 1u);
      EXPECT_EQ(view.saves.slots.front().savedAt, saved);
      EXPECT_TRUE(view.openSlot(view.saves.slots.front().id));
      EXPECT_EQ(view.game.galaxy->name, "Test");
    }

    // The order matters: each of the view, the civilization view and the benchmark is built on the
    // member before it, and they are destroyed in reverse.
    Run game;
    SimView& view = game.view;
    CivView civilization{view};
    Benchmark benchmark{civilization};
    int64_t now = 0, saved = 0;
  };
};

TEST_F(BenchmarkTest, PlaysEachSceneForItsTimeAndLeavesAReport) {
  Player player(home);
  const Benchmark& benchmark = player.benchmark;
  const double took = player.secondsUntilEnd();
  EXPECT_GE(took, 87);
  EXPECT_LT(took, 88);
  // A cancelled run may have scenes without a result, and the loop below reads each of them.
  ASSERT_FALSE(benchmark.latest().cancelled());
  for (const auto& scene : benchmark.latest().scenes) {
    // 12 s at 20 FPS are 240 frames; a frame or two may fall on either side of a scene's limits.
    EXPECT_NEAR(scene->frames, 12 * FPS, 2);
    EXPECT_DOUBLE_EQ(scene->avgWorkMs, 2);
  }
  ASSERT_TRUE(benchmark.report());
  EXPECT_TRUE(std::filesystem::exists(*benchmark.report()));
  player.expectNothingSaved();
}

TEST_F(BenchmarkTest, ATouchCancelsIt) {
  Player player(home);
  SimView& view = player.view;
  const Benchmark& benchmark = player.benchmark;
  player.pass(FPS * 50);  // in the stress test
  const auto& craft = view.game.civ->craft;
  EXPECT_GE(std::ranges::count_if(craft, [](const auto& c) { return c->name.starts_with("Craft "); }), 110);
  // Saving while the benchmark's galaxy is in play must not touch the player's slot, which
  // expectNothingSaved() checks at the end.
  view.saveGame();  // as when the window loses the focus
  view.onTouchEvent({.action = MotionEvent::DOWN, .xs = {600}, .ys = {400}});
  EXPECT_FALSE(benchmark.running());
  EXPECT_TRUE(benchmark.latest().cancelled());
  // Scenes finished before the touch keep their results, though the run as a whole is cancelled
  // and nothing is shared.
  EXPECT_TRUE(benchmark.latest().scenes[2]);
  EXPECT_EQ(benchmark.sharing(), "");
  player.expectNothingSaved();
}

}  // namespace

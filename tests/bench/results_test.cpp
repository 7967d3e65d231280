/*
 * Checks how the frame times of a scene become its figures and its verdict, and how the verdicts
 * of a run become one result. Made-up times in nanoseconds go through summarize(), and its results
 * are then put into a run for overall().
 */
#include "bench/results.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// The slow frames come first. Each frame has 4 ms of work, however long it is shown.
std::vector<FrameTimes> frames(int count, int ms, int slowCount = 0, int slowMs = 0) {
  std::vector<FrameTimes> times;
  for (int i = 0; i < count; ++i) times.push_back({(i < slowCount ? slowMs : ms) * 1'000'000LL, 4'000'000});
  return times;
}

// With one frame of 25 ms in 100, the average stays above 60 FPS, but the low of 1000 / 25 = 40
// FPS decides the verdict.
TEST(Results, JudgeTheAverageAndTheSlowestHundredth) {
  const struct {
    std::vector<FrameTimes> frames;
    double lowFps;
    Verdict verdict;
  } cases[] = {
      {frames(100, 16), 62.5, Verdict::FPS_60},
      {frames(100, 16, 1, 25), 40, Verdict::FPS_30},
      {frames(150, 16, 1, 25), 62.5, Verdict::FPS_60},  // the second largest
      {frames(150, 16, 2, 25), 40, Verdict::FPS_30},
      {frames(100, 20), 50, Verdict::FPS_30},
      {frames(100, 20, 1, 50), 20, Verdict::BELOW_30_FPS},
      {frames(100, 40), 25, Verdict::BELOW_30_FPS},
      {frames(1, 20), 50, Verdict::FPS_30},
  };
  for (const auto& [times, lowFps, verdict] : cases) {
    const SceneResult result = summarize(times);
    EXPECT_DOUBLE_EQ(result.lowFps, lowFps);
    EXPECT_EQ(result.verdict, verdict);
    EXPECT_DOUBLE_EQ(result.avgWorkMs * result.uncappedFps, 1000);
  }
}

TEST(Results, FollowEachQuarterSecond) {
  std::vector<FrameTimes> times = frames(1, 400);
  for (const FrameTimes& frame : frames(10, 20)) times.push_back(frame);  // ends in the third quarter
  const SceneResult result = summarize(times);
  EXPECT_DOUBLE_EQ(result.fps[0], 2.5);
  // The long frame reaches 150 ms into this quarter, 150 / 400 = 0.375 of a frame, and five frames
  // of 20 ms fill the rest.
  EXPECT_DOUBLE_EQ(result.fps[1], (0.375 + 5) * 4);
  EXPECT_DOUBLE_EQ(result.slowest[1], 2.5);
  // The frames end at 600 ms. The third quarter is rated over its 100 ms in use, and the empty
  // ones up to the last repeat that rate.
  for (const int later : {2, 3, 47}) {
    EXPECT_DOUBLE_EQ(result.fps[size_t(later)], 50);
    EXPECT_DOUBLE_EQ(result.slowest[size_t(later)], 50);
  }
}

TEST(Results, CountTheStressTestForNothing) {
  BenchmarkRun run;
  run.scenes.fill(summarize(frames(100, 16)));
  run.scenes[STRESS_TEST] = summarize(frames(100, 40));
  EXPECT_EQ(overall(run), "60 FPS");
  run.scenes[5] = summarize(frames(100, 20));
  EXPECT_EQ(overall(run), "30 FPS");
  run.scenes[0] = run.scenes[STRESS_TEST];
  EXPECT_EQ(overall(run), "below 30 FPS");
  // One scene without a result outweighs every verdict, even the slowest.
  run.scenes[4].reset();
  EXPECT_EQ(overall(run), "cancelled");
}

}  // namespace

/*
 * Boils the frame times of a scene down to averages, one-in-a-hundred figures, a verdict and a
 * graph by quarter seconds. summarize() sorts intervals and work apart through timesOf(), has
 * judge() rate the two frame rates and lets graph() fill the rest. overall() then takes the worst
 * verdict of a complete run.
 */
#include "bench/results.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace {

constexpr double SECOND = 1e9, MILLISECOND = 1e6;
constexpr int64_t QUARTER = 250'000'000;

// A frame counts in each quarter for the share of it that falls there.
void graph(std::span<const FrameTimes> frames, SceneResult& result) {
  result.fps.fill(0);
  result.slowest.fill(std::numeric_limits<double>::max());
  int64_t start = 0;
  for (const FrameTimes& frame : frames) {
    const int64_t end = start + frame.interval;
    // A frame of 400 ms from 0 gives the first quarter 250/400 = 0.625 and the second 0.375. Time
    // beyond the last quarter is dropped.
    for (int64_t i = start / QUARTER; i < SceneResult::QUARTERS && i * QUARTER < end; ++i) {
      const int64_t inside = std::min(end, (i + 1) * QUARTER) - std::max(start, i * QUARTER);
      result.fps[size_t(i)] += double(inside) / double(frame.interval);
      result.slowest[size_t(i)] = std::min(result.slowest[size_t(i)], SECOND / double(frame.interval));
    }
    start = end;
  }
  for (size_t i = 0; i < result.fps.size(); ++i) {
    // The last quarter may be covered only in part and is scaled by that part. The 0.625 above
    // becomes 0.625 × 4 = 2.5 FPS.
    const int64_t covered = std::min(QUARTER, start - int64_t(i) * QUARTER);
    if (covered > 0) {
      result.fps[i] *= SECOND / double(covered);
    } else {
      // A quarter without frames repeats the one before, or the graph would fall to 0 and slowest
      // would stay at its huge start value.
      result.fps[i] = i > 0 ? result.fps[i - 1] : 0;
      result.slowest[i] = i > 0 ? result.slowest[i - 1] : 0;
    }
  }
}

struct Times {
  double sum = 0, p99 = 0;
};

Times timesOf(std::span<const FrameTimes> frames, int64_t FrameTimes::*which) {
  std::vector<int64_t> sorted;
  int64_t sum = 0;
  for (const FrameTimes& frame : frames) {
    sorted.push_back(frame.*which);
    sum += frame.*which;
  }
  std::sort(sorted.begin(), sorted.end());
  // Needs at least one frame. Of 250, index 247 is taken, the third longest.
  return {double(sum), double(sorted[std::min(sorted.size() - 1, size_t(0.99 * double(sorted.size())))])};
}

Verdict judge(double avgFps, double lowFps) {
  // Both limits must hold: an average of 58 with a low of 40 is only FPS_30.
  if (avgFps >= 55 && lowFps >= 45) return Verdict::FPS_60;
  return avgFps >= 28 && lowFps >= 22 ? Verdict::FPS_30 : Verdict::BELOW_30_FPS;
}

}  // namespace

SceneResult summarize(std::span<const FrameTimes> frames) {
  const Times intervals = timesOf(frames, &FrameTimes::interval), work = timesOf(frames, &FrameTimes::work);
  const auto count = double(frames.size());
  SceneResult result;
  result.frames = int(frames.size());
  // Frames over total time, not the mean of their rates: 10 ms and 30 ms give 50 FPS.
  result.avgFps = count * SECOND / intervals.sum;
  result.lowFps = SECOND / intervals.p99;
  result.avgWorkMs = work.sum / MILLISECOND / count;
  result.p99WorkMs = work.p99 / MILLISECOND;
  // The floor of 0.01 ms avoids a division by zero and caps the figure at 100,000.
  result.uncappedFps = 1000 / std::max(result.avgWorkMs, 0.01);
  result.verdict = judge(result.avgFps, result.lowFps);
  graph(frames, result);
  return result;
}

bool BenchmarkRun::cancelled() const {
  return std::find(scenes.begin(), scenes.end(), std::nullopt) != scenes.end();
}

std::string_view verdictText(Verdict verdict) {
  // In the order of Verdict, whose values are the indices.
  constexpr std::string_view TEXTS[] = {"60 FPS", "30 FPS", "below 30 FPS"};
  return TEXTS[size_t(verdict)];
}

std::string_view overall(const BenchmarkRun& run) {
  if (run.cancelled()) return "cancelled";
  Verdict worst = Verdict::FPS_60;
  for (size_t i = 0; i < run.scenes.size(); ++i) {
    // Later values of Verdict are worse, so max finds the worst. No scene is empty here, as
    // cancelled runs have returned.
    if (i != STRESS_TEST) worst = std::max(worst, run.scenes[i]->verdict);
  }
  return verdictText(worst);
}

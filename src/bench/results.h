// What the frame times of a benchmark's scenes amount to.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

struct BenchmarkScene {
  std::string_view key, title;  // for the web service, and for players
};
constexpr std::array<BenchmarkScene, 6> BENCHMARK_SCENES = {{
    {"home", "Home system, normal speed"},
    {"home-fast", "Home system, fastest speed"},
    {"galaxy", "Galaxy map, whole to home"},
    {"fleet", "Stress test, 120 spacecraft"},
    {"tech", "Tech tree"},
    {"menu", "Main menu"},
}};
constexpr size_t STRESS_TEST = 3;  // doesn't count for the verdict on the whole run

struct FrameTimes {
  int64_t interval, work;  // nanoseconds: since the frame before, and of this one's own work
};

enum class Verdict { FPS_60, FPS_30, BELOW_30_FPS };

struct SceneResult {
  static constexpr int QUARTERS = 48;  // quarter seconds of a scene

  int frames;
  double avgFps, lowFps;  // low: one frame in a hundred takes longer
  double avgWorkMs, p99WorkMs;
  double uncappedFps;  // what the work alone would allow
  Verdict verdict;
  std::array<double, QUARTERS> fps, slowest;  // on average, and of the longest frame
};

SceneResult summarize(std::span<const FrameTimes> frames);  // at least one, in order

// All that a run leaves behind.
struct BenchmarkRun {
  int width = 0, height = 0;  // of the view at the start
  std::string device;         // kx_device_info()
  int64_t endedMs = 0;        // kx_time_now_ms()
  // Empty where the scene didn't end.
  std::array<std::optional<SceneResult>, BENCHMARK_SCENES.size()> scenes;

  bool cancelled() const;
};

std::string_view verdictText(Verdict verdict);
std::string_view overall(const BenchmarkRun& run);  // the verdict on all of it, or "cancelled"

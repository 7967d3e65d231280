/*
 * Formats a run as plain text and writes it to the benchmarks folder in the game's home.
 * buildReport() only makes the text, so it works for cancelled runs too; saveReport() adds the
 * folder, the name and the check that the writing worked.
 */
#include "bench/report.h"

#include <fmt/chrono.h>
#include <fmt/format.h>

#include <ctime>
#include <filesystem>
#include <fstream>

#include "platform/platform.h"
#include "version.h"

// Milliseconds to whole seconds, in local time. The date in the text and the file's name both come
// from here and so agree.
static std::tm endOf(const BenchmarkRun& run) { return fmt::localtime(std::time_t(run.endedMs / 1000)); }

std::string buildReport(const BenchmarkRun& run) {
  std::string text = fmt::format(
      "Vantrel Civ benchmark\n"
      "Version: {}\n"
      "Date: {:%Y-%m-%d %H:%M}\n"
      "Screen: {}x{}\n"
      "{}\n"
      "Galaxy: seed 31676, 2000 stars, all revealed, computer civilizations on\n\n",
      VERSION_NAME, endOf(run), run.width, run.height, run.device);
  for (size_t i = 0; i < run.scenes.size(); ++i) {
    // Scenes that didn't end are left out; i still matches BENCHMARK_SCENES for the others.
    if (!run.scenes[i]) continue;
    const SceneResult& scene = *run.scenes[i];
    text += fmt::format(
        "{}: {}\n"
        "  average {:.1f} FPS, 1% low {:.1f} FPS, {} frames\n"
        "  work per frame {:.2f} ms average, {:.2f} ms 99th percentile (about {:.0f} FPS uncapped)\n",
        BENCHMARK_SCENES[i].title, verdictText(scene.verdict), scene.avgFps, scene.lowFps, scene.frames,
        scene.avgWorkMs, scene.p99WorkMs, scene.uncappedFps);
  }
  text += fmt::format("\nResult: {}\n", overall(run));
  if (run.cancelled()) text += "(cancelled before every scene finished)\n";
  return text;
}

std::optional<std::string> saveReport(const BenchmarkRun& run) {
  const auto folder = std::filesystem::path(kx_fs_home_dir()) / "benchmarks";
  std::error_code ignored;  // the file then can't be written either
  std::filesystem::create_directories(folder, ignored);
  const auto path = folder / fmt::format("benchmark-{:%Y%m%d-%H%M%S}.txt", endOf(run));
  std::ofstream file(path, std::ios::binary);
  file << buildReport(run);
  // Buffered text may reach the disk only now, so the test for failure has to follow the close.
  file.close();
  if (!file) return {};
  return path;
}

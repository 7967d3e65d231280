/*
 * Draws two screens for a benchmark: a strip at the top of the window while it runs, and a centred
 * card with its results afterwards. Both read the Benchmark they refer to whenever they are laid
 * out and keep no copy of its state. For the card, the latest run becomes styled lines, the lines
 * are broken into rows that fit its width, and the total height of the rows then decides how far
 * everything shrinks.
 */
#include "bench/run_screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <string>
#include <vector>

#include "bench/benchmark.h"

// ---- during the run

bool BenchmarkBanner::over() const { return Screen::over() || !benchmark.running(); }

// Closes nothing itself: over() watches benchmark.running(). A touch arrives here as well.
bool BenchmarkBanner::back() {
  benchmark.cancel();
  return true;
}

void BenchmarkBanner::layOut() {
  const float dp = sim.density, x = float(sim.width) / 2;
  const float width = std::min(float(sim.width) - 16 * dp, 420 * dp), room = width - 16 * dp;
  sim.panel(sheet, {x - width / 2, 10 * dp, x + width / 2, 64 * dp}, 0xE0101828, 12 * dp);
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, benchmark.title(), x, 32 * dp, room, 15 * dp, 0xFFFFFFFF);
  sim.label(sheet, benchmark.status() + " · " + sim.frameCounter.text() + " · tap or Back to cancel", x,
            52 * dp, room, 12.5f * dp, 0xFFB8C4D8);
  // The paint belongs to sim and is shared, so the centring must not outlast the banner.
  sim.textPaint.textAlign = Paint::LEFT;
}

// ---- after it

namespace {

struct Style {
  // Sizes and spaces are in dp, multiplied by the density at layout.
  float size;
  Argb color;
  float space;  // below it
};
constexpr Style HEADING{19, 0xFFFFFFFF, 3}, SCENE{15, 0xFFFFFFFF, 3}, SMALL{12.5f, 0xFFAEBBD0, 6};

struct Line {
  std::string text;
  // A reference, so it must name a style that outlives the line, such as the constants above.
  const Style& style;
};

std::vector<Line> linesOf(const Benchmark& benchmark) {
  const BenchmarkRun& run = benchmark.latest();
  std::vector<Line> lines{
      {run.cancelled() ? "Benchmark cancelled" : "Benchmark: " + std::string(overall(run)), HEADING}};
  for (size_t i = 0; i < run.scenes.size(); ++i) {
    // A scene without a result is skipped, while i still pairs the others with their titles.
    if (!run.scenes[i]) continue;
    const SceneResult& scene = *run.scenes[i];
    lines.push_back({fmt::format("{}: {}", BENCHMARK_SCENES[i].title, verdictText(scene.verdict)), SCENE});
    lines.push_back({fmt::format("{:.0f} FPS average · {:.0f} FPS 1% low · {:.1f} ms work", scene.avgFps,
                                 scene.lowFps, scene.avgWorkMs),
                     SMALL});
  }
  if (const std::string sharing = benchmark.sharing(); !sharing.empty()) lines.push_back({sharing, SMALL});
  lines.push_back(
      {benchmark.report() ? "Saved to " + *benchmark.report() : "Could not save the report", SMALL});
  lines.push_back({"Tap to close", SMALL});
  return lines;
}

// In rows of this width; a path has no blanks to break at.
std::vector<std::string> rowsOf(const UiKit& kit, std::string_view text, float width) {
  std::vector<std::string> rows;
  for (const std::string& row : kit.wrap(text, width)) {
    std::string_view left = row;
    while (kit.textPaint.measureText(left) > width) {
      // At least 1, so that left shrinks at each turn and the loop ends even where nothing fits.
      const size_t fits = std::max<size_t>(kit.textPaint.breakText(left, width), 1);
      rows.emplace_back(left.substr(0, fits));
      left.remove_prefix(fits);
    }
    rows.emplace_back(left);
  }
  return rows;
}

}  // namespace

void BenchmarkResults::layOut() {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const float width = std::min(w - 24 * dp, 460 * dp), padding = 18 * dp;
  struct Row {
    std::string text;
    const Style& style;
    float below;  // to the next
  };
  std::vector<Row> rows;
  float height = 0;
  for (const Line& line : linesOf(benchmark)) {
    // Must come before rowsOf, which measures with this same paint.
    sim.textPaint.textSize = line.style.size * dp;
    for (std::string& row : rowsOf(sim, line.text, width - 2 * padding))
      rows.push_back({std::move(row), line.style, 1.35f * line.style.size});
    // Only the last row of a line gets the gap: a one-row heading takes 1.35 * 19 + 3 = 28.65 dp.
    rows.back().below += line.style.space;
  }
  for (const Row& row : rows) height += row.below * dp;
  // With dp 1, h 800 and rows of 900, scale is 748 / 900, and the card becomes 748 + 36 = 784
  // high, 8 from each edge.
  const float scale = std::min(1.0f, (h - 2 * padding - 16 * dp) / height);  // the card fits any window
  height = height * scale + 2 * padding;

  sim.fillPaint.color = 0x99000000;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  const float left = (w - width) / 2;
  float y = (h - height) / 2;
  sim.panel(sheet, {left, y, left + width, y + height}, 0xF2142034, 16 * dp);
  y += padding;
  for (const Row& row : rows) {
    const float size = row.style.size * dp * scale;
    sim.label(sheet, row.text, left + padding, y + size, width - 2 * padding, size, row.style.color);
    y += row.below * dp * scale;
  }
}

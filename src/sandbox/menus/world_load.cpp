/*
 * Runs a builder on a worker thread while the game thread eases a bar towards the progress that
 * worker reports. The two meet in a shared block: the worker stores the world before it sets the
 * state to DONE, and readers check the state before they touch the world. Every frame polls that
 * state and then gives up, moves the bar, or hands the world to the opener. When joining, the
 * frame hands nothing over and the bar stops at 95%.
 */
#include "sandbox/menus/world_load.h"

#include <algorithm>
#include <cmath>
#include <exception>

#include "platform/platform.h"
#include "ui/theme.h"

namespace {

constexpr int64_t SHORTEST = 600;  // milliseconds that a card stays

// Thrown out of the progress report to unwind a builder nobody waits for any more. As a
// std::exception it ends in the same catch as a real failure, which then logs nothing.
struct Stopped : std::exception {};

}  // namespace

WorldLoad::WorldLoad(SimView& sim, std::string title, std::string worldName, bool joining, Opener opener)
    : Menu(sim),
      worldName(std::move(worldName)),
      title(std::move(title)),
      joining(joining),
      opener(std::move(opener)),
      startMs(kx_time_uptime_ms()),
      lastTickMs(startMs) {}

void WorldLoad::build(Builder builder) {
  shared->state = BUILDING;
  thread =
      std::jthread([block = shared, builder = std::move(builder), name = worldName](std::stop_token stop) {
        Galaxy::Progress report = [&](float done) {
          if (stop.stop_requested()) throw Stopped();
          block->progress = done;
        };
        // Points at a local of this function, so it has to be reset on success and failure alike
        // before the thread ends.
        Galaxy::progress = &report;
        try {
          block->world = builder();
          block->state = DONE;
        } catch (const std::exception& e) {
          if (!stop.stop_requested()) Log::w("Vantrel", "building " + name, e.what());
          block->state = FAILED;
        }
        Galaxy::progress = nullptr;
        block->state.notify_all();
      });
}

WorldLoad::World WorldLoad::result() const { return shared->state == DONE ? shared->world : nullptr; }

// Sleeps only while the state is BUILDING, so build() must come first: in WAITING this returns at
// once.
void WorldLoad::wait() const { shared->state.wait(BUILDING); }

bool WorldLoad::longEnough() const { return kx_time_uptime_ms() - startMs >= SHORTEST; }

float WorldLoad::target() const {
  const float built = shared->state == DONE ? 1 : shared->progress.load();
  if (!joining) return built;
  if (shared->state == WAITING) return 0.04f;
  // When joining, building fills the bar from 4% to 80%: half built gives 40%.
  return shared->state == DONE ? 0.95f : std::max(0.04f, 0.8f * built);
}

void WorldLoad::frame() {
  const int64_t now = kx_time_uptime_ms();
  const float dt = std::min(float(now - lastTickMs) / 1000, 0.1f);
  lastTickMs = now;
  if (failed()) {
    sim.toast("Couldn't open " + (worldName.empty() ? "that galaxy" : worldName));
    sim.endSession();
    return close();
  }
  // Closes a share of the gap, but at least 0.6 a second, or the bar would creep up to its goal
  // without reaching it. At 0.016 s and a gap of 0.5 the step is 0.08, not the least 0.0096. The
  // next line keeps the bar from running backwards.
  const float to = target(), step = std::max(0.6f * dt, std::min(10 * dt, 1.0f) * (to - shown));
  shown = std::max(shown, std::min(to, shown + step));
  if (joining || !result() || shown < 0.995f || !longEnough()) return;
  close();
  opener(result());
}

std::string_view WorldLoad::stage() const {
  if (joining && shared->state == WAITING) return "Founding your civilization";
  if (shared->state == DONE) return joining ? "Receiving the galaxy from the host" : "Preparing your system";
  return shared->progress < 0.7f ? "Placing the stars" : "Charting the hyperlanes";
}

void WorldLoad::layOut() {
  const float dp = sim.density, w = std::min(float(sim.width) - 48 * dp, 420 * dp);
  const float x = float(sim.width) / 2, y = float(sim.height) / 2, part = std::min(shown, 1.0f);
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, title, x, y - 46 * dp, w, 28 * dp, 0xFFFFFFFF, true);
  sim.label(sheet, worldName, x, y - 20 * dp, w, 15 * dp, VantrelTheme::PALE_TEXT);

  const RectF bar(x - w / 2, y, x + w / 2, y + 14 * dp);
  Paint& paint = sim.fillPaint;
  paint.style = Paint::FILL;
  paint.color = 0xFF0D1033;
  sheet.drawRoundRect(bar, 7 * dp, 7 * dp, paint);
  paint.setShader(VantrelTheme::primary(bar));
  // At least 14 dp, twice the corner radius, so that the fill keeps its round ends at 0%.
  sheet.drawRoundRect({bar.left, bar.top, bar.left + std::max(14 * dp, w * part), bar.bottom}, 7 * dp, 7 * dp,
                      paint);
  paint.clearShader();
  sim.outline(sheet, bar, VantrelTheme::OUTLINE, 7 * dp, dp);
  sim.label(sheet, std::string(stage()) + "  ·  " + std::to_string(int(std::floor(part * 100 + 0.5f))) + "%",
            x, bar.bottom + 24 * dp, w, 13 * dp, VantrelTheme::DIM_TEXT);
  sim.textPaint.textAlign = Paint::LEFT;
}

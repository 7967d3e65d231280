#include "sandbox/menus/world_load.h"

#include <algorithm>
#include <cmath>
#include <exception>

#include "platform/platform.h"
#include "sandbox/sim_view.h"
#include "ui/theme.h"

namespace {

constexpr int64_t SHORTEST = 600;  // milliseconds that a card stays

struct Stopped : std::exception {};

}  // namespace

WorldLoad::WorldLoad(std::string title, std::string worldName, bool joining, Opener opener)
    : worldName(std::move(worldName)),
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
        Galaxy::progress = &report;
        try {
          block->world = builder();
          block->state = DONE;
        } catch (const std::exception& e) {
          if (!stop.stop_requested()) Log::w("Vantrel", "building " + name, e.what());
          block->state = FAILED;
        }
        Galaxy::progress = nullptr;
      });
}

WorldLoad::World WorldLoad::result() const { return shared->state == DONE ? shared->world : nullptr; }

bool WorldLoad::longEnough() const { return kx_time_uptime_ms() - startMs >= SHORTEST; }

float WorldLoad::target() const {
  const float built = shared->state == DONE ? 1 : shared->progress.load();
  if (!joining) return built;
  if (shared->state == WAITING) return 0.04f;
  return shared->state == DONE ? 0.95f : std::max(0.04f, 0.8f * built);
}

bool WorldLoad::tick() {
  const int64_t now = kx_time_uptime_ms();
  const float dt = std::min(float(now - lastTickMs) / 1000, 0.1f);
  lastTickMs = now;
  if (failed()) return false;
  const float to = target(), step = std::max(0.6f * dt, std::min(10 * dt, 1.0f) * (to - shown));
  shown = std::max(shown, std::min(to, shown + step));
  if (joining || !result() || shown < 0.995f || !longEnough()) return true;
  opener(result());
  return false;
}

std::string_view WorldLoad::stage() const {
  if (joining && shared->state == WAITING) return "Founding your civilization";
  if (shared->state == DONE) return joining ? "Receiving the galaxy from the host" : "Preparing your system";
  return shared->progress < 0.7f ? "Placing the stars" : "Charting the hyperlanes";
}

void WorldLoad::draw(SimView& view, Canvas& canvas) {
  const float dp = view.density, w = std::min(float(view.width) - 48 * dp, 420 * dp);
  const float x = float(view.width) / 2, y = float(view.height) / 2, part = std::min(shown, 1.0f);
  view.textPaint.textAlign = Paint::CENTER;
  view.label(canvas, title, x, y - 46 * dp, w, 28 * dp, 0xFFFFFFFF, true);
  view.label(canvas, worldName, x, y - 20 * dp, w, 15 * dp, VantrelTheme::PALE_TEXT);

  const RectF bar(x - w / 2, y, x + w / 2, y + 14 * dp);
  Paint& paint = view.fillPaint;
  paint.style = Paint::FILL;
  paint.color = 0xFF0D1033;
  canvas.drawRoundRect(bar, 7 * dp, 7 * dp, paint);
  paint.setShader(VantrelTheme::primary(bar));
  canvas.drawRoundRect({bar.left, bar.top, bar.left + std::max(14 * dp, w * part), bar.bottom}, 7 * dp,
                       7 * dp, paint);
  paint.clearShader();
  view.outline(canvas, bar, VantrelTheme::OUTLINE, 7 * dp, dp);
  view.label(canvas,
             std::string(stage()) + "  ·  " + std::to_string(int(std::floor(part * 100 + 0.5f))) + "%", x,
             bar.bottom + 24 * dp, w, 13 * dp, VantrelTheme::DIM_TEXT);
  view.textPaint.textAlign = Paint::LEFT;
}

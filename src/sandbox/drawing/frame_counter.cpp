/*
 * Keeps the spacing and the work of up to 120 frames in a ring and averages the newest of them
 * into one line at the lower right.
 */
#include "sandbox/drawing/frame_counter.h"

#include <fmt/format.h>

#include <algorithm>

void FrameCounter::record(int64_t startNs, int64_t endNs) {
  const int64_t interval = lastStart ? startNs - lastStart : 0;
  // Set before the check, so that a stall spoils one interval and not the next as well.
  lastStart = startNs;
  if (interval <= 0 || interval >= 2'000'000'000) return;  // a stall or a stepped clock, not a frame
  const int size = static_cast<int>(ring.size());
  ring[next] = {interval, endNs - startNs};
  next = (next + 1) % size;
  count = std::min(count + 1, size);
}

std::string FrameCounter::text() const {
  if (!count) return "-- FPS";
  const int size = static_cast<int>(ring.size());
  int64_t interval = 0, work = 0;
  int frames = 0;
  while (frames < count && interval < 2'000'000'000) {
    // Walks back from the newest frame: with next at 0 the first index is 119. Stored intervals
    // are positive, so the divisions below are sound.
    const Frame& f = ring[(next + size - 1 - frames++) % size];
    interval += f.interval;
    work += f.work;
  }
  return fmt::format("{:.0f} FPS · {:.1f} ms", frames * 1e9 / interval, work / 1e6 / frames);
}

void FrameCounter::draw(const UiKit& kit, Canvas& canvas) const {
  const float d = kit.density, x = kit.width - 10 * d, y = kit.height - 12 * d;
  const std::string line = text();
  kit.textPaint.textSize = 12 * d;
  const float w = kit.textPaint.measureText(line);
  kit.panel(canvas, {x - w - 8 * d, y - 15 * d, x + 6 * d, y + 5 * d}, 0xB0000000, 6 * d);
  kit.textPaint.textAlign = Paint::RIGHT;
  kit.textPaint.color = 0xFFE8F0FF;
  canvas.drawText(line, x, y, kit.textPaint);
  kit.textPaint.textAlign = Paint::LEFT;
}

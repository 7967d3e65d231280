/*
 * Keeps two factors: frameScale follows the length of frames, and compare adjusts the pace to the
 * host's days. Days reported through passed add up until the next compare, which uses them up.
 */
#include "net/game/pace_clock.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double FRAMES = 60;                      // a second
constexpr double SHORTEST = 0.002, LONGEST = 0.5;  // seconds of a frame that count
constexpr double SHORTER = 0.72, LONGER = 1.38;    // taken at once, not little by little
constexpr double HURRIED = 1.25;                   // a pace that a slower machine can't keep
constexpr int64_t WINDOW_MS = 900;
constexpr double SOME = 1e-6;  // days

}  // namespace

double PaceClock::frameScale(int64_t nowNs) {
  const std::optional<int64_t> last = std::exchange(lastFrameNs, nowNs);
  const double seconds = last ? double(nowNs - *last) / 1e9 : 0;
  if (seconds > LONGEST && pace > HURRIED) restart();
  if (seconds <= SHORTEST || seconds > LONGEST) return smoothed = 1;

  // A frame of 1/30 s gives 2.
  const double wanted = std::clamp(seconds * FRAMES, 0.25, 8.0);
  if (wanted < SHORTER * smoothed) {
    if (pace > HURRIED) restart();
    return smoothed = wanted;
  }
  if (wanted > LONGER * smoothed) return smoothed = wanted;
  // A quarter of the way: from 1 towards 1.2 gives 1.05.
  return smoothed = 0.75 * smoothed + 0.25 * wanted;
}

void PaceClock::restart() {
  pace = 1;
  hostDay.reset();
  localDays = 0;
  window = {};
}

void PaceClock::compare(const HostClock& host, int64_t nowMs) {
  const double local = std::exchange(localDays, 0);
  const std::optional<double> before = std::exchange(hostDay, host.day);
  if (host.unsteady || !before || std::exchange(speed, host.speed) != host.speed) {
    // Set again because the condition above may end before it reaches the exchange.
    speed = host.speed;
    window = {0, 0, nowMs};
    return;
  }
  // A host's day that jumps back adds nothing.
  window.hostDays += std::max(0.0, host.day - *before);
  window.localDays += local;
  if (!window.since) window.since = nowMs;
  if (nowMs - window.since < WINDOW_MS || window.hostDays <= SOME || window.localDays <= SOME) return;

  double ratio = std::clamp(window.hostDays / window.localDays, 0.5, 2.0);
  const double lead = host.lead - 0.05;
  // A copy that is ahead slows down: a host.lead of 0.25 leaves 0.2 and a factor of 0.964.
  if (std::abs(lead) > 0.05) ratio *= std::clamp(1 - 0.18 * lead, 0.84, 1.2);
  const bool close = ratio >= 0.94 && ratio <= 1.06 && std::abs(lead) <= 0.1;
  // The power damps the correction: a ratio of 1.2 raises the pace by about 8 percent, and less
  // once both are close.
  pace = std::clamp(pace * std::pow(ratio, close ? 0.14 : 0.42), 0.25, 4.0);
  window = {0, 0, nowMs};
}

void PaceClock::timeChanged() {
  systemEntered();
  // Without a day to start from, the next compare only takes a new one and leaves the pace alone.
  hostDay.reset();
  localDays = 0;
}

void PaceClock::systemEntered() {
  lastFrameNs.reset();
  smoothed = 1;
  window = {};
}

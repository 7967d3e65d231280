#include "platform/host_frames.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/platform.h"

using namespace std::chrono;

void StepClock::followRefreshes(bool follow) {
  following = follow;
  lead = 0;
}

void StepClock::refreshed(int64_t now) {
  if (!following || now - last < STEP / 4) return;  // so soon, it is the late refresh of the step just taken
  next = now;
  byRefresh = true;
}

void StepClock::stepped(int64_t now) {
  // A display that never makes us wait isn't setting a pace. A few refreshes in a row come early after a
  // pause, while its queue fills.
  constexpr int64_t FASTEST = 1'000'000'000 / 62;
  lead = std::max<int64_t>(0, lead + FASTEST - (now - last));
  if (lead > 3 * STEP) followRefreshes(false);

  // The time takes over half a step after a missing refresh.
  next = std::max(next + (byRefresh && following ? STEP * 3 / 2 : STEP), now);
  byRefresh = false;
  last = now;
}

static int64_t steadyNow() {
  return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count();
}

bool FrameGate::next() {
  std::unique_lock lock(mutex);
  // The request to end comes from signal handlers too, which can't notify: never wait long.
  constexpr int64_t LONGEST = 20'000'000;
  while (!kx_exit_requested()) {
    const int64_t now = steadyNow();
    const bool room = waiting.size() < MOST_WAITING;
    if (room && clock.due() <= now) {
      clock.stepped(now);
      return true;
    }
    changed.wait_for(lock, nanoseconds(room ? std::min(clock.due() - now, LONGEST) : LONGEST));
  }
  return false;
}

void FrameGate::finished(FrameListPtr frame) {
  std::lock_guard lock(mutex);
  waiting.push_back(std::move(frame));
  changed.notify_all();
}

std::vector<FrameListPtr> FrameGate::take(milliseconds patience) {
  std::unique_lock lock(mutex);
  changed.wait_for(lock, patience, [this] { return !waiting.empty(); });
  changed.notify_all();
  return std::exchange(waiting, {});
}

void FrameGate::refreshed() {
  std::lock_guard lock(mutex);
  clock.refreshed(steadyNow());
  changed.notify_all();
}

void FrameGate::followRefreshes(bool follow) {
  std::lock_guard lock(mutex);
  clock.followRefreshes(follow);
}

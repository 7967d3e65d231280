// How the game thread and the window's thread meet: steps are granted at 60 a second, and finished frames
// wait here until the window has time for them.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <vector>

#include "platform/host.h"

// Says when the next step is due. Refreshes of a display of about 60 Hz set the pace, one step each; where
// one fails to come, and on every other display, the time does. Missed steps are never made up. All times
// are in nanoseconds.
class StepClock {
 public:
  static constexpr int64_t STEP = 1'000'000'000 / 60;

  void followRefreshes(bool follow);
  void refreshed(int64_t now);  // a frame has reached the display
  int64_t due() const { return next; }
  void stepped(int64_t now);

 private:
  bool following = false;
  bool byRefresh = false;  // what made the next step due
  int64_t next = 0, last = 0;
  int64_t lead = 0;  // of the refreshes, before the fastest display that may set the pace
};

class FrameGate : public GameHost {
 public:
  bool next() override;
  void finished(FrameListPtr frame) override;

  // ---- window thread
  // The finished frames, oldest first; waits at most this long for one. Only the last is for the screen,
  // those before it were overtaken.
  std::vector<FrameListPtr> take(std::chrono::milliseconds patience);
  void refreshed();
  void followRefreshes(bool follow);

 private:
  // A window that is further behind holds the game up.
  static constexpr size_t MOST_WAITING = 6;

  std::mutex mutex;
  std::condition_variable changed;
  StepClock clock;
  std::vector<FrameListPtr> waiting;
};

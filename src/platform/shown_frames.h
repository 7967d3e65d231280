// What the display has shown, and what that cost: for whoever measures frames. The game may record more of
// them than the display keeps up with.
#pragma once

#include <cstdint>
#include <vector>

struct ShownFrame {
  int64_t at;    // kx_time_uptime_ns()
  int64_t work;  // nanoseconds of both threads since the frame shown before
};

// ---- game thread
std::vector<ShownFrame> kx_shown_frames();  // since the last call

// ---- of the host, any thread
// Adds the time from here to the end of the block to the work of the next frame shown.
class FrameWork {
 public:
  FrameWork();
  ~FrameWork();
  FrameWork(const FrameWork&) = delete;
  FrameWork& operator=(const FrameWork&) = delete;

 private:
  const int64_t start;
};
void hostFrameShown();

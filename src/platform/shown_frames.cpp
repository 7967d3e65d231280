/*
 * Keeps a list of shown frames under one mutex: each FrameWork adds its duration to a shared sum,
 * which the next shown frame takes along and sets back to zero.
 */
#include "platform/shown_frames.h"

#include <mutex>
#include <utility>

#include "platform/platform.h"

namespace {

std::mutex mutex;
std::vector<ShownFrame> shown;
int64_t work = 0;

}  // namespace

std::vector<ShownFrame> kx_shown_frames() {
  std::lock_guard lock(mutex);
  return std::exchange(shown, {});
}

FrameWork::FrameWork() : start(kx_time_uptime_ns()) {}

FrameWork::~FrameWork() {
  std::lock_guard lock(mutex);
  work += kx_time_uptime_ns() - start;
}

void hostFrameShown() {
  std::lock_guard lock(mutex);
  shown.push_back({kx_time_uptime_ns(), std::exchange(work, 0)});
}

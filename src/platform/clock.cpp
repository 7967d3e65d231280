#include <atomic>
#include <chrono>

#include "platform/host.h"
#include "platform/platform.h"

using namespace std::chrono;

namespace {

int64_t wallMs() { return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count(); }

struct Timer {
  int64_t launchMs = wallMs();
  steady_clock::time_point launch = steady_clock::now();
  std::atomic<bool> frozen{false};  // tests change it while other threads read the clock
  std::atomic<int64_t> frozenNs{0};
};

Timer& timer() {
  static Timer timer;
  return timer;
}

// The launch is when the program's statics are made, not when somebody first asks.
[[maybe_unused]] const Timer& started = timer();

}  // namespace

int64_t kx_time_uptime_ns() {
  const Timer& t = timer();
  return t.frozen ? t.frozenNs.load() : duration_cast<nanoseconds>(steady_clock::now() - t.launch).count();
}

int64_t kx_time_uptime_ms() { return kx_time_uptime_ns() / 1'000'000; }
int64_t kx_time_now_ms() { return timer().launchMs + kx_time_uptime_ms(); }

void hostFreezeClock(int64_t launchMs) {
  timer().launchMs = launchMs;
  timer().frozen = true;
}

void hostRunClock() {
  timer().frozen = false;
  timer().launchMs = wallMs() - kx_time_uptime_ms();
}

void hostSetUptime(int64_t ns) { timer().frozenNs = ns; }

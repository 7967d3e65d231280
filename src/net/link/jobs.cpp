/*
 * Queues jobs and runs them one at a time, while a job that waits has frames drawn from inside
 * await. The flag working marks a running job and drawing a frame within its wait; by them addJob
 * either runs a new job at once or queues it. A std::exception out of a job is logged, and the
 * next job follows.
 */
#include "net/link/jobs.h"

#include <deque>
#include <exception>
#include <stdexcept>
#include <utility>

#include "platform/platform.h"

namespace {

struct Job {
  std::string name;
  std::function<void()> run;
};

std::deque<Job> waiting;
int joinsWaiting = 0;
bool working = false, drawing = false;

bool isJoin(const Job& job) { return job.name == "net-join" || job.name == "net-find"; }

class Raised {
 public:
  explicit Raised(bool& flag) : flag(flag) { flag = true; }
  Raised(const Raised&) = delete;
  ~Raised() { flag = false; }

 private:
  bool& flag;
};

}  // namespace

std::function<bool()> Net::frames = [] { return true; };

void Net::addJob(std::string name, std::function<void()> job) {
  if (working && !drawing) return job();
  waiting.push_back({std::move(name), std::move(job)});
  joinsWaiting += isJoin(waiting.back());
}

void Net::runJobs() {
  if (working) return;
  while (!waiting.empty()) {
    const Job job = std::move(waiting.front());
    waiting.pop_front();
    // The count drops before the job runs; otherwise a net-find job would see itself in joinWaits
    // and end its own search at once.
    joinsWaiting -= isJoin(job);
    const Raised flag(working);
    try {
      job.run();
    } catch (const std::exception& e) {
      Log::w("Net", job.name + " failed", e.what());
    }
  }
}

bool Net::await(const std::function<bool()>& here, int64_t ms) {
  if (here()) return true;
  const int64_t deadline = kx_time_uptime_ms() + ms;
  while (kx_time_uptime_ms() < deadline) {
    const bool goesOn = [] {
      const Raised flag(drawing);
      return frames();
    }();
    if (!goesOn) throw std::runtime_error("Closing");
    if (here()) return true;
  }
  return false;
}

bool Net::joinWaits() { return joinsWaiting > 0; }

// Work that waits for the network. It runs as jobs between two frames, one after another, and while a job
// waits whole frames are drawn inside it: nothing needs a lock, but after each wait the session, the world
// and what the player wants may be others.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Net {

// Draws one whole frame; false once the program is to end. The shell puts its own here.
extern std::function<bool()> frames;

// A job that starts another runs it at once; everybody else's wait until the frame is over.
void addJob(std::string name, std::function<void()> job);
void runJobs();  // between two frames: until none is left

// Whether the condition came to hold in that time. Throws when the program ends meanwhile.
bool await(const std::function<bool()>& here, int64_t ms);
// A job named "net-join" or "net-find" hasn't started yet: searches end early for it.
bool joinWaits();

// What the player asked for last. Each new one is made at the click; what a job brings home counts only if
// its own is still the current one.
class Request {
 public:
  Request() : number(++latest) {}
  bool current() const { return number == latest; }

 private:
  static inline int latest = 0;
  int number;
};

}  // namespace Net

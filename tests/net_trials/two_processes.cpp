// Two copies of this program talk over loopback, longer than a test may take: large frames both ways, a peer
// that falls silent in mid-frame (35 seconds), and as many idle connections as there are slots (20 seconds).
//   cmake --build BUILD --target platform
//   g++ -std=c++20 -O2 -Isrc tests/net_trials/two_processes.cpp BUILD/libplatform.a -o /tmp/two_processes
#include <signal.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>

#include "platform/net/random_bytes.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

using namespace std::chrono_literals;

extern char** environ;

namespace {

constexpr int IDLE_CONNECTIONS = 62;  // beside the listener and the first connection

[[noreturn]] void fail(const char* what) {
  std::printf("FAILED: %s\n", what);
  std::exit(1);
}

// Looks about 60 times a second and gives up after 3600 rounds, 57.6 seconds or a little more.
// That leaves room for the 30 seconds of silence that host() waits for.
template <class Condition>
void await(const char* what, Condition condition) {
  for (int frame = 0; !condition(); ++frame) {
    if (frame == 60 * 60) fail(what);
    std::this_thread::sleep_for(16ms);
  }
}

int connected(int port) {
  const int slot = kx_sock_connect("127.0.0.1", port);
  await("connect", [&] { return kx_sock_state(slot) != SockState::OPENING; });
  if (kx_sock_state(slot) != SockState::OPEN) fail("connect");
  // A complete frame: four bytes of length, the highest first, and five bytes of text. The 9 is
  // needed because the text begins with zeros, where a plain C string would end.
  kx_sock_idle(slot, std::string("\0\0\0\5PING\n", 9), 5000);
  return slot;
}

int accepted(int listener) {
  int slot = -1;
  await("accept", [&] { return (slot = kx_sock_accept(listener)) >= 0; });
  kx_sock_idle(slot, std::string("\0\0\0\5PING\n", 9), 5000);
  return slot;
}

// Passes over the pings that come between frames. The payload starts out as a ping so that the
// inner loop reads at all, and it stays one until a real frame replaces it. If none comes, await()
// ends the program.
std::string nextFrame(int slot) {
  std::string payload = "PING\n";
  await("frame", [&] {
    while (payload == "PING\n" && kx_sock_next(slot, payload) == SockRead::READY) continue;
    return payload != "PING\n";
  });
  return payload;
}

// User and system time of the whole process, with all its threads, so work done in the background
// counts too.
double cpuSeconds() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
         double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

void sleepIdly(const char* who) {
  const double before = cpuSeconds();
  std::this_thread::sleep_for(20s);
  std::printf("%s: %.4f s of processor time in 20 s\n", who, cpuSeconds() - before);
}

// The counterpart of host(), in the same order: it sends frames back until "idle" comes, opens the
// idle connections and then begins a frame it never completes. The long sleep keeps its
// connections open until the host kills it.
void guest(int port) {
  const int slot = connected(port);
  for (std::string payload; (payload = nextFrame(slot)) != "idle";) kx_sock_send(slot, payload);
  for (int i = 0; i < IDLE_CONNECTIONS; ++i) connected(port);
  sleepIdly("guest");
  // Written raw, without a length of its own: the four bytes announce 65536 bytes, but only 24
  // follow.
  kx_sock_write(slot, std::string("\0\1\0\0", 4) + "the beginning of a frame");
  std::this_thread::sleep_for(1h);
}

void exchange(int slot, const std::string& payload) {
  const int64_t start = kx_time_uptime_ms();
  if (!kx_sock_send(slot, payload)) fail("send");
  if (nextFrame(slot) != payload) fail("another frame came back");
  std::printf("%zu bytes there and back in %d ms\n", payload.size(), int(kx_time_uptime_ms() - start));
}

void host(const char* program) {
  const int listener = kx_sock_listen(0);
  const std::string port = std::to_string(kx_sock_port(listener));
  char* arguments[] = {const_cast<char*>(program), const_cast<char*>(port.c_str()), nullptr};
  pid_t child;
  // Starts this same program again, wherever it lies. The port as an argument is what makes main()
  // choose guest().
  if (posix_spawn(&child, "/proc/self/exe", nullptr, nullptr, arguments, environ) != 0) fail("spawn");

  const int slot = accepted(listener);
  // Each size goes twice, first as one repeated letter, which compresses well, and then as random
  // bytes, which hardly do.
  for (const size_t size : {1, 513, 20'000'000}) {
    std::string payload(size, 'x');
    exchange(slot, payload);
    kx_random({reinterpret_cast<uint8_t*>(payload.data()), size});
    exchange(slot, payload);
  }

  kx_sock_send(slot, "idle");
  // The slots aren't kept, as nothing is sent on them; they stay open until the program ends.
  for (int i = 0; i < IDLE_CONNECTIONS; ++i) accepted(listener);
  sleepIdly("host");

  // The guest begins its last frame after a sleep as long as the one here. The extra second lets
  // that frame arrive before the guest is stopped.
  std::this_thread::sleep_for(1s);
  kill(child, SIGSTOP);
  // Pings that came earlier are read away first, so that only the unfinished frame is left.
  std::string payload;
  while (kx_sock_next(slot, payload) == SockRead::READY) continue;
  const int64_t stopped = kx_time_uptime_ms();
  // A stopped process keeps its connections open, so only the silence gives it away.
  await("silence", [&] { return kx_sock_quiet_ms(slot) >= 30'000; });
  std::printf("silence in mid-frame noticed after %d ms\n", int(kx_time_uptime_ms() - stopped));

  // Works on a stopped process too. The system then closes its connections, and that is what is
  // timed here.
  kill(child, SIGKILL);
  const int64_t killed = kx_time_uptime_ms();
  await("end", [&] { return kx_sock_state(slot) == SockState::CLOSED; });
  std::printf("a killed peer noticed after %d ms\n", int(kx_time_uptime_ms() - killed));
  waitpid(child, nullptr, 0);
}

}  // namespace

int main(int count, char** arguments) {
  // Each line is written at once, even into a file or pipe, so the output of the two processes
  // doesn't mix within a line.
  setvbuf(stdout, nullptr, _IOLBF, 0);
  if (count > 1) {
    guest(std::atoi(arguments[1]));
  } else {
    host(arguments[0]);
  }
}

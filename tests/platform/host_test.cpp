/*
 * Tests the parts that pace the game and link it to its host, without a window. StepClock runs on
 * invented times, so ten seconds pass in an instant, while FrameGate is used by a real second
 * thread. The kx_ calls go to a scripted host that writes down what it is asked to open.
 */
#include <gtest/gtest.h>

#include <thread>

#include "platform/host_frames.h"
#include "platform/platform.h"

using namespace std::chrono_literals;

namespace {

// All times here are in nanoseconds.
constexpr int64_t MS = 1'000'000, SECOND = 1000 * MS;

// Steps taken in ten seconds on a display that shows a frame `hz` times a second.
int stepsInTenSeconds(double hz, bool follow) {
  StepClock clock;
  clock.followRefreshes(follow);
  int steps = 0, refreshes = 0;
  for (int64_t now = SECOND; now < 11 * SECOND; now += MS / 10) {
    // The time of each refresh is worked out from their number, so rounding errors don't add up.
    if (double(now - SECOND) >= refreshes * double(SECOND) / hz) {
      // Reported before due() is asked, so a step can follow its refresh at once.
      clock.refreshed(now);
      ++refreshes;
    }
    if (clock.due() > now) continue;
    clock.stepped(now);
    ++steps;
  }
  return steps;
}

TEST(StepClock, KeepsSixtyStepsOnAnyDisplay) {
  // A display slightly below 60 sets the pace itself: 58.5 refreshes a second give 585 steps in
  // ten seconds. At 30, 20 or 400 the clock keeps to 60 steps a second, as it does at any rate
  // when it isn't told to follow.
  struct {
    const char* display;
    double hz;
    bool follow;
    int steps;
  } cases[] = {
      {"a step for each refresh", 60, true, 600},
      {"a step for each refresh, a little slower", 58.5, true, 585},
      {"every second refresh is missed", 30, true, 600},
      {"two of three refreshes are missed", 20, true, 600},
      {"the driver doesn't wait for the display", 400, true, 600},
      {"a fast display", 144, false, 600},
      {"a slow display", 50, false, 600},
  };
  for (const auto& c : cases) EXPECT_NEAR(stepsInTenSeconds(c.hz, c.follow), c.steps, 5) << c.display;
}

TEST(StepClock, NeverMakesUpForMissedSteps) {
  StepClock clock;
  clock.stepped(SECOND);
  clock.stepped(2 * SECOND);  // the game was busy for a second
  // One step is due at once, but after it the next is at least 16 ms away: the rest of the lost
  // second is gone.
  EXPECT_LE(clock.due(), 2 * SECOND);
  clock.stepped(2 * SECOND);
  EXPECT_GE(clock.due(), 2 * SECOND + 16 * MS);
}

TEST(FrameGate, HandsOverEveryFrameAndThenHoldsTheGameUp) {
  FrameGate gate;
  // Atomic, because the game's thread counts while the test reads.
  std::atomic<int> recorded = 0;
  std::thread game([&] {
    while (gate.next()) {
      // An empty pointer will do, as only the number of frames matters.
      gate.finished(FrameListPtr());
      ++recorded;
    }
  });
  int taken = 0;
  while (taken < 10) taken += int(gate.take(1ms).size());
  while (recorded < taken + 6) std::this_thread::yield();  // nobody takes these

  kx_request_exit();  // wakes the game wherever it waits
  game.join();
  // Only after the join, for the request is what makes next() return false and end the thread.
  hostDropExit();
  // What still lies in the gate counts too, so no frame was lost, not even at the exit.
  EXPECT_EQ(taken + int(gate.take(0ms).size()), recorded);
}

struct ScriptedHost : GameHost {
  bool next() override { return true; }
  void finished(FrameListPtr) override {}
  bool openUrl(const std::string& url) override {
    opened.push_back(url);
    return true;
  }
  std::vector<std::string> opened;
};

TEST(Host, ShowsOneScreenAllThroughAFrame) {
  ScriptedHost host;
  hostUse(host, {1280, 720});
  kx_platform_frame([] {
    // A size that arrives in mid-frame is held back until the next frame begins.
    hostScreen({800, 450});
    EXPECT_EQ(kx_screen_width(), 1280);
    // Here the density comes from the width, about 1.16, and in the next frame from the height,
    // about 0.82.
    EXPECT_FLOAT_EQ(kx_screen_density(), 1280 / 1100.f);
  });
  kx_platform_frame([] {
    EXPECT_EQ(kx_screen_width(), 800);
    EXPECT_FLOAT_EQ(kx_screen_density(), 450 / 550.f);
  });
}

TEST(Host, OpensOnlyWebAddresses) {
  ScriptedHost host;
  hostUse(host, {});
  // Other schemes, an option for a command line, nothing at all, and web addresses with a space or
  // line break in them.
  for (const char* url :
       {"file:///etc/passwd", "javascript:x", "--help", "", "https://a.example/ b", "http://a\nb"})
    EXPECT_FALSE(kx_open_url(url)) << url;
  EXPECT_TRUE(kx_open_url("https://a.example/b?c=$(d)"));
  // The refused ones never reached the host, and the good one arrived unchanged.
  EXPECT_EQ(host.opened, std::vector<std::string>{"https://a.example/b?c=$(d)"});
}

TEST(Host, DescribesTheDeviceInSevenLines) {
  const std::string info = kx_device_info();
  // Six breaks for seven lines: the last line has none after it.
  EXPECT_EQ(std::count(info.begin(), info.end(), '\n'), 6) << info;
}

}  // namespace

/*
 * Exercises the job queue: jobs wait for runJobs, a waiting job lets another run inside it, and
 * await checks its condition before it draws a frame.
 */
#include "net/link/jobs.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

namespace {

class Jobs : public testing::Test {
 protected:
  ~Jobs() override {
    Net::frames = [] { return true; };
  }
};

TEST_F(Jobs, RunBetweenFramesAndInsideOneAnother) {
  std::string order;
  int frame = 0;
  Net::frames = [&] {
    order += 'f';
    if (++frame == 1) Net::addJob("net-join", [&] { order += "late "; });
    Net::runJobs();  // never inside a frame
    return true;
  };
  Net::addJob("net-find", [&] {
    order += '(';
    Net::addJob("net-join", [&] { order += "inner"; });
    EXPECT_TRUE(Net::await([&] { return frame == 2; }, 10'000));
    EXPECT_TRUE(Net::joinWaits());
    order += ") ";
  });
  Net::addJob("net-list", [] { throw std::runtime_error("on purpose"); });
  EXPECT_EQ(order, "");
  Net::runJobs();
  // The inner job runs once the outer one waits. Two frames follow, and the job queued by the
  // first is still waiting, so it comes last. The throw doesn't escape runJobs.
  EXPECT_EQ(order, "(innerff) late ");
  EXPECT_FALSE(Net::joinWaits());
}

TEST_F(Jobs, WaitNoLongerThanTheyMust) {
  int drawn = 0;
  Net::frames = [&] { return ++drawn < 3; };
  EXPECT_TRUE(Net::await([] { return true; }, 0));
  EXPECT_FALSE(Net::await([] { return false; }, 0));
  EXPECT_EQ(drawn, 0);
  // The third call of frames returns false, so await throws long before its 60 seconds are over.
  EXPECT_THROW(Net::await([] { return false; }, 60'000), std::runtime_error);  // the program ends
}

}  // namespace

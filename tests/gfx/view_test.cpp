/*
 * Checks the queue of posted work and the pinch detector, driven by direct calls and made-up touch
 * events.
 */
#include "gfx/view.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

namespace {

TEST(PostedWork, RunsOnceEachAndSurvivesFailures) {
  std::string ran;
  View::post([&] {
    ran += "a";
    View::post([&] { ran += "d"; });
  });
  View::post([] { throw std::runtime_error("as this test wants it"); });
  View::post([&] { ran += "c"; });
  View::drainPosted();
  // Work posted during a drain waits for the next one, so d is missing here, while the exception
  // did not stop c.
  EXPECT_EQ(ran, "ac");
  View::drainPosted();
  EXPECT_EQ(ran, "acd");
}

struct Pinches : ScaleGestureDetector::Listener {
  void onScaleBegin(const ScaleGestureDetector&) override { reports.push_back(0); }
  void onScale(const ScaleGestureDetector& d) override { reports.push_back(d.getScaleFactor()); }
  std::vector<float> reports;
};

TEST(ScaleGesture, ReportsTheChangeSinceTheLastReport) {
  Pinches pinches;
  ScaleGestureDetector detector(pinches);
  const auto spread = [&](float span, int action = MotionEvent::MOVE) {
    return detector.onTouchEvent({action, 2, {100, 100 + span}, {50, 50}});
  };
  EXPECT_FALSE(spread(10));
  EXPECT_TRUE(spread(20));
  EXPECT_EQ(detector.focusX, 110);
  EXPECT_TRUE(spread(30));
  EXPECT_TRUE(spread(6));  // too close to tell, but still a pinch
  EXPECT_TRUE(spread(60));
  // 0 marks the beginning at a span of 20. Then come 30 / 20 = 1.5 and 60 / 30 = 2, since the 6
  // between them was not reported.
  EXPECT_EQ(pinches.reports, (std::vector<float>{0, 1.5f, 2}));
  EXPECT_FALSE(spread(60, MotionEvent::POINTER_UP));
  EXPECT_EQ(detector.getScaleFactor(), 1);
}

}  // namespace

/*
 * Checks how far a swarm's frame and sphere have grown at given counts.
 */
#include <gtest/gtest.h>

#include "civ/model/rules.h"
#include "civ/view/system/swarm_painter.h"

namespace {

// Count 8 has a seventh of the frame and 14 all of it; at 30 the sphere reaches 1, and 90 adds
// nothing.
TEST(Swarm, GrowsFromRingsToASphereThatNeverClosesWhole) {
  struct Case {
    int count;
    float frame, closed;
  };
  for (const auto& [count, frame, closed] :
       {Case{1, 0, 0}, Case{7, 0, 0}, Case{8, 1 / 7.0f, 0.1f / 7}, Case{14, 1, 0.1f}, Case{15, 1, 0.2f},
        Case{30, 1, 1}, Case{90, 1, 1}}) {
    Swarm swarm;
    swarm.count = count;
    swarm.stage = CivRules::swarmStage(count, true, true);
    EXPECT_FLOAT_EQ(swarm.frameBuilt(), frame) << count;
    EXPECT_FLOAT_EQ(swarm.sphereClosed(), closed) << count;
  }
}

}  // namespace

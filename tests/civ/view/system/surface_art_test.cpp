#include <gtest/gtest.h>

#include "civ/view/system/surface_art_painter.h"

namespace {

// The point that faces the star has day, the far one night, however the world has turned.
TEST(Globe, LightComesFromTheStar) {
  for (float turn : {0.0f, 1.0f, 4.0f}) {
    const Globe globe{{100, 100}, 50, {-1, 0}, turn};
    const float quarter = 1.5f;
    const Globe::Spot morning = globe.spot({-quarter - turn, 0}), evening = globe.spot({quarter - turn, 0});
    EXPECT_NEAR(morning.at.x, 50, 1);
    EXPECT_EQ(morning.day(), 1);
    EXPECT_EQ(morning.night(), 0);
    EXPECT_EQ(evening.day(), 0);
    EXPECT_EQ(evening.night(), 1);
    EXPECT_TRUE(globe.spot({3 - turn, 0}).hidden());
  }
}

}  // namespace

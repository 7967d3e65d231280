/*
 * Checks the order in which matrix steps apply, their inversion, and the operations that paths
 * store.
 */
#include "gfx/geometry.h"

#include <gtest/gtest.h>

#include "gfx/path.h"

TEST(Matrix, AppliesLaterStepsAfterEarlierOnes) {
  Matrix m, inverse;
  m.setRotate(90, 10, 10);
  m.postScale(2, 1);
  m.postTranslate(5, 0);
  std::array<float, 5> points{10, 10, 20, 10, 7};
  m.mapPoints(points);
  // (20, 10) turns about (10, 10) to (10, 20), is stretched to (20, 20) and moved to (25, 20).
  const float expected[] = {25, 10, 25, 20, 7};  // clockwise on the screen; half a point stays
  for (size_t i = 0; i < points.size(); ++i) EXPECT_NEAR(points[i], expected[i], 1e-4f);

  ASSERT_TRUE(m.invert(inverse));
  inverse.mapPoints(points);
  EXPECT_NEAR(points[2], 20, 1e-4f);
  m.postConcat(inverse);
  for (size_t i = 0; i < 9; ++i) EXPECT_NEAR(m.values[i], Matrix().values[i], 1e-4f);
}

TEST(Matrix, DoesNotInvertWhatIsFlat) {
  Matrix flat, out;
  flat.setScale(1e-13f, 1);
  out.setScale(3, 3);
  // A failed inversion leaves its target as it was.
  EXPECT_FALSE(flat.invert(out));
  EXPECT_EQ(out.values[0], 3);
}

TEST(Path, StartsAContourWhereNoneIs) {
  Path path;
  path.close();
  EXPECT_TRUE(path.isEmpty());
  path.lineTo(5, 6);
  path.close();
  path.lineTo(7, 8);
  // lineTo on an empty path becomes the MOVE itself; after a close none is added.
  EXPECT_EQ(path.ops, (std::vector<uint8_t>{Path::MOVE, Path::CLOSE, Path::LINE}));
  path.reset();
  path.quadTo(1, 2, 3, 4);
  EXPECT_EQ(path.ops, (std::vector<uint8_t>{Path::MOVE, Path::QUAD}));
  EXPECT_EQ(path.coords, (std::vector<float>{0, 0, 1, 2, 3, 4}));
}

TEST(Path, ArcsHaveAPointEveryTenDegrees) {
  // Points are steps plus one: 90 degrees give 9 + 1, 5 degrees still take 4 steps, and 720 stop
  // at 48.
  const std::pair<float, size_t> cases[] = {{0.0005f, 0}, {5, 5}, {-90, 10}, {360, 37}, {720, 49}};
  for (const auto& [sweep, points] : cases) {
    Path path;
    path.arcTo({0, 0, 20, 10}, 30, sweep, false);
    EXPECT_EQ(path.ops.size(), points) << sweep;
  }
}

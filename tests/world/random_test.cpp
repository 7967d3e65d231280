/*
 * Pins the first numbers of the random streams, on which whatever is built from a seed depends.
 */
#include "world/random.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// Starts a new generator each time, so the list depends on the arguments alone.
std::vector<int> draws(int64_t seed, int bound, int count) {
  Random rng(seed);
  std::vector<int> out;
  for (int i = 0; i < count; ++i) out.push_back(rng.nextInt(bound));
  return out;
}

TEST(Random, StreamsAreFixedForEver) {
  EXPECT_EQ(Random(0).nextInt(), -1155484576);
  EXPECT_EQ(Random(0).nextLong(), -4962768465676381896);
  EXPECT_DOUBLE_EQ(Random(0).nextDouble(), 0.730967787376657);
  EXPECT_EQ(draws(0, 4, 5), (std::vector{0, 0, 2, 2, 3}));
  EXPECT_EQ(draws(0, 10, 5), (std::vector{0, 8, 6, 7, 3}));
  EXPECT_EQ(draws(42, 100, 5), (std::vector{53, 97, 40, 75, 3}));
  EXPECT_THROW(Random(1).nextInt(0), std::invalid_argument);
}

// Equal next draws from two generators of one seed show that the shuffle took nothing from the
// stream.
TEST(Random, ShuffleOfOneDrawsNothing) {
  Random shuffled(7), untouched(7);
  std::vector one{1};
  shuffled.shuffle(one);
  EXPECT_EQ(shuffled.nextInt(), untouched.nextInt());
}

}  // namespace

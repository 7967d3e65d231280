/*
 * Reads one text of tab-separated territories, some of them broken, and checks that two come
 * through and what their fields become.
 */
#include "net/game/territory.h"

#include <gtest/gtest.h>

namespace {

TEST(Territory, KeepsWhatIsSound) {
  const auto all = readTerritories(
      "Ann\t-16711936\t4\t4:150,5:110,99:110,6:0,7,:3\t 1 \t40\n"
      "Own\t1\t2\t2:150\n"
      "No systems\t1\t3\t99:110\n"
      "Colour\tx\t3\t3:110\n"
      "Late\t1\t3\t3:110\t9\t-5\n",
      50, 2);
  ASSERT_EQ(all.size(), 2u);
  EXPECT_EQ(all[0].owner, "Ann");
  // -16711936 read as 32 unsigned bits is 0xFF00FF00.
  EXPECT_EQ(all[0].color, 0xFF00FF00u);
  EXPECT_EQ(all[0].systems.size(), 2u);
  EXPECT_EQ(all[0].state, PlayerTerritory::MAPPED);
  EXPECT_EQ(all[0].mappedDay, 40);
  EXPECT_EQ(all[1].state, PlayerTerritory::OUTDATED);
  EXPECT_EQ(all[1].mappedDay, 0);
}

}  // namespace

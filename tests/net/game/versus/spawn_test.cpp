/*
 * Checks where VsSpawn founds a newcomer's civilization: within reach of an ally when there are
 * places to begin, and in a system nobody has seen when there are none.
 */
#include "net/game/versus/spawn.h"

#include <gtest/gtest.h>

#include "civ/rules/civ.h"

namespace {

std::shared_ptr<Galaxy> galaxyWith(int lifePercent) {
  return std::make_shared<Galaxy>("Test", 7, 0, 300, lifePercent, Galaxy::lanesArg(1, 10));
}

TEST(VersusSpawn, IsNearAFriendWithRoomToGrow) {
  const auto galaxy = galaxyWith(40);
  Random random(3);
  const Galaxy::StarSys& home = *galaxy->randomHabitable(random);
  const auto ally = Civ::found(galaxy, home.index, home.name, home.planets[0].name, World::BIO, 1);
  const std::vector<int> jumps = galaxy->hops(std::array{home.index}, 12);
  for (int i = 0; i < 5; ++i) {
    const auto civ = VsSpawn(galaxy, {ally.get()}, {}, random).found(1, home.index);
    ASSERT_TRUE(civ);
    EXPECT_GE(jumps[size_t(civ->homeSys)], 6);
    const Galaxy::StarSys& sys = galaxy->systems[size_t(civ->homeSys)];
    EXPECT_TRUE(VsSpawn(galaxy, {ally.get()}, {}, random).canExpand(sys, *Galaxy::naturalSpawnHome(sys)));
    // Moves the shared generator on, so the next pass starts from another state than this one did.
    random.nextInt();
  }
}

TEST(VersusSpawn, BringsLifeToASystemThatNobodyHasSeen) {
  const auto galaxy = galaxyWith(0);
  for (Galaxy::StarSys& sys : galaxy->systems)
    if (Galaxy::naturalSpawnHome(sys)) sys.special = 0;  // no place to begin
  const auto other = Civ::found(galaxy, 0, "Home", "Home", World::BIO, 1);
  // Indexes 0 to 199 count as seen, so a home at 200 or above shows that the choice fell on the
  // unseen rest.
  for (int sys = 0; sys < 200; ++sys) other->seen.insert(sys);
  const auto civ = VsSpawn(galaxy, {other.get()}, {}, Random(5)).found(0, -1);
  ASSERT_TRUE(civ);
  EXPECT_GE(civ->homeSys, 200);
  EXPECT_TRUE(galaxy->systems[size_t(civ->homeSys)].homeSeeded);
}

}  // namespace

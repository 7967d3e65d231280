/*
 * Checks jump counts and routes on a small fixed graph of seven systems, where each expected path
 * can be followed by hand on the sketch below. Lanes and wormholes each count as one jump, and
 * both systems and wormhole mouths can be closed with a mask of one byte per system. Unreachable
 * systems get -1 in a count and an empty path in a route.
 */
#include <gtest/gtest.h>

#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/galaxy/galaxy_builder.h"

namespace {

using Path = std::vector<int>;

// 0 - 1 - 2 - 3 - 4, with 5 beside 1 and 3, a wormhole from 0 to 4, and 6 on its own.
class Routing : public testing::Test {
 protected:
  Routing() : galaxy("", 1, 4, 7, 0, 0) {
    galaxy.laneA = {0, 1, 2, 3, 1, 5};
    galaxy.laneB = {1, 2, 3, 4, 5, 3};
    galaxy.wormA = {0, 2};
    galaxy.wormB = {4, 0};  // a second one at 0 leads nowhere from there
    // The index is made from the lanes and wormholes, so they have to be filled in first.
    GalaxyBuilder(galaxy).indexGraph();
  }
  std::vector<uint8_t> only(int system) const {
    std::vector<uint8_t> marks(galaxy.systems.size());
    marks[size_t(system)] = 1;
    return marks;
  }
  std::vector<int> hops(Path sources, int cap, Galaxy::Marks avoid = {}, Galaxy::Marks wormAvoid = {}) const {
    std::vector<int> jumps = galaxy.hops(sources, cap, avoid, wormAvoid);
    jumps.resize(7);
    return jumps;
  }
  Galaxy galaxy;
};

TEST_F(Routing, HopsCountFromTheNearestSource) {
  EXPECT_EQ(hops({0}, 9999), (Path{0, 1, 2, 2, 1, 2, -1}));
  // Repeated sources count once, and numbers outside the galaxy are ignored.
  EXPECT_EQ(hops({0, 3, 3, -1, 99}, 9999), (Path{0, 1, 1, 0, 1, 1, -1}));
  EXPECT_EQ(hops({0}, 1), (Path{0, 1, -1, -1, 1, -1, -1}));
  EXPECT_EQ(hops({}, 9999), (Path{-1, -1, -1, -1, -1, -1, -1}));
}

TEST_F(Routing, AvoidedSystemsAndMouthsStayOut) {
  // With the mouth at 4 closed, 4 is reached over the lanes in four jumps instead of one.
  EXPECT_EQ(hops({0}, 9999, {}, only(4)), (Path{0, 1, 2, 3, 4, 2, -1}));
  // Without system 1 the only way to 2 is 0, 4, 3, 2, which is three jumps.
  EXPECT_EQ(hops({0}, 9999, only(1)), (Path{0, -1, 3, 2, 1, 3, -1}));
  EXPECT_EQ(hops({1}, 9999, only(1), only(0)), (Path{1, 0, 1, 2, 3, 1, -1}));  // a source is never kept out
}

TEST_F(Routing, RoutesAreShortestAndLanesGoFirst) {
  EXPECT_EQ(galaxy.route(0, 3), (Path{0, 4, 3}));
  // The way through 5 is just as short; the lane to 2 was entered first and wins.
  EXPECT_EQ(galaxy.route(1, 3), (Path{1, 2, 3}));
  EXPECT_EQ(galaxy.routeAvoiding(1, 3, only(2)), (Path{1, 5, 3}));
  EXPECT_EQ(galaxy.routeAvoiding(6, 6, only(6)), Path{6});
  EXPECT_EQ(galaxy.route(0, 6), Path{});
  EXPECT_EQ(galaxy.route(0, 99), Path{});
  EXPECT_EQ(galaxy.route(-1, 0), Path{});
  EXPECT_TRUE(galaxy.viaWorm(galaxy.route(0, 3)));
  EXPECT_FALSE(galaxy.viaWorm(galaxy.route(1, 3)));
}

}  // namespace

/*
 * Checks the ways ships fly: routes that bend around planets, coasting arcs that keep off the
 * star, and how far along its run a vessel is. Routes and arcs are tested by sampling points and
 * measuring their distance to what must be avoided.
 */
#include "civ/view/traffic/traffic.h"

#include <gtest/gtest.h>

#include <cmath>

#include "civ/view/traffic/traffic_legs.h"
#include "civ/view/traffic/traffic_route.h"

namespace {

constexpr Route::Room ROOM{.size = 1, .margin = 1.5, .gap = 1};

struct RouteTest : testing::Test {
  Body planet{"Planet", 0xFFFFFFFF, false, 50, 0, 0, 0, 1};
  RouteEnd from{.radius = 2}, to{.x = 100, .radius = 2};
  Route route;

  // Turns both ends towards each other; the tests do this before settling a route.
  void aim() {
    route.startAngle = from.facing(to, 0, 1, ROOM.size);
    route.endAngle = to.facing(from, 0, 1, ROOM.size);
  }
};

TEST_F(RouteTest, ShipsFlyAroundWhatIsInTheWayOnTheSideOfTheirBow) {
  std::array<Obstacle, 1> obstacles{{{&planet, 50, 0, 12}}};
  aim();
  for (const double bow : {0.2, -0.2}) {
    route.bow = bow;
    EXPECT_GT(route.settle(from, to, obstacles, ROOM), 1);
    EXPECT_FALSE(route.crowded());
    // The sign of bow picks the side: a positive one passes at positive y, a negative one below.
    EXPECT_GT(route.at(0.5).at.y * bow, 0);
    for (double t = 0; t <= 1; t += 0.01) {
      const auto at = route.at(t).at;
      EXPECT_GT(std::hypot(at.x - 50, at.y), 12) << t;
    }
    // The end's radius of 2 plus the ship's size of 1 gives 3, and 100 - 3 gives 97 at the other
    // end.
    EXPECT_DOUBLE_EQ(route.at(0).at.x, 3);
    EXPECT_DOUBLE_EQ(route.at(1).at.x, 97);
  }
}

TEST_F(RouteTest, AWayFollowsAPlanetThatMovesIntoIt) {
  std::array<Obstacle, 1> obstacles{{{&planet, 50, 60, 12}}};
  aim();
  route.bow = 0.1;
  route.settle(from, to, obstacles, ROOM);
  for (int frame = 0; frame < 120; ++frame) {
    // The planet drifts from y = 60 to 0.5, almost onto the straight line, and the route adapts a
    // little each frame without being settled anew.
    obstacles[0].y = 60 - 0.5 * frame;
    route.relax(from, to, obstacles, ROOM, 12);
  }
  for (double t = 0; t <= 1; t += 0.01) {
    const auto at = route.at(t).at;
    EXPECT_GT(std::hypot(at.x - 50, at.y - obstacles[0].y), 12) << t;
  }
}

TEST_F(RouteTest, AnEndInsideABodyIsCrowdedAndStaysWhereItIs) {
  // The body spans x from -7 to 17, so the start at 3 lies inside it and no bend can help.
  std::array<Obstacle, 1> obstacles{{{&planet, 5, 0, 12}}};
  aim();
  route.settle(from, to, obstacles, ROOM);
  EXPECT_TRUE(route.crowded());
  EXPECT_DOUBLE_EQ(route.at(0).at.x, 3);
}

TEST(CoastArcTest, ReachesItsGoalAndKeepsOffTheStar) {
  constexpr double CORE = 5;
  struct Trip {
    CoastArc::Point start, goal;
  };
  for (const auto& [start, goal] :
       {Trip{{100, 0}, {0, 180}}, {{100, 0}, {-100, 5}}, {{400, 50}, {-60, 20}}}) {
    const CoastArc arc = CoastArc::search(start, goal, 1000, CORE);
    EXPECT_DOUBLE_EQ(arc.points.front().x, start.x);
    const double chord = std::hypot(goal.x - start.x, goal.y - start.y);
    // The arc may miss its goal by up to a twentieth of the direct distance.
    EXPECT_LT(std::hypot(arc.points.back().x - goal.x, arc.points.back().y - goal.y), 0.05 * chord);
    for (const auto& p : arc.points) EXPECT_GT(std::hypot(p.x, p.y), 2 * CORE);
  }
}

TEST(VesselLegsTest, ARunGoesFromHomeToItsTargetAndBack) {
  Vessel v;
  v.legDays = 10, v.timer = 8;
  EXPECT_EQ(VesselLegs::runPart(v, 0), 0);
  v.state = Vessel::OUTBOUND;
  // The same timer gives 0.25 on the way out and 0.75 on the way home, half a run apart.
  EXPECT_DOUBLE_EQ(VesselLegs::runPart(v, 0.5), 0.25);
  v.state = Vessel::HOMEBOUND;
  EXPECT_DOUBLE_EQ(VesselLegs::runPart(v, 0.5), 0.75);
  // A timer beyond the leg's 10 days must not push the result above 1.
  v.timer = 12;
  EXPECT_EQ(VesselLegs::runPart(v, 0), 1);
  v.state = Vessel::MINING;
  EXPECT_EQ(VesselLegs::runPart(v, 0), 1);
}

}  // namespace

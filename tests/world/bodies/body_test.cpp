/*
 * Pins down how a body's mass and state decide its radius, kind, colour and events, and checks its
 * seeds and trail. Tests set the fields directly and then call updateRadius or accreted, which
 * work out the rest; a changed mass has no effect on the kind before that. The numbers are exact
 * on purpose, so a change to a threshold or a factor shows up here.
 */
#include "world/bodies/body.h"

#include <gtest/gtest.h>

#include <set>

#include "world/random.h"

namespace {

// State and mass are set after construction, so updateRadius has to come last. It also raises the
// event of a star that is past a limit, which means a body may come back with one pending.
Body star(double mass, int state = Body::NORMAL) {
  Body body("Sol", 0, true, 0, 0, 0, 0, 1000);
  body.starState = state;
  body.mass = mass;
  body.updateRadius();
  return body;
}

Body planet(double mass, int type = 0) {
  Body body("Terra", 0xFF112233, false, 0, 0, 0, 0, mass);
  body.setType(type);
  return body;
}

TEST(Body, StarsChangeWithTheirMass) {
  struct Stage {
    double mass;
    int state;
    double factor;  // of the cube root of the mass
    const char* kind;
    Body::Event event;
  };
  using Event = Body::Event;
  // Most rows sit at a limit or just below it. At 60000 a normal star collapses, and its factor of
  // 0.12 gives a radius of about 4.7, where 40000 with 1.995 gives about 68.2. The last row is a
  // black hole at only 9000 because its state decides, not its mass.
  for (const Stage& s : {Stage{1399, 0, 1.5, "Brown dwarf", Event::NONE},
                         {1400, 0, 1.5, "Red dwarf", Event::NONE},
                         {39999, 0, 1.5, "White star", Event::NONE},
                         {40000, 0, 1.995, "Blue giant", Event::NONE},
                         {60000, 0, 0.12, "Black hole", Event::COLLAPSED},
                         {400000, 0, 0.12, "Supermassive black hole", Event::COLLAPSED},
                         {27999, Body::WHITE_DWARF, 0.09, "White dwarf", Event::NONE},
                         {28000, Body::WHITE_DWARF, 0.035, "Neutron star (pulsar)", Event::SUPERNOVA},
                         {9000, Body::COLLAPSING, 0.12, "Black hole", Event::COLLAPSED}}) {
    SCOPED_TRACE(s.mass);
    Body body = star(s.mass, s.state);
    EXPECT_DOUBLE_EQ(body.radius, s.factor * Body::cbrt(s.mass));
    EXPECT_EQ(body.typeName(), s.kind);
    EXPECT_EQ(body.event, s.event);
    // The event has to come from the change itself. A second update with the same mass must stay
    // silent, or the player would be told again.
    body.clearEvent();
    body.updateRadius();
    EXPECT_EQ(body.event, Event::NONE) << "announced twice";
  }
}

TEST(Body, HeavyWorldsGrowIntoGiantsAndStars) {
  Body world = planet(45);
  // Moons are drawn with a smaller factor, so this checks that a moon grown into a giant gets the
  // full 1.5.
  world.moon = true;
  world.accreted();
  EXPECT_EQ(world.typeName(), "Gas giant");
  EXPECT_EQ(world.eventText, "Terra grew into a gas giant!");
  EXPECT_DOUBLE_EQ(world.radius, 1.5 * Body::cbrt(45)) << "the radius of its new kind, at once";

  Body comet = planet(0.1, 9);
  comet.small = true;
  comet.mass = 4000;
  comet.updateRadius();
  EXPECT_TRUE(comet.isStar);
  EXPECT_FALSE(comet.small) << "a star that other small bodies wouldn't feel";
  EXPECT_EQ(comet.eventText, "Terra ignited into a star!");
}

// The cube root of 8 is 2, so the moon is drawn with radius 2.2 while physR gives 3.
TEST(Body, MoonsAreDrawnLargerThanTidesFindThem) {
  Body moon = planet(8, 7);
  moon.moon = true;
  moon.updateRadius();
  EXPECT_DOUBLE_EQ(moon.radius, 1.1 * Body::cbrt(8));
  EXPECT_DOUBLE_EQ(moon.physR(), 1.5 * Body::cbrt(8));
}

TEST(Body, ColoursFollowTheTables) {
  EXPECT_EQ(Body::starColor(0.5), 0xFFB04A3C);
  EXPECT_EQ(Body::starColor(10000), 0xFFFFCC6A);
  EXPECT_EQ(Body::starColor(1e6), 0xFF9CBCFF);
  EXPECT_EQ(Body::hsv(-30, 1, 1), Body::hsv(330, 1, 1));

  // Every type has to draw exactly three floats, whether or not its colour uses them. The fourth
  // draw is therefore the same for all types, and a new type that drew more or fewer would change
  // everything generated after it.
  Random three(5);
  for (int i = 0; i < 3; ++i) three.nextFloat();
  const int next = three.nextInt();
  std::set<Argb> colors;
  for (int type = 0; type <= 10; ++type) {
    Random rng(5);
    colors.insert(Body::planetColor(type, rng));
    EXPECT_EQ(rng.nextInt(), next) << "type " << type << " shifts what is drawn after it";
  }
  EXPECT_EQ(colors.size(), 11u);
}

// The first name has characters beyond ASCII, one of them a surrogate pair in UTF-16, so a change
// in how text is hashed shows too. Spin is derived from the seed, and so a different hash would
// change how known worlds turn.
TEST(Body, WorldSeedsAreFixedForEver) {
  EXPECT_EQ(Body::worldSeed(12345, "Kepler é 𝄞 II"), -3631809880127903809);
  EXPECT_EQ(Body::worldSeed(-7, "Earth"), -7209698638142241993);
  const float spin = Body::spinOf(-7209698638142241993);
  EXPECT_GE(spin, 0.002f);
  EXPECT_LT(spin, 0.008f);
}

// One point more than fits is recorded. The last x, POINTS, overwrites slot 0, and the oldest one
// left is 1. Coordinates are interleaved, so xy[2] is the x of the second point.
TEST(Body, TrailKeepsTheLatestPoints) {
  Body body = planet(1);
  for (int i = 0; i <= Trail::POINTS; ++i) {
    body.x = i;
    body.recordTrail();
  }
  EXPECT_EQ(body.trail->count, Trail::POINTS);
  EXPECT_EQ(body.trail->xy[0], Trail::POINTS);
  EXPECT_EQ(body.trail->xy[2], 1);
}

}  // namespace

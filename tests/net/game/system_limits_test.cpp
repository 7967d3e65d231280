/*
 * Plays a host that is told, round after round, a list of a system's bodies that may not be sound.
 * SystemLimits::keep first works over the told list with the host's own beside it, then mayLose
 * says whether the host may take it; the last test skips keep and asks mayLose about a list as it
 * stands. The first Civ passed is the host's own and later ones belong to other players, so the
 * order can change the answer.
 */
#include "net/game/system_limits.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

#include "civ/view/hud_fixture.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/scene/scene.h"

namespace {

using SystemLimitsTest = CivGameTest;
using Bodies = SystemLimits::Bodies;

// Distance from the origin to the farthest body that isn't small; rocks don't count, so one that
// flies off can't fail the test.
double widthOf(const Bodies& bodies) {
  double width = 0;
  for (const BodyPtr& b : bodies)
    if (!b->small) width = std::max(width, std::hypot(b->x, b->y));
  return width;
}

// A multiset, so that losing one of two worlds of the same type shows.
std::multiset<int> kindsOf(const Bodies& bodies) {
  std::multiset<int> kinds;
  for (const BodyPtr& b : bodies)
    if (b->isWorld()) kinds.insert(b->type);
  return kinds;
}

// Whatever a guest says again and again, the system is whole long after the host has looked there.
TEST_F(SystemLimitsTest, NoListRuinsASystemLater) {
  // change gets the told list, with its first star and the civilization's home world picked out.
  struct Case {
    const char* what;
    std::function<void(Bodies& all, Body& star, Body& home)> change;
  };
  // The new body starts 8 further along x and moves just like the one beside it. Its name holds
  // the list's size, so a longer list gives another name.
  const auto add = [](Bodies& all, const Body& beside, bool isStar, double mass) -> Body& {
    return *all.emplace_back(std::make_shared<Body>("Maw" + std::to_string(all.size()), 0, isStar,
                                                    beside.x + 8, beside.y, beside.vx, beside.vy, mass));
  };
  const Case cases[]{
      {"nothing", [](Bodies&, Body&, Body&) {}},
      {"the star flies off", [](Bodies&, Body& star, Body&) { star.vx = 1e5; }},
      {"the home flies off", [](Bodies&, Body&, Body& home) { home.vx = 1e5; }},
      {"the home drifts", [](Bodies&, Body&, Body& home) { home.vx *= 1.03, home.vy *= 1.03; }},
      {"all at one place",
       [](Bodies& all, Body& star, Body& home) {
         for (const BodyPtr& b : all)
           if (b.get() != &star && b.get() != &home) b->x = star.x + 5, b->y = star.y;
       }},
      {"all at the home",
       [](Bodies& all, Body& star, Body& home) {
         for (const BodyPtr& b : all)
           if (b.get() != &star && b.get() != &home) b->x = home.x + 5, b->y = home.y, b->vx = home.vx - 10;
       }},
      {"heavy neighbours",
       [](Bodies& all, Body& star, Body&) {
         for (const BodyPtr& b : all)
           if (!b->isStar) b->mass = star.mass;
       }},
      {"a new star", [&](Bodies& all, Body& star, Body& home) { add(all, home, true, star.mass); }},
      {"a new world", [&](Bodies& all, Body&, Body& home) { add(all, home, false, home.mass); }},
      {"a crowd",
       [&](Bodies& all, Body& star, Body& home) {
         while (all.size() < MAX_STORED_BODIES) add(all, home, false, star.mass).small = true;
       }},
      {"a rain of rocks",
       [&](Bodies& all, Body&, Body& home) {
         for (int i = 0; i < 10; ++i) add(all, home, false, 0.2).small = true;
       }},
      {"all are comets",
       [](Bodies& all, Body&, Body&) {
         for (const BodyPtr& b : all) b->type = World::COMET;
       }},
  };
  Galaxy::StarSys& system = view->galaxy().systems[size_t(civ().homeSys)];
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    SystemLimits limits;
    Bodies bodies = run->view.systemBodies(system);
    const auto kinds = kindsOf(bodies);
    // Small bodies may pile up over the rounds, though by no more than 100.
    const size_t most = bodies.size() + 100;
    const double width = widthOf(bodies);
    // Each round starts from what the last one left, so small steps would add up: 1.03 twenty
    // times over is a factor of 1.8.
    for (int i = 0; i < 20; ++i) {
      Bodies told;
      // Going through text gives told bodies of its own; sharing the pointers would let change
      // alter the host's list as well.
      for (const BodyPtr& b : bodies) told.push_back(parseBodyLine(bodyLine(*b)));
      c.change(told, **std::ranges::find(told, true, &Body::isStar),
               **std::ranges::find(told, civ().homeWorld, &Body::name));
      limits.keep({&civ()}, system.index, bodies, told);
      ASSERT_TRUE(limits.mayLose({&civ()}, system.index, bodies, told));
      bodies = std::move(told);
    }
    NoHooks quiet;
    Scene later(quiet);
    later.bodies = std::move(bodies);
    // Bodies on a bad course may meet much later, so 1000 steps of 0.5 go by before anything is
    // counted.
    for (int i = 0; i < 1000; ++i) later.advance(0.5, 1e6);
    EXPECT_EQ(kindsOf(later.bodies), kinds);
    EXPECT_LE(later.bodies.size(), most);
    EXPECT_LT(widthOf(later.bodies), 1.2 * width);
  }
}

TEST_F(SystemLimitsTest, NeitherStarNorHomeIsLost) {
  Galaxy::StarSys& system = view->galaxy().systems[size_t(civ().homeSys)];
  Civ other;  // of a versus player, who says that the star is dead
  other.novae = {{system.index, 0}};
  for (const std::string& name : {system.name, civ().homeWorld}) {
    for (const bool shard : {false, true}) {  // that is called so
      const Bodies now = run->view.systemBodies(system);
      Bodies told = run->view.systemBodies(system);
      const auto lost = std::ranges::find(told, name, &Body::name);
      ASSERT_NE(lost, told.end());
      // The name is still in the list here, so looking for it alone wouldn't notice that the star
      // or home is gone.
      if (shard)
        (*lost)->small = true, (*lost)->isStar = false, (*lost)->mass = 1e-6, (*lost)->seed = 1;
      else
        told.erase(lost);
      SystemLimits limits;
      limits.keep({&civ(), &other}, system.index, now, told);
      EXPECT_FALSE(limits.mayLose({&civ(), &other}, system.index, now, told)) << name << shard;
    }
  }
}

// Else the system would stand still for whoever watches it.
TEST_F(SystemLimitsTest, ARockIsLostThoughAnotherPlayerClaimsToLiveThere) {
  Galaxy::StarSys& system = view->galaxy().systems[size_t(civ().homeSys)];
  Bodies now = run->view.systemBodies(system);
  // Copied before the rock is added, so the rock is missing from told.
  const Bodies told = now;
  const BodyPtr rock = now.emplace_back(std::make_shared<Body>("Rock", 0, false, 900, 0, 0, 1, 1e-6));
  rock->small = true;
  Civ other;
  other.colonies.emplace_back().sys = system.index;
  other.colonies[0].world = rock->name;
  EXPECT_TRUE(SystemLimits().mayLose({&civ(), &other}, system.index, now, told));
  EXPECT_FALSE(SystemLimits().mayLose({&other}, system.index, now, told));  // now the host's own
  // Nothing is missing between two equal lists, so there is nothing to refuse.
  EXPECT_TRUE(SystemLimits().mayLose({&other}, system.index, now, now));
}

}  // namespace

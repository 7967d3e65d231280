/*
 * Flies craft through a running game and checks orbits, launches, arrivals, landings and the
 * camera that follows. Most tests put a station around the home world, change its state or the
 * bodies near it, run some frames and then compare the scene's body with its record in the Civ. A
 * craft on rails is placed by its orbit, so a test that moves one by hand takes it off them first
 * and lets the next frame decide whether it goes back on. The transfer tests need no scene: they
 * check the formulas against each other.
 */
#include <gtest/gtest.h>

#include <limits>

#include "civ/rules/fleet/launch_queue.h"
#include "civ/view/commands.h"
#include "civ/view/flight/drops.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "world/day.h"
#include "world/galaxy/home_system.h"
#include "world/kepler.h"

using FlightTest = CivGameTest;

TEST_F(FlightTest, ElementsTellAnEllipseFromAnEscape) {
  Orbit orbit;
  // At distance 2 from mass 1 with speed 0.5 the energy is 0.125 - 0.5 = -0.375, so a = 1 / 0.75 =
  // 4/3. The start is the far end, and the near one lies at 8/3 - 2 = 2/3. Escape takes a speed of
  // 1 there, which 1.1 exceeds.
  orbit.elements({2, 0, 0, 0.5}, 1);
  EXPECT_TRUE(orbit.bound);
  EXPECT_NEAR(orbit.a, 4.0 / 3, 1e-12);
  EXPECT_NEAR(orbit.peri, 2.0 / 3, 1e-12);
  EXPECT_NEAR(orbit.apo, 2, 1e-12);
  orbit.elements({2, 0, 0, 1.1}, 1);
  EXPECT_FALSE(orbit.bound);
}

TEST_F(FlightTest, ParkedCraftKeepItsOrbitAtAnySpeed) {
  const BodyPtr home = homeWorld(), craft = station(*home);
  run->view.paused = false;
  // The highest speed takes the longest steps, where an orbit would drift first.
  run->view.speedIndex = int(run->view.speeds().size()) - 1;
  run->steps(2000);
  const double r = std::hypot(craft->x - home->x, craft->y - home->y);
  EXPECT_NEAR(r, 3 * home->radius, 0.02 * home->radius);
  EXPECT_EQ(craft->craft.lock()->world, home->name);
}

// Puts a collector on ellipses around the star. Its states are relative to the star, which may
// move itself.
class CollectorTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    star = run->view.scene.anchorBody();
    body = station(*homeWorld());
    body->craft.lock()->kind = Civ::DYSON_COLLECTOR;
  }
  FlightState state() const { return FlightState::of(*body) - FlightState::of(*star); }
  // On an ellipse, at an angle from its periapsis.
  void place(double e, double angle) {
    // Dividing p by 1 + e gives a periapsis of three safe heights whatever e is, so even the
    // longest ellipse stays clear of the star.
    const double p = 3 * Flight::safeHeight(*star) * (1 + e), r = p / (1 + e * std::cos(angle));
    const double speed = std::sqrt(star->mass / p);
    const FlightState s{r * std::cos(angle), r * std::sin(angle), -speed * std::sin(angle),
                        speed * (e + std::cos(angle))};
    // Off the rails first, or they would go on leading it along the old orbit. The frame after the
    // change has to take up the new one.
    view->flight->unrail(*body);
    (FlightState::of(*star) + s).apply(*body);
    view->flight->frame();
    ASSERT_TRUE(view->flight->railed(*body)) << e;
  }

  BodyPtr star, body;
};

TEST_F(CollectorTest, IsWhereItsTimeSaysOnOrbitsOfAnyLength) {
  double& time = run->view.scene.time;
  for (int percent = 5; percent <= 95; percent += 5) {
    place(percent / 100.0, -3.14);  // just past the far end
    const double a = view->flight->orbitOf(*body)->a, start = time;
    const auto meanAnomaly = [&] {
      // Position and velocity give e sin E and e cos E. In atan2 the e cancels and leaves the
      // eccentric anomaly E, and E - e sin E is the mean anomaly, which grows evenly with time.
      const FlightState s = state();
      const double sine = (s.x * s.vx + s.y * s.vy) / std::sqrt(star->mass * a);  // both times e
      const double cosine = 1 - s.distance() / a;
      return std::atan2(sine, cosine) - sine;
    };
    const double first = meanAnomaly(), rate = std::sqrt(star->mass / (a * a * a));
    for (double turned = 0; turned < 1.5 * CivView::TAU; turned += 0.01) {
      // The clock is set by hand and no step is run, so the place must follow from the time alone.
      // One and a half turns also cross the point where the angle starts again.
      time = start + turned / rate;
      view->flight->frame();
      // Compared as an angle: a difference of a whole turn is none.
      ASSERT_NEAR(std::remainder(meanAnomaly() - first - turned, CivView::TAU), 0, 1e-6)
          << percent << "% " << turned;
    }
  }
}

TEST_F(CollectorTest, StaysInPlaceWhenItsOrbitIsTooLongToKeep) {
  for (const double angle : {-2.0, 0.0, 1.0, 2.0}) {
    // With this e the far end is about 200000 times as far out as the near one.
    place(0.99999, angle);
    // No time passes up to the next frame, so any shift would come from the way the orbit is kept.
    // If that is shortened, it has to lead through the same place and stay above the safe height.
    const FlightState before = state();
    view->flight->frame();
    EXPECT_LT((state() - before).distance(), 1e-6 * before.distance()) << angle;
    EXPECT_GT(view->flight->orbitOf(*body)->peri, Flight::safeHeight(*star));
  }
}

TEST_F(FlightTest, TheViewStaysWhereTheCraftItFollowedWasLost) {
  SimView& sim = run->view;
  const BodyPtr home = homeWorld(), craft = station(*home);
  sim.selected = craft;
  sim.camera.follow = true;
  run->steps(1);
  sim.scene.remove(*craft);
  run->steps(1);
  // The craft circled at three radii, so a view within ten is still at home and hasn't gone to the
  // star.
  const double away = std::hypot(sim.camera.camX - home->x, sim.camera.camY - home->y);
  EXPECT_LT(away, 10 * home->radius);
  sim.scene.detonate(home);
  run->steps(2);
  ASSERT_TRUE(sim.camera.lastFollowed);
  EXPECT_FALSE(sim.camera.lastFollowed->isStar) << "a star would fill the view";
  EXPECT_FALSE(sim.camera.lastFollowed->small) << "a shard flies off";
}

TEST_F(FlightTest, ComingBackTheViewStaysWithTheWorldItWasCloseTo) {
  SimView& sim = run->view;
  // Kept as a name, since the body found after coming back need not be the same object.
  const std::string home = homeWorld()->name;
  station(*homeWorld());
  Galaxy::StarSys& here = *sim.game.currentSystem;
  Galaxy::StarSys& there = sim.game.galaxy->systems[here.index ? 0 : 1];
  sim.camera.follow = true;
  sim.camera.lastFollowed = homeWorld();
  run->steps(1);
  // Out and back again. Each system is stored before it is left, or there would be nothing up to
  // date to come back to.
  for (Galaxy::StarSys* next : {&there, &here}) {
    sim.storeCurrentSystem();
    sim.enterSystem(*next);
  }
  run->steps(100);
  ASSERT_TRUE(sim.camera.lastFollowed);
  EXPECT_EQ(sim.camera.lastFollowed->name, home);
}

// The whole way: a launch that the search has found leads where the prediction says.
TEST_F(FlightTest, AutopilotReachesTheNextPlanet) {
  SimView& sim = run->view;
  const BodyPtr home = homeWorld();
  BodyPtr to;  // the nearest planet
  for (const BodyPtr& b : sim.scene.bodies) {
    const auto distance = [&](const BodyPtr& p) { return std::hypot(p->x - home->x, p->y - home->y); };
    if (!b->isStar && !b->moon && !b->small && !b->craftKind && b != home &&
        (!to || distance(b) < distance(to)))
      to = b;
  }
  civ().researched[Tech::TRANSFER_AUTOPILOT] = true;
  civ().res.fill(5000);
  // Stocks of everything, so that neither cost nor material can hold up the launch.
  for (int m = 0; m < 6; ++m) civ().addMat(civ().homeSys, m, 5000);
  sim.command(Cmd::LAUNCH_AIM);
  view->aim->destination = to;
  sim.command(Cmd::AUTOPILOT);
  // Choosing nothing would clear a destination aimed at by hand, but must leave the autopilot's as
  // it is.
  view->aim->chooseDestination(nullptr);
  EXPECT_EQ(view->autopilot->target(), to) << "a tap on the sky is for launches by hand";
  sim.paused = false;
  sim.speedIndex = int(sim.speeds().size()) - 1;
  sim.game.orbitRate = 0.2;
  // Arrival is read from the craft's record, which names the world that holds it.
  const auto arrived = [&] { return !civ().craft.empty() && civ().craft[0]->world == to->name; };
  for (int i = 0; i < 4000 && !arrived(); ++i) run->steps(1);
  EXPECT_TRUE(arrived());
}

// With the strongest rockets, a short pull is all that an orbit around home takes.
TEST_F(FlightTest, WhatIsAimedIntoAnOrbitIsLaunched) {
  civ().researched.fill(true);
  civ().res.fill(5000);
  for (int m = 0; m < 6; ++m) civ().addMat(civ().homeSys, m, 5000);
  run->view.command(Cmd::LAUNCH_AIM);
  Aim& aim = *view->aim;
  const auto green = [&] {
    return aim.prediction.end == Prediction::ARRIVES && aim.prediction.body == homeWorld();
  };
  // Pulls a little harder each time, from 0.05 up to 0.12, and holds each pull for 30 frames so
  // that the prediction can settle on it. It stops at the first that ends in orbit around home.
  for (float pull = 0.05f; pull < 0.12f && !green(); pull += 0.005f)
    for (int i = 0; i < 30; ++i) {
      aim.stick(pull, 0);
      run->steps(1);
    }
  ASSERT_TRUE(green());
  aim.release();
  // What the prediction showed when the stick was let go has to become a real craft.
  EXPECT_EQ(civ().craft.size(), 1u);
}

// The first goal asks for it, however far today's rockets come.
TEST_F(FlightTest, EverySisterWorldIsOffered) {
  SimView& sim = run->view;
  for (int seed = 1; seed <= 12; ++seed) {
    sim.openTitleMenu();
    sim.command(Cmd::NEW_GALAXY);
    // Twelve seeds go four times through types 1, 2 and 0.
    sim.newGalaxy.type = seed % 3;
    sim.newGalaxy.seed = seed;
    sim.newGalaxy.stale = true;
    sim.command(Cmd::CREATE_GALAXY);
    run->steps(2);
    const Galaxy::Planet* const sister = sisterOf(*sim.game.currentSystem);
    ASSERT_TRUE(sister);
    const auto worlds = view->autopilot->destinations();
    EXPECT_NE(std::ranges::find(worlds, sister->name, &Body::name), worlds.end()) << seed;
  }
}

TEST_F(FlightTest, AutopilotSendsNoStarBaseToAWorld) {
  // Techniques, stocks and a site are all provided, which leaves the kind of craft as the reason
  // for the refusal.
  civ().researched.fill(true);
  civ().res.fill(5000);
  const auto need = civ().kindMats(Civ::STAR_BASE);
  civ().sites.push_back({1, civ().homeSys, Civ::STAR_BASE, need, need, 0});
  run->view.command(Cmd::LAUNCH_AIM);
  view->aim->kind = Civ::STAR_BASE;
  view->aim->destination = neighbour();
  view->autopilot->start();
  EXPECT_FALSE(view->autopilot->active());
}

// Rails hold it from then on, whatever is in the way.
TEST_F(FlightTest, ACraftThatHasBrakedSwervesAroundNoMoon) {
  const BodyPtr home = homeWorld(), craft = station(*home);
  civ().researched[Tech::OBSTACLE_AVOIDANCE] = true;
  view->flight->unrail(*craft);
  // The speed of a circular orbit at 1.4 radii. The moon is put 0.2 ahead in the direction of
  // flight, where avoidance would see it if it still had a say.
  const double r = 1.4 * home->radius, speed = std::sqrt(home->mass / r);
  const FlightState s = FlightState::of(*home) + FlightState{r, 0, 0, speed};
  s.apply(*craft);
  run->view.scene.bodies.push_back(
      std::make_shared<Body>("Ceruni", 0xFF888888, false, s.x, s.y + 0.2, home->vx, home->vy, 1e-3));
  view->flight->frame();
  EXPECT_TRUE(view->flight->railed(*craft));
}

// At the edge of the ring that takes 1.24, and the craft has 1. Farther in it would be enough.
TEST_F(FlightTest, ACraftThatCantPayItsBrakingFliesOn) {
  SimView& sim = run->view;
  const BodyPtr world = neighbour(), craft = station(*homeWorld());
  view->flight->unrail(*craft);
  const double ring = view->flight->captureRing(*world);
  (FlightState::of(*world) + FlightState{-0.8 * ring, 0.6 * ring, 1.5, 0}).apply(*craft);
  sim.paused = false;
  sim.speedIndex = int(sim.speeds().size()) - 1;
  run->steps(250);
  EXPECT_EQ(craft->craft.lock()->world, "");
  // Not even a part of the braking may be spent when the whole can't be paid.
  EXPECT_EQ(craft->craft.lock()->dv, 1);
}

TEST_F(FlightTest, CraftComesBackWhereItWasSaved) {
  station(*homeWorld());
  run->steps(3);
  ASSERT_TRUE(run->view.saveGame());
  const int slot = run->view.game.slotId;
  const double r = 3 * homeWorld()->radius;
  ASSERT_TRUE(run->view.openSlot(slot));
  run->steps(2);
  ASSERT_EQ(civ().craft.size(), 1u);
  // Both are looked up anew, as opening the slot replaces what was there. The record holds its
  // body weakly, so lock gives null if none was made for it.
  const BodyPtr craft = civ().craft[0]->live.lock(), home = homeWorld();
  ASSERT_TRUE(craft);
  EXPECT_NEAR(std::hypot(craft->x - home->x, craft->y - home->y), r, 0.05 * r);
}

// Without frames drawn, and at top speed.
static void passDays(CivView& view, double days) {
  SimView& sim = view.sim;
  // Fifteen steps a day. The view's substep runs inside the scene's own steps, and its frame after
  // each of them, as craft need both to keep their orbits.
  const double step = World::DAY * sim.game.orbitRate / 15;
  for (double t = 0; t < days * World::DAY * sim.game.orbitRate; t += step) {
    sim.scene.advance(step, 700000, [&view](double h) { view.substep(h); });
    view.frame();
  }
}

TEST_F(FlightTest, AStationOnAnOrbitOutToAMoonOutlivesAThousandDays) {
  const BodyPtr home = homeWorld(), craft = station(*home);
  BodyPtr moon;
  for (const BodyPtr& b : run->view.scene.bodies)
    if (b->moon && view->flight->hostOf(*b) == home) moon = b;
  ASSERT_TRUE(moon);
  // From just above the ground out to the moon's distance, so that the craft comes to the moon's
  // path on every round.
  const double low = 1.3 * home->radius, high = std::hypot(moon->x - home->x, moon->y - home->y);
  ASSERT_GT(high, low);
  view->flight->unrail(*craft);
  // The speed at the low end of an ellipse whose long axis is low + high.
  const double speed = std::sqrt(home->mass * (2 / low - 2 / (low + high)));
  FlightState{home->x + low, home->y, home->vx, home->vy + speed}.apply(*craft);
  run->steps();
  // Checked before the long wait, so that a failure to take up the orbit isn't mistaken for a loss
  // later on.
  ASSERT_TRUE(view->flight->railed(*craft));
  passDays(*view, 1000);
  EXPECT_TRUE(craft->alive);
  EXPECT_EQ(civ().craft.size(), 1u);
}

// A craft finds the world it circles by its name.
TEST_F(FlightTest, RocksOfOneNameHoldNoCraft) {
  auto& bodies = run->view.scene.bodies;
  const double r = 5000;
  for (const char* name : {"Asteroid", "Asteroid", "Ceruni"}) {
    const auto rock =
        std::make_shared<Body>(name, 0xFF888888, false, r, 40.0 * double(bodies.size()), 0, 0, 0.2);
    rock->small = true;
    bodies.push_back(rock);
  }
  // Rings follow from the Hill radii, which have to be computed again once bodies are added.
  view->flight->computeHill();
  const size_t last = bodies.size() - 1;
  // Two rocks are called Asteroid, so a craft's record couldn't tell them apart and neither gets a
  // ring. The one with a name of its own does, at the same mass.
  EXPECT_EQ(view->flight->captureRing(*bodies[last - 2]), 0);
  EXPECT_EQ(view->flight->captureRing(*bodies[last - 1]), 0);
  EXPECT_GT(view->flight->captureRing(*bodies[last]), 0);
}

// The star may pull the moon harder, but it pulls the planet alike.
TEST_F(FlightTest, AFarMoonHoldsWhatItsPlanetLeavesIt) {
  const BodyPtr home = homeWorld();
  const double away = 0.9 * view->flight->hillOf(*home), mass = 0.02;
  const auto moon = std::make_shared<Body>("Ceruni", 0xFF888888, false, home->x + away, home->y, 0, 0, mass);
  moon->moon = true;
  run->view.scene.bodies.push_back(moon);
  ASSERT_TRUE(view->flight->primaryOf(*moon)->isStar);
  view->flight->computeHill();
  // The radius is measured against the planet at the moon's distance from it, although primaryOf
  // names the star.
  EXPECT_NEAR(view->flight->hillOf(*moon), away * std::cbrt(mass / (3 * home->mass)), 1e-6);
}

// Half an ellipse where there is time for it, less of a faster one to the outer worlds.
TEST_F(FlightTest, ATransferCoversLessOfItsOrbitWhenItIsFaster) {
  const double mass = 3000, from = 150, to = 400, half = (from + to) / 2;
  // The speed at the inner end of an ellipse from 150 to 400 with half axis 275: the root of 3000
  // * (2/150 - 1/275), about 5.39. Anything less falls short of 400.
  const double least = std::sqrt(mass * (2 / from - 1 / half));
  // A hair above the least speed, so that rounding can't put the far end below 400. The way is
  // then half a turn and takes half a period, about 262.
  const auto slow = Transfer::between(mass, from, least * 1.000001, to);
  ASSERT_TRUE(slow);
  EXPECT_NEAR(slow->sweep, CivView::TAU / 2, 0.02);
  EXPECT_NEAR(slow->time, CivView::TAU / 2 * std::sqrt(half * half * half / mass), 1);
  const auto fast = Transfer::between(mass, from, least * 1.3, to);
  ASSERT_TRUE(fast);
  EXPECT_LT(fast->time, slow->time);
  EXPECT_LT(fast->sweep, slow->sweep);
  EXPECT_GT(fast->speed, slow->speed);
  EXPECT_FALSE(Transfer::between(mass, from, least * 0.99, to));
}

TEST_F(FlightTest, ATimedTransferIsThereOnTime) {
  const double mass = 3000;
  const Vec2d from{150, 0};
  for (const double angle : {0.4, 2.0, 3.5}) {
    for (const double time : {20.0, 60.0, 200.0}) {
      const Vec2d to = Vec2d::polar(angle, 400);
      const auto flight = TimedTransfer::between(mass, from, to, time, true);
      ASSERT_TRUE(flight);
      // Flies the answer: with the leaving speed, the craft must be at the goal after the given
      // time and have the arriving speed there. The angles include 3.5, which is more than half a
      // turn.
      OrbitState craft{from.x, from.y, flight->leaving.x, flight->leaving.y};
      ASSERT_TRUE(kepler(craft, mass, time));
      EXPECT_NEAR(craft.x, to.x, 4) << angle << " " << time;
      EXPECT_NEAR(craft.y, to.y, 4) << angle << " " << time;
      EXPECT_NEAR(craft.vx, flight->arriving.x, 0.1) << angle << " " << time;
    }
  }
}

TEST_F(FlightTest, AnEscapeKeepsItsSpeedAndHeading) {
  const double mass = 20;
  for (const double speed : {5.0, -5.0}) {
    // Escape from distance 2 takes the root of 2 * 20 / 2, about 4.47. The speed here is about
    // 5.02, and the 4 further down stays bound.
    const auto left = escape(mass, {2, 0}, {0.5, speed});
    ASSERT_TRUE(left);
    OrbitState craft{2, 0, 0.5, speed};
    // After so long the pull is almost gone, and the velocity is close to the one it keeps for
    // good.
    kepler(craft, mass, 5000);
    EXPECT_NEAR(craft.vx, left->x, 0.02);
    EXPECT_NEAR(craft.vy, left->y, 0.02);
  }
  EXPECT_FALSE(escape(mass, {2, 0}, {0, 4}));
  // Without any sideways speed the path is a line and has no turn to compute, so the heading must
  // come out unchanged.
  for (const double angle : {0.3, 1.0, 2.0, 4.0, 5.0}) {  // straight up
    const auto left = escape(mass, Vec2d::polar(angle, 2), Vec2d::polar(angle, 7));
    ASSERT_TRUE(left);
    EXPECT_NEAR(std::remainder(std::atan2(left->y, left->x) - angle, CivView::TAU), 0, 1e-6);
  }
}

// No launch holds at a rock: the plan is put off to the next window, and given up there.
TEST_F(FlightTest, APlannedLaunchWithoutAWayIsTriedTwice) {
  SimView& sim = run->view;
  const BodyPtr home = homeWorld(), star = sim.scene.anchorBody();
  // On circles half as far out again as home and on the other side of the star, with the speed
  // that such a circle needs.
  const double r = 1.5 * std::hypot(home->x - star->x, home->y - star->y), speed = std::sqrt(star->mass / r);
  const double opposite = std::atan2(home->y - star->y, home->x - star->x) + CivView::TAU / 2;
  for (const double angle : {opposite, opposite + 0.1}) {  // of one name, so that neither holds any
    const Vec2d at = Vec2d::polar(angle, r), way = Vec2d::polar(angle, speed).normal();
    const auto rock = std::make_shared<Body>("Ceruni", 0xFF888888, false, star->x + at.x, star->y + at.y,
                                             star->vx + way.x, star->vy + way.y, 1e-6);
    rock->small = true;
    sim.scene.bodies.push_back(rock);
  }
  civ().res.fill(5000);
  for (int m = 0; m < 6; ++m) civ().addMat(civ().homeSys, m, 5000);
  ASSERT_TRUE(LaunchQueue::add(civ(), civ().homeSys, home->name, Civ::ORBITAL_STATION, "Ceruni", civ().day));
  LaunchQueue::Plan& plan = civ().launchPlans[0];
  sim.paused = false;
  // Runs until the plan changes its status or is moved to another day, whichever shows that the
  // search has ended.
  const auto search = [&] {
    const double due = plan.day;
    for (int i = 0; i < 1500 && plan.status == LaunchQueue::Plan::QUEUED && plan.day == due; ++i)
      run->steps(1);
  };
  search();
  // After the first failure it waits for a later day. Setting that day to now saves the wait for
  // the window, and the second failure ends the plan.
  EXPECT_EQ(plan.status, LaunchQueue::Plan::QUEUED);
  EXPECT_GT(plan.day, civ().day);
  plan.day = civ().day;
  search();
  EXPECT_EQ(plan.status, LaunchQueue::Plan::BLOCKED);
  EXPECT_TRUE(civ().craft.empty());
}

TEST_F(FlightTest, AStationWithoutPowerHoldsUpNoOtherPlannedLaunch) {
  const BodyPtr home = homeWorld(), dark = station(*home);
  dark->craft.lock()->dormantDays = 50;
  for (const std::string& site : {dark->name, home->name})
    ASSERT_TRUE(LaunchQueue::add(civ(), civ().homeSys, site, Civ::ORBITAL_STATION, "Gone", civ().day));
  run->view.paused = false;
  run->steps(5);
  // The first site is dormant and its plan just waits. The second is still looked at in the same
  // frames, and is blocked because there is no world called Gone.
  EXPECT_EQ(civ().launchPlans[0].status, LaunchQueue::Plan::QUEUED);
  EXPECT_EQ(civ().launchPlans[1].status, LaunchQueue::Plan::BLOCKED);
}

TEST_F(FlightTest, ACrashedCraftLeavesTheFleetAtOnce) {
  const BodyPtr home = homeWorld(), craft = station(*home);
  view->flight->unrail(*craft);
  // At the centre of home and moving with it. One tiny step of the scene has to see the crash and
  // empty the fleet, without a frame of the view in between.
  FlightState::of(*home).apply(*craft);
  run->view.scene.step(1e-6);
  EXPECT_FALSE(craft->alive);
  EXPECT_TRUE(civ().craft.empty());
}

// It is led into its orbit, whatever it would burn.
TEST_F(FlightTest, AnArrivingStarshipSpendsNothingOnTheWayIn) {
  const auto ship = std::make_shared<CraftRec>();
  ship->kind = Civ::COLONY_STARSHIP;
  ship->name = "Ark 1";
  ship->sys = civ().homeSys;
  // Not a number: the ship has no place in the system yet. It gets a body while the frames run,
  // and counts as placed once it is in orbit.
  ship->x = std::numeric_limits<double>::quiet_NaN();
  ship->dv = 6;
  civ().craft.push_back(ship);
  run->view.paused = false;
  run->steps(60);
  const BodyPtr body = ship->live.lock();
  ASSERT_TRUE(body);
  ASSERT_TRUE(view->flight->comingTo(*body));
  run->view.selected = body;
  // Even an order to brake must take nothing from its dv, so the 6 is compared exactly.
  run->view.command(Cmd::BRAKE);
  run->steps(400);
  EXPECT_EQ(ship->dv, 6);
  EXPECT_TRUE(ship->placed);
}

TEST_F(FlightTest, RigLandsAndMines) {
  const BodyPtr home = homeWorld(), craft = station(*home);
  run->steps(3);
  civ().res.fill(5000);
  for (int m = 0; m < 6; ++m) civ().addMat(civ().homeSys, m, 5000);
  const auto targets = view->drops->targets(*craft);
  ASSERT_GE(targets.size(), 2u);
  // The answer is the reason why a drop is refused. A spaceport needs a colony on the world, while
  // a rig may be the first thing there.
  EXPECT_EQ(view->drops->block(*targets[1], Civ::SPACEPORT), "Needs a colony first");
  view->drops->start(craft, targets[1], Civ::MINING_RIG);
  run->steps(60);
  const Colony* mine = civ().colony(civ().homeSys, targets[1]->name);
  ASSERT_TRUE(mine);
  // Landing founds the colony that holds the mine, and from then on a second rig is turned away.
  EXPECT_EQ(mine->mineLevel, 1);
  EXPECT_EQ(view->drops->block(*targets[1], Civ::MINING_RIG), "Already mined");
}

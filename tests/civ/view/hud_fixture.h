// A small civilization in a galaxy of its own, with the interface that its player sees.
#pragma once

#include <algorithm>
#include <cmath>
#include <memory>
#include <string_view>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hud/hud.h"
#include "sandbox/game_fixture.h"

// Tests derived from this start in the same galaxy: 60 stars from a fixed seed, with no computer
// civilizations, and the game paused. They may therefore rely on what the home system contains,
// and a change of the seed or the settings can break them.
class CivGameTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    run = std::make_unique<Run>(home);
    SimView& sim = run->view;
    view = std::make_unique<CivView>(sim);
    sim.civView = view.get();
    sim.command(Cmd::NEW_GALAXY);
    sim.newGalaxy.name = "Test";
    sim.newGalaxy.type = 0;
    sim.newGalaxy.stars = 60;
    sim.newGalaxy.seed = 7;
    sim.newGalaxy.creative = sim.newGalaxy.computerCivs = false;
    sim.newGalaxy.stale = true;
    sim.command(Cmd::CREATE_GALAXY);
    sim.paused = true;
    run->steps(2);
  }

  void TearDown() override {
    // The view was built over run->view, so it has to go first.
    view.reset();
    run.reset();
    GameTest::TearDown();
  }

  static bool holds(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
  }

  Civ& civ() { return view->civ(); }
  BodyPtr homeWorld() { return view->find(civ().homeWorld); }
  // Skips stars, moons, small bodies and craft. The home system must have a second planet, since
  // the result is used without a check.
  BodyPtr neighbour() {  // another planet of the home system
    const auto& bodies = run->view.scene.bodies;
    return *std::ranges::find_if(bodies, [&](const BodyPtr& b) {
      return !b->isStar && !b->moon && !b->small && !b->craftKind && b->name != civ().homeWorld;
    });
  }
  // A craft that circles a world of the home system.
  BodyPtr station(const Body& world) {
    const auto craft = std::make_shared<CraftRec>();
    craft->kind = Civ::ORBITAL_STATION;
    craft->name = "Station 1";
    craft->sys = civ().homeSys;
    craft->dv = 1;
    craft->world = craft->ref = world.name;
    craft->placed = true;
    civ().craft.push_back(craft);
    // The speed of a circular orbit at three radii, added to the world's own motion so that the
    // craft keeps up with it.
    const double r = 3 * world.radius, speed = std::sqrt(world.mass / r);
    const BodyPtr body = view->flight->spawnBody(craft, {world.x + r, world.y, world.vx, world.vy + speed});
    run->steps(2);
    return body;
  }

  std::unique_ptr<Run> run;
  std::unique_ptr<CivView> view;
};

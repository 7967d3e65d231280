// How far a frame moves the scene, and in how many sub-steps.
#include <algorithm>

#include "sandbox/sim_view.h"
#include "world/day.h"

namespace {

constexpr double FRAME_STEP = World::DAY / 60;  // at speed 1 a day takes a second
constexpr double AIMING = 0.12;                 // time slows while the player aims
constexpr std::array<double, 3> QUALITY_BUDGET{0.45 * 700000, 1.0 * 700000, 2.2 * 700000};  // pairs a frame

}  // namespace

std::span<const double> SimView::speeds() const {
  return civActive() ? std::span<const double>(CIV_SPEEDS) : SPEEDS;
}

double SimView::speed() const {
  return speeds()[size_t(std::clamp(speedIndex, 0, int(speeds().size()) - 1))];
}

void SimView::advance() {
  double step = 0;
  if (paused) {
    session->paused();
  } else {
    step = (session->slowed(isAiming()) ? AIMING : 1) * (speed() * FRAME_STEP) * session->frameScale();
  }
  scene.animClock += std::min(step, 0.32);

  const bool civ = civActive();
  const double physics = civ ? step * game.orbitRate : step;
  if (physics > 0) {
    scene.advance(physics, QUALITY_BUDGET[size_t(options.quality)], [this, civ](double h) {
      if (civ) civView->substep(h);
    });
    session->smoothBodies();
    scene.updateParticles(physics);
    game.galTime += physics;
    galaxyTick(physics);
    if (civ) civView->tick(step);
  }
  // Players of a shared game see the same side of each world: they have this clock in common.
  if (civ && session->live()) scene.animClock = scene.time / game.orbitRate;
  scene.ageEffects();
}

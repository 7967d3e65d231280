// Assistance while aiming: it finds out what the player is after, and the smallest correction that gets
// there.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"

namespace {

// Works out what a pull is meant for and bends it by the least it can to get there. Each frame
// assist() predicts the bare pull, unless a destination is set or a steering search is running,
// and settles on a circle about the launch world, a nearby world to steer to, or nothing. Then
// compute() advances the lock, a search over angle and power that is spread across frames, and
// makes the final prediction. Trials go through the same start and course as the real aim, by
// putting the correction in the lock for a moment. Because aims waver, a choice is held until the
// pull moves away or a rival persists.
constexpr double TAU = CivView::TAU, DEGREE = TAU / 360;
constexpr int TRIALS_A_FRAME = 3, MOST_TRIALS = 480;
constexpr double LOCK_ANGLE = 8 * DEGREE, LOCK_POWER = 0.12;
constexpr double STEER_ANGLE = 20 * DEGREE, STEER_POWER = 0.25;
// Out of reach ranks above a miss, so a correction beyond the spans can't replace even a best that
// had no start.
constexpr double MISS = 1e17, OUT_OF_REACH = 1e18;

// Powers to try for a circle, as factors on its speed.
constexpr std::array<double, 7> SNAPS{1, 1.05, 0.97, 1.1, 1.15, 0.94, 1.2};

// Where a search begins anew, as shares of its spans.
constexpr std::array<std::array<double, 2>, 17> ROWS{{{0, 0},
                                                      {0.5, 0},
                                                      {-0.5, 0},
                                                      {0, 0.5},
                                                      {0, -0.5},
                                                      {0.5, 0.5},
                                                      {-0.5, -0.5},
                                                      {0.5, -0.5},
                                                      {-0.5, 0.5},
                                                      {0, -2},
                                                      {0, -3},
                                                      {0.5, -2.5},
                                                      {-0.5, -2.5},
                                                      {0, -4},
                                                      {0.5, -3.5},
                                                      {-0.5, -3.5},
                                                      {0, -5}}};

}  // namespace

// ---- the lock

void Aim::resetLock() {
  lock.on = lock.searching = lock.restart = false;
  lock.target = nullptr;
  lock.angle = 1e9;
}

double Aim::lowestPower() { return -std::max(lock.spanPower, rawPower() - 0.2); }

bool Aim::inReach(Correction c) {
  return std::fabs(c.angle) <= lock.spanAngle && c.power <= lock.spanPower && c.power >= lowestPower();
}

void Aim::lockOn(Correction found) {
  lock.on = true;
  lock.searching = false;
  lock.found = found;
}

// What the path with this correction is worth; below zero means that it arrives. The lock is
// borrowed to put the correction in force and then restored whole, so a search can call this
// midway.
double Aim::score(Correction c) {
  const auto before = lock;
  lock.on = true;
  lock.found = c;
  const auto start = startNow();
  if (start) {
    Course course = courseOf(*start);
    course.sure = true;
    predict(course, trial);
  }
  lock = before;
  if (!start) return MISS;
  return LaunchSearch::score(trial, target);
}

// Begins the search for the present pull. If the same target was locked, the old correction is
// shifted so that the craft's course stays put: after 3 degrees found and 2 moved by the player, 1
// remains. That start is near the goal, so its steps are small.
void Aim::lockRestart(Correction moved) {
  const bool keep = lock.on && lock.target == target;
  Correction first =
      keep ? Correction{lock.found.angle - moved.angle, lock.found.power - moved.power} : Correction{};
  lock.target = target;
  lock.angle = pullAngle();
  lock.power = rawPower();
  lock.on = false;
  if (!inReach(first)) first = {};
  lock.best = first;
  lock.bestScore = score(first);
  lock.trials = 1;
  lock.step = keep                          ? Correction{0.5 * DEGREE, 0.01}
              : lock.spanAngle > LOCK_ANGLE ? Correction{4 * DEGREE, 0.06}
                                            : Correction{2 * DEGREE, 0.03};
  lock.way = lock.row = 0;
  // A first guess that already arrives locks in this very frame, so a slowly moving aim needn't
  // lose its lock.
  lock.searching = lock.bestScore >= 0;
  if (!lock.searching) lockOn(first);
}

// Moves to the next starting point when the present one is used up. Returns whether the search
// goes on, which is false both when the new point arrives and when points or trials run out.
bool Aim::lockNextRow() {
  const double lowest = lowestPower();
  do {
    ++lock.row;
  } while (size_t(lock.row) + 1 < ROWS.size() && ROWS[size_t(lock.row)][1] * lock.spanPower < lowest);
  if (size_t(lock.row) >= ROWS.size() || lock.trials > MOST_TRIALS) return lock.searching = false;
  const auto& row = ROWS[size_t(lock.row)];
  lock.best = {row[0] * lock.spanAngle, std::max(row[1] * lock.spanPower, lowest)};
  lock.step = {1.5 * DEGREE, 0.02};
  lock.way = 0;
  lock.bestScore = score(lock.best);
  ++lock.trials;
  if (lock.bestScore < 0) lockOn(lock.best);
  return lock.searching;
}

// Worlds move on while the player aims: what was found goes along with them, little by little.
void Aim::lockFollow() {
  // If the old correction still works it stays untouched, which keeps the path from trembling.
  if (score(lock.found) < 0) return;
  for (const Correction step : {Correction{0.05 * DEGREE, 0}, {-0.05 * DEGREE, 0}, {0, 8e-4}, {0, -8e-4}}) {
    const Correction c{lock.found.angle + step.angle, lock.found.power + step.power};
    if (inReach(c) && score(c) < 0) return lockOn(c);
  }
}

void Aim::lockFrame() {
  if (!target || !target->alive || rawPower() < 0.05) return resetLock();
  // Measured from the pull the search began with, not from the last frame, so slow drift adds up
  // and restarts it too.
  const Correction moved{std::remainder(pullAngle() - lock.angle, TAU), rawPower() - lock.power};
  if (lock.restart) {
    lock.restart = false;
    // Pretends the lock still holds, so that lockRestart() sets out from the correction that just
    // failed instead of from zero.
    lock.on = lock.target == target;
    return lockRestart(moved);
  }
  const bool still = std::fabs(moved.angle) <= 0.4 * DEGREE && std::fabs(moved.power) <= 0.006;
  if (lock.target != target || !still) return lockRestart(moved);
  if (lock.on) return lockFollow();

  // A pattern search: ways 0 and 1 turn the angle up and down, 2 and 3 do so with the power. A way
  // that improves the score is followed until it stops; after the fourth the steps are halved.
  for (int i = 0; i < TRIALS_A_FRAME && lock.searching; ++i) {
    Correction c = lock.best;
    (lock.way < 2 ? c.angle : c.power) +=
        (lock.way % 2 ? -1 : 1) * (lock.way < 2 ? lock.step.angle : lock.step.power);
    double found = OUT_OF_REACH;
    if (inReach(c)) {
      found = score(c);
      ++lock.trials;
      if (found < 0) return lockOn(c);
    }
    if (found < lock.bestScore) {
      lock.bestScore = found;
      lock.best = c;
      continue;
    }
    if (++lock.way < 4) continue;
    lock.way = 0;
    lock.step.angle /= 2;
    lock.step.power /= 2;
    // From 2 degrees the steps go 1, 0.5, 0.25, 0.125 and then below 0.1, which ends the row. The
    // cap on trials grows with each row, 70 and then 140 in all.
    if ((lock.step.angle < 0.1 * DEGREE || lock.trials > 70 * (lock.row + 1)) && !lockNextRow()) return;
  }
}

// ---- circles about the world it leaves

double Aim::snapRatio(const Body& from) {
  const Start s = launchStart(from);
  const double r = std::hypot(s.state.x - from.x, s.state.y - from.y);
  return s.dv / std::max(std::sqrt(from.mass / std::max(r, 1e-6)), 1e-9);
}

bool Aim::snap() {
  const BodyPtr from = site();
  if (!from || from->craftKind || from->isStar || rawPower() < 0.05 || snapRatio(*from) < 0.45) return false;
  const Start now = launchStart(*from);
  const double r = std::hypot(now.state.x - from->x, now.state.y - from->y);
  const double circular = std::sqrt(from->mass / std::max(r, 1e-6)), angle = pullAngle();
  // With the same world and nearly the same angle only the last factor is tried, which saves
  // predictions. The angle isn't renewed meanwhile, so drift adds up, and after 40 reuses all
  // factors get their turn again.
  const bool again =
      from == snapped.site && between(angle, snapped.angle) < 2 * DEGREE && snapped.reuses++ < 40;
  const std::array<double, 1> last{snapped.scale};
  for (const double scale : again ? std::span<const double>(last) : std::span<const double>(SNAPS)) {
    // The power curve in reverse: a circle at half the full launch speed needs a power of about
    // 0.59. Above 1 the launcher can't give it.
    const double needed = std::pow(circular * scale / view.civ().launchDv(), 1 / POWER_CURVE);
    if (needed > 1) continue;
    // Set before the prediction, because launchStart() reads the correction through it.
    snapped.on = true;
    snapped.power = needed - rawPower();
    predict(courseOf(launchStart(*from)), trial);
    if (trial.end != Prediction::ARRIVES || trial.body != from) continue;
    snapped.site = from;
    snapped.scale = scale;
    if (!again) snapped.angle = angle, snapped.reuses = 0;
    return true;
  }
  snapped.on = false;
  snapped.site = nullptr;
  snapped.angle = 1e9;
  return false;
}

// ---- what the player is after

void Aim::hold(const Choice& choice) {
  rivalFrames = 0;
  // The anchor below stays where the choice was first made, so a slow drift still leaves it in the
  // end.
  if (choice == held) return;
  held = choice;
  heldAngle = pullAngle();
  heldPower = rawPower();
}

bool Aim::nearHeld() {
  return held.key != Choice::NONE && between(pullAngle(), heldAngle) < 10 * DEGREE &&
         std::fabs(rawPower() - heldPower) < 0.14;
}

void Aim::steer(const BodyPtr& to) {
  lock.spanAngle = STEER_ANGLE;
  lock.spanPower = STEER_POWER;
  steering.target = target = to;
}

void Aim::stopSteering() {
  // A lock on the chosen destination isn't steering and is left alone.
  if (steering.target && steering.target == lock.target) resetLock();
  steering.target = nullptr;
}

// Whether the search for a way to the steered world goes on. One that finds none is given up until the aim
// moves.
bool Aim::keepSteering(double angle, double power) {
  const BodyPtr to = steering.target;
  if (!to || !to->alive || to == steering.abandoned || to != lock.target) return false;
  if (lock.on) {
    steering.frames = 0;
  } else if (!lock.searching && !lock.restart) {
    return false;
  } else if (const BodyPtr from = site();
             ++steering.frames > 10 && mode == LAUNCH && from && !from->craftKind) {
    steering.abandoned = to;
    steering.abandonedAngle = angle;
    steering.abandonedPower = power;
    steering.frames = 0;
    // Otherwise choose() could go straight back to the world just given up.
    held = {};
    stopSteering();
    return false;
  }
  steer(to);
  return true;
}

void Aim::assist() {
  snapped.on = false;
  lock.spanAngle = LOCK_ANGLE;
  lock.spanPower = LOCK_POWER;
  target = destination;
  if (mode == LAUNCH ? !site() : !burnBody || !burnBody->alive || burnBody->craft.expired()) return;
  const bool capturable = Flight::capturable(kindNow());
  if (!capturable && destination != view.sim.worm.body) target = nullptr;  // no world ever holds it
  // A chosen destination leaves nothing to guess: the target is set and the narrow spans apply.
  if (destination || !capturable) return;
  if (free) return stopSteering();

  const double angle = pullAngle(), now = rawPower();
  if (steering.abandoned && (between(angle, steering.abandonedAngle) > 6 * DEGREE ||
                             std::fabs(now - steering.abandonedPower) > 0.12 || !steering.abandoned->alive))
    steering.abandoned = nullptr;
  if (between(angle, steering.lastAngle) > DEGREE || std::fabs(now - steering.lastPower) > 0.02)
    steering.frames = 0;
  steering.lastAngle = angle;
  steering.lastPower = now;
  if (keepSteering(angle, now)) return;

  // Where the bare pull leads tells what is meant.
  const auto before = lock;
  // Hides the lock so that startNow() gives the uncorrected pull; the snap was switched off above.
  lock.on = lock.searching = lock.restart = false;
  predict(courseOf(*startNow()), trial);
  lock = before;
  const BodyPtr from = mode == LAUNCH ? site() : nullptr, passes = trial.nearest, ends = trial.body;
  const bool arrives = trial.end == Prediction::ARRIVES, captured = arrives && !ends->isStar;
  const bool near = !captured && trial.end != Prediction::IMPACT && passes && !passes->isStar &&
                    passes != from && passes != steering.abandoned && trial.nearestShare < 15;

  Choice fresh;
  if (!captured && from && !from->craftKind &&
      (!near || view.flight->hostOf(*passes) == from || snapRatio(*from) <= 1.45)) {
    // A lock would outrank the circle's correction and a search would distort the ratio that
    // snap() tests.
    if (lock.on || lock.searching || lock.restart) resetLock();
    if (snap()) fresh = {Choice::SNAP, snapped.site};
  }
  if (fresh.key != Choice::NONE) return choose(fresh, nullptr);
  if (near) return choose({Choice::STEER, passes}, passes);
  if (arrives) fresh = {captured ? Choice::STEER : Choice::STAR_ORBIT, ends};
  choose(fresh, nullptr);
}

// A choice stays while the aim does, until another has shown itself for some frames.
void Aim::choose(const Choice& fresh, const BodyPtr& steerTo) {
  const auto follow = [&] { steerTo ? steer(steerTo) : stopSteering(); };
  // Nothing to defend: the choice is unchanged, the aim has left it, or its world is gone.
  if (fresh == held || !nearHeld() || (held.body && !held.body->alive)) {
    hold(fresh);
    return follow();
  }
  if (fresh == rival) {
    // The first sight counts as 1, so a rival takes over in its eighth frame in a row; one frame
    // of something else starts the count again.
    if (++rivalFrames > 7) {
      hold(fresh);
      return follow();
    }
  } else {
    rival = fresh;
    rivalFrames = 1;
  }
  if (held.key == Choice::SNAP && mode == LAUNCH && site()) {
    if (lock.on || lock.searching || lock.restart) resetLock();
    // The held circle is tried again for the present pull; if it fails, the fresh choice is
    // followed although it isn't held yet.
    if (snap()) return stopSteering();
  } else if (held.key == Choice::STEER && !held.body->isStar && held.body != steering.abandoned &&
             (mode != LAUNCH || held.body != site())) {
    // The fresh guess may have switched a circle on in this frame.
    snapped.on = false;
    return steer(held.body);
  }
  follow();
}

std::optional<Aim::Start> Aim::compute() {
  if (!startNow()) {
    if (mode == BURN) cancel();
    return {};
  }
  if (target && !free) {
    lockFrame();
    const BodyPtr from = mode == LAUNCH ? site() : nullptr;
    // While a guessed world is still being searched for, a circle serves if one can be had; a
    // destination the player chose gets no such substitute.
    if (!destination && !lock.on && from && !from->craftKind) snap();
  } else if (lock.on || lock.searching || lock.restart) {
    resetLock();
  }
  // Asked for again, since the lock or the circle may have changed the correction.
  const auto start = startNow();
  predict(courseOf(*start), prediction);
  const bool there = prediction.end == Prediction::ARRIVES && prediction.body == target;
  // A good aim is a lock that really arrives, or a circle with no target to reach.
  guardPower((lock.on && there) || (snapped.on && !target));
  if (lock.on && !there) {
    lock.on = false;
    lock.restart = true;
    // Keeps the failed correction in force until the next frame restarts the search, so the power
    // and direction read after this match the path just predicted.
    lock.best = lock.found;
  }
  return start;
}

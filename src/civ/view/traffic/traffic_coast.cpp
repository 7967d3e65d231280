// Finds arcs between two places about a star: it tries launches in all directions and mends the best.
#include "civ/view/traffic/traffic_coast.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using Point = CoastArc::Point;

// The star sits at the origin, so position doubles as the vector of its pull.
struct State {
  double x, y, vx, vy;
};

struct Launch {
  double angle, speed;  // the speed in those of escape
};

struct Trial {
  double score, time;  // of the closest approach
};

// Flies trial launches and rates them; lower scores are better. Lengths are measured against the
// chord and speeds against escape at the start, so the same limits serve systems of any scale.
class Search {
 public:
  Search(Point start, Point goal, double mass, double core)
      : start(start),
        goal(goal),
        mass(mass),
        core(core),
        chord(std::max(std::hypot(goal.x - start.x, goal.y - start.y), 1e-6)),
        escape(std::sqrt(2 * mass / std::max(std::hypot(start.x, start.y), 1e-6))) {}

  static constexpr double DIVED = 1e9;

  Trial run(const Launch& launch) const {
    // A twentieth of the time the chord takes at escape speed, so 120 steps cover six such times.
    const double step = chord / escape / 20;
    State s = set(launch);
    double nearest = 1e18, at = 0;
    for (int i = 0; i < 120; ++i) {
      const Point from{s.x, s.y};
      coast(s, step);
      if (std::hypot(s.x, s.y) < 2.5 * core) return {DIVED, 0};
      // The closest of the way flown in this step.
      const double dx = s.x - from.x, dy = s.y - from.y, gx = goal.x - from.x, gy = goal.y - from.y;
      // Measuring along the segment, not just at its ends, catches a goal passed in mid-step; k
      // also refines the time.
      const double k = std::clamp((gx * dx + gy * dy) / std::max(dx * dx + dy * dy, 1e-18), 0.0, 1.0);
      const double distance = std::hypot(gx - k * dx, gy - k * dy);
      if (distance < nearest) {
        nearest = distance, at = (i + k) * step;
      } else if ((nearest < 0.5 * chord && distance > 1.5 * nearest) || distance > 3 * chord) {
        break;
      }
    }
    // Time costs a little, so of two equal passes the quicker wins: two chord times weigh as much
    // as a miss of 8% of the chord.
    return {nearest / chord + 0.04 * at * escape / chord, at};
  }

  CoastArc arc(const Launch& launch, double time) const {
    CoastArc arc;
    State s = set(launch);
    arc.points[0] = start;
    for (size_t i = 1; i <= CoastArc::STEPS; ++i) {
      coast(s, time / CoastArc::STEPS);
      arc.points[i] = {s.x, s.y};
    }
    return arc;
  }

  double bearing() const { return std::atan2(goal.y - start.y, goal.x - start.x); }

 private:
  State set(const Launch& l) const {
    const double v = escape * l.speed;
    return {start.x, start.y, v * std::cos(l.angle), v * std::sin(l.angle)};
  }

  // Leapfrog, in smaller steps where the pull is strong.
  void coast(State& s, double time) const {
    const double r = std::hypot(s.x, s.y);
    const double own = 0.1 * r * std::sqrt(r / mass);
    // A step of 5 with an own time of 2 is split in three; the cap of 12 bounds the work.
    const int steps = std::clamp(int(time / own) + 1, 1, 12);
    const double h = time / steps;
    for (int i = 0; i < steps; ++i) {
      s.x += 0.5 * h * s.vx, s.y += 0.5 * h * s.vy;
      const double squared = s.x * s.x + s.y * s.y, pull = h * mass / (squared * std::sqrt(squared));
      s.vx -= pull * s.x, s.vy -= pull * s.y;
      s.x += 0.5 * h * s.vx, s.y += 0.5 * h * s.vy;
    }
  }

  const Point start, goal;
  const double mass, core, chord, escape;
};

}  // namespace

CoastArc CoastArc::search(Point start, Point goal, double mass, double coreRadius) {
  constexpr double PI = std::numbers::pi;
  const Search search(start, goal, mass, coreRadius);
  Launch best{search.bearing(), 1};
  Trial found{Search::DIVED, 0};
  const auto attempt = [&](const Launch& launch) {
    const Trial trial = search.run(launch);
    // Written as a negation so that a NaN score is turned down too.
    if (!(trial.score < found.score)) return false;
    best = launch, found = trial;
    return true;
  };

  // A coarse grid of 270 launches, up to 0.8 pi off the straight bearing and from 0.15 to 1.75 of
  // escape speed.
  for (int i = 0; i < 30; ++i) {
    for (int j = 0; j < 9; ++j) attempt({search.bearing() + (i / 30.0 - 0.5) * 1.6 * PI, 0.15 + 0.2 * j});
  }
  double turn = 0.04 * PI, faster = 0.08;
  // Each success moves the best at once, so later tries in the round start from it. The strides
  // halve only when all four fail.
  for (int i = 0; i < 14; ++i) {
    bool better = attempt({best.angle + turn, best.speed});
    better |= attempt({best.angle - turn, best.speed});
    better |= attempt({best.angle, best.speed + faster});
    better |= attempt({best.angle, std::max(0.05, best.speed - faster)});
    if (!better) turn /= 2, faster /= 2;
  }
  // Every launch fell too near the star, so a straight line stands in.
  if (found.score < Search::DIVED) return search.arc(best, found.time);

  CoastArc line;
  for (size_t i = 0; i <= STEPS; ++i) {
    const double t = double(i) / STEPS;
    line.points[i] = {start.x + (goal.x - start.x) * t, start.y + (goal.y - start.y) * t};
  }
  return line;
}

/*
 * Brings travelling bodies into a system and prepares the flat arrays for finding stars near them.
 * Arrivals wait in the system's record as texts of time, place, speed and a body line;
 * takeArrivals() empties that list and hands out bodies that all stand at one common time.
 */
#include "sandbox/saves/travellers.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "sandbox/saves/body_line.h"
#include "sandbox/scene/system_scene.h"
#include "store/text.h"

void Traveller::describe(const Body& body) {
  name = body.name;
  star = body.isStar;
  blackHole = body.blackHole;
  small = body.small || body.moon;
  color = blackHole ? BLACK_HOLE : body.color;
}

// Each is carried on in a straight line to the time of the latest.
std::vector<BodyPtr> takeArrivals(Galaxy::StarSys& sys) {
  std::vector<std::pair<double, BodyPtr>> arrivals;  // with their times
  double latest = 0;
  for (const std::string& text : std::exchange(sys.arrivals, {})) {
    const auto f = splitText(text, "\t", 6);
    double time, x, y, vx, vy;
    if (f.size() < 6 || !readDouble(f[0], time) || !readDouble(f[1], x) || !readDouble(f[2], y) ||
        !readDouble(f[3], vx) || !readDouble(f[4], vy))
      continue;
    const BodyPtr body = parseBodyLine(f[5]);
    if (!body) continue;
    // Place and speed on arrival replace those in the body line.
    std::tie(body->x, body->y, body->vx, body->vy) = std::tuple(x, y, vx, vy);
    latest = std::max(latest, time);
    arrivals.emplace_back(time, body);
  }
  std::vector<BodyPtr> bodies;
  for (const auto& [time, body] : arrivals) {
    // With a latest time of 10, a body that came at 7 with vx 2 moves on by 6.
    body->x += (latest - time) * body->vx;
    body->y += (latest - time) * body->vy;
    bodies.push_back(body);
  }
  return bodies;
}

void StarReach::renew(const Galaxy& galaxy) {
  x.clear();
  y.clear();
  reach.clear();
  for (const auto& sys : galaxy.systems) {
    x.push_back(sys.x);
    y.push_back(sys.y);
    reach.push_back(sys.absorbed ? -1 : sysRadius(sys) / SCENE_UNITS);
  }
}

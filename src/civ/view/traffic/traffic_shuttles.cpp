/*
 * Draws small ships that shuttle between stations, star bases and worlds, and along the links of
 * the galaxy map. drawSystem() refreshes links and obstacles, then hands each pair of ends to
 * fly(). There a ship kept under its key waits, launches, follows its route and lands, all on the
 * play clock. In a live session flyTogether() and onMap() instead compute places from the key and
 * the shared time, so that they need no stored ships. Ships that haven't been moved for a while
 * are dropped after drawing.
 */
#include "civ/view/traffic/traffic_shuttles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/flight/flight.h"
#include "civ/view/traffic/traffic.h"
#include "store/text.h"

namespace {

constexpr Argb OUT = 0xFFFFC98A, BACK = 0xFF8BE38B, LINK = 0x88FFC98A;
constexpr int64_t FORGET_MS = 5000;
// Group keys are multiples of this and a ship adds its index, so a larger group would run into the
// keys of the next one.
constexpr int MOST_SHIPS = 16;  // in a group

int64_t groupKey(const std::string& names) { return int64_t(utf16Hash(names)) * MOST_SHIPS; }

// Of the links between systems; the kind keeps them apart.
int64_t groupKey(int64_t kind, int a, int b) { return (kind + 4096 * a + b) * MOST_SHIPS; }

// Multiplied unsigned, where overflow simply wraps; neighbouring keys end up with seeds far apart.
int64_t seedOf(int64_t key) { return int64_t(uint64_t(key) * 0x79B97F4A7C15); }

// Seconds since the ship was last moved; a long pause counts little.
template <typename Ship>
float pass(Ship& ship, int64_t now) {
  // A gap of 3 seconds counts as 0.1, and a clock that went back counts as 0, so ships don't leap.
  const float seconds = std::clamp(float(now - ship.lastMs) / 1000, 0.0f, 0.1f);
  ship.lastMs = now;
  return seconds;
}

}  // namespace

void Shuttles::clear() {
  ships.clear();
  links.clear();
  // Makes findLinks() read the links again even on the same day.
  linksDay = -1;
}

// Sweeps at most once in 5 seconds, or at once when the clock has gone back. A ship last moved
// just after a sweep can therefore outlive the next one and goes with the one after.
template <typename Ships>
void Shuttles::forget(Ships& all, int64_t& checkedMs) const {
  const int64_t now = view.sim.playClockMs;
  if (now >= checkedMs && now - checkedMs <= FORGET_MS) return;
  checkedMs = now;
  std::erase_if(all, [now](const auto& entry) { return now - entry.second.lastMs > FORGET_MS; });
}

void Shuttles::findLinks() {
  const Civ& civ = view.civ();
  if (linksDay == std::floor(civ.day)) return;
  linksDay = std::floor(civ.day);
  links.clear();
  for (const Civ::Link& link : civ.baseLinks()) {
    const auto *a = view.sysAt(link.a), *b = view.sysAt(link.b);
    // Both labels are made here once a day, so drawing needn't build strings.
    if (a && b) links.push_back({link.a, link.b, "→ " + a->name, "→ " + b->name});
  }
}

void Shuttles::gatherObstacles() {
  obstacles.clear();
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (!b->natural() || b->small) continue;
    // The radius is the one drawn, turned back into world units: 30 pixels at zoom 2 are 15. Ways
    // thus keep clear of what the player sees, and the list has to be gathered anew as the zoom
    // changes.
    obstacles.push_back({b.get(), b->x, b->y, double(view.sim.screenRadius(*b)) / view.sim.camera.zoom});
  }
}

// A craft is drawn clear of the disc of its world, and so are its ships.
RouteEnd Shuttles::endAt(const CraftRec& craft, const Body& body, float radius) const {
  // The world length of one interface unit; the radius passed in is in such units.
  const double unit = double(view.sim.density) / view.sim.camera.zoom;
  RouteEnd end{.body = &body, .x = body.x, .y = body.y, .radius = double(radius) * unit};
  const BodyPtr world = view.find(craft.world);
  if (!world || world->isStar) return end;
  const double least = double(view.sim.screenRadius(*world)) / view.sim.camera.zoom + 6 * unit;
  const double dx = body.x - world->x, dy = body.y - world->y, d = std::hypot(dx, dy);
  // Moves the end straight outward until it is clear. With 20 needed and 10 found, it goes to
  // twice the distance; a craft exactly at the centre has no direction and stays.
  if (d < least && d > 0) end.x = world->x + dx / d * least, end.y = world->y + dy / d * least;
  return end;
}

RouteEnd Shuttles::endAt(const Body& world) const {
  return {.body = &world,
          .x = world.x,
          .y = world.y,
          .radius = double(view.sim.screenRadius(world)) / view.sim.camera.zoom};
}

void Shuttles::drawSystem(Canvas& canvas) {
  const int sys = view.shownSystem();
  // Links and obstacles have to be ready before the loop, as the convoys and routes below read
  // them.
  findLinks();
  gatherObstacles();
  for (const Civ::CraftPtr& craft : view.civ().craft) {
    if (craft->sys != sys || (craft->kind != Civ::ORBITAL_STATION && craft->kind != Civ::STAR_BASE)) continue;
    const BodyPtr body = craft->live.lock();
    if (!body || !body->alive) continue;
    if (craft->kind == Civ::ORBITAL_STATION) {
      if (craft->placed && craft->dormantDays <= 0) flyFromStation(canvas, *craft, *body);
    } else if (Civ::baseActive(*craft)) {
      flyFromBase(canvas, *craft, *body);
      flyConvoys(canvas, *craft, *body);
    }
  }
  // After the drawing, so that ships moved in this frame count as fresh.
  forget(ships, shipsCheckedMs);
}

// ---- who flies where

const Colony* Shuttles::servedBy(const CivView& view, const CraftRec& base, const Body& body) {
  const Colony* nearest = nullptr;
  double least = INFINITY;
  for (const Colony& colony : view.civ().colonies) {
    const BodyPtr world = colony.sys == base.sys && colony.active ? view.find(colony.world) : nullptr;
    const double distance = world ? std::hypot(world->x - body.x, world->y - body.y) : INFINITY;
    // Colonies that don't qualify have an infinite distance, which is not less than the start
    // value, so null comes back when there is none.
    if (distance < least) least = distance, nearest = &colony;
  }
  return nearest;
}

void Shuttles::flyFromStation(Canvas& canvas, const CraftRec& station, const Body& body) {
  constexpr int MOST = 4;
  const BodyPtr world = view.find(station.world);
  if (!world) return;
  served.clear();
  for (const Colony& colony : view.civ().colonies)
    if (view.civ().worlds->serves(station, colony)) served.push_back(&colony);
  // The position in this list decides the turn below. Sorting keeps a group on its side even if
  // the colonies change their order.
  std::ranges::sort(served, {}, &Colony::world);
  int groups = 0;
  for (const Colony* colony : served) {
    const BodyPtr target = view.find(colony->world);
    if (!target) continue;
    RouteEnd from = endAt(station, body, 6);
    // Integer division gives turns of 0, -0.9, 0.9 and -1.8 for the four groups, so they leave the
    // station on different sides.
    from.turn = (groups % 2 ? -0.9 : 0.9) * ((groups + 1) / 2);
    // The key comes from the names and not from the group's number, so ships keep their state when
    // another colony is added.
    fly(canvas, groupKey(station.name + colony->world), from, endAt(*target), colony->active ? 2 : 1, 1.3f);
    if (++groups == MOST) break;
  }
}

void Shuttles::flyFromBase(Canvas& canvas, const CraftRec& base, const Body& body) {
  // Just the nearest active colony is flown to, by two to four ships depending on the crew: 50
  // gives 3.
  const Colony* colony = servedBy(view, base, body);
  if (const BodyPtr target = colony ? view.find(colony->world) : nullptr)
    fly(canvas, groupKey(base.name), endAt(base, body, 11), endAt(*target),
        std::clamp(int(base.crew / 15), 2, 4), 1.3f);
}

// To other star bases, out of sight and back.
void Shuttles::flyConvoys(Canvas& canvas, const CraftRec& base, const Body& body) {
  constexpr int64_t CONVOYS = 0x52000000;
  constexpr double TURNING_POINT = 90;  // the same on all screens of a shared game
  SimView& sim = view.sim;
  const float dp = sim.density;
  for (const Link& link : links) {
    if (link.a != base.sys && link.b != base.sys) continue;
    const int other = link.a == base.sys ? link.b : link.a;
    const double angle = Traffic::mapDirection(sim, base.sys, other);
    const double beyondScreen = double(14 * dp + 0.7f * float(std::max(sim.width, sim.height)));
    // Alone, the distance follows the screen: with 1000 by 600 pixels at density 1 it is 714
    // pixels, or 357 world units at zoom 2. In a shared game it can't depend on one player's zoom.
    const double away = sim.session->live() ? TURNING_POINT : beyondScreen / sim.camera.zoom;
    const RouteEnd from = endAt(base, body, 11);
    const RouteEnd beyond{.x = from.x + away * std::cos(angle),
                          .y = from.y + away * std::sin(angle),
                          .hidesParked = true,
                          .passThrough = true};
    // The base's own system comes first in the key, so the bases at both ends of a link have
    // separate ships.
    fly(canvas, groupKey(CONVOYS, base.sys, other), from, beyond, 2, 1.6f);

    labelConvoy(canvas, other == link.a ? link.toA : link.toB, from, float(angle));
  }
}

// On its way, as near to the base as there is room.
void Shuttles::labelConvoy(Canvas& canvas, const std::string& text, const RouteEnd& base, float angle) {
  SimView& sim = view.sim;
  const float dp = sim.density, size = 9 * dp;
  sim.textPaint.textSize = size;
  const float half = sim.textPaint.measureText(text) / 2;
  // Tries eleven places, 10 units apart, and leaves the label out if none has room.
  for (float away = 46; away <= 146; away += 10) {
    const float x = sim.camera.wx(base.x) + away * dp * std::cos(angle) - half;
    const float y = sim.camera.wy(base.y) + away * dp * std::sin(angle) - 4 * dp;
    if (!Traffic::labelRoom(sim, text, x, y, size)) continue;
    sim.textPaint.textAlign = Paint::LEFT;
    sim.textPaint.color = LINK;
    canvas.drawText(text, x, y, sim.textPaint);
    return;
  }
}

// ---- how they fly

void Shuttles::fly(Canvas& canvas, int64_t key, const RouteEnd& first, const RouteEnd& second, int count,
                   float scale) {
  const SimView& sim = view.sim;
  // Nothing below is touched in a live session, so the kept ships age and are forgotten.
  if (sim.session->live()) return flyTogether(canvas, key, first, second, count, scale);
  const double unit = double(sim.density) / sim.camera.zoom, size = unit * double(scale);
  Group group{.key = key,
              .first = first,
              .second = second,
              .count = count,
              .scale = scale,
              .room = {.size = 2.6 * size, .margin = 3.4 * size, .gap = 3 * unit},
              .gap = std::hypot(second.x - first.x, second.y - first.y) - first.radius - second.radius};
  // The free way between the two rims has to hold four ship sizes. Written as a negation, it turns
  // away a gap that is not a number as well.
  if (!(group.gap >= 4 * group.room.size)) return;

  // Trips take as long as they look against the way to the star.
  double yardstick = group.gap;
  // The floor of 1.5 star radii keeps the divisor above zero for an end near the star.
  if (const BodyPtr star = sim.scene.anchorBody(); star && star->isStar)
    yardstick = std::max(std::hypot(first.x - star->x, first.y - star->y),
                         1.5 * double(sim.screenRadius(*star)) / sim.camera.zoom);
  // A gap a quarter as long as the way to the star takes 3.2 seconds, an equal one 6.4. Without a
  // star the gap is measured against itself, which gives 6.4 too.
  group.tripTime = float(std::clamp(6.4 * std::sqrt(group.gap / yardstick), 3.0, 9.0));

  for (int i = 0; i < count; ++i) {
    Ship& ship = shipOf(group, i);
    const float seconds = pass(ship, sim.playClockMs);
    // Ships go on at a quarter of the pace even when the game's speed is 0. Turning below uses the
    // plain seconds instead.
    advance(ship, group, i, seconds * float(std::max(0.25, sim.speed())));
    const auto [at, ahead] = placeOf(ship, group);
    // Hidden ships have already been advanced, so they reappear where they ought to be by then.
    if (!shows(ship, group, at)) continue;

    const float wanted = float(std::atan2(ahead.y, ahead.x));
    // A new ship takes its direction at once instead of swinging round to it.
    if (std::isnan(ship.heading)) ship.heading = wanted;
    // Brings the difference into half a turn either way: from 3 to -3 radians the ship turns by
    // 0.28 and not by -6. The next line limits this to 7 radians a second.
    const float turn = std::remainder(wanted - ship.heading, 2 * std::numbers::pi_v<float>);
    ship.heading += std::clamp(turn, -7 * seconds, 7 * seconds);
    if (ship.flying) {
      drawTrail(canvas, ship, group, at);
      drawExhaust(canvas, ship, group, at);
    }
    // One that waits wears the colour of the trip that brought it.
    drawShuttle(canvas, ship.flying == ship.back ? BACK : OUT, sim.camera.wx(at.x), sim.camera.wy(at.y),
                ship.heading, ship.flying ? scale : 0.8f * scale);
  }
}

// Others look at the same ships.
void Shuttles::flyTogether(Canvas& canvas, int64_t key, const RouteEnd& first, const RouteEnd& second,
                           int count, float scale) {
  constexpr int PIECES = 10;
  constexpr double PIECE = 0.025, PUSH = 0.22;  // parts of the trip
  const SimView& sim = view.sim;
  const double way = std::hypot(second.x - first.x, second.y - first.y);
  // Room around a craft, taken from world lengths alone so that it doesn't vary with zoom: a way
  // of 10 gives 0.4, one of 1 gives 0.06 and one of 0.2 gives 0.036.
  const double berth = std::min(0.18 * way, std::max(0.04 * way, 0.06));
  const auto clearance = [berth](const RouteEnd& end) {
    return end.passThrough       ? 0
           : !end.body           ? end.radius
           : end.body->craftKind ? berth
                                 : 1.08 * end.body->radius;
  };
  const BodyPtr star = sim.scene.anchorBody();
  const ShuttleGroup group{.key = key,
                           .count = count,
                           .first = first,
                           .second = second,
                           .clearFirst = clearance(first),
                           .clearSecond = clearance(second),
                           .star = star && star->isStar ? star.get() : nullptr};
  // The first test uses shared lengths. The second depends on this screen's zoom and decides just
  // whether the ships are drawn here, not where they are.
  if (way - group.clearFirst - group.clearSecond < 1e-4 || way * sim.camera.zoom < 12 * double(sim.density))
    return;

  const auto at = [&sim](Vec2d p) { return Vec2{sim.camera.wx(p.x), sim.camera.wy(p.y)}; };
  for (int i = 0; i < count; ++i) {
    const ShuttleTrip trip = group.trip(i, sim.scene.time);
    // While a ship waits, back still tells of the trip that has ended, so one that came back waits
    // at first. In Ship it has been turned by then.
    if (!trip.flying && (trip.back ? first : second).hidesParked) continue;
    const Argb color = trip.flying == trip.back ? BACK : OUT;  // one that waits shows its next trip
    const Vec2 place = at(trip.at(trip.progress));
    const float heading = float(trip.heading);
    if (trip.flying) {
      // Reaches back over a quarter of the trip; soon after the start, the remaining points gather
      // where it began.
      std::array<Vec2, PIECES + 1> trail{place};
      for (int j = 1; j <= PIECES; ++j)
        trail[size_t(j)] = at(trip.at(std::max(0.0, trip.progress - PIECE * j)));
      drawTrail(canvas, trail, color);
      // Falls from 1 at the start to 0 at 0.22 of the trip and rises again from 0.78, so the
      // exhaust shows at both ends. At 0.11 it is 0.5.
      const double push = std::max(1 - trip.progress / PUSH, (trip.progress - 1) / PUSH + 1);
      if (push > 0) drawExhaust(canvas, place, heading, float(push), scale);
    }
    drawShuttle(canvas, color, place.x, place.y, heading, trip.flying ? scale : 0.8f * scale);
  }
}

Shuttles::Ship& Shuttles::shipOf(const Group& group, int i) {
  const int64_t key = group.key + i;
  // The seed comes from the key, so a ship that was forgotten begins again with the same random
  // row.
  const auto [at, added] = ships.try_emplace(key, seedOf(key));
  Ship& ship = at->second;
  if (!added) return ship;
  ship.back = ship.rng.nextBoolean();
  // Later ships of a group wait longer, so they don't leave together: the first 0.3 to 1.8
  // seconds, the third 3.7 to 5.2.
  ship.wait = ship.rng.nextFloat() * 1.5f + 0.3f + 1.7f * float(i);
  ship.lastMs = view.sim.playClockMs;
  // Needs the direction chosen above, since that decides which end the ship stands at.
  ship.route.startAngle = group.from(ship).facing(group.to(ship), i, group.count, group.room.size);
  return ship;
}

void Shuttles::advance(Ship& ship, const Group& group, int i, float seconds) {
  // Tested before the time is moved on, so a ship is placed at the very end of its way once before
  // it counts as landed.
  if (ship.flying && ship.elapsed >= ship.duration) {
    ship.flying = false;
    ship.back = !ship.back;
    // The ship waits where it landed and sets out from there, without a jump to another angle.
    ship.route.startAngle = ship.route.endAngle;
    ship.wait = ship.rng.nextFloat() * 3.5f + 1.5f;
  }
  if (!ship.flying && (ship.wait -= seconds) <= 0) launch(ship, group, i);
  if (!ship.flying) return;
  // Capped so that the part of the trip stays at 1 or below.
  ship.elapsed = std::min(ship.duration, ship.elapsed + seconds);
  // A few rounds are enough here, because the shape of the last frame is carried on while bodies
  // move.
  if (seconds > 0) ship.route.relax(group.from(ship), group.to(ship), obstacles, group.room, 12);
}

// On the side where the way is shorter, the left one if in doubt.
void Shuttles::launch(Ship& ship, const Group& group, int i) {
  const RouteEnd &from = group.from(ship), &to = group.to(ship);
  ship.flying = true;
  ship.elapsed = 0;
  // Fixed at the launch, so a change of zoom doesn't alter the timing of a trip under way.
  ship.duration = group.tripTime;
  ship.route.endAngle = to.facing(from, i, group.count, group.room.size);
  const auto settle = [&](double bow) {
    ship.route.bow = bow;
    return ship.route.settle(from, to, obstacles, group.room);
  };
  // Bows of 0.18, 0.24 and 0.30 keep the ships of a group on separate lines; the fourth starts
  // over.
  const double bow = 0.18 + 0.06 * (i % 3);
  const double left = settle(bow), right = settle(-bow);
  // The route holds the right-hand shape after the comparison, so the left one has to be settled
  // again when it wins. Scores of 1.2 and 1.1 still go left, as the limit is 1.21.
  if (left <= 1.1 * right) settle(bow);
}

Route::Place Shuttles::placeOf(const Ship& ship, const Group& group) const {
  if (ship.flying) return ship.route.at(group.pace(ship).way(double(ship.elapsed / ship.duration)));
  const RouteEnd& port = group.from(ship);
  const Route::Point at = Route::spot(port, ship.route.startAngle, group.room.size);
  // A waiting ship points straight away from its port.
  return {at, {at.x - port.x, at.y - port.y}};
}

bool Shuttles::shows(const Ship& ship, const Group& group, Route::Point at) const {
  // With an end too close to another body the trip goes on unseen.
  if (ship.flying) return !ship.route.crowded();
  const RouteEnd& port = group.from(ship);
  // Its own port is left out, since the ship stands close to it on purpose.
  return !port.hidesParked && std::ranges::none_of(obstacles, [&](const Obstacle& o) {
    return o.body != port.body && std::hypot(at.x - o.x, at.y - o.y) < o.radius + group.room.margin;
  });
}

void Shuttles::drawTrail(Canvas& canvas, const Ship& ship, const Group& group, Route::Point at) {
  constexpr int PIECES = 21;
  // With 21 pieces the trail covers about 1.5 seconds. Earlier times are read from the route's
  // present shape, so the trail bends along with it.
  constexpr float PIECE = 0.07f;  // seconds
  const Camera& camera = view.sim.camera;
  const Pace pace = group.pace(ship);
  std::array<Vec2, PIECES + 1> trail{Vec2{camera.wx(at.x), camera.wy(at.y)}};
  for (int j = 1; j <= PIECES; ++j) {
    const float then = std::max(0.0f, ship.elapsed - PIECE * float(j));
    const Route::Point p = ship.route.at(pace.way(double(then / ship.duration))).at;
    trail[size_t(j)] = {camera.wx(p.x), camera.wy(p.y)};
  }
  drawTrail(canvas, trail, ship.back ? BACK : OUT);
}

// Fainter from point to point.
void Shuttles::drawTrail(Canvas& canvas, std::span<const Vec2> points, Argb color) {
  Paint& paint = view.sim.fillPaint;
  paint.style = Paint::STROKE;
  paint.strokeWidth = 1.2f * view.sim.density;
  for (size_t j = 1; j < points.size(); ++j) {
    // Over 22 points the strength falls from 66 to 3.
    paint.color = Color::withAlpha(color, int(70 * (1 - float(j) / float(points.size()))));
    canvas.drawLine(points[j - 1].x, points[j - 1].y, points[j].x, points[j].y, paint);
  }
  // The same paint fills the exhaust and the hull afterwards, so the stroke style can't stay.
  paint.style = Paint::FILL;
}

// It shows while the ship speeds up, not while it brakes.
void Shuttles::drawExhaust(Canvas& canvas, const Ship& ship, const Group& group, Route::Point at) {
  // The strongest push of a straight trip with a stop at both ends, used as the measure below.
  const double squared = double(ship.duration) * double(ship.duration), most = 6 * group.gap / squared;
  const double push =
      group.pace(ship).push(double(ship.elapsed / ship.duration)) * ship.route.length() / squared;
  // On such a trip the exhaust starts at a strength of 0.4 and goes out at 0.44 of the time,
  // shortly before braking begins.
  if (push <= 0.12 * most) return;
  drawExhaust(canvas, {view.sim.camera.wx(at.x), view.sim.camera.wy(at.y)}, ship.heading,
              float(std::min(1.0, push / (2.5 * most))), group.scale);
}

void Shuttles::drawExhaust(Canvas& canvas, Vec2 at, float heading, float k, float scale) {
  const float d = view.sim.density * scale, x = at.x, y = at.y;
  const float hx = d * std::cos(heading), hy = d * std::sin(heading);
  Paint& paint = view.sim.fillPaint;
  paint.color = 0xCCFFB45A;
  // The stronger the push, the further back and the larger the outer glow: from 3 to 4.5 units
  // behind and from 0.9 to 2.2 in radius. The bright core keeps its place and just grows.
  canvas.drawCircle(x - (1.5f * k + 3) * hx, y - (1.5f * k + 3) * hy, d * (1.3f * k + 0.9f), paint);
  paint.color = 0xEEFFF2C0;
  canvas.drawCircle(x - 2.6f * hx, y - 2.6f * hy, d * (0.6f * k + 0.5f), paint);
}

void Shuttles::drawShuttle(Canvas& canvas, Argb color, float x, float y, float heading, float scale) {
  Paint& paint = view.sim.fillPaint;
  const float d = view.sim.density * scale;
  const float c = d * std::cos(heading), s = d * std::sin(heading);
  // Corners are given along and across the heading, and turned and scaled here. The path is shared
  // between calls, hence the reset; its first corner has to be a move.
  const auto fill = [&](std::initializer_list<Route::Point> corners, Argb with) {
    path.reset();
    for (const auto& [along, across] : corners) {
      const float px = x + c * float(along) - s * float(across),
                  py = y + s * float(along) + c * float(across);
      path.isEmpty() ? path.moveTo(px, py) : path.lineTo(px, py);
    }
    path.close();
    paint.color = with;
    canvas.drawPath(path, paint);
  };
  fill({{3.2, 0}, {-2.2, -1.8}, {-2.2, 1.8}}, 0xFFE8EEF8);
  fill({{-1.6, -0.9}, {0.4, -0.9}, {0.4, 0.9}, {-1.6, 0.9}}, color);
}

// ---- galaxy map

ShuttleRhythm::Moment Shuttles::onMap(int64_t key, float length) {
  constexpr float SPEED = 30;      // interface units, a second
  constexpr double SECONDS = 1.2;  // of the ships' clock, in a unit of the galaxy's
  const SimView& sim = view.sim;
  // Computed from the key and the galaxy's time, without touching the stored ships.
  if (sim.session->live()) return ShuttleRhythm::of(key).at(sim.game.galTime * SECONDS);

  const auto [at, added] = mapShips.try_emplace(key, seedOf(key));
  MapShip& ship = at->second;
  if (added) {
    ship.progress = ship.rng.nextFloat();
    ship.back = ship.rng.nextBoolean();
    ship.lastMs = sim.playClockMs;
  }
  const float passed = pass(ship, sim.playClockMs);
  if (ship.wait > 0) {
    // A ship either waits or flies in one call, so time left over from a wait isn't flown.
    ship.wait -= passed;
  } else if ((ship.progress += SPEED * passed / length) >= 1) {
    ship.progress = 0;
    ship.back = !ship.back;
    ship.wait = ship.rng.nextFloat() * 3.5f + 1.5f;
  }
  return {ship.back, ship.wait <= 0, double(ship.progress)};
}

void Shuttles::drawMap(MapPen& pen) {
  constexpr int64_t LINKS = 0x51000000;
  constexpr float SCALE = 1.3f, LANE = 3;
  findLinks();
  for (const Link& link : links) {
    const auto a = pen.at(link.a), b = pen.at(link.b);
    pen.line(a, b, 1.2f, LINK);
    // In interface units, so the speed and the limit below hold on any display density.
    const float length = std::hypot(b.x - a.x, b.y - a.y) / pen.dp;
    if (length < 8) continue;
    for (int i = 0; i < 2; ++i) {
      const auto ship = onMap(groupKey(LINKS, link.a, link.b) + i, length);
      if (!ship.flying) continue;  // inside the star's sign

      const float way = ship.back ? -1 : 1, flown = float(ship.progress);
      // Progress counts from where the trip began: a ship on its way back at 0.3 is at 0.7 of the
      // line from a to b.
      const float along = ship.back ? 1 - flown : flown;
      const float ux = (b.x - a.x) / (length * pen.dp), uy = (b.y - a.y) / (length * pen.dp);
      // The sideways step turns with the direction of flight, so ships that meet pass on opposite
      // sides of the line.
      const auto p = pen.offset({a.x + (b.x - a.x) * along, a.y + (b.y - a.y) * along}, -way * LANE * uy,
                                way * LANE * ux);
      const Argb color = ship.back ? BACK : OUT;
      // A faint glow that trails 3.9 units behind the ship.
      pen.disc(pen.offset(p, -way * 3 * SCALE * ux, -way * 3 * SCALE * uy), 2 * SCALE,
               Color::withAlpha(color, 0x55));
      drawShuttle(pen.canvas, color, p.x, p.y, std::atan2(way * uy, way * ux), SCALE);
    }
  }
  forget(mapShips, mapShipsCheckedMs);
}

/*
 * Flies the merchants' ships in the system on show and draws them, along with the traders on the
 * galaxy map. A ship knows its trader by seed and its world by name, and step() looks both up
 * again each frame, so either may vanish in between. Ships approach, land and later leave; frame()
 * moves them by a fixed sixtieth of a second and removes those that are far enough out. Steering
 * needs the speeds of the bodies, which watchBodies() has to measure before the ships move. The
 * map is drawn from the traders alone and needs no ships.
 */
#include "civ/view/traffic/merchant_ships.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/rivals/traders.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"

namespace {

using Vec = MerchantShips::Vec;

constexpr double FRAME = 1.0 / 60;
constexpr double SURFACE = 1.05;  // of a world's radius, where ships lie
constexpr double OPEN_SPACE = 1e9;
constexpr Argb GOLD = 0xFFFFC857;

double length(Vec a) { return std::hypot(a.x, a.y); }
// The lower limit keeps a zero vector at zero instead of dividing by zero.
Vec unit(Vec a) { return a * (1 / std::max(length(a), 1e-6)); }
Vec towards(double angle) { return {std::cos(angle), std::sin(angle)}; }
Vec placeOf(const Body& b) { return {b.x, b.y}; }

}  // namespace

// The pointer leads into the list of ships and goes stale once that list changes.
const MerchantShips::Ship* MerchantShips::of(const Trader& trader) const {
  const auto ship = std::ranges::find(all, trader.seed, &Ship::trader);
  return ship == all.end() ? nullptr : &*ship;
}

bool MerchantShips::spawn(const Trader& t, bool landed) {
  const BodyPtr world = view.find(t.dockWorld), anchor = view.sim.scene.anchorBody();
  if (!world || !anchor) return false;
  // A trader has one ship at most, so a second call replaces the first ship.
  std::erase_if(all, [&](const Ship& s) { return s.trader == t.seed; });

  const Vec out = placeOf(*world) - placeOf(*anchor);
  // Well outside the world's orbit: 1000 from the anchor gives 1600, while 300 gives 750 through
  // the fixed margin.
  const double r = length(out), start = std::max(1.6 * r, r + 450);
  // Up to 0.8 radians to either side of the world's direction.
  const double turn = (rng.nextDouble() - 0.5) * 1.6;
  Ship ship;
  ship.trader = t.seed;
  ship.name = t.ship;
  ship.world = t.dockWorld;
  ship.target = placeOf(*world);
  ship.at = placeOf(*anchor) + towards(std::atan2(out.y, out.x) + turn) * start;
  // A little beyond the start, so a ship isn't removed on the circle where it comes in.
  ship.leaveR = 1.1 * start;
  // The straight way would take five seconds at this speed, and the strongest push reaches it in
  // about 0.7 seconds.
  ship.cruise = length(ship.target - ship.at) / 5;
  ship.maxPush = 1.4 * ship.cruise;
  ship.phase = spawned++ & 63;
  if (landed) {
    ship.state = LANDED;
    ship.angle = rng.nextDouble() * CivView::TAU;
  }
  all.push_back(ship);
  return true;
}

// Only changes the state; step() then flies the ship out, and frame() removes it.
void MerchantShips::leave(const Trader& trader) {
  for (Ship& s : all)
    if (s.trader == trader.seed) s.state = LEAVING;
}

void MerchantShips::systemLoaded() {
  all.clear();
  // Keyed by the addresses of the bodies, which mean nothing once another scene is loaded.
  motions.clear();
  // Traders already docked were here before the player looked, so their ships appear on the
  // ground.
  for (const Trader& t : view.civ().traders)
    if (t.at >= 0 && t.at == view.shownSystem() && Traders::open(t)) spawn(t, true);
}

// The host of a shared civilization lets merchants dock: its guests only find them there.
void MerchantShips::meetArrivals() {
  // Runs every frame, so the check for an existing ship is what keeps a docked trader from getting
  // a new one each time.
  for (const Trader& t : view.civ().traders)
    if (t.at == view.shownSystem() && Traders::open(t) && !of(t)) spawn(t, false);
}

// ---- flying

void MerchantShips::frame() {
  if (!view.sim.session->decides()) meetArrivals();
  if (all.empty()) return;
  const bool moving = !view.sim.paused;
  if (moving) watchBodies();
  // The test also moves the ship; it is applied exactly once to each.
  std::erase_if(all, [&](Ship& s) { return !step(s, moving); });
}

void MerchantShips::watchBodies() {
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (!b->natural()) continue;
    Motion& motion = motions[b.get()];
    const bool isNew = motion.body.lock() != b;  // the address may have been another's
    // Change of place since the last frame, times 60: half a unit makes a speed of 30. The right
    // side is worked out before the old place is overwritten. A new body gets zero, as its
    // distance from an empty record would look like a huge speed.
    motion = {b, placeOf(*b), isNew ? Vec{} : (placeOf(*b) - motion.last) * 60};
  }
}

bool MerchantShips::step(Ship& s, bool moving) {
  const BodyPtr world = view.find(s.world);
  const auto& traders = view.civ().traders;
  const auto trader = std::ranges::find(traders, s.trader, &Trader::seed);
  // From here on, a ship that is landed or approaching has a world, which is why both branches may
  // dereference it.
  if (!world || trader == traders.end() || !trader->state || trader->at != view.shownSystem())
    s.state = LEAVING;

  if (s.state == LANDED) {
    // Done before the check for a pause, so a landed ship sits on its world in any case and rides
    // along as that moves.
    s.target = placeOf(*world);
    s.at = s.target + towards(s.angle) * (SURFACE * world->radius);
    s.speed = s.push = {};
    return true;
  }
  if (!moving) return true;
  if (s.state == APPROACHING) {
    approach(s, *world);
    return true;
  }
  const BodyPtr anchor = view.sim.scene.anchorBody();
  // Without an anchor, the distance counts from the origin.
  const Vec out = s.at - (anchor ? placeOf(*anchor) : Vec{});
  if (length(out) > s.leaveR) return false;
  // The world may be missing here, so a fixed wide gap is passed and steer() needn't measure one
  // from it.
  steer(s, unit(out) * s.cruise, world.get(), OPEN_SPACE);
  return true;
}

void MerchantShips::approach(Ship& s, const Body& world) {
  const Vec before = s.target;
  s.target = placeOf(world);
  const Vec way = s.target - s.at;
  const double distance = length(way), surface = SURFACE * world.radius;
  // Within 1.5 of the surface counts as landed. The angle points from the world to the ship, so it
  // stays on the side where it came down.
  if (distance <= surface + 1.5) {
    s.state = LANDED;
    s.angle = std::atan2(-way.y, -way.x);
    if (!view.sim.session->decides()) return;  // the host says so to everybody
    const std::string text = "The " + s.name + " has landed on " + world.name;
    view.sim.toast(text);
    view.sim.session->share(text);
    return;
  }
  // The speed from which 70% of the strongest push can still stop at the surface, plus 2 so that
  // the ship doesn't creep at the end. With a push of 140 and 10 left to go this is about 46; with
  // 100 left it is 142, and a cruise of 100 takes over.
  const double braking = std::sqrt((distance - surface) * 2 * s.maxPush * 0.7) + 2;
  // The world's own motion since the last frame is added, or the ship would trail behind a moving
  // world.
  steer(s, unit(way) * std::min(s.cruise, braking) + (s.target - before) * 60, &world, 0);
}

// Towards the wished speed, and away from every body in the way. Those close to the world push less, so that
// ships can land beside a moon.
void MerchantShips::steer(Ship& s, Vec wish, const Body* world, double openGap) {
  double strongest = 0;
  Vec push;
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (!b->natural() || b->radius <= 0 || b.get() == world) continue;
    const auto motion = motions.find(b.get());
    const Vec speed = s.speed - (motion == motions.end() ? Vec{} : motion->second.speed);
    Vec off = s.at - placeOf(*b);
    // Looks half a second ahead and reacts to whichever is nearer, the place now or the place
    // then.
    if (const Vec ahead = off + speed * 0.5; length(ahead) < length(off)) off = ahead;
    const double distance = length(off);
    // Skips a body that gives no direction to flee in, and one the ship is already leaving, unless
    // it is within 4 of its surface.
    if (distance <= 1e-6 || (dot(off, speed) >= 0 && distance > b->radius + 4)) continue;
    // With openGap at 0 the world must be given, as it is in approach(): the gap runs from the
    // body's centre to the world's surface.
    const double gap = openGap > 0 ? openGap : length(placeOf(*b) - placeOf(*world)) - world->radius;
    // A body of radius 10 that isn't a star reaches 52.8 in open space, but only 16 when the gap
    // to the world is 20. The cap leaves the last stretch to the surface free.
    const double reach =
        std::min((b->radius * (b->isStar ? 3.5 : 2.5) + std::clamp(0.3 * gap, 0.1, 8.0)) * 1.6, 0.8 * gap);
    if (distance >= reach) continue;
    const double k = 1 - distance / reach;
    strongest = std::max(strongest, k);
    push = push + off * (k * s.cruise * 2.6 / distance);
  }
  // The nearer the obstacle, the less the wish counts, though at least 15% of it remains. The
  // factor 4 aims to close the difference in speed in about a quarter of a second.
  s.push = (wish * (1 - std::min(1.5 * strongest, 0.85)) + push - s.speed) * 4;
  if (const double most = length(s.push); most > s.maxPush) s.push = s.push * (s.maxPush / most);
  // Speed first, then place, so the new speed already counts in this frame.
  s.speed = s.speed + s.push * FRAME;
  s.at = s.at + s.speed * FRAME;
}

// ---- drawing

void MerchantShips::draw(Canvas& canvas) {
  for (const Ship& s : all) drawShip(canvas, s);
}

void MerchantShips::drawShip(Canvas& canvas, const Ship& s) {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const float dp = sim.density, x = sim.camera.wx(s.at.x), y = sim.camera.wy(s.at.y);
  // At a near standstill the direction of the speed says little, so the push decides where the
  // ship points.
  const Vec course = length(s.speed) > 0.05 * s.cruise ? s.speed : s.push;
  const double heading = s.state == LANDED ? s.angle : std::atan2(course.y, course.x);
  const double thrust = length(s.push);

  canvas.save();
  canvas.translate(x, y);
  canvas.rotate(float(heading * 360 / CivView::TAU));
  canvas.scale(0.55f, 0.55f);
  if (s.state != LANDED && thrust > 0.08 * s.maxPush) {
    // Opposite to the push. The canvas is already turned by the heading, so that is taken off
    // again. The vector is 1 dp long, which makes the factors below dp before the scale of 0.55.
    const Vec back = towards(std::atan2(s.push.y, s.push.x) - heading) * -double(dp);
    const double flicker = 0.5 + 0.5 * std::sin(1.7 * 60 * double(GalaxyArt::seconds()) + s.phase);
    // At full thrust the flame flickers between 15.9 and 20.1 dp from the centre.
    const double tip = 4 + (5 + 9 * std::min(thrust / s.maxPush, 1.0)) * (0.85 + 0.3 * flicker);
    figure.reset();
    figure.moveTo(float(4 * back.x - 2.2 * back.y), float(4 * back.y + 2.2 * back.x));
    figure.lineTo(float(tip * back.x), float(tip * back.y));
    figure.lineTo(float(4 * back.x + 2.2 * back.y), float(4 * back.y - 2.2 * back.x));
    figure.close();
    paint.color = 0xCCFF9A3C;
    canvas.drawPath(figure, paint);
  }
  paint.color = GOLD;
  canvas.drawRoundRect({-6 * dp, -3 * dp, 6 * dp, 3 * dp}, 2.5f * dp, 2.5f * dp, paint);
  paint.color = 0xFFB07A2A;
  canvas.drawRect({-4 * dp, -5.5f * dp, dp, -3 * dp}, paint);
  canvas.drawRect({-4 * dp, 3 * dp, dp, 5.5f * dp}, paint);
  paint.color = 0xFF66C8FF;
  canvas.drawCircle(4 * dp, 0, 1.6f * dp, paint);
  canvas.restore();

  if (s.state == LANDED) return;
  const float size = 8 * dp;
  sim.textPaint.textSize = size;
  sim.textPaint.textAlign = Paint::LEFT;
  const float width = sim.textPaint.measureText(s.name), left = x - width / 2;
  // Above the ship if there is room, else below; with neither it goes unnamed.
  for (const float base : {y - 6.5f * dp, y + 14 * dp}) {
    if (!sim.labelRoom(s.name, left, base, size)) continue;
    sim.label(canvas, s.name, left, base, width + dp, size, 0xAAFFC857);
    return;
  }
}

void MerchantShips::drawMap(Canvas& canvas) {
  MapPen pen(view.sim, canvas);
  const float dp = pen.dp;
  // The arrow is built once, pointing right, and turned for each trader. drawShip() reuses the
  // same path, so it has to be rebuilt here.
  figure.reset();
  figure.moveTo(6 * dp, 0);
  figure.lineTo(-4 * dp, -4 * dp);
  figure.lineTo(-2 * dp, 0);
  figure.lineTo(-4 * dp, 4 * dp);
  figure.close();
  for (const Trader& t : view.civ().traders) {
    MapPen::Point at;
    double heading = 0;
    if (t.at < 0) {
      if (!pen.valid(t.from) || !pen.valid(t.to)) continue;
      const auto a = pen.at(t.from), b = pen.at(t.to);
      // Share of the way done: 4 of 10 days left puts the trader at 0.6. At least one day is
      // assumed, so a journey of zero days doesn't divide by zero.
      const float k = float(std::clamp(1 - t.travelLeft / std::max(t.travelDays, 1.0), 0.0, 1.0));
      at = {a.x + k * (b.x - a.x), a.y + k * (b.y - a.y)};
      heading = std::atan2(b.y - a.y, b.x - a.x);
    } else {
      if (!pen.valid(t.at)) continue;
      // Docked traders circle their star. The low byte of the seed shifts the angle by up to about
      // one full turn, which spreads out those at the same star, and the heading is a quarter turn
      // on, along the circle.
      const double angle = view.sim.game.galTime / 90 + double(t.seed & 255) / 40;
      at = pen.offset(pen.at(t.at), float(13 * std::cos(angle)), float(13 * std::sin(angle)));
      heading = angle + CivView::TAU / 4;
    }
    canvas.save();
    canvas.translate(at.x, at.y);
    canvas.rotate(float(heading * 360 / CivView::TAU));
    Paint paint(Traders::open(t) ? 0xFFFFE08A : 0xE6FFC857);
    canvas.drawPath(figure, paint);
    canvas.restore();
  }
}

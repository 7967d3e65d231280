// The pull: its direction, its power, and the start that it gives a craft.
#include "civ/view/launch/aim.h"

#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "civ/view/launch/autopilot.h"

namespace {

// Turns a drag, by touch or by stick, into the position and velocity with which a craft leaves a
// world or burns in flight. Each frame smooths the drag, cancels a mode whose subject is gone,
// lets the assistance pick a target and a correction, and then computes the start and its
// predicted path. Power and direction are the raw pull plus whatever correction is in force, so
// searches try a correction by putting it in force and asking for the start again. The pad, the
// guard and the smoothed drag last from frame to frame, while the aimed values are rebuilt in
// each.
constexpr double TAU = CivView::TAU, DEGREE = TAU / 360;
constexpr double SLACK = 0.2;  // a pull may go so far beyond a good one
constexpr double HOLD_ANGLE = 10 * DEGREE;

// Where on its world a craft starts to leave along it, on either side.
double padAngle(Aim::Direction d, int side) { return std::atan2(-d.x, d.y) + (side > 0 ? 0 : TAU / 2); }
int nearerSide(Aim::Direction d, double angle) {
  return Aim::between(padAngle(d, 1), angle) <= Aim::between(padAngle(d, -1), angle) ? 1 : -1;
}

}  // namespace

// The remainder lies within half a turn either way, so angles compare across the wrap: 350 and 10
// degrees are 20 apart.
double Aim::between(double a, double b) { return std::fabs(std::remainder(a - b, TAU)); }

// The fixed margin rules for radii below about 0.23: a radius of 0.1 gives 0.18, not 0.135.
double Aim::padRadius(const Body& world) { return std::max(1.35 * world.radius, world.radius + 0.08); }

// ---- modes

void Aim::reset() {
  // Without smoothing the next frame takes the whole drag at once instead of gliding from the old
  // one.
  dragging = byStick = smoothed = false;
  guard = {};
  held = rival = {};
  rivalFrames = 0;
  steering.abandoned = nullptr;
  steering.frames = 0;
  resetLock();
}

void Aim::cancel() {
  view.autopilot->stop("Autopilot cancelled");
  mode = OFF;
  destination = burnBody = nullptr;
  dragging = false;
  prediction.path.clear();
}

void Aim::enterLaunch() {
  mode = LAUNCH;
  // Needed because frame() cancels a launch as soon as something is selected.
  view.sim.selected = nullptr;
  if (view.sim.controls.device == Controls::PAD) return view.say(BY_PAD);
  view.sim.toast(
      free ? "Free aim: drag back and release · press on the world to pick the side it leaves from · the "
             "path follows your drag exactly"
           : "Drag back and release · press on the world to pick the side it leaves from. Green path = "
             "stable orbit · inside the green band it snaps into orbit");
}

void Aim::press(float x, float y) {
  dragging = true;
  // Forgets the side of the last pull; without a pick here padFor() settles one later.
  pad = {};
  const BodyPtr from = mode == LAUNCH ? site() : nullptr;
  if (!from || from->craftKind) return;
  const Camera& camera = view.sim.camera;
  const float dx = x - camera.wx(from->x), dy = y - camera.wy(from->y), d = std::hypot(dx, dy);
  const float r = view.sim.screenRadius(*from);
  // Only a ring around the world counts. With a screen radius of 20 and density 1 it reaches from
  // 7 to 60 pixels; a press nearer the centre or farther out still begins a pull, but picks no
  // side.
  if (d <= 0.35f * r || d >= std::max(2.5f * r, r + 40 * view.sim.density)) return;
  pad.angle = std::atan2(double(dy), double(dx));
  pad.picked = true;
}

void Aim::release() {
  // The touch points stay as they are, so the pull can still be read after this.
  dragging = false;
  if (mode == BURN)
    burn();
  else if (mode == LAUNCH)
    launch();
  prediction.path.clear();
}

void Aim::stick(float x, float y) {
  if (mode == OFF) return;
  SimView& sim = view.sim;
  Touch& touch = sim.touch;
  if (!byStick || !dragging) {
    // Has to come before the flags are set below, since it clears both of them.
    reset();
    sim.pressedId = -1;
    touch.downX = float(sim.width) / 2;
    touch.downY = float(sim.height) / 2;
    pad = {};
    byStick = dragging = touch.dragged = true;
  }
  // The stick is written as a drag the opposite way, which pullAngle() turns round again: x = 1 at
  // density 1 puts the touch 170 pixels left of the middle, and the craft goes right.
  touch.lastX = touch.downX - FULL_PULL * sim.density * x;
  touch.lastY = touch.downY - FULL_PULL * sim.density * y;
}

void Aim::stopStick() {
  // A pull that the stick didn't begin goes on; nothing is launched here either way.
  if (std::exchange(byStick, false)) dragging = false;
}

void Aim::chooseDestination(const BodyPtr& body) {
  if (!body || body->craftKind || body->isStar || body == destination || (mode == LAUNCH && body == site())) {
    if (destination) view.sim.toast("Target cleared");
    destination = nullptr;
    return;
  }
  // The worm's body is exempt from the need for a capture ring.
  if (body != view.sim.worm.body && view.flight->captureRing(*body) <= 0)
    return view.sim.toast(body->name + " is too light to hold a craft in orbit");
  destination = body;
  view.sim.toast("Target: " + body->name + (free ? "" : " · aim roughly at it and the aim locks on"));
}

void Aim::frame() {
  const Touch& touch = view.sim.touch;
  if (dragging) {
    const double x = double(touch.lastX - touch.downX), y = double(touch.lastY - touch.downY);
    // Each frame closes 30% of the gap, which calms a trembling finger: a jump from 0 to 100 reads
    // 30, 51, then about 66. The first frame of a pull takes it whole.
    const double share = smoothed ? 0.3 : 1;
    smoothX += share * (x - smoothX);
    smoothY += share * (y - smoothY);
    smoothed = true;
  }
  if (mode == BURN &&
      (!burnBody || !burnBody->alive || burnBody != view.sim.selected || view.flight->comingTo(*burnBody)))
    cancel();
  if (mode == LAUNCH && view.sim.selected) cancel();  // its panel has taken the place of the launch controls
  if (const BodyPtr followed = subject()) {
    view.sim.camera.camX = followed->x;
    view.sim.camera.camY = followed->y;
    view.sim.camera.lastFollowed = followed;  // not the craft launched before
  }
  aimed = {};
  if (!dragging || !touch.dragged || mode == OFF) return;
  // The order matters: this sets the target and spans that compute() works with, and power and
  // direction are read last so that they include the correction compute() settled on.
  assist();
  aimed.start = compute();
  aimed.power = power();
  aimed.direction = direction();
}

// ---- the pull

FlightState Aim::drag() const {
  if (smoothed) return {smoothX, smoothY, 0, 0};
  const Touch& touch = view.sim.touch;
  return {double(touch.lastX - touch.downX), double(touch.lastY - touch.downY), 0, 0};
}

double Aim::pullAngle() const {
  const FlightState d = drag();
  return std::atan2(-d.y, -d.x);
}

double Aim::pullNow() const {
  // At density 1 a drag of 85 pixels is half power, and anything beyond 170 stays at 1.
  return std::min(drag().distance() / double(view.sim.density * FULL_PULL), 1.0);
}

// The pull before correction, held back by the guard. With a good pull of 0.6 on record, 0.75 in
// about the same direction still gives 0.6, while 0.85 drops the guard and gives 0.85. It changes
// the guard, so it isn't a plain getter.
double Aim::rawPower() {
  const double pull = pullNow();
  if (guard.power < 0 || pull <= guard.power) return pull;
  if (pull - guard.power > SLACK) {
    guard.power = -1;
    return pull;
  }
  if (between(pullAngle(), guard.angle) >= HOLD_ANGLE) return pull;
  guard.applied = true;
  return guard.power;
}

void Aim::guardPower(bool good) {
  if (free || !dragging) {
    guard.power = -1;
    return;
  }
  const double pull = pullNow(), angle = pullAngle();
  if (guard.power >= 0 && between(angle, guard.angle) >= HOLD_ANGLE) guard.power = -1;
  const bool applied = std::exchange(guard.applied, false);
  // A pull that was being held back isn't recorded; otherwise the mark would creep outward with
  // the finger and the slack would never run out.
  if (!good || pull < 0.05 || applied) return;
  guard.power = pull;
  guard.angle = angle;
}

// The order is a ranking: score() depends on a lock beating everything else, and snap() on a
// circle beating a search. While a search runs, its best find so far already steers the path.
Aim::Correction Aim::correction() const {
  if (lock.on) return lock.found;
  if (snapped.on) return {0, snapped.power};
  if (lock.searching || lock.restart) return lock.best;
  return {};
}

double Aim::power() {
  const double raw = rawPower();
  // Below 0.05 the pull counts as none and gets no correction.
  return raw < 0.05 ? raw : std::clamp(raw + correction().power, 0.05, 1.0);
}

Aim::Direction Aim::direction() {
  if (drag().distance() < 0.001) return {};
  const double angle = pullAngle() + correction().angle;
  return {std::cos(angle), std::sin(angle)};
}

// ---- starts

std::vector<BodyPtr> Aim::launchSites() const {
  std::vector<BodyPtr> sites;
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  if (sys < 0) return sites;
  for (const Colony& c : civ.colonies)
    if (c.sys == sys && c.spaceport)
      if (const BodyPtr world = view.find(c.world)) sites.push_back(world);
  const auto add = [&](const CraftRec& craft) {
    const BodyPtr body = craft.live.lock();
    if (body && body->alive && std::ranges::find(sites, body) == sites.end()) sites.push_back(body);
  };
  for (const Civ::CraftPtr& c : civ.craft) {
    const bool yard =
        c->kind == Civ::ORBITAL_STATION || c->kind == Civ::RING_HABITAT || c->kind == Civ::COLONY_STARSHIP;
    if (yard && civ.has(Tech::ORBITAL_SHIPYARD) && c->placed && c->dormantDays <= 0) add(*c);
  }
  for (const Civ::CraftPtr& c : civ.craft)
    if (Civ::baseActive(*c)) add(*c);
  return sites;
}

BodyPtr Aim::site() const {
  const auto sites = launchSites();
  const int count = int(sites.size());
  // Wraps in both directions, so stepping back from the first works: -1 of 3 sites is the last
  // one, 2.
  return count ? sites[size_t((siteIndex % count + count) % count)] : nullptr;
}

BodyPtr Aim::subject() const { return mode == OFF ? nullptr : mode == LAUNCH ? site() : burnBody; }

Aim::Start Aim::launchStart(const Body& from, Direction d, double power, std::optional<double> pad) const {
  // The curve gives finer control at low power: half a pull yields about 0.41 of the full speed,
  // which is added to the motion of the site.
  const double dv = view.civ().launchDv() * std::pow(power, POWER_CURVE);
  Start start{{from.x, from.y, from.vx + d.x * dv, from.vy + d.y * dv}, dv};
  if (from.craftKind) return start;
  const double r = padRadius(from);
  if (pad && (d.x != 0 || d.y != 0)) {
    const double angle = padAngle(d, nearerSide(d, *pad));
    start.state.x += r * std::cos(angle);
    start.state.y += r * std::sin(angle);
  } else {
    // The same spot as padAngle() for side 1; with no direction the offset is zero.
    start.state.x += r * d.y;
    start.state.y -= r * d.x;
  }
  return start;
}

// The side stays the same while the direction turns.
std::optional<double> Aim::padFor(const Body& from, Direction d) {
  if (from.craftKind)
    pad.angle.reset();
  else if (dragging && !pad.angle && !pad.picked && drag().distance() >= 12 * double(view.sim.density))
    pad.angle = padAngle(d, 1);
  if (!pad.angle || (d.x == 0 && d.y == 0)) return pad.angle;
  if (!pad.side) pad.side = nearerSide(d, *pad.angle);
  return padAngle(d, pad.side);
}

Aim::Start Aim::launchStart(const Body& from) {
  const Direction d = direction();
  return launchStart(from, d, power(), padFor(from, d));
}

double Aim::burnCap() const {
  const Civ& civ = view.civ();
  // Gives 3 with neither, 5 with ion drives, 7 with the fusion torch and 9 with both.
  return (civ.has(Tech::ION_DRIVES) ? 5 : 3) + (civ.has(Tech::FUSION_TORCH) ? 4 : 0);
}

// Nearly along its motion or against it becomes exactly so.
Aim::Start Aim::burnStart(const Body& body) {
  const Civ::CraftPtr craft = body.craft.lock();
  if (!craft) return {};
  Direction d = direction();
  burnAlign = 0;
  // A lock has chosen its angle to arrive, and aligning would spoil it.
  const BodyPtr host = lock.on ? nullptr : view.flight->holderAt(body.x, body.y);
  if (host) {
    const double vx = body.vx - host->vx, vy = body.vy - host->vy, speed = std::hypot(vx, vy);
    const double along = speed > 1e-9 ? (d.x * vx + d.y * vy) / speed : 0;
    // Motion is taken relative to the holder, and within 10 degrees of it the direction snaps. At
    // almost no speed the share is 0, which also keeps the division below from running.
    if (std::fabs(along) > std::cos(HOLD_ANGLE)) {
      burnAlign = along > 0 ? 1 : -1;
      d = {burnAlign * vx / speed, burnAlign * vy / speed};
    }
  }
  const double dv = std::min(craft->dv, burnCap()) * std::pow(power(), POWER_CURVE);
  return {{body.x, body.y, body.vx + d.x * dv, body.vy + d.y * dv}, dv};
}

// Outside a launch burnBody must be set.
int Aim::kindNow() const { return mode == LAUNCH ? kind : burnBody->craftKind; }

std::optional<Aim::Start> Aim::startNow() {
  if (mode == LAUNCH) {
    const BodyPtr from = site();
    return from ? std::optional(launchStart(*from)) : std::nullopt;
  }
  return burnBody && burnBody->alive && !burnBody->craft.expired() ? std::optional(burnStart(*burnBody))
                                                                   : std::nullopt;
}

// Call it only with a start from startNow(), whose checks ensure that the site or the craft used
// here exists.
Course Aim::courseOf(const Start& start) const {
  Course c;
  c.kind = kindNow();
  c.state = start.state;
  c.destination = target;
  if (mode == LAUNCH) {
    c.origin = launchOrigin(*site());
    c.dv = view.civ().craftDv(c.kind);
  } else {
    const CraftRec& craft = *burnBody->craft.lock();
    c.craft = burnBody.get();
    c.origin = craft.placed && !craft.world.empty() ? craft.world : craft.launchBody;
    // A burn is paid from the craft's own supply: 4 less a burn of 1.5 leaves 2.5. A launch leaves
    // it whole.
    c.dv = std::max(craft.dv - start.dv, 0.0);
  }
  return c;
}

void Aim::predict(const Course& course, Prediction& result) {
  predictor.predict(course, 3 * double(view.sim.density) / view.sim.camera.zoom, result);
}

// Drags that become motion: flinging bodies, launching comets, placing new bodies in orbit, and the preview
// of where it all will go.
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <vector>

#include <fmt/format.h>

#include "sandbox/scene/names.h"
#include "sandbox/scene/tides.h"
#include "sandbox/sim_view.h"
#include "world/bodies/black_hole.h"
#include "world/bodies/host.h"
#include "world/vec2.h"

namespace {

// Turns drags into motion, in two ways. Flung bodies and comet swarms get their velocity from the
// length and direction of the drag, while planets, moons and stars are set beside a parent and get
// the velocity of a circular orbit. New bodies take theirs from spawnVelocity, which feeds the
// previewed path as well as spawnBody, so both start alike. The preview moves a private copy of
// the heaviest bodies and leaves the scene as it is. For an orbit, updatePlacement has to set the
// place and parent in tools before velocity, risk or drawing are asked for.
constexpr double FULL_DRAG = 150, SHORT_DRAG = 14;  // units of density

// Green while all is well, red at the other end.
Argb warning(double risk, float saturation) {
  return Color::HSVToColor({float((1 - risk) * 130), saturation, 1});
}

using Color::withAlpha;

// The kind of a new planet or moon; of those that chance may pick, the largest and frailest.
int likelyType(const Tools& tools, double mass) {
  if (tools.tool == ToolId::MOON) return World::ROCKY;
  if (tools.planetPick) return Body::PICK_TYPES[size_t(tools.planetPick - 1)];
  // The limit of 20 has to agree with randomPlanetType, which turns to giants at the same mass.
  return mass >= 20 ? World::GAS_GIANT : World::ROCKY;
}

// The remnant that was chosen, if the new star is one.
void setState(Body& star, const Tools& tools) {
  const int state = SimView::STAR_CHOICES[size_t(tools.starKind)].state;
  if (state != Body::NORMAL) star.starState = state;
}

// What the new body will be, as far as its size goes.
Body ghostOf(const Tools& tools, double mass) {
  const bool star = tools.tool == ToolId::STAR;
  // A throwaway body with no name and a fixed seed, so that asking for its size again and again
  // draws nothing from scene.rng.
  Body ghost("", 0, star, 0, 0, 0, 0, mass, 1);
  if (star) setState(ghost, tools);
  ghost.moon = tools.tool == ToolId::MOON;
  ghost.setType(star ? 0 : likelyType(tools, mass));
  return ghost;
}

// On the screen: as large as the new body will appear there.
float ghostSize(const SimView& view, double mass) {
  if (view.tools.tool != ToolId::COMETS) return view.screenRadius(ghostOf(view.tools, mass));
  // 0.2 world units, as in ghostRadius, but at least 3 density units, so that it can still be seen
  // when zoomed far out.
  return std::max(float(0.2 * view.camera.zoom), 3 * view.density);
}

// Whether a new body would be torn apart or dragged into a black hole where it is placed.
bool tidesDestroy(const Scene& scene, const Tools& tools, double mass) {
  if (tools.tool == ToolId::COMETS) return false;
  const bool frail = tools.tool != ToolId::STAR && mass >= 0.05;
  const double frailty = frail ? Body::radiusOf(likelyType(tools, mass), 1) : 0;
  return std::ranges::any_of(scene.bodies, [&](const BodyPtr& b) {
    const double d = std::hypot(b->x - tools.placeX, b->y - tools.placeY);
    // The drag needs a hole at least twice as heavy as the newcomer, the tides a body at least 30
    // times as heavy: a planet of 6 is torn only by bodies of 180 and more.
    const bool drags = b->blackHole && mass <= 0.5 * b->mass && d < PULL_ZONE * b->radius;
    return b->alive && (drags || (frail && b->mass >= 30 * mass && d < Tides::reach(*b, frailty)));
  });
}

// The heaviest bodies as a small system of their own, with a massless point among them.
struct Forecast {
  // 700 steps of 0.04 look 28 time units ahead. With 12 masses at most there are no more than 66
  // pairs to work out in a step, however full the scene.
  static constexpr int MAX = 12, STEPS = 700;
  static constexpr double STEP = 0.04;

  struct Mass {
    double x, y, vx, vy, ax, ay, mass, radius2;
  };
  std::array<Mass, MAX> masses;
  int count = 0;

  // Copies places and velocities, so the forecast can move them freely. The excluded body is the
  // one being flung: left in, it would pull on its own path and could count as a hit at once. Null
  // excludes none.
  Forecast(const std::vector<BodyPtr>& bodies, const Body* excluded) {
    std::vector<const Body*> heavy;
    for (const auto& b : bodies) {
      if (b.get() != excluded) heavy.push_back(b.get());
    }
    // Heaviest first, because the loop below stops at MAX. Bodies of equal mass stay in scene
    // order.
    std::stable_sort(heavy.begin(), heavy.end(),
                     [](const Body* a, const Body* b) { return a->mass > b->mass; });
    for (const Body* b : heavy) {
      if (count == MAX) break;
      masses[size_t(count++)] = {b->x, b->y, b->vx, b->vy, 0, 0, b->mass, b->radius * b->radius};
    }
  }

  std::span<Mass> all() { return std::span(masses).first(size_t(count)); }

  Vec2d pullAt(Vec2d p) {
    Vec2d a;
    for (const Mass& m : all()) {
      // f is the mass over the cube of the softened distance, so dx * f is already a component of
      // the pull. SOFTENING2 keeps it bounded when the point passes close to a mass.
      const double dx = m.x - p.x, dy = m.y - p.y, s = dx * dx + dy * dy + Scene::SOFTENING2,
                   f = m.mass / (s * std::sqrt(s));
      a.x += dx * f;
      a.y += dy * f;
    }
    return a;
  }

  void pullEachOther() {
    for (Mass& m : all()) m.ax = m.ay = 0;
    for (int j = 0; j < count; ++j) {
      for (int l = j + 1; l < count; ++l) {
        Mass &a = masses[size_t(j)], &b = masses[size_t(l)];
        const double dx = b.x - a.x, dy = b.y - a.y, s = dx * dx + dy * dy + Scene::SOFTENING2,
                     w = 1 / (s * std::sqrt(s));
        a.ax += dx * b.mass * w, a.ay += dy * b.mass * w;
        b.ax -= dx * a.mass * w, b.ay -= dy * a.mass * w;
      }
    }
  }

  bool hits(Vec2d p) {
    for (const Mass& m : all()) {
      if ((m.x - p.x) * (m.x - p.x) + (m.y - p.y) * (m.y - p.y) < m.radius2) return true;
    }
    return false;
  }
};

}  // namespace

// Leapfrog integration: half a kick, a full drift, then the other half kick with the pull at the
// new place, which holds orbits steadier than plain Euler steps. The point has no mass, so the
// forecast bodies don't react to it. The path ends early on a hit.
std::vector<Vec2> SimView::prediction(const Body* excluded, double x, double y, double vx, double vy) const {
  Forecast f(scene.bodies, excluded);
  const double half = Forecast::STEP / 2;
  Vec2d p{x, y}, v{vx, vy}, a = f.pullAt(p);
  f.pullEachOther();
  std::vector<Vec2> path;
  for (int i = 0; i < Forecast::STEPS; ++i) {
    for (auto& m : f.all()) {
      m.vx += m.ax * half, m.vy += m.ay * half;
      m.x += m.vx * Forecast::STEP, m.y += m.vy * Forecast::STEP;
    }
    v.x += a.x * half, v.y += a.y * half;
    p.x += v.x * Forecast::STEP, p.y += v.y * Forecast::STEP;
    // Both pulls are taken after everything has drifted; the second half kick and the next step's
    // first one use these same values.
    f.pullEachOther();
    a = f.pullAt(p);
    for (auto& m : f.all()) m.vx += m.ax * half, m.vy += m.ay * half;
    // Every fourth step gives a dot, the first after one step, so a full path has 175 of them.
    if (i % 4 == 0) path.push_back({float(p.x), float(p.y)});
    if (f.hits(p)) break;
    v.x += a.x * half, v.y += a.y * half;
  }
  return path;
}

std::vector<Vec2> SimView::aimPath() const {
  const Body* flung = tools.aimed && touch.dragged ? tools.aimed.get() : nullptr;
  if (!flung) {
    const auto [vx, vy] = spawnVelocity();
    return prediction(nullptr, tools.placeX, tools.placeY, vx, vy);
  }
  const auto [vx, vy] = aimDeltaV(flung, flung->x, flung->y);
  return prediction(flung, flung->x, flung->y, flung->vx + vx, flung->vy + vy);
}

double SimView::dragLength() const {
  return std::hypot(touch.lastX - touch.downX, touch.lastY - touch.downY);
}
// A full drag grows with density: at density 2 it is 300 pixels, and anything longer still counts
// as 1.
double SimView::aimPower() const { return std::min(1.0, dragLength() / (FULL_DRAG * double(density))); }

double SimView::maxLaunchSpeed(const Body* body, double x, double y) const {
  const BodyPtr a = scene.dominantAttractor(body, x, y);
  if (!a) return 6;
  // Escape takes about 1.41 times the circular speed, so 2.2 lets a strong drag throw a body clear
  // of its attractor. The distance is held at 1 or more to keep the speed bounded near the middle.
  const double cap = 2.2 * Scene::circularSpeed(a->mass, std::max(1.0, std::hypot(x - a->x, y - a->y)));
  return std::max(cap, body && body->isStar && a->mass < body->mass ? 24.0 : 4.0);
}

// Away from the finger, like a slingshot.
std::array<double, 2> SimView::aimDeltaV(const Body* body, double x, double y) const {
  const double length = dragLength();
  if (length < 0.001) return {0, 0};
  // This is speed per pixel, since the next line multiplies it by the drag itself. The exponent of
  // 1.3 makes short drags finer: half a full drag gives 0.5 to the power 1.3, about 41% of the top
  // speed.
  const double speed = maxLaunchSpeed(body, x, y) * std::pow(aimPower(), 1.3) / length;
  return {-double(touch.lastX - touch.downX) * speed, -double(touch.lastY - touch.downY) * speed};
}

double SimView::currentNewMass() const {
  return tools.tool == ToolId::MOON   ? tools.newMoonMass
         : tools.tool == ToolId::STAR ? tools.newStarMass
                                      : tools.newPlanetMass;
}

Scene::Centre SimView::placementCentre(const Body& parent) const {
  return scene.centreAround(parent, nullptr, tools.placeX, tools.placeY);
}

// Treats the centre and the new body as a pair circling their common centre of mass. The relative
// speed comes from both masses, and each side moves in proportion to the other's mass, so momentum
// is kept once spawnBody subtracts the recoil. With 20000 on each side the share is 0.5 and both
// move at half the relative speed; a planet of 6 beside 20000 takes nearly all of it.
SimView::Orbit SimView::orbitVelocity(const Body& parent, double mass) const {
  const Scene::Centre c = placementCentre(parent);
  const double dx = tools.placeX - c.x, dy = tools.placeY - c.y, r = std::max(std::hypot(dx, dy), 1e-6);
  // In the sense in which the parent itself goes round.
  double sense = 1;
  if (const BodyPtr a = scene.dominantAttractor(&parent, parent.x, parent.y)) {
    // The cross product of the parent's relative place and velocity: below zero, it goes round the
    // other way.
    if ((parent.x - a->x) * (parent.vy - a->vy) - (parent.vx - a->vx) * (parent.y - a->y) < 0) sense = -1;
  }
  const double v = sense * Scene::circularSpeed(c.mass + mass, r), share = c.mass / (c.mass + mass);
  const double ux = -v * dy / r, uy = v * dx / r;
  return {c.vx + share * ux, c.vy + share * uy, (1 - share) * ux, (1 - share) * uy};
}

std::array<double, 2> SimView::spawnVelocity() const {
  if (placing()) {
    if (!tools.placeParent) return {0, 0};
    const Orbit o = orbitVelocity(*tools.placeParent, currentNewMass());
    return {o.vx, o.vy};
  }
  const BodyPtr a = scene.dominantAttractor(nullptr, tools.placeX, tools.placeY);
  // A drag under 14 density units counts as a tap, and the swarm goes into a circular orbit. Its
  // own mass is left out of the speed here.
  if (a && dragLength() < SHORT_DRAG * double(density)) {
    const Scene::Centre c = placementCentre(*a);
    const double dx = tools.placeX - c.x, dy = tools.placeY - c.y, r = std::max(1.0, std::hypot(dx, dy));
    const double v = Scene::circularSpeed(c.mass, r);
    return {c.vx - v * dy / r, c.vy + v * dx / r};
  }
  const auto dv = aimDeltaV(nullptr, tools.placeX, tools.placeY);
  return {(a ? a->vx : 0) + dv[0], (a ? a->vy : 0) + dv[1]};
}

void SimView::updatePlacement(bool reselect) {
  Tools& t = tools;
  BodyPtr& parent = t.placeParent;
  // While the parent lives, the place is kept as an offset from it, so the new body rides along as
  // the parent moves. A reselect or the parent's death starts over from the last touch.
  if (!reselect && parent && parent->alive) {
    t.placeX = parent->x + t.placeOffX;
    t.placeY = parent->y + t.placeOffY;
  } else {
    t.placeX = camera.sxToWorld(touch.lastX);
    t.placeY = camera.syToWorld(touch.lastY);
    // placementParent reads placeX and placeY, so they have to be set first.
    parent = placementParent();
    if (!parent) return;
    t.placeOffX = t.placeX - parent->x;
    t.placeOffY = t.placeY - parent->y;
  }
  const double dx = t.placeX - parent->x, dy = t.placeY - parent->y, d = std::hypot(dx, dy);
  // A parent of radius 5 and a ghost of radius 1 need 7 + 1 + 0.3 = 8.3 between centres; closer
  // places are pushed straight out to that. The stored offset stays as the finger gave it, so the
  // push is worked out anew each time.
  const double clear = parent->radius * 1.4 + ghostRadius() + 0.3;
  if (d >= clear) return;
  t.placeX = parent->x + (d < 1e-9 ? 1 : dx / d) * clear;
  t.placeY = parent->y + (d < 1e-9 ? 0 : dy / d) * clear;
}

BodyPtr SimView::placementParent() const {
  // Often a planet is touched or selected, but it can't hold a star.
  const bool star = tools.tool == ToolId::STAR;
  for (const BodyPtr& b : {tools.anchor, selected})
    if (b && b->alive && (b->isStar || !star)) return b;
  if (star) {
    std::vector<BodyPtr> stars;
    std::ranges::copy_if(scene.bodies, std::back_inserter(stars), &Body::isStar);
    if (const BodyPtr* host = hostAt(stars, nullptr, tools.placeX, tools.placeY)) return *host;
  }
  if (tools.tool == ToolId::MOON) {  // the planet nearest to the finger
    BodyPtr best;
    double least = 1e18;
    for (const auto& b : scene.bodies) {
      if (b->isStar || b->moon || b->small || b->mass < 0.05) continue;
      // Measured from the planet's edge as drawn, so a big disk under the finger can win over a
      // small one whose centre is nearer. Inside a disk the value is negative.
      const double d =
          std::hypot(b->x - tools.placeX, b->y - tools.placeY) * camera.zoom - double(screenRadius(*b));
      if (d < least) least = d, best = b;
    }
    if (best) return best;
  }
  return scene.dominantAttractor(nullptr, tools.placeX, tools.placeY);
}

// How near the new orbit comes to the edge of what the parent can hold: 0 safe, 1 lost.
double SimView::placementRisk(const Body& parent) const {
  if (tidesDestroy(scene, tools, currentNewMass())) return 1;
  const BodyPtr a = scene.dominantAttractor(&parent, parent.x, parent.y);
  if (!a || a->mass < parent.mass || placementCentre(parent).mass > parent.mass) return 0;
  // The Hill radius. A parent of 6 at 100 from a star of 20000 has 0.0464 * 100 = 4.64: the risk
  // is 0 within 0.35 of that (1.62) and 1 from 0.75 of it (3.48).
  const double hill = Body::cbrt(parent.mass / (3 * a->mass)) * std::hypot(parent.x - a->x, parent.y - a->y);
  // Written as a negation so that a NaN counts as lost too.
  if (!(hill > 0)) return 1;
  return std::clamp((std::hypot(tools.placeX - parent.x, tools.placeY - parent.y) / hill - 0.35) / 0.4, 0.0,
                    1.0);
}

double SimView::ghostRadius() const {
  if (tools.tool == ToolId::COMETS) return 0.2;
  return ghostOf(tools, currentNewMass()).radius;
}

Argb SimView::ghostColor() const {
  if (tools.tool == ToolId::COMETS) return 0xAACFE8FF;
  if (tools.tool != ToolId::STAR) return 0xAA88BBFF;
  if (tools.newStarMass >= 60000) return 0xAAFFA040;
  switch (STAR_CHOICES[size_t(tools.starKind)].state) {
    case Body::WHITE_DWARF: return 0xAAE8F0FF;
    case Body::NEUTRON_STAR: return 0xAAA0E8FF;
    default: return withAlpha(Body::starColor(tools.newStarMass), 0xAA);
  }
}

int SimView::randomPlanetType(double mass) {
  using namespace World;
  static constexpr std::array TINY{ROCKY, ICE, LAVA, DESERT};
  static constexpr std::array MIDDLING{ROCKY, DESERT, OCEAN, TERRAN, BIO, BIO, ICE, LAVA, TOXIC};
  Random& rng = scene.rng;
  if (mass < 0.5) return TINY[size_t(rng.nextInt(int(TINY.size())))];
  if (mass < 20) return MIDDLING[size_t(rng.nextInt(int(MIDDLING.size())))];
  const bool icy = mass < 40 ? rng.nextBoolean() : rng.nextInt(4) == 0;
  return icy ? ICE_GIANT : GAS_GIANT;
}

BodyPtr SimView::makeNewBody(double vx, double vy) {
  Random& rng = scene.rng;
  const double x = tools.placeX, y = tools.placeY;
  if (tools.tool == ToolId::STAR) {
    auto star =
        std::make_shared<Body>(newBodyName(rng), 0, true, x, y, vx, vy, tools.newStarMass, scene.newSeed());
    setState(*star, tools);
    // The state was set after construction, so the radius is worked out again for it.
    star->updateRadius();
    star->clearEvent();
    return star;
  }
  const bool moon = tools.tool == ToolId::MOON;
  int type;
  if (moon) {
    const int t = rng.nextInt(10);
    type = t < 5 ? World::ROCKY : t < 9 ? World::ICE : World::LAVA;
  } else {
    type = tools.planetPick ? Body::PICK_TYPES[size_t(tools.planetPick - 1)]
                            : randomPlanetType(tools.newPlanetMass);
  }
  std::string name = newBodyName(rng);
  if (moon) name = (tools.placeParent ? tools.placeParent->name + " moon " : "moon ") + name;
  const Argb color = Body::planetColor(type, rng);
  auto body = std::make_shared<Body>(name, color, false, x, y, vx, vy, currentNewMass(), scene.newSeed());
  body->moon = moon;
  body->setType(type);
  if (!moon && World::isGiant(type)) body->ringed = rng.nextInt(3) == 0;
  return body;
}

void SimView::spawnBody() {
  // Taken before the recoil below changes the parent's velocity, on which this one is based.
  const auto [vx, vy] = spawnVelocity();
  if (tools.tool == ToolId::COMETS) {
    return scene.spawnComets(tools.placeX, tools.placeY, vx, vy, SHORT_DRAG * double(density) / camera.zoom);
  }
  const BodyPtr body = makeNewBody(vx, vy);
  if (const BodyPtr& parent = tools.placeParent; parent && parent->alive) {
    const Orbit o = orbitVelocity(*parent, body->mass);
    // A star would leave its worlds behind: all that is as near to it as the other of a close pair comes
    // along.
    const double close =
        parent->isStar ? Scene::CLOSE_PAIR * std::hypot(body->x - parent->x, body->y - parent->y) : 0;
    for (const BodyPtr& b : scene.bodies) {
      if (b != parent && std::hypot(b->x - parent->x, b->y - parent->y) > close) continue;
      b->vx -= o.recoilX;
      b->vy -= o.recoilY;
    }
  }
  // Added last, because orbitVelocity and the recoil loop have to see the scene without it.
  scene.bodies.push_back(body);
  scene.addFx(0xFFAAD8FF, false, body->x, body->y, 4 * body->radius + 6, 0.5f, body);
}

// ---- what the player sees of it

void SimView::drawPrediction(Canvas& canvas, std::span<const Vec2> path, float radius, Argb color) const {
  fillPaint.color = color;
  for (const Vec2& p : path) {
    canvas.drawCircle(camera.wx(double(p.x)), camera.wy(double(p.y)), radius, fillPaint);
  }
}

void SimView::drawAim(Canvas& canvas) const {
  if (tools.placeActive && placing()) return drawPlacement(canvas);
  const Body* flung = tools.aimed && touch.dragged ? tools.aimed.get() : nullptr;
  if (!flung && !tools.placeActive) return;

  const float dp = density;
  const double x = flung ? flung->x : tools.placeX, y = flung ? flung->y : tools.placeY;
  const double power = aimPower(), length = dragLength();
  const bool shortDrag = length < SHORT_DRAG * double(dp);
  const Argb color = !flung && shortDrag ? 0xFF8FD0FF : warning(power, 0.8f);
  const float px = camera.wx(x), py = camera.wy(y);
  const float radius = flung ? screenRadius(*flung) : ghostSize(*this, currentNewMass());
  drawPrediction(canvas, aimPath(), 2 * dp, withAlpha(color, 220));
  if (!flung) {
    fillPaint.color = ghostColor();
    canvas.drawCircle(px, py, radius, fillPaint);
  }
  if (shortDrag) return;

  const float band = float(std::min(length, FULL_DRAG * double(dp)) / length);
  const float bx = px + (touch.lastX - touch.downX) * band, by = py + (touch.lastY - touch.downY) * band;
  linePaint.color = fillPaint.color = 0x88FFFFFF;
  canvas.drawLine(px, py, bx, by, linePaint);
  canvas.drawCircle(bx, by, 5 * dp, fillPaint);

  const float ring = std::max(radius + 14 * dp, 24 * dp);
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeCap = Paint::ROUND;
  fillPaint.strokeWidth = 5 * dp;
  fillPaint.color = 0x44FFFFFF;
  canvas.drawCircle(px, py, ring, fillPaint);
  fillPaint.color = color;
  canvas.drawArc({px - ring, py - ring, px + ring, py + ring}, -90, float(power * 360), false, fillPaint);
  fillPaint.strokeCap = Paint::BUTT;
  // Other drawing methods use this paint and count on FILL, so style and cap are put back.
  fillPaint.style = Paint::FILL;

  textPaint.textAlign = Paint::LEFT;
  textPaint.textSize = 12 * dp;
  textPaint.color = color;
  // The same formula as in aimDeltaV; change both together, or the label will show a speed that
  // the launch doesn't have.
  const double speed = maxLaunchSpeed(flung, x, y) * std::pow(power, 1.3);
  canvas.drawText(fmt::format("{}%  Δv {:.1f}", int(power * 100 + 0.5), speed), px + 0.75f * ring,
                  py + ring + 16 * dp, textPaint);
}

void SimView::drawPlacement(Canvas& canvas) const {
  const float dp = density, gx = camera.wx(tools.placeX), gy = camera.wy(tools.placeY);
  const float ghost = ghostSize(*this, currentNewMass());
  if (const BodyPtr& parent = tools.placeParent) {
    const double risk = placementRisk(*parent);
    const Argb color = warning(risk, 0.7f);
    const Scene::Centre centre = placementCentre(*parent);
    const float px = camera.wx(centre.x), py = camera.wy(centre.y);
    linePaint.color = withAlpha(color, 0x77);
    canvas.drawCircle(px, py, std::hypot(gx - px, gy - py), linePaint);
    linePaint.color = 0x55FFFFFF;
    canvas.drawLine(px, py, gx, gy, linePaint);
    fillPaint.style = Paint::STROKE;
    fillPaint.strokeWidth = 1.5f * dp;
    fillPaint.color = withAlpha(color, 0xAA);
    canvas.drawCircle(camera.wx(parent->x), camera.wy(parent->y), screenRadius(*parent) + 5 * dp, fillPaint);
    fillPaint.style = Paint::FILL;
    drawPrediction(canvas, aimPath(), 1.8f * dp, withAlpha(color, 180));
    drawPlacementLabel(canvas, centre, risk, color, gx, gy, ghost);
  }
  fillPaint.color = ghostColor();
  canvas.drawCircle(gx, gy, ghost, fillPaint);
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeWidth = 1.5f * dp;
  fillPaint.color = 0xAAFFFFFF;
  canvas.drawCircle(gx, gy, ghost + 4 * dp, fillPaint);
  fillPaint.style = Paint::FILL;
}

void SimView::drawPlacementLabel(Canvas& canvas, const Scene::Centre& centre, double risk, Argb color,
                                 float gx, float gy, float ghost) const {
  const float dp = density;
  const double distance = std::hypot(tools.placeX - centre.x, tools.placeY - centre.y);
  // placementRisk gives 1 for torn bodies and for lost ones alike, so the tides are asked again to
  // choose the right note.
  const bool torn = tidesDestroy(scene, tools, currentNewMass());
  const char* note = torn          ? "  ·  too close, tides will tear it apart"
                     : risk > 0.6  ? "  ·  too far, may escape"
                     : risk > 0.05 ? "  ·  loosely held"
                                   : "";
  std::string text = "Orbit " + centre.name + "  ·  r " + trimZeros3(distance) + note;
  const bool cramped = distance * camera.zoom < 60 * double(dp);  // no finger could place it much closer
  if (risk > 0.6 && cramped && !torn) text += ": zoom in first";
  fitText(text, float(width) - 24 * dp, 12 * dp);
  float baseline = gy - ghost - 46 * dp;
  if (baseline < topBarH + 20 * dp) baseline = gy + ghost + 60 * dp;
  const float half = textPaint.measureText(text) / 2 + 10 * dp;
  const float x = std::max(half + 4 * dp, std::min(gx, float(width) - half - 4 * dp));
  fillPaint.color = 0xCC0B1022;
  canvas.drawRoundRect({x - half, baseline - textPaint.textSize - 6 * dp, x + half, baseline + 8 * dp},
                       10 * dp, 10 * dp, fillPaint);
  textPaint.textAlign = Paint::CENTER;
  textPaint.color = color;
  canvas.drawText(text, x, baseline, textPaint);
}

void SimView::drawWell(Canvas& canvas) const {
  if (!scene.well.on) return;
  const float dp = density, x = camera.wx(scene.well.x), y = camera.wy(scene.well.y),
              t = float(frameCount) * 0.08f;
  fillPaint.color = 0xFF000000;
  fillPaint.setShader(RadialGradient(x, y, 60 * dp, {0xCC000000, 0x667A4DFF, 0}, {0.15f, 0.5f, 1}));
  canvas.drawCircle(x, y, 60 * dp, fillPaint);
  fillPaint.clearShader();
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeWidth = 2 * dp;
  for (int i = 0; i < 3; ++i) {  // arcs that flow inward
    // q runs from 0 to 1 and starts again, the three arcs a third apart. The radius shrinks from
    // 74 to 4 density units while the alpha grows from 0 to 160: at q 0.5 they are 39 and 80.
    const float q = std::fmod(t * 0.4f + float(i) / 3, 1.0f), r = 70 * dp * (1 - q) + 4 * dp;
    fillPaint.color = withAlpha(0xAA8CFF, int(q * 160));
    canvas.drawArc({x - r, y - r, x + r, y + r}, std::fmod(t * 60 + 120 * float(i), 360.0f), 220, false,
                   fillPaint);
  }
  fillPaint.style = Paint::FILL;
}

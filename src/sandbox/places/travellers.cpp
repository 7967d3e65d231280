// Bodies between the stars: flung out of the shown system, on their way across the galaxy, and arriving
// elsewhere; and the shown star itself when it is moved, up to its crash into another system.
#include <algorithm>
#include <cmath>

#include "sandbox/saves/body_line.h"
#include "sandbox/scene/system_scene.h"
#include "sandbox/sim_view.h"
#include "store/text.h"

namespace {

constexpr double UNITS = SCENE_UNITS;
constexpr double SLACK = 2.5;  // galaxy units that an anchor may sway before its star counts as moved
constexpr double GALAXY_EDGE = 1600, BEYOND_LAST_STAR = 300;
constexpr double LIGHTEST_SMALL = 0.3;

bool insideSquare(double dx, double dy, double r) { return std::fabs(dx) <= r && std::fabs(dy) <= r; }

// Whether the middle of the scene no longer lies among its stars. A captured one far out may be the heaviest,
// and then swings the star from the middle round a place between them.
bool starsLeft(const Scene& scene, const Body& anchor) {
  const auto counts = [&anchor](const Body& b) {
    return &b == &anchor || (b.isStar && b.alive && !b.inert());
  };
  double mass = 0, x = 0, y = 0, spread = 0;
  for (const BodyPtr& b : scene.bodies)
    if (counts(*b)) mass += b->mass, x += b->mass * b->x, y += b->mass * b->y;
  x /= mass, y /= mass;
  for (const BodyPtr& b : scene.bodies)
    if (counts(*b)) spread = std::max(spread, std::hypot(b->x - x, b->y - y));
  return std::hypot(x, y) > spread + SLACK * UNITS;
}

}  // namespace

// The shown star follows its heaviest body, once its stars have left their place.
void SimView::moveShownStar(Galaxy::StarSys& sys, const Body& anchor) {
  const double dx = anchor.x / UNITS, dy = anchor.y / UNITS;
  const bool moved = starsLeft(scene, anchor);
  sys.x = float(moved ? sys.restX() + dx : sys.restX());
  sys.y = float(moved ? sys.restY() + dy : sys.restY());
  game.stars.x[size_t(sys.index)] = sys.x;
  game.stars.y[size_t(sys.index)] = sys.y;
  if (game.laneStar != &sys) {
    game.laneStar = &sys;
  } else if (std::hypot(sys.x - game.laneX, sys.y - game.laneY) > SLACK) {
    game.rebuildLanes();
    map.routeStale = true;
  } else {
    return;
  }
  game.laneX = sys.x;
  game.laneY = sys.y;
}

void SimView::letEscape(Galaxy::StarSys& sys, const BodyPtr& anchor, double dt) {
  const double edge = sysRadius(sys);
  const double mapX = (sys.x - sys.restX()) * UNITS, mapY = (sys.y - sys.restY()) * UNITS;
  for (size_t i = scene.bodies.size(); i-- > 0;) {
    const BodyPtr body = scene.bodies[i];
    if (body == anchor || body->inert() || !body->alive || railed(*body)) continue;
    const double d = std::hypot(body->x - anchor->x, body->y - anchor->y);
    if (!(d >= edge)) continue;
    const Scene::Centre centre = scene.centreAround(*anchor, body.get(), body->x, body->y);
    // What moves a pair of stars away is their common motion, not how they circle each other.
    const Scene::Centre own = scene.centreAround(*body, nullptr, centre.x, centre.y);
    const double dx = own.x - centre.x, dy = own.y - centre.y, vx = own.vx - centre.vx,
                 vy = own.vy - centre.vy;
    const bool unbound = (vx * vx + vy * vy) * 0.5 > (centre.mass + own.mass) / std::hypot(dx, dy);
    const bool leaves = unbound && dx * vx + dy * vy >= 0;
    if (!leaves && d < 3 * edge) continue;
    // Near a heavier star it is at home; and where its first step takes it, the system's place on the map
    // must be far, or it would arrive again at once.
    const auto near = [&](double x, double y) { return std::hypot(body->x - x, body->y - y) < edge; };
    const auto holds = [&](const BodyPtr& b) {
      return b->isStar && b->mass > body->mass && b->alive && !b->inert() && near(b->x, b->y);
    };
    if (near(mapX - body->vx * dt, mapY - body->vy * dt) || std::ranges::any_of(scene.bodies, holds))
      continue;
    if (body->craftKind) {
      if (session->flies(sys.index)) {
        civView->craftLost(*body, "drifted out of the system and was lost");
        scene.removeBody(i);
      }
      continue;
    }
    if (!session->ownsGalaxy()) continue;
    setOut(sys, *body);
    scene.removeBody(i);
    sceneEdited = true;
  }
}

// Too small a body, a visitor, or one too many is simply gone.
void SimView::setOut(const Galaxy::StarSys& sys, const Body& body) {
  if (body.visitorKind || (body.small && body.mass < LIGHTEST_SMALL) ||
      game.travellers.size() >= Traveller::MOST)
    return;
  Traveller t;
  t.describe(body);
  t.x = sys.restX() + body.x / UNITS;
  t.y = sys.restY() + body.y / UNITS;
  t.vx = body.vx / UNITS;
  t.vy = body.vy / UNITS;
  t.line = bodyLine(body);
  if (!t.small) toast(t.name + " escaped " + sys.name + " into interstellar space");
  game.travellers.push_back(std::move(t));
}

// A system within reach only because the shown star has moved.
Galaxy::StarSys* SimView::rammedBy(const Galaxy::StarSys& sys) const {
  if (sys.x == float(sys.restX()) && sys.y == float(sys.restY())) return nullptr;
  const StarReach& stars = game.stars;
  for (size_t i = 0; i < stars.x.size(); ++i) {
    const double r = stars.reach[i], dx = stars.x[i] - sys.x, dy = stars.y[i] - sys.y;
    if (int(i) == sys.index || r < 0 || !insideSquare(dx, dy, r) || std::hypot(dx, dy) >= r) continue;
    if (std::hypot(stars.x[i] - sys.restX(), stars.y[i] - sys.restY()) < r) continue;
    if (!civView->inEncounter(int(i))) return &game.galaxy->systems[i];
  }
  return nullptr;
}

// Where it has come to, or whether it has left for good.
bool SimView::ended(Traveller& t, double edge) {
  if (!std::isfinite(t.x) || !std::isfinite(t.y) || std::hypot(t.x, t.y) > edge) {
    if (!t.small) toast(t.name + " has left the galaxy forever");
    return true;
  }
  const bool civ = civActive();
  const StarReach& stars = game.stars;
  for (size_t i = 0; i < stars.x.size(); ++i) {
    const double r = stars.reach[i], dx = stars.x[i] - t.x, dy = stars.y[i] - t.y;
    if (r < 0 || !insideSquare(dx, dy, civ ? std::max(3 * r, 8.0) : r)) continue;
    const double d = std::hypot(dx, dy);
    Galaxy::StarSys& sys = game.galaxy->systems[i];
    if (d < r) {
      if (!civ || civView->travellerArrives(t, sys)) arrive(t, sys);
      return true;
    }
    if (civ && d < std::max(3 * r, 8.0)) civView->travellerPasses(t, sys);
  }
  return false;
}

void SimView::galaxyTick(double dt) {
  if (!game.galaxy) return game.travellers.clear();
  Galaxy& galaxy = *game.galaxy;
  if (game.stars.x.size() != galaxy.systems.size()) game.stars.renew(galaxy);

  if (Galaxy::StarSys* sys = game.here() && !game.currentSystem->absorbed ? game.currentSystem : nullptr) {
    // What another star carries in or stirs up has not left; nor has its own star moved.
    if (const BodyPtr anchor = civView->inEncounter(sys->index) ? nullptr : scene.anchorBody()) {
      moveShownStar(*sys, *anchor);
      letEscape(*sys, anchor, dt);
      if (session->ownsGalaxy()) {
        if (Galaxy::StarSys* other = rammedBy(*sys)) mergeSystem(*sys, *other);
      }
    }
  }
  if (game.travellers.empty()) return;
  const double edge = std::max(GALAXY_EDGE, galaxy.extent() + BEYOND_LAST_STAR);
  for (size_t i = game.travellers.size(); i-- > 0;) {
    Traveller& t = game.travellers[i];
    t.x += t.vx * dt;
    t.y += t.vy * dt;
    if (session->ownsGalaxy() && ended(t, edge))
      game.travellers.erase(game.travellers.begin() + ptrdiff_t(i));
  }
}

void SimView::arrive(const Traveller& t, Galaxy::StarSys& sys) {
  const double x = (t.x - sys.restX()) * UNITS, y = (t.y - sys.restY()) * UNITS, vx = t.vx * UNITS,
               vy = t.vy * UNITS;
  if (game.here() && &sys == game.currentSystem) {
    const BodyPtr body = parseBodyLine(t.line);
    if (!body) return;
    std::tie(body->x, body->y, body->vx, body->vy) = std::tuple(x, y, vx, vy);
    scene.bodies.push_back(body);
    sceneEdited = true;
    if (!t.small) toast("Interstellar visitor! " + t.name + " has entered " + sys.name);
    return;
  }
  std::string text;
  for (double value : {game.galTime, x, y, vx, vy}) text += numberText(value) + '\t';
  sys.arrivals.push_back(text + t.line);
  if (!t.small) toast(t.name + " has reached the " + sys.name + " system");
}

int SimView::insertArrivals(Galaxy::StarSys& sys, double offsetX, double offsetY) {
  if (sys.arrivals.empty()) return 0;
  const std::vector<BodyPtr> arrivals = takeArrivals(sys);
  for (const BodyPtr& body : arrivals) {
    body->x += offsetX;
    body->y += offsetY;
    scene.bodies.push_back(body);
  }
  sceneEdited = true;
  return int(arrivals.size());
}

void SimView::mergeSystem(Galaxy::StarSys& sys, Galaxy::StarSys& other) {
  const double dx = (other.restX() - sys.restX()) * UNITS, dy = (other.restY() - sys.restY()) * UNITS;
  for (const BodyPtr& body : systemBodies(other)) {
    if (body->small && scene.bodies.size() >= Scene::MAX_BODIES) continue;
    body->x += dx;
    body->y += dy;
    scene.bodies.push_back(body);
  }
  insertArrivals(other, dx, dy);
  forgetSystem(other);
  other.absorbed = true;
  other.absorbedInto = sys.index;
  other.charted = true;
  game.rebuildLanes();
  game.stars.renew(*game.galaxy);
  game.laneX = sys.x;
  game.laneY = sys.y;
  map.routeStale = true;
  if (map.selected == &other) map.selected = &sys;
  sceneEdited = true;
  toast("Collision! " + sys.name + " has crashed into the " + other.name + " system");
}

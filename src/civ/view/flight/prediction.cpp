/*
 * Forecasts a flight by stepping a craft through the moving worlds until it strikes something, is
 * captured, settles, escapes or runs out of time or steps, and puts the outcome into words for the
 * player. Predictor::predict loads the ephemeris and then runs prepare, fly, tell and anchorPath
 * of FlightAhead, in that order, since each builds on what the one before left. The steps share
 * the craft, the places of the worlds and the squared distances to them; accelerate refreshes the
 * distances after each move, and the tests for contact and capture rely on that. The braking
 * formula here also serves live craft.
 */
#include "civ/view/flight/prediction.h"

#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/flight/craft_texts.h"
#include "civ/view/flight/hill_sphere.h"
#include "world/bodies/black_hole.h"
#include "world/day.h"
#include "world/galaxy/scene_scale.h"

namespace {

constexpr size_t MOST_POINTS = 4000, MOST_CROSSINGS = 32;
constexpr int MOST_STEPS = 9000;
// Shares that a sure flight makes do with, and the room that it leaves to what it passes.
constexpr double SURE_RING = 0.9, SURE_DV = 0.95, CLEARANCE = 0.3;
// Close to a neutron star a craft is too fast to swerve.
constexpr double STAR_CLEARANCE = 1;
constexpr double STRAYING = 0.15;  // share of a ring that the longest flight may be off
// A launch into orbit must hold by then, a day or so. Later only moons have changed the orbit, and the player
// would be told for days that what let go at the first green has failed.
constexpr double TUGGED = 0.25;

std::string lowerFirst(std::string text) {
  if (!text.empty() && text[0] >= 'A' && text[0] <= 'Z') text[0] = char(text[0] - 'A' + 'a');
  return text;
}

}  // namespace

// Turns the velocity square to the line to the world, which makes this point the highest of the
// new orbit; only its lowest point is chosen. The result is the new relative velocity and the dv
// it costs, or nothing if the craft is too low.
std::optional<Insertion> insertion(const FlightState& s, const Body& world) {
  const double mass = world.mass;
  const double r = s.distance();
  if (r < 1e-9) return {};
  const double h = s.spin();
  // Square of the eccentricity, from spin and energy. Rounding can take it just below 0 on a
  // circle, hence the max before the root.
  const double e2 = 1 + h * h * 2 * ((s.vx * s.vx + s.vy * s.vy) / 2 - mass / r) / (mass * mass);
  const double periapsis = h * h / ((std::sqrt(std::max(e2, 0.0)) + 1) * mass);
  const double safe = Flight::safeHeight(world);
  // Keeps the periapsis it is heading for where possible, but lifts it to 1.3 safe heights and
  // holds it below the present distance. With a safe height of 2 and r at 2.2, low is 2.09, under
  // the 2.1 required, so there is no burn.
  const double low = std::min(std::max(periapsis, 1.3 * safe), 0.95 * r);
  if (low < 1.05 * safe) return {};
  // Speed at the top of an orbit between r and low, in the sense the craft already turns. A mass
  // of 3, r 2 and low 1 give sqrt(6 / 6) = 1.
  const double speed = (h >= 0 ? 1 : -1) * std::sqrt(2 * mass * low / (r * (r + low)));
  const double vx = -s.y / r * speed, vy = s.x / r * speed;
  return Insertion{vx, vy, std::hypot(vx - s.vx, vy - s.vy)};
}

// One flight, step by step. Worlds are told by their place in the ephemeris.
struct FlightAhead {
  using Place = Ephemeris::Place;
  static constexpr size_t NONE = size_t(-1);

  // What the forecast knows of one body, under the same index as in places, square and the
  // ephemeris.
  struct World {
    double mass = 0, radius = 0;
    bool drives = false;  // a star, or the world it leaves: what it pulls doesn't count as bending the path
    double strikes = 0;   // within this
    double hill = 0;      // at the start
    double capture = 0;   // it takes the craft within this, at the start; 0 never
    // nearest is the least distance as a share of the capture radius, so 1 is the edge of the
    // ring. pull is the greatest share of the whole pull seen while this world was the strongest
    // of those that don't drive.
    double nearest = 1e18, pull = 0;
    bool tried = false;    // braking there is impossible
    bool watched = false;  // for a crossing of its orbit
    double side = 0;       // of its orbit that the craft was on
  };

  CivView& view;
  Ephemeris& sky;
  const Course& course;
  Prediction& p;
  // At least this far between remembered points; it doubles whenever the path is thinned.
  double spacing;

  std::vector<Place> places{};
  std::vector<double> square{};  // of the craft's distance
  std::vector<World> worlds{};
  size_t origin = NONE, destination = NONE, mouth = NONE, sun = NONE;
  std::vector<size_t> stars{}, holes{};
  double edge = INFINITY, starMass = 0;  // of the system
  Place craft{};
  double ax = 0, ay = 0, time = 0;

  struct Pull {
    float share = 0;
    size_t strongest = 0;
  } pull{};
  // How the flight ended. If both are still NONE after fly, tell calls it a drift.
  size_t struck = NONE, captor = NONE;
  double brakeDv = 0;
  bool braked = false;
  size_t unaffordable = NONE, swerved = NONE;
  double neededDv = 0;

  const Body& body(size_t i) const { return *sky.bodies[i]; }
  size_t indexOf(const BodyPtr& b) const {
    const auto at = b ? std::ranges::find(sky.bodies, b) : sky.bodies.end();
    return at == sky.bodies.end() ? NONE : size_t(at - sky.bodies.begin());
  }
  FlightState relativeTo(size_t i) const {
    return {craft.x - places[i].x, craft.y - places[i].y, craft.vx - places[i].vx, craft.vy - places[i].vy};
  }

  // Spheres grow and shrink with the distance from heavier bodies.
  double hillNow(size_t i) const {
    // A world of mass 3 with a mass of 1000 at distance 10 holds a radius of about 1; at distance
    // 20 it holds about 2. The heaviest body has nothing to limit it and gets WHOLE_SYSTEM.
    HillSphere sphere;
    for (size_t j = 0; j < worlds.size(); ++j)
      if (worlds[j].mass > worlds[i].mass)
        sphere.limit(worlds[j].mass, places[j].x - places[i].x, places[j].y - places[i].y);
    return sphere.radius(worlds[i].mass);
  }

  // Real flights stray from the forecast, the more the longer they take: a sure one leaves room for that.
  double strayed() const { return course.sure ? time / Predictor::LONGEST : 0; }

  // Depends on origin, destination and mouth, so prepare finds those first. A sure flight must
  // come deeper into a mouth it aims for, and keep further from whatever it merely passes.
  double strikingRadius(size_t i) const {
    const double radius = (body(i).blackHole ? FALL_ZONE : 1) * body(i).radius;
    if (!course.sure || i == origin) return radius;
    if (i == destination) return i == mouth ? SURE_RING * radius : radius;
    return radius + (body(i).isStar ? STAR_CLEARANCE : CLEARANCE);
  }

  void prepare(const BodyPtr& originBody) {
    sky.at(0, places);
    origin = indexOf(originBody);
    destination = indexOf(course.destination);
    mouth = indexOf(view.sim.worm.body);
    craft = {course.state.x, course.state.y, course.state.vx, course.state.vy};
    const std::string parent = view.flight->parentName(course.origin);
    worlds.resize(places.size());
    square.resize(places.size());
    for (size_t i = 0; i < worlds.size(); ++i) {
      const Body& b = body(i);
      World& w = worlds[i];
      // The mouth pulls nothing in the forecast and holds no sphere; it can only be struck.
      w.mass = i == mouth ? 0 : b.mass;
      w.radius = b.radius;
      w.drives = b.isStar || i == origin;
      w.hill = i == mouth ? 0 : view.flight->hillOf(b);
      // Leaves out the origin and its parent, as the live capture in Flight::pass does.
      const bool takes = Flight::capturable(course.kind) && i != mouth && i != origin && !b.isStar &&
                         b.name != parent && (!course.destinationOnly || i == destination);
      w.capture = takes ? view.flight->captureRing(b) * (course.sure ? SURE_RING : 1) : 0;
      w.strikes = strikingRadius(i);
      if (b.blackHole) holes.push_back(i);
      if (b.isStar) stars.push_back(i), starMass += b.mass;
      if (b.isStar && (sun == NONE || b.mass > body(sun).mass)) sun = i;
    }
    if (sun != NONE) {
      for (size_t i = 0; i < worlds.size(); ++i)
        worlds[i].watched = !body(i).isStar && !body(i).moon && !body(i).small && i != origin && i != mouth;
    }
    // Without a system the edge stays infinite, so a star always counts as near and leaves() never
    // ends the flight.
    if (const Galaxy::StarSys* sys = view.sysAt(view.shownSystem())) edge = sysRadius(*sys);
    // Taken as missed until tellCapture finds the destination to be the captor.
    p.missed = destination != NONE;
    if (p.missed) p.ring = worlds[destination].capture;
    // The first step needs the distances for its length and the acceleration for its first half
    // kick.
    accelerate();
  }

  // Sums the pulls in two groups, that of the stars and the origin and that of all others, to tell
  // how far the others bend the path. Also refreshes square, so it must follow every change of
  // position.
  void accelerate() {
    double ownX = 0, ownY = 0, otherX = 0, otherY = 0, strongest = 0, away = 1;
    for (size_t i = 0; i < places.size(); ++i) {
      const World& w = worlds[i];
      const double dx = places[i].x - craft.x, dy = places[i].y - craft.y;
      square[i] = dx * dx + dy * dy;
      const double d2 = square[i] + Scene::SOFTENING2, k = w.mass / (d2 * std::sqrt(d2));
      if (w.drives) {
        ownX += k * dx;
        ownY += k * dy;
      } else {
        otherX += k * dx;
        otherY += k * dy;
        // Compares mass / d2 without dividing: a mass of 2 at d2 4 loses to a mass of 1 at d2 1,
        // as 2 * 1 is not above 1 * 4.
        if (w.mass * away > strongest * d2) strongest = w.mass, away = d2, pull.strongest = i;
      }
    }
    ax = ownX + otherX;
    ay = ownY + otherY;
    const double other = std::sqrt(otherX * otherX + otherY * otherY);
    // Others pulling with 1 against 3 from the drivers make a share of 0.25. The tiny term avoids
    // 0 / 0 where nothing pulls.
    pull.share = float(other / (other + std::sqrt(ownX * ownX + ownY * ownY) + 1e-12));
    double& most = worlds[pull.strongest].pull;
    // If nothing pulled this time, strongest still points at an earlier world, which must not be
    // credited.
    if (strongest > 0) most = std::max(most, double(pull.share));
  }

  // Only as fresh as the last accelerate. A reach of 0 holds nothing, which is how a capture of 0
  // keeps a world from taking the craft.
  bool within(size_t i, double reach) const { return square[i] < reach * reach; }

  // Short near bodies, where paths bend.
  double stepLength() const {
    size_t near = 0;
    double least = 1e18;
    for (size_t i = 0; i < places.size(); ++i)
      if (within(i, least + worlds[i].radius)) least = std::sqrt(square[i]) - worlds[i].radius, near = i;
    // Three hundredths of the gap to the nearest surface, over the speed relative to that body: a
    // gap of 2 at speed 0.8 gives 0.06 / 1 = 0.06. The limits keep a flight from stalling at a
    // surface or leaping in open space.
    return std::clamp(std::max(least, 0.02) * 0.03 / (relativeTo(near).speed() + 0.2), 0.002, 0.12);
  }

  void kick(double h) {
    craft.vx += ax * h;
    craft.vy += ay * h;
  }

  // Half a kick, the move, half a kick with the pull at the new place. The worlds must be moved to
  // the new time before accelerate, or the second half would use their old places.
  void step(double h) {
    kick(h / 2);
    craft.x += craft.vx * h;
    craft.y += craft.vy * h;
    time += h;
    sky.at(time, places);
    accelerate();
    kick(h / 2);
    for (size_t hole : holes)
      if (within(hole, PULL_ZONE * body(hole).radius)) drag(hole, h);
  }

  void drag(size_t hole, double h) {
    const FlightState s = relativeTo(hole);
    // Takes the share that dragged gives out of the spin and leaves the speed towards the hole
    // alone: a share of 0.1 leaves 0.9 of the spin, so the craft spirals in.
    const double r = s.distance(), turn = dragged(body(hole), r, h) * s.spin() / (r * r);
    craft.vx += turn * s.y;
    craft.vy -= turn * s.x;
  }

  void watchCrossings() {
    if (sun == NONE) return;
    for (size_t i = 0; i < worlds.size(); ++i) {
      World& w = worlds[i];
      if (!w.watched) continue;
      const double dx = places[i].x - places[sun].x, dy = places[i].y - places[sun].y;
      // Positive outside the circle on which the world now stands around the sun, negative inside.
      // A change of sign is a crossing; the first pass compares with 0 and so never counts as one.
      const double side = square[sun] - (dx * dx + dy * dy);
      if (side * w.side < 0 && p.crossings.size() < MOST_CROSSINGS) {
        p.crossings.push_back({sky.bodies[i], {places[i].x, places[i].y}});
        w.watched = false;
      }
      w.side = side;
    }
  }

  // Changes only the velocity, so the distances measured in this step still hold. The last body
  // avoided is the one the player is told of.
  void swerve() {
    for (size_t i = 0; i < worlds.size(); ++i) {
      if (i == destination || i == mouth) continue;
      const auto by = Flight::dodge({craft.x, craft.y, craft.vx, craft.vy},
                                    {places[i].x, places[i].y, places[i].vx, places[i].vy}, body(i).radius);
      if (!by) continue;
      craft.vx += by->dvx;
      craft.vy += by->dvy;
      swerved = i;
    }
  }

  void remember() {
    auto& path = p.path;
    if (!path.empty() &&
        std::fabs(craft.x - double(path.back().x)) + std::fabs(craft.y - double(path.back().y)) <= spacing)
      return;
    // A full path loses every other point, 4000 become 2000, and the spacing doubles, so a long
    // flight is kept to its end with less detail.
    if (path.size() == MOST_POINTS) {
      for (size_t i = 0; i < MOST_POINTS / 2; ++i) path[i] = path[2 * i];
      path.resize(MOST_POINTS / 2);
      spacing *= 2;
    }
    Prediction::Point& at = path.emplace_back();
    at.x = float(craft.x);
    at.y = float(craft.y);
    at.pull = pull.share;
    // Where the origin was at this moment, for anchorPath to shift the point by.
    if (origin == NONE) return;
    at.originX = float(places[origin].x);
    at.originY = float(places[origin].y);
  }

  void measure(int steps) {
    if (steps % 3 == 0) {
      for (size_t i = 0; i < worlds.size(); ++i)
        if (World& w = worlds[i]; w.capture > 0 && within(i, w.nearest * w.capture))
          w.nearest = std::sqrt(square[i]) / w.capture;
    }
    if (destination == NONE) return;
    if (within(destination, p.missDistance)) {
      p.missDistance = std::sqrt(square[destination]);
      p.closest = {craft.x, craft.y};
      p.closestBody = {places[destination].x, places[destination].y};
    }
  }

  // For each world the strike is tested before the capture, so a craft that has hit it can't brake
  // there any more.
  bool contact() {
    for (size_t i = 0; i < worlds.size(); ++i) {
      World& w = worlds[i];
      if (within(i, w.strikes)) {
        struck = i;
        return true;
      }
      // A cheap test first: hillNow goes through all worlds, so it is worked out only within twice
      // the ring of the start.
      if (w.tried || !within(i, 2 * w.capture)) continue;
      const double hill = hillNow(i);
      // The ring grows with the sphere: 6 at a hill of 10 becomes 7.2 at 12. A sure flight halfway
      // through the longest time gets 0.925 of that, 6.66.
      const double ring = hill / w.hill * w.capture * (1 - STRAYING * strayed());
      if (within(i, ring) && brakeAt(i, hill)) return true;
    }
    return false;
  }

  bool brakeAt(size_t i, double hill) {
    const Body& b = body(i);
    FlightState s = relativeTo(i);
    p.orbit.elements(s, b.mass);
    // An orbit that holds as it is costs nothing, so it goes before any burn.
    if (p.orbit.bound && p.orbit.peri > Flight::safeHeight(b) && p.orbit.apo < Flight::STAY * hill) {
      captor = i;
      return true;
    }
    const auto burn = insertion(s, b);
    if (burn && burn->dv <= course.dv * (course.sure ? SURE_DV : 1) + 1e-9) {
      s.vx = burn->vx;
      s.vy = burn->vy;
      // Worked out again with the velocity after the burn, as this is the orbit the player is
      // shown.
      p.orbit.elements(s, b.mass);
      captor = i;
      braked = true;
      brakeDv = burn->dv;
      return true;
    }
    // One try per world and flight. Only the first world that was too costly is remembered, for
    // tellDrift to name.
    worlds[i].tried = true;
    if (burn && unaffordable == NONE) unaffordable = i, neededDv = burn->dv;
    return false;
  }

  // The smallest sphere around the craft wins, so a moon goes before its planet. Uses the spheres
  // of the start, unlike contact.
  size_t hostNow() const {
    size_t host = NONE;
    double smallest = 1e18;
    for (size_t i = 0; i < worlds.size(); ++i)
      if (i != mouth && worlds[i].hill < smallest && within(i, worlds[i].hill))
        host = i, smallest = worlds[i].hill;
    return host;
  }

  bool settled() {
    const size_t host = hostNow();
    // Kinds that orbit stars settle only around a star, all others only around something else.
    if (host == NONE || body(host).isStar != Flight::orbitsStars(course.kind)) return false;
    if (host == origin && time > TUGGED) return false;  // their next tug may undo it
    const Body& b = body(host);
    // Lowest periapsis allowed: for a star of radius 4 that is 2.5 * 4 + 2 = 12.
    const double hill = worlds[host].hill, least = b.isStar ? 2.5 * b.radius + 2 : Flight::safeHeight(b);
    p.orbit.elements(relativeTo(host), b.mass);
    // A sphere as wide as the whole system sets no limit to the apoapsis, so beyond 1e11 that test
    // is left out.
    if (!p.orbit.bound || p.orbit.peri <= least || (hill <= 1e11 && p.orbit.apo >= Flight::STAY * hill))
      return false;
    captor = host;
    return true;
  }

  // What flies out of the system for good is lost there, but not near another star.
  bool leaves() const {
    const auto near = [this](size_t star) { return within(star, edge); };
    if (sun == NONE || std::ranges::any_of(stars, near)) return false;
    const FlightState s = relativeTo(sun);
    // Faster than escape speed, with the mass of all stars taken to sit at the heaviest. For a
    // mass of 8 at distance 4 that is any speed above 2.
    return s.speed() * s.speed() / 2 > starMass / s.distance();
  }

  void fly() {
    const bool avoids = view.civ().has(Tech::OBSTACLE_AVOIDANCE);
    for (int steps = 1; steps <= MOST_STEPS && time < Predictor::LONGEST; ++steps) {
      step(stepLength());
      watchCrossings();
      if (avoids) swerve();
      remember();
      measure(steps);
      // contact goes first, so a strike or a capture in this step wins over leaving or settling.
      // Settling is looked at only on every eighth step.
      if (contact() || leaves() || (steps % 8 == 0 && settled())) return;
    }
  }

  // ---- what came of it

  void tell() {
    p.days = time / ::World::DAY;
    for (size_t i = 0; i < worlds.size(); ++i) {
      if (worlds[i].nearest < p.nearestShare) p.nearestShare = worlds[i].nearest, p.nearest = sky.bodies[i];
    }
    findBend();
    // Without a wormhole mouth is NONE too, so struck has to be checked by itself or every flight
    // without a strike would end here.
    if (struck != NONE && struck == mouth) {
      p.end = Prediction::ARRIVES;
      p.body = sky.bodies[mouth];
      p.text = "Into the " + lowerFirst(p.body->name) + " · it comes out on the other side";
    } else if (struck != NONE) {
      tellImpact();
    } else if (captor != NONE) {
      tellCapture();
    } else {
      tellDrift();
    }
    if (p.end != Prediction::IMPACT && swerved != NONE) p.text += " · swerves around " + body(swerved).name;
    if (!p.bentBy.empty()) p.text += " · bent by " + p.bentBy + "'s gravity";
    // Orbits around a star that another world or the star itself has bent on the way may not come out as
    // told.
    if (captor != NONE && body(captor).isStar &&
        (!p.bentBy.empty() || (swerved != NONE && body(swerved).isStar)))
      p.end = Prediction::WARNING;
  }

  // Names the world that bent the path most, if its share was ever above half. The origin, its
  // parent, stars and whatever ended the flight are left out, as their pull is expected.
  void findBend() {
    const std::string parent = view.flight->parentName(course.origin);
    double most = 0.5;
    for (size_t i = 0; i < worlds.size(); ++i) {
      const Body& b = body(i);
      if (i == struck || i == origin || i == captor || b.isStar || b.name == parent) continue;
      if (worlds[i].pull > most) most = worlds[i].pull, p.bentBy = b.name;
    }
  }

  void tellImpact() {
    p.end = Prediction::IMPACT;
    p.body = sky.bodies[struck];
    p.text = "Impact: " + p.body->name;
    p.impacted = true;
    p.impact = {craft.x, craft.y};
    p.impactBody = {places[struck].x, places[struck].y};
  }

  void tellCapture() {
    const BodyPtr& host = sky.bodies[captor];
    p.end = Prediction::ARRIVES;
    p.body = p.orbit.host = host;
    p.missed = p.missed && captor != destination;
    p.captureBody = {places[captor].x, places[captor].y};
    // An orbit around the origin is centred where that world is now, because anchorPath moves the
    // path there; other orbits lie where their world will be on arrival.
    p.orbitCentre = captor == origin ? Prediction::Spot{host->x, host->y} : p.captureBody;
    p.marked = captor != origin && !host->isStar;
    const std::string heights = Civ::fmt(p.orbit.peri) + "–" + Civ::fmt(p.orbit.apo);
    p.text = braked ? "Captured by " + host->name + " · brakes " + Civ::fixed(brakeDv, 2) + " dv · orbit " +
                          heights
                    : "Stable orbit · " + host->name + " · " + heights;
  }

  void tellDrift() {
    size_t host = hostNow();
    // Outside every sphere the first body serves as host; there is one, as predict returns early
    // without bodies.
    if (host == NONE) host = 0;
    const Body& b = body(host);
    p.orbit.elements(relativeTo(host), b.mass);
    p.body = sky.bodies[host];
    p.end = Prediction::FAILURE;
    // Goes before what the orbit looks like now: too little dv at a world it reached tells the
    // player more than where it drifted later.
    if (unaffordable != NONE) {
      p.end = Prediction::WARNING;
      p.text = "Reaches " + body(unaffordable).name + ", but braking needs " +
               PanelTexts::dvNeeded(neededDv) + " dv (" + Civ::fixed(course.dv, 2) + " available)";
    } else if (!p.orbit.bound) {
      p.text = "Escape trajectory";
    } else if (b.isStar) {
      p.end = Prediction::WARNING;
      p.text = Flight::orbitsStars(course.kind) ? "Orbit too close to " + b.name
                                                : "Solar orbit · aim through a planet's dashed capture ring";
    } else {
      p.text = "Unstable orbit around " + b.name +
               (Flight::orbitsStars(course.kind) ? " · needs a solar orbit" : "");
    }
  }

  // The world it leaves moves on during the flight, but the player sees it where it is now. So the path
  // follows it nearby, and the system far away.
  void anchorPath() {
    if (origin == NONE || body(origin).isStar) return;
    const Body& from = body(origin);
    const double reach = view.flight->hillOf(from);
    double weight = 1;
    for (Prediction::Point& at : p.path) {
      if (struck != origin) {
        const double away = std::hypot(double(at.x - at.originX), double(at.y - at.originY));
        // The weight never rises again, so a path that comes back doesn't jump, and at 0 the
        // remaining points stay as flown. If the craft falls back on its origin, the whole path
        // follows it.
        weight = std::min(weight, 1 - Flight::smooth(away / reach));
        if (weight <= 0) break;
      }
      // With the origin now at 100 and at 103 when the point was flown, a weight of 1 shifts the
      // point by -3 and a weight of 0.5 by -1.5.
      at.x += float(weight * (from.x - double(at.originX)));
      at.y += float(weight * (from.y - double(at.originY)));
    }
  }
};

void Predictor::predict(const Course& course, double spacing, Prediction& result) {
  // The old path is emptied but handed on, so its memory is used again while everything else in
  // the result is reset.
  std::vector<Prediction::Point> points = std::move(result.path);
  points.clear();
  result = {};
  result.path = std::move(points);

  const BodyPtr origin = view.find(course.origin), mouth = view.sim.worm.body;
  std::vector<BodyPtr> wanted;
  for (const BodyPtr& b : {origin, course.destination, mouth})
    if (b && b->alive) wanted.push_back(b);
  ephemeris.follow(view.sim.scene, wanted, mouth);
  // With nothing to fly among, the result stays as reset, with an empty path.
  if (ephemeris.bodies.empty()) return;

  // The braces fill the members in the order they are declared, so these five must stay first in
  // FlightAhead.
  FlightAhead ahead{view, ephemeris, course, result, spacing};
  ahead.prepare(origin);
  ahead.fly();
  ahead.tell();
  ahead.anchorPath();
}

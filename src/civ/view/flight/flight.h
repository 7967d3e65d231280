// How craft move in the shown system: orbits about the bodies that hold them, the rails that keep a parked
// craft on its orbit at any speed of time, arrivals from other stars, and the mouths of wormholes.
#pragma once

#include <cmath>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "civ/rules/civ.h"
#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"
#include "world/vec2.h"

class CivView;

// A place and a velocity.
struct FlightState {
  double x = 0, y = 0, vx = 0, vy = 0;

  static FlightState of(const Body& b) { return {b.x, b.y, b.vx, b.vy}; }
  FlightState operator-(const FlightState& o) const { return {x - o.x, y - o.y, vx - o.vx, vy - o.vy}; }
  FlightState operator+(const FlightState& o) const { return {x + o.x, y + o.y, vx + o.vx, vy + o.vy}; }
  double distance() const { return std::hypot(x, y); }
  double speed() const { return std::hypot(vx, vy); }
  double spin() const { return x * vy - y * vx; }  // angular momentum
  void apply(Body& b) const { b.x = x, b.y = y, b.vx = vx, b.vy = vy; }
};

// The orbit of a craft about its host.
struct Orbit {
  BodyPtr host;
  bool bound = false, stable = false;
  double a = 0, e = 1, peri = 0, apo = 1e18;
  double omega = 0;  // direction of the periapsis
  double h = 0;      // angular momentum; its sign is the sense of turning

  // Keeps a parked craft on these elements at any speed of time.
  struct Rail {
    double meanAnomaly, epoch;  // where it was, and when
    double mass;                // of the host at that time
  };
  std::optional<Rail> rail;

  // Of a state relative to a mass; leaves host and stable alone.
  void elements(const FlightState& relative, double mass);
};

// Its place on a circle: by its name alone, so that it keeps it.
double phaseOf(const CraftRec& craft);

class Flight {
 public:
  using CraftPtr = Civ::CraftPtr;
  using State = FlightState;

  explicit Flight(CivView& view) : view(view) {}

  void frame();       // moves every craft of the shown system, once a frame
  void substep();     // captures craft that pass a world, after each step of the physics
  void arriveLive();  // places craft that have come from other stars
  void systemLoaded();
  void loseColonies();  // whose worlds aren't in the shown system any more
  void syncCrafts();    // writes live craft into their records

  // ---- orbits
  void computeHill();
  double hillOf(const Body& body) const;  // radius of the sphere in which it holds others; 0 without one
  double captureRing(const Body& world) const;  // it takes craft that come within; 0 when it can't hold any
  BodyPtr primaryOf(const Body& body) const;    // pulls it hardest, among the heavier
  BodyPtr holderAt(double x, double y) const;
  BodyPtr hostOf(const Body& body) const;
  std::string parentName(std::string_view body) const;  // of its host, or empty
  void analyse(Orbit& orbit, const State& state) const;
  void rail(Body& craft, Orbit& orbit);
  void unrail(Body& craft);
  bool railed(const Body& body) const;            // on rails, coming in to its orbit, or beside the mouth
  const Orbit* orbitOf(const Body& craft) const;  // null while it has none
  const Body* comingTo(const Body& craft) const;  // the world that it is on its way to orbit, or null
  static double safeHeight(const Body& host);
  static constexpr double CAPTURE = 0.45, STAY = 0.55;  // of a world's sphere
  static double smooth(double x);                       // smoothstep
  static bool capturable(int kind);                     // by worlds that the craft passes
  static bool orbitsStars(int kind);                    // its place is there; all others' is by a world

  // ---- live craft
  BodyPtr spawnBody(const CraftPtr& craft, const State& state);
  void lost(Body& craft, std::string_view reason);
  void forget(const Civ::CraftPtr& craft);  // it is no more
  void gone(const Body& craft);             // it has crashed: its record goes, too
  void bringIn(const CraftPtr& craft);      // into the shown system, where its record says or it arrives
  void setOrigin(CraftRec& craft, std::string_view world);

  // ---- wormhole mouths
  bool atMouth(const CraftRec& craft) const;
  bool nearMouth(const Body& body) const;
  void parkAtMouth(const CraftPtr& craft, Body& body);
  void leaveMouth(const CraftPtr& craft, Body& body);
  bool driftsToPark(const State& craft) const;  // slow enough beside the mouth to stay there
  struct Swerve {
    double dvx, dvy;
  };
  // What makes a craft pass a body in its way; nothing when it does.
  static std::optional<Swerve> dodge(const State& craft, const State& body, double radius);

 private:
  // The way of a craft into its parking orbit: a spiral from where it came, blended into the orbit.
  struct Approach {
    BodyPtr target, from;
    double radius = 0, phase = 0, rate = 0;             // of the parking orbit
    double r0 = 0, theta0 = 0, omega0 = 0, dTheta = 0;  // of the craft about the body it came by
    double epoch = 0, progress = 0;
  };
  struct Flown {
    std::optional<Orbit> orbit;
    std::optional<Approach> approach;
    std::optional<Vec2d> station;  // from the mouth beside which it stays
  };
  const Flown* flownOf(const Body& body) const;
  static double captureRing(const Body& world, double hill);

  // ---- a frame
  void move(const CraftPtr& craft, const BodyPtr& body);
  void settle(CraftRec& craft, const Body& host);  // it has reached a stable orbit
  void propagate(Body& craft, const Orbit& orbit) const;
  void pass(CraftRec& craft, Body& body);

  // ---- arrivals
  BodyPtr reference(const CraftRec& craft) const;
  void railPlaced(const CraftPtr& craft, Body& body);
  double arrivalScore(const Body& body) const;
  std::optional<Approach> planArrival(const CraftRec& craft) const;
  void parkRemote(CraftRec& craft, const Galaxy::StarSys& sys) const;
  void startApproach(const CraftPtr& craft, const Body& body, Approach approach, const BodyPtr& from);
  bool stepApproach(CraftRec& craft, Body& body);
  State parkState(const Approach& approach) const;

  // ---- wormhole mouths
  State stationOf(const CraftPtr& craft, const Body& body, const Body& mouth);
  void enterWormhole(const CraftPtr& craft, const BodyPtr& body);
  bool placeAtMouth(CraftRec& craft, const Body& from);
  void dodgeLive(const CraftRec& craft, Body& body);

  CivView& view;
  std::unordered_map<std::string, Flown> flown;  // by the craft's name, which records and peers share
  struct Sphere {
    BodyPtr body;
    double radius;
  };
  std::vector<Sphere> spheres;   // of the natural bodies, as of this frame
  std::set<std::string> dodged;  // swerves that have been told
};

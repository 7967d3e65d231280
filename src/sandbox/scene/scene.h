// The simulated star system, without a screen: bodies under gravity, their collisions and deaths, and the
// effects they leave. A second scene can be built beside the one on show. Nobody adds or erases bodies inside
// a pass: births wait in pendingBodies, deaths clear alive, and prune does the rest.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sandbox/scene/gravity.h"
#include "world/bodies/body.h"
#include "world/random.h"

// What physics needs from outside.
class SceneHooks {
 public:
  virtual ~SceneHooks() = default;
  virtual void toast(std::string text) = 0;
  // The body has left the scene; the heir, if any, takes over its selection. An aim on it ends.
  virtual void bodyGone(const Body& body, const BodyPtr& heir) = 0;
  virtual void bodyStruck(const Body& body) = 0;  // it lives on, but an aim on it ends
  // A civilization plays here: blasts last longer and reach its worlds.
  virtual bool civActive() const = 0;
  // The craft is held on its way by something else than gravity, and passes through bodies and black holes.
  virtual bool railed(const Body& craft) const = 0;
  virtual void visitorImpact(Body& visitor, Body& into) = 0;
  virtual void worldsCollide(Body& heavy, Body& light, double speed) = 0;
  virtual void announced(const std::string& text) = 0;  // a body's change, for those who play along
};

// For a scene on its own.
class NoHooks : public SceneHooks {
 public:
  void toast(std::string) override {}
  void bodyGone(const Body&, const BodyPtr&) override {}
  void bodyStruck(const Body&) override {}
  bool civActive() const override { return false; }
  bool railed(const Body&) const override { return false; }
  void visitorImpact(Body&, Body&) override {}
  void worldsCollide(Body&, Body&, double) override {}
  void announced(const std::string&) override {}
};

struct Fx {
  Argb color = 0;
  bool filled = false;  // a glow, else a ring
  double x = 0, y = 0, radius = 0;
  float life = 0, t = 0;  // seconds
  BodyPtr on;             // it moves along with this one, and is placed from its centre
};

struct Shock {
  Argb color = 0;
  bool lethal = false;  // wipes life from the worlds it passes
  bool hidden = false;  // a supernova blast draws it
  double x = 0, y = 0, radius = 0, maxRadius = 0, strength = 0;
  float duration = 6;          // seconds to full size while a civilization plays here
  std::weak_ptr<Body> source;  // the star that threw it, which it spares
};
using ShockPtr = std::shared_ptr<Shock>;

struct Storm {
  BodyPtr star;
  Argb color = 0;
  double reach = 0, power = 0;
  float age = 0, life = 0;
};

struct Remnant {
  static constexpr int LOBES = 9;
  double x = 0, y = 0, radius = 0, targetRadius = 0;
  float age = 0, life = 0;
  std::array<float, LOBES> lobeAngle{}, lobeDist{}, lobeSize{};
  std::array<Argb, LOBES> lobeColor{};
};

struct MoonDisc {
  BodyPtr host;
  double radius = 0, mass = 0;
  int spin = 1;
  int64_t seed = 0;
  float age = 0, duration = 6;
};

struct Blast {
  double x = 0, y = 0, radius = 0, reach = 0;
  ShockPtr shock;
  float age = 0, fade = 0, timeScale = 1;
  int64_t seed = 0;
  bool whiteDwarf = false;
};

// Points of light, packed at the front of parallel arrays.
struct Particles {
  static constexpr int MAX = 2500, LANES = 8;
  template <typename Value>
  using Lane = std::array<Value, (MAX + LANES - 1) / LANES * LANES>;

  Lane<float> x{}, y{}, vx{}, vy{}, ax{}, ay{};
  Lane<float> life{}, life0{};  // in frames
  Lane<Argb> color{};
  Lane<bool> glow{};
  int count = 0;
  int next = 0;           // overwritten next once the pool is full
  bool nextGlow = false;  // given to those added from now on
};

struct Impact;

class Scene {
 public:
  static constexpr int MAX_BODIES = 260;           // beyond it bursts make dust only
  static constexpr double SOFTENING2 = 0.1 * 0.1;  // 0.010000000000000002, not 0.01
  static constexpr double WELL_SOFTENING2 = 15 * 15;

  explicit Scene(SceneHooks& hooks, int64_t seed = 1);

  // ---- state
  SceneHooks& hooks;
  std::vector<BodyPtr> bodies, pendingBodies;
  Random rng;
  int groupCounter = 1;
  double time = 0;       // restarts with each scene
  double animClock = 0;  // surfaces and lights turn on it
  double trailClock = 0;
  double stepBound = 0.0004;  // of the square of the next sub-step
  int lastSubsteps = 0;

  std::vector<Fx> fx;
  Particles particles;
  std::vector<ShockPtr> shocks;
  std::vector<Storm> storms;
  std::vector<Remnant> remnants;
  std::vector<MoonDisc> moonDiscs;
  std::vector<Blast> blasts;

  // Held by tools.
  struct Well {
    bool on = false;
    double mass = 0, x = 0, y = 0;
  } well;
  BodyPtr windStar;

  // ---- time
  // Advances by a frame's physics step, in as many sub-steps as the motions ask for and a budget of pairs
  // allows; afterStep, if any, runs after each with its length.
  void advance(double physicsStep, double budget, const std::function<void(double)>& afterStep = {});
  void step(double h);  // kick, drift, kick, collisions, holes
  void computeAccelerations();
  void ageEffects();  // once a frame, paused or not
  void updateParticles(double dt);

  // Once a frame that isn't paused.
  void updateShocks(double pace);  // pace: 1 at full speed, less when time is slowed
  void updateMoonDiscs();
  void updateStorms(double speed);
  void emitWind(int frame, bool thinWind);

  // ---- bodies
  BodyPtr heaviest() const;
  BodyPtr anchorBody() const;  // heaviest star that neither falls nor passes by, else heaviest body
  BodyPtr dominantAttractor(const Body* excluded, double x, double y) const;
  // What goes round a star of a close pair at some distance goes round both. Close is up to this share of it.
  static constexpr double CLOSE_PAIR = 0.6;
  struct Centre {
    std::string name;
    double x, y, vx, vy, mass;
  };
  Centre centreAround(const Body& attractor, const Body* orbiting, double x, double y) const;
  int moonsOf(const Body& body) const;
  // It dies now and leaves the list at the next prune; the heir takes over a selection.
  void remove(Body& body, const BodyPtr& heir = nullptr);
  BodyPtr removeBody(size_t index);  // at once
  bool prune();                      // drops the dead and lets the newborn in; false when there were none
  void clearScene();
  // On a circle about its host, at an angle or at a place that the dice choose.
  BodyPtr orbiter(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
                  double mass, double phase);
  BodyPtr orbiter(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
                  double mass, Random& dice);
  BodyPtr moon(const BodyPtr& host, std::string name, Argb color, bool retrograde, double distance,
               double mass, Random& dice);
  int64_t newSeed() { return ++born; }  // for the next body made here, so that each looks different
  void zeroMomentum();
  // All keep their years: what circles the star does so farther out, and takes its moons and craft along.
  // As near to it as before, a world would lose its moons.
  void growStar(const BodyPtr& star, double gain);
  static double circularSpeed(double centralMass, double distance);
  static double windAccel(const Body& star, double mass, double distance2);
  Argb vary(Argb color);  // a nearby opaque colour, two draws

  // ---- events
  void collide(const BodyPtr& a, const BodyPtr& b);
  void strike(Body& visitor, const BodyPtr& struck);
  void startFall(const BodyPtr& body, const BodyPtr& hole, double dx, double dy, double r);
  void detonate(const BodyPtr& body);
  void stabilize(const BodyPtr& body);
  void shockwave(double x, double y, double reach);
  void spawnComets(double x, double y, double vx, double vy, double spread);
  void nova(const BodyPtr& star);
  void supernova(const BodyPtr& star);
  void supernovaBlast(const BodyPtr& star, bool whiteDwarf, double reach, double strength);
  void startMoonDisc(const BodyPtr& host, int spin, double mass);
  void announceEvents();

  // ---- effects
  void addFx(Argb color, bool filled, double x, double y, double radius, float life,
             const BodyPtr& on = nullptr);
  void addParticle(Argb color, double x, double y, double vx, double vy, float life);
  void spray(int count, Argb color, double x, double y, double vx, double vy, double dirX, double dirY,
             double minSpeed, double maxSpeed, double lifeScale);
  void blastParticles(double x, double y, double radius, double strength);
  Shock& addShock(Argb color, bool lethal, double x, double y, double maxRadius, double strength,
                  const BodyPtr& source = nullptr);
  void addRemnant(int palette, double x, double y, double size);
  void addStorm(const BodyPtr& star, Argb color, double reach, double power, float life);

 private:
  void wipeLife(const BodyPtr& body);
  void gatherMoon(const MoonDisc& disc);

  void kick(double h);
  void drift(double h);
  void recordTrails(double h);
  void blowWind();
  void pullToWell();
  std::vector<Pull> particlePulls() const;

  void handleCollisions();
  void crash(Body& craft, const BodyPtr& into);
  void unite(const Impact& hit);  // what every merger has in common
  void merge(const Impact& hit);
  void mergeStars(const Impact& hit);
  void shatter(const Impact& hit);
  std::vector<BodyPtr> throwDebris(const Impact& hit, int count, double mass, const Argb (&colors)[2]);
  void hitAndRun(const Impact& hit);
  void tidalCheck(Body& a, Body& b, double distance2);
  void tearApart(Body& victim, const Body& by);
  int burstSize(int wanted) const;  // 0 when the scene is full

  void blackHoles(double dt);
  void drag(Body& body, Body& hole, double nx, double ny, double r, double dt);
  void swallow(const Impact& hit);
  void fall(Body& body, double dt);
  void consume(Body& body);

  PairSweep sweep;
  std::vector<BodyPtr> holes;
  int64_t born = 0;  // since the scene was last empty
};

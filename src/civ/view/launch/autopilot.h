// Sends craft to a chosen world by itself: it looks for a launch that arrives, waits for the window when
// there is none yet, and mends the courses of those under way.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/transfer.h"
#include "world/vec2.h"

std::string fmtDays(double days);  // 1 day, 45 days, 2.5 months

// A launch that leads from a site to a world, looked for a few trials a frame: first all around, then near
// whatever came closest, then where orbits about the stars alone would have it.
class LaunchSearch {
 public:
  struct Candidate {
    double angle = 0, power = 0, score = 0;  // below 0 it arrives
  };
  enum Result : int { SEARCHING, FOUND, NONE };

  // Below 0 it arrives; else how far it passes from the edge of the ring that would capture it, in radii of
  // that. Who comes in there needs the least braking.
  static double score(const Prediction& prediction, const BodyPtr& destination);

  // A quick one only looks where orbits would have it.
  LaunchSearch(CivView& view, BodyPtr site, BodyPtr destination, int kind, bool quick = false);

  const BodyPtr site, destination;
  const int kind;
  Candidate best;  // the one found

  Result frame(int trials);
  int progress() const;  // percent
  Aim::Start start() const;

 private:
  int candidates() const;
  bool scan();
  Result refine();
  void evaluate(Candidate& c);
  bool nextSeed();

  CivView& view;
  double direct = INFINITY;  // days that a flight may take
  bool guided = false;       // the seeds are those of theory
  int scanned = 0;
  std::vector<Candidate> seeds;  // to be refined, the most promising first
  size_t seed = 0;
  bool seedTried = false;
  double stepAngle = 0, stepPower = 0;
  int way = 0, tries = 0;
  Prediction trial;
};

class Autopilot {
 public:
  explicit Autopilot(CivView& view) : view(view) {}

  bool launched = false;  // once in this game; the tutorial waits for it

  void forgetGame();
  void frame();
  bool available() const;
  bool active() const { return plan || waiting.on; }
  // Where it flies while it is active; a tap may have chosen another world, or none, for launches by hand.
  const BodyPtr& target() const { return plan ? plan->destination : waiting.destination; }
  std::vector<BodyPtr> destinations() const;
  void cycleDestination(int step);
  bool takes(int kind, const BodyPtr& to) const;  // no world is the place of what orbits stars
  enum Reach : int { HOPELESS, DOUBTFUL, SURE };
  Reach reach(const BodyPtr& to) const;  // of today's rockets, which have to brake there
  void start();
  void stop(std::string_view message = {});
  std::string label(bool compact) const;
  void watch(const Civ::CraftPtr& craft, const Body& body, bool arrived);  // one that flies to a destination

  // When two worlds stand right for the cheapest way between their orbits; nothing when they never change
  // place.
  struct Window {
    double days, period;
    double margin() const { return 0.03 * period; }
    bool open() const { return days <= margin() || days >= period - margin(); }
    double nextLook() const { return std::max(0.25, std::min(days - margin() / 2, days / 2)); }
  };
  std::optional<Window> nextWindow(const BodyPtr& site, const BodyPtr& destination) const;
  // Launches that would arrive if nothing but the stars pulled on the way, the least braking first.
  std::vector<LaunchSearch::Candidate> likelyLaunches(const BodyPtr& site, const BodyPtr& destination,
                                                      int kind) const;
  double calendarDays(double days) const;
  double daysToWindow() const;  // that it waits for, by the calendar; 0 when it doesn't

  // ---- for the launch panel
  void placeMiniMap(const RectF& box);
  void drawPreview(Canvas& canvas, const RectF& box) const;
  void drawMiniMap(Canvas& canvas) const;
  void pickOnMiniMap(float x, float y);

 private:
  // The planets that the site and the destination belong to, from the centre of their stars.
  struct Orbits {
    const Body *from, *to;
    FlightState start, end;
    double mass;  // of those stars
  };
  std::optional<Orbits> orbitsOf(const BodyPtr& site, const BodyPtr& destination) const;
  const Body* orbiterOf(BodyPtr body, const Body& anchor) const;
  double leavingSpeed(const BodyPtr& site, const Body& planet) const;
  double brakingNeed(double speed, const Body& planet, const BodyPtr& destination) const;
  struct Way {
    Transfer flight;
    double braking;  // on arrival
  };
  std::optional<Way> cheapestWay(const Orbits& orbits, const BodyPtr& site, const BodyPtr& destination) const;
  std::optional<Vec2d> leavingVelocity(const BodyPtr& site, const Body& planet,
                                       const LaunchSearch::Candidate& launch) const;
  std::optional<LaunchSearch::Candidate> launchLeaving(const BodyPtr& site, const Body& planet,
                                                       Vec2d velocity) const;
  // On arrival, at best; infinite when the rocket doesn't come so far.
  double leastBraking(const BodyPtr& site, const BodyPtr& destination) const;
  void giveUp(const BodyPtr& site, const BodyPtr& destination, std::string_view when) const;
  bool asleep();
  void search(const BodyPtr& site, const BodyPtr& to, int kind);
  void launch();
  void fail();
  void correct();
  double scoreOf(const CraftRec& craft, const Body& body, const BodyPtr& to, double angle, double dv);

  using Point = Vec2;
  bool onMiniMap(const Body& body) const;
  Point onMap(const Body& anchor, double x, double y) const;
  void drawBox(Canvas& canvas, const RectF& box) const;
  void drawMapBodies(Canvas& canvas, const Body& anchor) const;
  void drawMapPath(Canvas& canvas, const Body& anchor) const;
  void drawMapAims(Canvas& canvas, const Body& anchor) const;

  CivView& view;
  std::optional<LaunchSearch> plan;
  bool inWindow = false;  // when its search began
  struct {
    bool on = false;
    BodyPtr site, destination;
    int kind = 0;
    double until = 0, window = 0;  // simulation time; until 0: wait for the frame
    int frame = 0;
    int look = 0;  // frame at which it looks whether there is a way already
  } waiting;
  int fails = 0;

  // The craft whose course is being mended.
  struct {
    Civ::CraftPtr craft;
    int next = 0;
  } correction;
  std::set<std::string> hopeless;  // craft whose player has been told

  RectF mapBox;
  float mapX = 0, mapY = 0, mapWidth = 0, mapHeight = 0;  // centre and radii
  double mapScale = 1;                                    // distance at the rim
  Prediction trial;
};

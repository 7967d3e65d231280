// Launches and burns by hand: the player pulls back and lets go, and sees at once where that leads. Unless
// the aim is free, the smallest correction that makes it arrive is looked for and applied.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/view/flight/prediction.h"
#include "gfx/canvas.h"
#include "world/vec2.h"

class Aim {
 public:
  enum Mode : int { OFF, LAUNCH, BURN };
  static constexpr std::string_view BY_PAD = "Push the stick where you want to go, then launch";

  explicit Aim(CivView& view) : view(view), predictor(view) {}

  Mode mode = OFF;
  int kind = CivRules::ORBITAL_STATION;  // of craft to launch
  int siteIndex = 0;
  BodyPtr burnBody;
  BodyPtr destination;  // that the player chose
  bool dragging = false;
  static inline bool free = true;  // no assistance
  Prediction prediction;           // of the latest frame
  int launches = 0;                // by hand; the tutorial counts them

  void frame();
  void reset();   // of the pull; keeps the mode
  void cancel();  // leaves the mode
  void enterLaunch();
  void press(float x, float y);  // begins a pull; on the launch world it picks the side to leave from
  void release();                // launches or burns
  void stick(float x, float y);
  void stopStick();
  void chooseDestination(const BodyPtr& body);  // or none, or the same again, to clear it
  void draw(Canvas& canvas) const;

  // ---- launching
  // Where a craft starts, and what that takes.
  struct Start {
    FlightState state;
    double dv = 0;
  };
  using Direction = Vec2d;
  std::vector<BodyPtr> launchSites() const;
  BodyPtr site() const;     // the chosen one, or null
  BodyPtr subject() const;  // what is about to leave or to burn, or null
  RectF card() const;       // where its numbers are shown; empty without an aim
  Start launchStart(const Body& site, Direction d, double power, std::optional<double> pad = {}) const;
  static std::string launchOrigin(const Body& site);
  std::string craftLine() const;  // for the launch panel
  Civ::CraftPtr launchWith(const Body& site, const Start& start, int kind, std::string_view destination = {});

  // ---- in flight
  double burnCap() const;
  void circularize(Body& craft);
  void brake(Body& craft);

  void predict(const Course& course, Prediction& result);

  static double padRadius(const Body& world);  // of the circle on which launches begin
  static double between(double a, double b);   // angles

 private:
  static constexpr float FULL_PULL = 170;  // units of density
  static constexpr double POWER_CURVE = 1.3;

  struct Correction {
    double angle = 0, power = 0;
  };

  // ---- the pull
  FlightState drag() const;  // in pixels
  double pullAngle() const;  // the craft goes the other way
  double pullNow() const;
  double rawPower();
  double power();
  Direction direction();
  Correction correction() const;  // in force
  void guardPower(bool good);

  // ---- what it makes
  Start launchStart(const Body& site);  // of the present aim
  Start burnStart(const Body& craft);
  std::optional<double> padFor(const Body& site, Direction d);
  Course courseOf(const Start& start) const;
  std::optional<Start> startNow();
  int kindNow() const;
  void launch();
  void burn();

  // ---- assistance
  struct Choice {
    enum Key : int { NONE, SNAP, STEER, STAR_ORBIT };
    Key key = NONE;
    BodyPtr body;
    bool operator==(const Choice&) const = default;
  };
  void assist();
  bool keepSteering(double angle, double power);
  void choose(const Choice& fresh, const BodyPtr& steerTo);
  void hold(const Choice& choice);
  bool nearHeld();
  void steer(const BodyPtr& to);
  void stopSteering();
  bool snap();
  double snapRatio(const Body& site);
  void resetLock();
  void lockFrame();
  void lockFollow();
  void lockRestart(Correction moved);
  bool lockNextRow();
  void lockOn(Correction found);
  bool inReach(Correction c);
  double score(Correction trial);
  double lowestPower();
  std::optional<Start> compute();

  // ---- drawing
  void drawZones(Canvas& canvas) const;
  void drawZone(Canvas& canvas, const Body& body) const;
  void drawSite(Canvas& canvas) const;
  void drawTarget(Canvas& canvas) const;
  void drawPath(Canvas& canvas) const;
  void drawPull(Canvas& canvas, Argb color) const;
  void drawCard(Canvas& canvas, const Start& start, Argb color) const;
  std::string numbersLine(const Start& start) const;
  std::string adviceLine() const;
  std::string destinationLine() const;

  CivView& view;
  Predictor predictor;
  Prediction trial;

  bool smoothed = false, byStick = false;
  double smoothX = 0, smoothY = 0;
  int burnAlign = 0;  // +1 along its motion, -1 against it
  BodyPtr target;     // of this frame: the destination, or what it steers to

  // What the pull of this frame would do.
  struct {
    std::optional<Start> start;
    double power = 0;
    Direction direction;
  } aimed;

  // Once an aim is good, pulling a little farther doesn't spoil it.
  struct {
    double power = -1, angle = 0;
    bool applied = false;
  } guard;

  struct {
    std::optional<double> angle;  // around the launch world
    bool picked = false;
    int side = 0;
  } pad;

  // A power that puts the craft on a circle about the world it leaves.
  struct {
    bool on = false;
    double power = 0;  // correction
    double scale = 1;
    BodyPtr site;
    double angle = 1e9;
    int reuses = 0;
  } snapped;

  // The search for the smallest correction that arrives.
  struct {
    bool on = false, searching = false, restart = false;
    Correction found, best, step;
    double bestScore = 0;
    double spanAngle = 0, spanPower = 0;
    int way = 0, row = 0, trials = 0;
    double angle = 1e9, power = -1;  // of the pull it searches for
    BodyPtr target;
  } lock;

  struct {
    BodyPtr target, abandoned;
    double abandonedAngle = 0, abandonedPower = 0;
    double lastAngle = 1e9, lastPower = -1;
    int frames = 0;  // of searching while the aim is still
  } steering;

  Choice held, rival;  // in charge, and what the aim seems to turn to
  double heldAngle = 1e9, heldPower = -1;
  int rivalFrames = 0;
};

// Keeps the bodies of the shown system where another player's program has them. Each list that comes is first
// carried on to the own clock; what is off then moves there over the next frames, unseen, or at once when it
// is far away. A moon is moved about its planet, so that it stays on its orbit meanwhile.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "net/game/live_craft.h"
#include "net/game/system_bodies.h"
#include "world/vec2.h"

class BodySync {
 public:
  explicit BodySync(CivView& view) : view(view) {}

  void receive(const SystemBodies& theirs);
  void shift(const std::vector<Offset>& offsets);  // craft that are a little off
  void smooth(double frameScale);                  // once a frame that isn't paused
  void clear();                                    // another system is on show
  void timeChanged() { clockLead.reset(); }
  double leadSeconds() const;  // of the own clock before theirs

 private:
  struct Pair {
    BodyPtr theirs, own;  // one body, if there is no own one yet
    bool isNew() const { return theirs == own; }
  };
  struct OrbitShift {
    BodyPtr parent;
    double angle, radius, radialSpeed, tangentialSpeed;
    bool done() const;
  };
  struct List {
    std::vector<Pair> pairs;
    std::vector<BodyPtr> bodies;  // theirs
    bool snap, jump;              // what is off moves at once
  };

  double ratePerSecond() const;
  bool catchUp(const SystemBodies& theirs, const std::vector<BodyPtr>& bodies);
  bool adjust(const Pair& pair, const List& list);
  bool adjustMoon(const Pair& pair, const List& list);
  void adjustPlace(const Pair& pair, const List& list);
  void jumpTo(Body& own, const FlightState& place, bool snap);
  void forget(const BodyPtr& body);
  void slide(const BodyPtr& body, Vec2d& rest, double part);
  static void turn(Body& moon, OrbitShift& rest, double part);

  CivView& view;
  std::map<BodyPtr, Vec2d> linear;  // still to move
  std::map<BodyPtr, OrbitShift> orbital;
  std::optional<double> clockLead;  // in simulation time, averaged
};

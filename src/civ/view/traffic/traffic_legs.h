// Where the player's vessels are in the system on show: a run of days between worlds and stars crosses it on
// arcs that coast about its star, from world to world or to the edge where they leave for the next one.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "civ/rules/fleet/vessels.h"
#include "civ/view/traffic/traffic_coast.h"
#include "world/bodies/body.h"

class CivView;

class VesselLegs {
 public:
  using Point = CoastArc::Point;

  // The part of a run that lies in the system. Without a body, an end lies at the edge.
  struct Leg {
    BodyPtr from, to;
    Point start, end;  // from the centre, when the leg was made
    CoastArc arc;

    int state = 0, target = -1, runs = 0, previous = -1, next = -1;
  };
  struct Progress {
    const Leg* leg;
    double covered;  // 0 to 1
  };

  explicit VesselLegs(CivView& view) : view(view) {}

  void clear();  // when another system or game is on show
  bool frame();  // before the others; false when the system has nothing to fly about
  std::optional<Progress> of(const Vessel& vessel);
  Point at(const Leg& leg, double covered) const;          // world units
  BodyPtr endOf(const Vessel& vessel, bool target) const;  // where it docks or works in this system
  Point ambush();                       // from the centre: where raiders wait for those who pass
  static constexpr double NEAR = 0.12;  // part of a run that is flown in the systems at its ends
  static double runPart(const Vessel& vessel, double sinceMidnight);  // 0 at home, 1 at the target

 private:
  struct Ends {
    BodyPtr from = nullptr, to = nullptr;
    int previous = -1, next = -1;  // systems, where an end lies at the edge
    double covered = 0;
  };
  std::optional<Ends> nearEnd(const Vessel& vessel) const;
  std::optional<Ends> passing(const Vessel& vessel);
  const std::vector<int>& routeOf(const Vessel& vessel);
  double edgeRadius() const;
  const Colony* portFor(const Vessel& vessel, bool target) const;
  Point offset(const BodyPtr& body, int towards) const;

  CivView& view;
  BodyPtr centre;
  int sys = -1;
  double edge = 0;
  bool searched = false;  // in this frame; one search is enough

  std::unordered_map<std::string, Leg> legs;  // by vessel
  std::unordered_map<int64_t, std::vector<int>> routes;
  double routesDay = -1;
};

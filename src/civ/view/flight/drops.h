// Pods that craft drop onto worlds, and what they become there.
#pragma once

#include <string>
#include <vector>

#include "world/bodies/body.h"

class CivView;

struct Pod {
  BodyPtr source, target;
  int payload = 0;
  int sys = -1;
  std::string sysName;
  bool withPort = false;  // a settlement that brings its spaceport
  float t = 0;            // of its way, 0 to 1
  double startX = 0, startY = 0;
};

class Drops {
 public:
  explicit Drops(CivView& view) : view(view) {}

  std::vector<Pod> pods;

  void frame();
  void landAll();  // before another system is shown
  std::vector<BodyPtr> targets(const Body& craft) const;
  std::string block(const Body& target, int payload) const;  // why it can't go there, or empty
  void start(const BodyPtr& craft, const BodyPtr& target, int payload);

 private:
  void land(const Pod& pod);
  void refund(const Pod& pod);
  std::string missingMats(int sys, int payload) const;
  std::string arrayNote(int sys) const;

  CivView& view;
};

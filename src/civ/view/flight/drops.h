// Pods on their way from a craft down to a world.
#pragma once

#include <string>
#include <vector>

#include "world/bodies/body.h"

class CivView;

struct Pod {
  BodyPtr source, target;
  int payload = 0;
  int sys = -1;
  bool withPort = false;  // a settlement that brings its spaceport
  bool remote = false;    // another player's: it only shows the flight
  float t = 0;            // of its way, 0 to 1
  double startX = 0, startY = 0;
};

namespace Payload {
struct Drop;
}

class Drops {
 public:
  explicit Drops(CivView& view) : view(view) {}

  std::vector<Pod> pods;

  void frame();
  void landAll();  // before another system is shown
  std::vector<BodyPtr> targets(const Body& craft) const;
  std::string block(const Body& target, int payload) const;              // why it can't go there, or empty
  bool start(const BodyPtr& craft, const BodyPtr& target, int payload);  // whether a pod is on its way
  void show(const Payload::Drop& drop);  // by another player, when its system is on show

 private:
  void land(const Pod& pod);

  CivView& view;
};

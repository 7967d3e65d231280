#pragma once

#include <optional>
#include <string_view>

#include "civ/view/launch/autopilot.h"

// Carries out planned launches when their day has come and their system is on show.
class LaunchExecutor {
 public:
  explicit LaunchExecutor(CivView& view) : view(view) {}
  void tick();
  void reset() { search.reset(); }  // the plan stays queued

 private:
  void begin(LaunchQueue::Plan& plan);
  void launch(LaunchQueue::Plan& plan);
  void postpone(LaunchQueue::Plan& plan, double days);
  void block(LaunchQueue::Plan& plan, std::string_view reason);

  CivView& view;
  std::optional<LaunchSearch> search;
  int planId = 0;  // the last one tried
};

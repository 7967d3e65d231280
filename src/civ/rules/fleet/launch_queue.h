// Launches that the player has put off to a later day.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct Civ;

namespace LaunchQueue {

constexpr size_t MOST = 96;

struct Plan {
  enum Status : int { QUEUED, LAUNCHED, CANCELLED, BLOCKED };

  int id = 0;
  int system = 0;
  int kind = 0;
  int status = QUEUED;
  std::string site, target;
  std::string reason;  // it was blocked
  double day = 0, created = 0;

  bool valid() const;
};

Plan* add(Civ& civ, int system, std::string_view site, int kind, std::string_view target, double day);
bool cancel(Civ& civ, int id);
Plan* nextInSystem(Civ& civ, int system, double now);
std::vector<const Plan*> pending(const Civ& civ);  // by day

}  // namespace LaunchQueue

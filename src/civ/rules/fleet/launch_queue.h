// Launches that the player has put off to a later day.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet_records.h"

namespace LaunchQueue {

constexpr size_t MOST = 96;

Plan* add(Civ& civ, int system, std::string_view site, int kind, std::string_view target, double day);
bool cancel(Civ& civ, int id);
// The first that is due, or the one after the last that was tried: what has to wait holds up no other.
Plan* nextInSystem(Civ& civ, int system, double now, int last = 0);
std::vector<const Plan*> pending(const Civ& civ);  // by day

}  // namespace LaunchQueue

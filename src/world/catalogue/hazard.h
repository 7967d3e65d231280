// The twelve kinds of deadly star: off the lanes, hard on craft, and worth it.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "world/star_system.h"

namespace Hazard {

constexpr int MAGNETAR = 0;
using Yield = std::array<double, 6>;  // a rig's day: credits, food, structurals, volatiles, exotics, science
using Cost = std::array<double, 5>;

struct Kind {
  std::string_view name, killer;  // and what destroys craft there
  int danger;                     // 2 to 5
  double weight;                  // odds in a new galaxy
  double surveyScience;
  std::string_view description;
  std::array<std::string_view, 2> specs;
  Yield yield;
};
extern const std::array<Kind, 12> KINDS;
extern const std::array<std::string_view, 10> SUFFIX;  // of some of their names

constexpr std::array<double, 6> ARRIVE_LOSS{0, 0.04, 0.1, 0.18, 0.28, 0.4};  // by danger
constexpr Cost SURVEY_COST{120, 0, 120, 80, 4}, RIG_COST{600, 60, 700, 300, 40};

const Yield& yieldAt(const World::StarSys& sys);
std::string dangerText(int level);  // five triangles

}  // namespace Hazard

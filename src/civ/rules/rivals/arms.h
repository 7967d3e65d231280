// Bodies used as weapons, and how long the galaxy remembers it.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "civ/model/rules.h"

struct Civ;
struct Rival;

namespace Arms {

struct Job {
  std::string_view name, desc;
  double days;
};
enum : int { RAISE_ORBIT, DROP, THROW_FREE };
extern const std::array<Job, 3> TUG_JOBS;
CivRules::Cost tugCost(double massFactor);

enum Severity : int { BOMBARDMENT = 1, MOVED_WORLD = 2, DROPPED_MOON = 3, KILLED_STAR = 6 };
void atrocity(Civ& civ, int severity, const Rival* victim, std::string_view reason);
double chill(const Civ& civ);  // off everybody's mood
std::string_view infamyWord(double infamy);
std::string warNeed(const Rival* owner);  // empty when the world is fair game
bool pacifist(const Civ& civ);
void pay(Civ& civ);  // for a bombardment

}  // namespace Arms

// Survey satellites: what they find on worlds, and the survey of a whole system that takes them days.
#pragma once

#include <string>
#include <string_view>

struct Civ;

namespace Surveys {

constexpr double SYSTEM_DAYS = 10;

void tick(Civ& civ, double days);
void surveyLocal(Civ& civ, int sys, std::string_view world);  // and its moons
std::string systemKey(int sys);
bool systemSurveyed(const Civ& civ, int sys);
double systemProgress(const Civ& civ, int sys);  // days

// The craft for these studies (bits, as in OP_STUDIES), and how far each is on the world.
std::string studyNeeds(const Civ& civ, int sys, std::string_view world, int studies);

}  // namespace Surveys

// Survey satellites: what they find on worlds, and the survey of a whole system that takes them days.
#pragma once

#include <string>
#include <string_view>

#include "world/galaxy/galaxy.h"

class CivView;

class Surveys {
 public:
  static constexpr double SYSTEM_DAYS = 10;

  explicit Surveys(CivView& view) : view(view) {}

  void tick(double days);
  void surveyLocal(int sys, std::string_view world);  // and its moons
  static std::string systemKey(int sys);
  bool systemSurveyed(int sys) const;
  double systemProgress(int sys) const;  // days

 private:
  void surveyWorld(int sys, const std::string& world, int type, bool rings, bool announce);
  void completeSystem(const Galaxy::StarSys& sys);

  CivView& view;
};

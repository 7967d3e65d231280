// Fights and strikes on the player's routes, for the views to show once each.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct Civ;
struct Vessel;

struct Clash {
  enum Cause : int { BY_PIRATES, BY_ENEMY, BY_ROCK };
  enum Outcome : int { DESTROYED, DRIVEN_OFF, PLUNDERED, SEIZED, GOT_AWAY, TURNED_BACK, STRUCK, LOST };
  static constexpr int PLATFORM = -1;  // among guns

  int id = 0;
  int sys = 0;
  int cause = 0, outcome = 0;
  std::string vessel;
  int vesselKind = -1;
  int raider = -1;
  uint32_t color = 0;
  std::vector<int> guns;  // weapons that fired for the player
  double day = 0;
  bool armed = false;  // the vessel itself fought

  static std::string_view words(int outcome);
  static Clash& add(Civ& civ, int system, Cause cause, Outcome outcome, const Vessel* vessel = nullptr,
                    std::vector<int> guns = {});
  static std::vector<int> gunsOf(const Civ& civ, const Vessel& vessel, int system);  // its whole group's
  static std::vector<int> platformsOnly(const Civ& civ, int system, bool escorted);
};

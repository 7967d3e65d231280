// What the player's star bases send to other stars: satellites, and crews for the bases there.
#pragma once

#include <array>
#include <string>

#include "civ/rules/civ.h"

class BaseShips {
 public:
  static constexpr std::array SAT_KINDS{Civ::SURVEY_SATELLITE, Civ::HYPERSPECTRAL_IMAGER, Civ::ORBITAL_IMAGER,
                                        Civ::RING_SURVEYOR,    Civ::SUBSURFACE_RADAR,     Civ::COMM_RELAY};
  static constexpr double CREW = 10;  // of a crew ship, in millions

  int satKind = Civ::SURVEY_SATELLITE;

  static bool hasStarBase(const Civ& civ);  // a working one
  static const CraftRec* baseIn(const Civ& civ, int sys);

  static bool satUnlocked(const Civ& civ, int kind);
  void nextSatKind(const Civ& civ);
  static int satSource(const Civ& civ, int to);  // system of the nearest base; -1 when none is in reach
  static int satDays(const Civ& civ, int to);    // -1 without a source
  static Civ::Cost satCost(const Civ& civ, int kind);
  static Civ::CraftPtr crewSource(const Civ& civ, int to);  // or null
  static int crewDays(const Civ& civ, const CraftRec& base, int to);

  // What came of it, for the player.
  std::string sendSatellite(Civ& civ, int to);
  static std::string sendCrew(Civ& civ, int to);
};

// What the player's star bases send to other stars: satellites, and crews for the bases there.
#pragma once

#include <array>
#include <string>

#include "civ/rules/civ.h"
#include "civ/rules/outcome.h"

namespace BaseShips {

inline constexpr std::array SAT_KINDS{Civ::SURVEY_SATELLITE, Civ::HYPERSPECTRAL_IMAGER, Civ::ORBITAL_IMAGER,
                                      Civ::RING_SURVEYOR,    Civ::SUBSURFACE_RADAR,     Civ::COMM_RELAY};
inline constexpr double CREW = 10;  // of a crew ship, in millions

bool hasStarBase(const Civ& civ);  // a working one
const CraftRec* baseIn(const Civ& civ, int sys);

// ---- satellites
int nextSatKind(const Civ& civ, int kind);  // that can be built
int satSource(const Civ& civ, int to);      // system of the nearest base; -1 when none is in reach
int satDays(const Civ& civ, int to);        // -1 without a source
Civ::Cost satCost(const Civ& civ, int kind);
Outcome sendSatellite(Civ& civ, int kind, int to);

// ---- crews
bool full(const Civ& civ, int sys);                // its bases, with the crews that are on their way
Civ::CraftPtr crewSource(const Civ& civ, int to);  // or null
int crewDays(const Civ& civ, const CraftRec& base, int to);
Outcome sendCrew(Civ& civ, int to);

}  // namespace BaseShips

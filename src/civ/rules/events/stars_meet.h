// A star flung toward another. They meet after 150 days: they merge, the host captures the other, or that
// sweeps past. Civ::collisions remembers every one of these, for a galaxy is built without them.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "civ/rules/civ.h"
#include "civ/rules/events/bulletin.h"

namespace StarsMeet {

enum Outcome : int { MERGE, CAPTURE, NEAR_MISS };
constexpr double DAYS = 150, SWING = 0.6;  // of an approach; of the way on after a near miss, in approaches
constexpr double MERGES = 0.3, CAPTURES = 0.2;

bool underWay(const Civ::Encounter& encounter);
bool free(const Civ& civ, const Galaxy::StarSys& sys);  // for another encounter

// A captured star circles at this distance, and brings the worlds that were close to it.
double captureOrbit(const Galaxy::StarSys& host);
std::set<std::string> closeWorlds(const Galaxy::StarSys& host, const Galaxy::StarSys& flung);
// The same worlds, asked before the capture or, of a star that its host has already, after it.
std::set<std::string> keptWorlds(const Galaxy::StarSys& host, const Galaxy::StarSys& flung);
bool comesAlong(const std::set<std::string>& kept, std::string_view world);  // or its planet does

}  // namespace StarsMeet

// It begins.
struct StarFlung {
  int sys = 0, host = 0;
  int outcome = StarsMeet::MERGE;

  struct Losses {};
};
std::optional<StarFlung> rollStarFlung(const Civ& civ, Random& dice, const std::set<int>& spared = {});
StarFlung::Losses strike(Civ& civ, const StarFlung& flung);
Bulletin tell(const Civ& civ, const StarFlung& flung, const StarFlung::Losses& = {});

// They meet, if need be before the day that this copy expects. This is what it means for those who live
// there; StarFates changes the stars.
struct StarsMet {
  static constexpr double KEPT = 0.7;  // of a star's mass, by the one it falls into

  int sys = 0, host = 0;
  int outcome = StarsMeet::MERGE;

  struct Losses {
    int colonies = 0, moved = 0, craft = 0;
  };
};
StarsMet::Losses strike(Civ& civ, const StarsMet& met);
Bulletin tell(const Civ& civ, const StarsMet& met, const StarsMet::Losses& losses);

// The named magnetar systems, dealt out to the magnetars of each galaxy. The last of them is a pulsar and a
// magnetar in one and exists once at most.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "world/catalogue/hazard.h"

namespace Magnetars {

constexpr int HYBRID = 20;
constexpr Argb COLOR = 0xFFC69CFF, HYBRID_COLOR = 0xFFA8E4FF;

struct Entry {
  std::string_view name, description, prize;
  std::string_view spec;
  Hazard::Yield yield;
};
extern const std::array<Entry, 21> CATALOGUE;
constexpr Hazard::Cost SURVEY_COST{1500, 0, 900, 600, 80}, RIG_COST{5000, 200, 4000, 2000, 400};

int forced(int planetType, double orbit, double habitableZone);  // what the star's wind leaves of a world
std::string_view worldNote(int planetType);                      // a sentence on such a world
bool glitch(int system, double day);                             // the hybrid stumbles for six days in ninety

}  // namespace Magnetars

// The constant tables of the civilization game and the pure functions that need nothing but them. Civ derives
// from CivRules, so its tables resolve as Civ::KIND_NAMES; screens include only this header.
#pragma once

#include <array>
#include <string_view>

#include "civ/model/tech.h"

struct CivRules {
  using Tech = ::Tech;
};

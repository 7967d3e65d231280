// What some technologies multiply: the rules apply it, and their cards foretell it.
#pragma once

#include <algorithm>

#include "civ/rules/civ.h"

namespace TechFactors {

inline double boosters(const Civ& civ) { return civ.has(Tech::REUSABLE_BOOSTERS) ? 0.65 : 1; }
inline double nanofabrication(const Civ& civ) { return civ.has(Tech::NANOFABRICATION) ? 0.7 : 1; }

// Of its price, that the market pays; with so much more from a technology.
inline double marketShare(const Civ& civ, double more = 0) {
  const double share = civ.has(Tech::INTERPLANETARY_COMMERCE) ? 0.95 : 0.85;
  return std::min(1.2, share + civ.mod(FX_MARKET_PRICE) + more);
}

}  // namespace TechFactors

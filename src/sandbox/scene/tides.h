// Which bodies tear others apart, and how near: within strength × frailty.
#pragma once

#include "world/bodies/body.h"

namespace Tides {

inline double strength(const Body& b) { return (b.isStar ? 2.6 : 1.3) * b.massRoot; }

// 0 for what tides leave whole.
inline double frailty(const Body& b) {
  return b.isStar || b.small || b.mass < 0.05 ? 0 : b.physR() / b.massRoot;
}

// Within which a body of that frailty is torn apart.
inline double reach(const Body& by, double frailty) {
  return by.blackHole ? 8 * by.radius : strength(by) * frailty;
}

}  // namespace Tides

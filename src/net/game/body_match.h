// What two copies of one scene have in common, and where its bodies will be a little later.
#pragma once

#include <span>
#include <vector>

#include "world/bodies/body.h"

// For each of theirs the own body that it is, or null.
std::vector<BodyPtr> matchBodies(std::span<const BodyPtr> theirs, std::vector<BodyPtr> own);
// The planet that a moon circles, or null.
BodyPtr planetOf(std::span<const BodyPtr> bodies, const Body& moon);
// Moves them by their gravity alone, back in time, too.
void carryOn(std::span<const BodyPtr> bodies, double time);

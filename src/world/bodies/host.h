// What stands in the middle of a system, and to whom a moon or a world belongs.
#pragma once

#include <span>

#include "world/bodies/body.h"

// The heaviest star that neither falls nor passes by, else the heaviest body. Null when there is none.
const BodyPtr* anchorOf(std::span<const BodyPtr> bodies);

// What a place, or the excluded body there, belongs to: the innermost body that keeps what is there from the
// one it circles itself, else the one that pulls hardest. Null when there is none.
const BodyPtr* hostAt(std::span<const BodyPtr> bodies, const Body* excluded, double x, double y);

// What makes a black hole a supermassive one, and how far it drags things in.
#pragma once

#include "world/bodies/body.h"

constexpr double PULL_ZONE = 10;  // in radii of the hole

inline bool isSupermassive(const Body& body) { return body.blackHole && body.mass >= 400000; }

// Orbits that moons keep.
#pragma once

#include <span>

#include "world/bodies/body.h"
#include "world/vec2.h"

// On plain circles neighbouring moons soon make each other swing in and out until they meet. So the moons of
// a new world have gone round it for a while before they are seen, under a friction that takes such swings
// away. The star is where the world's own orbit has its centre, seen from the world.
void settleMoons(const Body& world, std::span<const BodyPtr> moons, Vec2d star, double starMass);

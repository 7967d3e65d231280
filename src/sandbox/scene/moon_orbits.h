// Orbits that moons keep.
#pragma once

#include <span>

#include "world/bodies/body.h"
#include "world/vec2.h"

// A moon on a plain circle soon swings in and out until it meets its neighbours, for its star and the other
// moons pull it off. So the moons of a new world go round it for a while before they are seen, under a
// friction that takes such swings away. The world recoils as they pull at it. The star is where the world's
// own orbit has its centre, seen from the world.
void settleMoons(Body& world, std::span<const BodyPtr> moons, Vec2d star, double starMass);

// Builds systems from the description language of the catalogue.
#pragma once

#include <string_view>

#include "world/star_system.h"

class Random;

// Fills the system with what the spec says; name and seed stay as the caller set them. Every draw's order is
// fixed: galaxies are rebuilt with it. Throws std::invalid_argument for a malformed spec.
void buildSpec(World::StarSys& sys, std::string_view spec, Random& rng);

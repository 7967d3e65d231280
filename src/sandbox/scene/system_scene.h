// Star systems as scenes: the bodies that a galaxy's record describes, each on its orbit.
#pragma once

#include <string_view>

#include "sandbox/scene/scene.h"
#include "world/galaxy/scene_scale.h"

// Adds the system's bodies to an empty scene and returns its living world, if any. Belts keep clear of the
// named home world and of its moons. The same record gives the same scene.
BodyPtr populateSystem(Scene& scene, const Galaxy::StarSys& sys, std::string_view homeWorld = {});

// Swarms of small bodies: what the extras text says, what some hand-made systems have, and the disk of a
// newborn star. They draw from the system's own generator.
void addExtras(Scene& scene, const Galaxy::StarSys& sys, Random& own, std::string_view homeWorld);

// Where a new game starts; the same for the same galaxy.
Galaxy::StarSys& homeSystem(Galaxy& galaxy);

double fittedZoom(double width, double height, double span);  // shows everything within the span

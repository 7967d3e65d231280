// How large a system's scene is, and how far it reaches.
#pragma once

#include <algorithm>

#include "world/galaxy/galaxy.h"

constexpr double SCENE_UNITS = 400;  // of a scene, in one of the galaxy

inline double sysRadius(const Galaxy::StarSys& sys) { return std::max(sys.outerOrbit() * 1.6, 900.0); }

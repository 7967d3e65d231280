// How far a system's scene reaches.
#pragma once

#include <algorithm>

#include "world/galaxy/galaxy.h"

inline double sysRadius(const Galaxy::StarSys& sys) { return std::max(sys.outerOrbit() * 1.6, 900.0); }

// The worlds that a civilization's home system was given, among the live bodies of the shown system.
#pragma once

#include "world/galaxy/galaxy.h"

class CivView;

// Makes the sister world and the home's moons where they are missing, and puts stray moons back in orbit.
void settleHome(CivView& view, Galaxy::StarSys& sys);

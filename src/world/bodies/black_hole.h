// What makes a black hole a supermassive one.
#pragma once

#include "world/bodies/body.h"

inline bool isSupermassive(const Body& body) { return body.blackHole && body.mass >= 400000; }

// What the passing and the drawing of effects share.
#pragma once

#include <span>

#include "sandbox/scene/scene.h"

constexpr float FRAME_SECONDS = 0.016666668f;

float stormRate(double speed);  // of the storm's clock
double stormFront(const Storm& storm);
float stormGust(const Storm& storm);

// How fast the dots of a disc turn, in radians a second, and the angle at which they gather.
float discTurn(const MoonDisc& disc);
float discKnot(const MoonDisc& disc);

// Colours of nebulae: core collapse, white dwarf, merged stars, kilonova.
std::span<const Argb> remnantPalette(int row);

// What the figures of craft have in common.
#pragma once

#include "gfx/color.h"

constexpr Argb HULL = 0xFFDCE2EC, STEEL = 0xFF7A8494;
constexpr Argb SOLAR = 0xFF1C3A72, SOLAR_GRID = 0xFF5383D0;
constexpr Argb GOLD = 0xFFD6A84A, GOLD_LIGHT = 0xFFF8E09A;
constexpr Argb RED_LAMP = 0xFFFF5A5A, GREEN_LAMP = 0xFF5AFF8A, WINDOW = 0xFFFFF2C8;

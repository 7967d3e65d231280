// The instruments, as they sound in every song and effect.
#pragma once

#include "instruments.h"

namespace orchestra {

// clang-format off
inline const Bowed::Timbre
//         smear steady  slope attack release cutoff wander vibrato width formants
    PAD    {  13, 0.45f, 1.1f,  2.6f,   3.8f,   1500,  0.9f,     0,    1},
    AIR    {  30,     0, 0.8f,     5,      6,   6000,  0.6f,     0,    1},
    WIND   { 700,     0, 0.6f,     6,      3,   1800,     1,     0,    1},
    BASS   {   4, 0.92f, 1.5f,  0.5f,   0.8f,    500,     0,     0,    0},
    CELLO  {   9, 0.75f, 1.1f,  0.7f,   1.6f,   1500,  0.3f,     8, 0.5f},
    HORN   {  12,  0.7f, 1.1f, 0.12f,   0.5f,   1300,     0,     5, 0.5f},
    FLUTE  {  14, 0.85f,    2, 0.16f,   0.7f,   3200,     0,     9, 0.3f},
    CHOIR  {  16, 0.35f, 0.7f,  2.2f,      3,   4500,  0.4f,     0,    1, {{620, 170, 1}, {1050, 220, 0.5f}, {2700, 450, 0.14f}}},
    SOPRANO{  12,  0.8f, 0.9f, 0.45f,   1.4f,   4500,     0,    16, 0.4f, {{520, 220, 1}, {1000, 250, 0.35f}, {2900, 500, 0.1f}}};

inline const Struck::Timbre
//         partials: ratio, level, ring                                                 attack shimmer  bend bendTime
    GLASS  {{{1, 1,    5}, {2,    0.35f,   3}, {3, 0.14f, 1.8f}, {4.2f, 0.1f,     1}, {6.8f, 0.05f,  0.4f}}, 0.004f, 0.3f,    0,    1},
    PLUCK  {{{1, 1, 2.2f}, {2,     0.4f, 1.3f}, {3,  0.2f, 0.8f}, {4,   0.08f,  0.5f}, {7,    0.03f, 0.15f}}, 0.004f, 0.3f,    0,    1},
    GONG   {{{1, 1,    7}, {1.5f, 0.25f,   5}, {2,  0.5f,    4}, {3,   0.25f,  2.5f}, {4.2f, 0.12f,  1.5f}},  0.05f, 0.5f,    0,    1},
    DRUM   {{{1, 1, 0.45f}, {1.6f, 0.25f, 0.2f}},                                                             0.006f,    0, -0.9f, 0.045f};
// clang-format on

}  // namespace orchestra

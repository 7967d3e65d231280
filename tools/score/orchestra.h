// The instruments, as they sound in every song and effect.
#pragma once

#include "instruments.h"

namespace orchestra {

inline const Bowed::Timbre PAD{.smear = 13,
                               .steady = 0.25f,
                               .slope = 1.1f,
                               .attack = 2.6f,
                               .release = 3.8f,
                               .cutoff = 1500,
                               .wander = 0.9f};
inline const Bowed::Timbre AIR{
    .smear = 30, .steady = 0, .slope = 0.8f, .attack = 5, .release = 6, .cutoff = 6000, .wander = 0.6f};
inline const Bowed::Timbre WIND{
    .smear = 700, .steady = 0, .slope = 0.6f, .attack = 6, .release = 3, .cutoff = 1800, .wander = 1};
inline const Bowed::Timbre BASS{
    .smear = 4, .steady = 0.92f, .slope = 1.5f, .attack = 0.5f, .release = 0.8f, .cutoff = 500, .width = 0};
inline const Bowed::Timbre CELLO{.smear = 9,
                                 .steady = 0.75f,
                                 .slope = 1.1f,
                                 .attack = 0.7f,
                                 .release = 1.6f,
                                 .cutoff = 1500,
                                 .wander = 0.3f,
                                 .vibrato = 8,
                                 .width = 0.5f};
inline const Bowed::Timbre FLUTE{.smear = 14,
                                 .steady = 0.85f,
                                 .slope = 2,
                                 .attack = 0.16f,
                                 .release = 0.7f,
                                 .cutoff = 3200,
                                 .vibrato = 9,
                                 .width = 0.3f};
inline const Bowed::Timbre CHOIR{.smear = 16,
                                 .steady = 0.2f,
                                 .slope = 0.7f,
                                 .attack = 2.2f,
                                 .release = 3,
                                 .cutoff = 4500,
                                 .wander = 0.4f,
                                 .formants = {{620, 170, 1}, {1050, 220, 0.5f}, {2700, 450, 0.14f}}};
inline const Bowed::Timbre SOPRANO{.smear = 12,
                                   .steady = 0.8f,
                                   .slope = 0.9f,
                                   .attack = 0.45f,
                                   .release = 1.4f,
                                   .cutoff = 4500,
                                   .vibrato = 16,
                                   .width = 0.4f,
                                   .formants = {{520, 220, 1}, {1000, 250, 0.35f}, {2900, 500, 0.1f}}};

inline const Struck::Timbre GLASS{
    .partials = {{1, 1, 5}, {2, 0.35f, 3}, {3, 0.14f, 1.8f}, {4.2f, 0.1f, 1}, {6.8f, 0.05f, 0.4f}}};
inline const Struck::Timbre PLUCK{
    .partials = {{1, 1, 2.2f}, {2, 0.4f, 1.3f}, {3, 0.2f, 0.8f}, {4, 0.08f, 0.5f}, {7, 0.03f, 0.15f}}};
inline const Struck::Timbre GONG{
    .partials = {{1, 1, 7}, {1.5f, 0.25f, 5}, {2, 0.5f, 4}, {3, 0.25f, 2.5f}, {4.2f, 0.12f, 1.5f}},
    .attack = 0.05f,
    .shimmer = 0.5f};
inline const Struck::Timbre DRUM{.partials = {{1, 1, 0.45f}, {1.6f, 0.25f, 0.2f}},
                                 .attack = 0.006f,
                                 .shimmer = 0,
                                 .bend = -0.9f,
                                 .bendTime = 0.045f};

}  // namespace orchestra

// Notes that follow from the harmony by themselves.
#pragma once

#include "chance.h"
#include "harmony.h"

// Walks over the chords' notes, one every step, in figures of seven that begin five ways: it comes round only
// after 35 steps, and then on other chords.
std::vector<Note> arpeggio(const Harmony& harmony, double step, int lowest, unsigned seed);

// Single high notes of the chords, here and there.
std::vector<Note> stars(const Harmony& harmony, double apart, int lowest, unsigned seed);

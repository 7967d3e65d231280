// A civilization's own dice, one for each thing that throws them, so that none changes another's throws. No
// save holds them: they start anew from its galaxy, its home and its day.
#pragma once

#include <cstdint>

#include "world/random.h"

struct Dice {
  Random fleet{1};      // pirates, and what happens to convoys and freight
  Random merchants{2};  // their ways and prices
  Random flares{3};
  Random moods{4};  // of stars, and eruptions
  Random greatEvents{5};
  Random visitors{6};  // and what they strike

  void start(uint64_t galaxy, uint64_t home, uint64_t day) {
    uint64_t nth = 0;
    for (Random* dice : {&fleet, &merchants, &flares, &moods, &greatEvents, &visitors})
      *dice = Random::mixed({galaxy, home, day, ++nth});
  }
};

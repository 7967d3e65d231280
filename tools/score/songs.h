// All that the game plays. The songs share the notes of D major, because the outro of one sounds over the
// intro of the next.
#pragma once

#include <string>
#include <vector>

#include "stage.h"

Song wonder();
Song starMap();
Song blackHole();
Song alarm();

struct Sound {
  std::string name;
  Track track;
};
std::vector<Sound> shortSounds();

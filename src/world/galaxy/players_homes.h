// Where the players of a versus galaxy live. Galaxies are built without their homes, so who builds one is
// told of them, by a peer or by a save: a line for each, of its system, species and world.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "world/galaxy/galaxy.h"

struct PlayersHome {
  static constexpr const char* KEY = "homes";  // of the text that a save keeps

  int system, species;
  std::string_view world;  // lives as long as the text

  std::string line() const;
};

// Damaged lines are left out.
std::vector<PlayersHome> readHomes(std::string_view text, const Galaxy& galaxy);

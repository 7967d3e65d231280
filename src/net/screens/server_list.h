// The games that the Servers page lists, from everywhere they were found.
#pragma once

#include <string>
#include <vector>

#include "net/link/found_game.h"

// Each game once; first those that are always there, then this network's, then other players', and last those
// of another version.
std::vector<FoundGame> mergeServers(const std::vector<FoundGame>& found);
std::string serverRowSub(const FoundGame& game);  // what the list says of a game, below its name

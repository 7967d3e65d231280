// What a host tells of other players' worlds.
#pragma once

#include <string_view>
#include <vector>

#include "sandbox/session.h"

// Checked: what isn't sound is left out, and so is the own territory, known by its home.
std::vector<PlayerTerritory> readTerritories(std::string_view text, int systems, int ownHome);

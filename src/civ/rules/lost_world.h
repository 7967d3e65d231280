// What ends when the player loses a world, whether to others, to its own people or for good.
#pragma once

#include <string_view>

struct Civ;

// Its works and agreements; with the last foothold in the system, what is ordered and built there and the
// freight lines to it, too. Its colony, if it had one, is gone already.
void loseWorld(Civ& civ, int sys, std::string_view world);

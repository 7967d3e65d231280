// Reconnaissance between the players of a versus game: a warship leaves for an enemy's worlds, and its host
// decides what becomes of it.
#pragma once

#include <string>

class VsGame;
struct VsProfile;

namespace VsRecon {

std::string launch(VsGame& game, VsProfile& from, const VsProfile& to);  // why not, or empty
void tick(VsGame& game);                                                 // as often as one likes

}  // namespace VsRecon

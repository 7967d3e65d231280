// What the shell does with the player's account: it runs it once a frame, and opens its panel for the menus.
#pragma once

#include <functional>

#include "net/link/found_game.h"

class CivView;
class SimView;
class ZebController;

namespace AccountScreens {

// Also while the window is hidden. Joins a friend's game when the player has accepted an invitation to it.
void frame(SimView& sim, ZebController& account, const std::function<void(const FoundGame&)>& join);
void openFriends(CivView& view, ZebController& account);

}  // namespace AccountScreens

// The way into shared games and out of them: what menus, invitations and scripts call. What fails is told to
// the player, who is alone again then.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "net/link/found_game.h"
#include "net/link/joining.h"
#include "net/link/session.h"

class CivView;

namespace SharedGames {

// Others can join the open civilization from now on.
void host(CivView& view, const std::string& playerName, const Net::HostOptions& options);

// By any code that players pass on: of a game on this network, of a room on the relay, or of an address.
void join(CivView& view, std::string_view code, const Net::JoinData& player);
void join(CivView& view, const FoundGame& game, const Net::JoinData& player);  // found or listed

// What the player is told while a game is being joined, which a silent relay can draw out; else empty.
inline std::string underWay;

// A versus host asks each new player how its civilization begins. Who has a page for that sets the first, and
// answers with the second; else it begins as the player joined.
inline std::function<void(CivView& view, const std::string& galaxy)> askBeginning;
void begin(int species, std::string_view nearFriend, bool friendsNearby);

void leave(CivView& view);  // and back to the title

}  // namespace SharedGames

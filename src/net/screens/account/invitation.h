// An invitation to a game names a room on a relay. The account service passes it on as a session id.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/link/found_game.h"

class SimView;

namespace Invitation {

// To the game that is being played; empty unless it has a room on a relay and a free seat.
std::string here(const SimView& sim);
std::optional<FoundGame> game(std::string_view sessionId);

}  // namespace Invitation

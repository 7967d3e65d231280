// A guest's way into somebody's game, and its part of each frame.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "net/link/found_game.h"
#include "net/link/inbox.h"
#include "net/link/jobs.h"

namespace Net {

class Session;

struct JoinData {
  std::string name, password{};
  std::string identity{};  // by which a versus host knows a player again
  int species = 1;
  std::string token{};  // of the player's account; empty when signed out
  std::string spawnName{};
  bool allowNearby = false;
};

// In a "net-join" job. The host's answer comes later, as a message. What fails throws the text for the
// player; nothing comes back, and no session changes, when they have asked for something else meanwhile.
std::shared_ptr<Session> join(const FoundGame& game, const JoinData& player, const Request& request);
std::shared_ptr<Session> joinRelay(std::string_view relay, std::string_view room, const JoinData& player,
                                   const Request& request);

void pollGuest(Session& session);
void heardHost(Session& session, Msg msg);

}  // namespace Net

// The host's part of each frame: it keeps its ports open, lets people in and hears everybody in turn.
#pragma once

namespace Net {

class Session;

constexpr int GAME_PORT = 47616;

void pollHost(Session& session);
void connected(Session& session, int socket, bool relayed);  // somebody new, who hasn't said anything yet
bool hasPlaceForJoiner(const Session& session);              // else they had better wait at the relay

}  // namespace Net

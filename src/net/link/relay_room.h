// A host's room on the relay server, for friends who can't reach it directly. One connection keeps the room;
// for each joiner the host opens another, which the relay then joins to theirs.
#pragma once

namespace Net {

class Session;

void pollRelay(Session& session);      // once a frame
void sendRelayInfo(Session& session);  // whenever what the relay lists has changed

}  // namespace Net

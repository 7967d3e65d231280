// Who may play: a host's decisions about a guest between its connecting and its seat.
#pragma once

#include "net/link/inbox.h"

namespace Net {

class Session;

void heardGuest(Session& session, Msg msg);
void admit(Session& session, const PeerPtr& peer);  // once a frame: what it waited for may have come
void newcomer(Session& session, const Peer& peer);  // it got a civilization of its own

}  // namespace Net

// Messages on their way from the network to the game session. Little waits here: what there is no room for
// stays in the sockets, and in the end with whoever sends too much.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <utility>

#include "net/link/peer.h"

namespace Net {

// Besides what travels there are notices of the connection itself, which no peer can send:
//   "GONE"     a connection is lost; the peer's on a host, a guest's to its host
//   "VERSION"  on a host: the peer was turned away, it has another version
//   "RELAY"    on a host: the room code or the relay's status is new
//   "SEARCH"   on a host: searches can't find this game; the body says why
struct Msg {
  PeerPtr peer;  // none for notices of the connection's own
  std::string kind, body;
};

class Inbox {
 public:
  void push(Msg msg) {
    bytes += msg.body.size();
    messages.push_back(std::move(msg));
  }
  // The next one that still counts: a guest may have been refused since it wrote.
  std::optional<Msg> take() {
    while (!messages.empty()) {
      Msg msg = std::move(messages.front());
      messages.pop_front();
      bytes -= msg.body.size();
      if (!msg.peer || msg.peer->standing != Standing::REFUSED || msg.kind == "VERSION") return msg;
    }
    return {};
  }
  bool full() const { return messages.size() >= 100 || bytes >= size_t(32) << 20; }

 private:
  std::deque<Msg> messages;
  size_t bytes = 0;
};

}  // namespace Net

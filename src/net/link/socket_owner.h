// A socket that is closed at once unless somebody takes it over.
#pragma once

#include <utility>

#include "platform/net/sockets.h"

namespace Net {

class SocketOwner {
 public:
  explicit SocketOwner(int slot) : slot(slot) {}
  SocketOwner(const SocketOwner&) = delete;
  ~SocketOwner() { kx_sock_close(slot, false); }

  int get() const { return slot; }
  int release() { return std::exchange(slot, -1); }

 private:
  int slot;
};

}  // namespace Net

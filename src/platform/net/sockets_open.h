// Opening the system's sockets. All of them come back non-blocking.
#pragma once

#include <unistd.h>

#include <string>
#include <utility>
#include <vector>

#include "platform/net/sockets.h"

class Descriptor {
 public:
  explicit Descriptor(int fd = -1) : fd(fd) {}
  Descriptor(Descriptor&& other) noexcept : fd(std::exchange(other.fd, -1)) {}
  Descriptor& operator=(Descriptor other) noexcept {
    std::swap(fd, other.fd);
    return *this;
  }
  ~Descriptor() {
    if (fd >= 0) close(fd);
  }
  int get() const { return fd; }
  explicit operator bool() const { return fd >= 0; }

 private:
  int fd;
};

struct OpenedSocket {
  Descriptor socket;
  SockError error = SockError::NONE;
};

OpenedSocket connectTo(const std::string& host, int port);  // waits for the network
OpenedSocket listenOn(int port);
OpenedSocket bindDatagrams(int port);
Descriptor acceptFrom(int listener);  // empty when nobody waits
int boundPort(int socket);
uint32_t peerAddress(int socket);              // IPv4; 0 for any other kind
std::vector<NetInterface> systemInterfaces();  // without the loopback

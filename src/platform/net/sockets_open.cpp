/*
 * Opens TCP connections, listeners and UDP sockets, and reads addresses and networks from the
 * system. Each socket is held by a Descriptor from its creation, so leaving early on a failure
 * closes it, and an empty Descriptor stands for failure. connectTo blocks while it resolves the
 * name and waits for an answer, so it belongs on a thread that may wait. Addresses and ports are
 * handed out in host byte order.
 */
#include "platform/net/sockets_open.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <cerrno>
#include <memory>

namespace {

constexpr int CONNECT_MS = 8000, BACKLOG = 8;
constexpr size_t MAX_INTERFACES = 8;

// The result is ignored: a socket stays in use even when the system refuses an option.
void enable(const Descriptor& socket, int level, int option, int value = 1) {
  setsockopt(socket.get(), level, option, &value, sizeof value);
}

Descriptor connection(Descriptor socket) {
  enable(socket, IPPROTO_TCP, TCP_NODELAY);
  enable(socket, SOL_SOCKET, SO_KEEPALIVE);
  return socket;
}

bool connects(const Descriptor& socket, const addrinfo& address) {
  if (connect(socket.get(), address.ai_addr, address.ai_addrlen) == 0) return true;
  // After either error the attempt goes on in the background, so its end is awaited below instead
  // of calling connect again.
  if (errno != EINPROGRESS && errno != EINTR) return false;
  pollfd ready = {socket.get(), POLLOUT, 0};
  int error = 0;
  socklen_t size = sizeof error;
  // POLLOUT also comes when the attempt has failed; SO_ERROR tells the two apart. A timeout makes
  // poll return 0.
  return poll(&ready, 1, CONNECT_MS) == 1 &&
         getsockopt(socket.get(), SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

Descriptor bound(int type, int port) {
  Descriptor socket(::socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  // Datagram sockets would share a port, and each miss what the other gets.
  if (type == SOCK_STREAM) enable(socket, SOL_SOCKET, SO_REUSEADDR);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(uint16_t(port));
  // When no socket could be made, bind fails on the descriptor -1 and the result is empty as well.
  const bool works = bind(socket.get(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 &&
                     (type != SOCK_STREAM || listen(socket.get(), BACKLOG) == 0);
  return works ? std::move(socket) : Descriptor();
}

OpenedSocket opened(Descriptor socket) {
  const SockError error = socket ? SockError::NONE : SockError::NO_NETWORK;
  return {std::move(socket), error};
}

uint32_t ipv4(const sockaddr* address) {
  return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
}

}  // namespace

OpenedSocket connectTo(const std::string& host, int port) {
  if (port < 1 || port > 65535) return {Descriptor(), SockError::UNREACHABLE};
  addrinfo wanted{}, *list = nullptr;
  // The family stays unspecified, so IPv6 addresses are tried as well as IPv4 ones.
  wanted.ai_socktype = SOCK_STREAM;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &list) != 0)
    return {Descriptor(), SockError::UNKNOWN_HOST};
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(list, freeaddrinfo);
  // In the order of the resolver, one after the other. Each may take CONNECT_MS, so three silent
  // addresses cost 24 seconds.
  for (const addrinfo* address = list; address; address = address->ai_next) {
    Descriptor socket(::socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    if (socket && connects(socket, *address)) return {connection(std::move(socket))};
  }
  return {Descriptor(), SockError::UNREACHABLE};
}

OpenedSocket listenOn(int port) {
  Descriptor socket = bound(SOCK_STREAM, port);
  // Port 0 lets the system choose; boundPort then tells which one it became.
  return opened(socket ? std::move(socket) : bound(SOCK_STREAM, 0));
}

OpenedSocket bindDatagrams(int port) {
  Descriptor socket = bound(SOCK_DGRAM, port);
  enable(socket, SOL_SOCKET, SO_BROADCAST);
  // A datagram to nobody takes its room for seconds, and a search writes to every possible neighbour.
  enable(socket, SOL_SOCKET, SO_SNDBUF, 1 << 20);
  return opened(std::move(socket));
}

Descriptor acceptFrom(int listener) {
  // The flags are given here because on Linux an accepted socket doesn't inherit them from its
  // listener.
  Descriptor socket(accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
  return socket ? connection(std::move(socket)) : Descriptor();
}

int boundPort(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return ntohs(address.sin_port);
}

uint32_t peerAddress(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  const bool known = getpeername(socket, reinterpret_cast<sockaddr*>(&address), &size) == 0;
  // An IPv6 address is cut to the size of sockaddr_in, but its family still fits, so it is
  // recognised and gives 0.
  return known && address.sin_family == AF_INET ? ntohl(address.sin_addr.s_addr) : 0;
}

std::vector<NetInterface> systemInterfaces() {
  std::vector<NetInterface> found;
  ifaddrs* list = nullptr;
  if (getifaddrs(&list) != 0) return found;
  const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> interfaces(list, freeifaddrs);
  for (const ifaddrs* i = list; i && found.size() < MAX_INTERFACES; i = i->ifa_next) {
    const bool reachesOthers = (i->ifa_flags & IFF_UP) && !(i->ifa_flags & IFF_LOOPBACK);
    // An interface without an address has a null ifa_addr, so that is tested before the family is
    // read.
    if (!reachesOthers || !i->ifa_addr || i->ifa_addr->sa_family != AF_INET || !i->ifa_netmask) continue;
    found.push_back({ipv4(i->ifa_addr), ipv4(i->ifa_netmask)});
  }
  return found;
}

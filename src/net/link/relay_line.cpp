/*
 * Starts connections to relays and reads their replies line by line. relayDial works out host and
 * port, starts the connection and writes the first line without waiting for it to open. The caller
 * then asks line again and again, which gives a text, nothing yet, or an exception once the
 * connection has ended.
 */
#include "net/link/relay_line.h"

#include <stdexcept>

#include "net/link/server_address.h"
#include "platform/net/sockets.h"
#include "store/text.h"

std::string Net::relayAddr;

// Tells only that something is set; whether it can be used shows when it is dialled.
bool Net::relaySocketAddr0() { return !trimmed(relayAddr).empty(); }

std::optional<Net::Addr> Net::relaySocketAddr(std::string_view address) {
  address = trimmed(address);
  if (address.empty()) return {};
  const size_t colon = address.find(':');
  // Just one colon, and not in front, sets off a port: "host:5000" gives 5000, while "host" and
  // "::1" are hosts as a whole and get RELAY_PORT.
  const bool hasPort = colon != address.npos && colon > 0 && colon == address.rfind(':');
  if (!hasPort) return Addr{std::string(address), RELAY_PORT};  // an IPv6 address has more colons
  int32_t port = 0;
  if (!readInt(trimmed(address.substr(colon + 1)), port)) return {};
  return Addr{std::string(address.substr(0, colon)), port};
}

int Net::dial(const std::string& host, int port) {
  const int socket = kx_sock_connect(host, port);
  if (socket < 0) throw std::runtime_error("Too many connections");
  return socket;
}

int Net::relayDial(std::string_view address, std::string_view line) {
  const auto to = relaySocketAddr(address);
  if (!to) throw std::runtime_error("No relay server set");
  const int socket = dial(to->host, to->port);
  kx_sock_write(socket, std::string(line) + "\n");
  return socket;
}

std::string Net::connectError(int socket, std::string_view what) {
  switch (kx_sock_error(socket)) {
    case SockError::NO_NETWORK: return "This console isn't connected to a network";
    case SockError::UNKNOWN_HOST: return "Can't find " + std::string(what);
    default: return "Can't reach " + std::string(what);
  }
}

std::optional<std::string> Net::line(int socket) {
  constexpr size_t MAX_LINE = 1024;
  const SockState state = kx_sock_state(socket);  // first: the last line comes just before the end
  std::string text;
  switch (kx_sock_line(socket, MAX_LINE, text)) {
    case SockRead::READY: return sanitizeUtf8(text);
    case SockRead::BAD: throw std::runtime_error("bad relay reply");
    case SockRead::NOTHING: break;
  }
  // Reached only when no whole line is left, so what the relay said before it hung up is handed
  // out first, a line at each call.
  if (state == SockState::CLOSED) throw std::runtime_error("relay closed");
  if (state == SockState::FAILED) throw std::runtime_error(connectError(socket, "the relay server"));
  return {};
}

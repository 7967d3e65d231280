/*
 * Frames and sends messages to the other end of a connection, and ends that connection. A payload
 * is the kind, a line break and the body. hangUp marks the peer as not open, so a later send
 * returns false before it touches the socket.
 */
#include "net/link/peer.h"

#include <utility>

#include "platform/net/http.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

using namespace std::string_view_literals;

Net::Peer::Peer(int sock) : sock(sock), since(kx_time_uptime_ms()) {}

bool Net::Peer::send(std::string_view kind, std::string_view body) {
  if (!open) return false;
  std::string payload;
  payload.reserve(kind.size() + 1 + body.size());
  payload.append(kind).append("\n").append(body);
  if (!kx_sock_send(sock, payload)) {
    if (kx_sock_state(sock) != SockState::CLOSED) close();  // else what it said last is still to be read
    return false;
  }
  if (kind == "WELCOME") {
    standing = Standing::WELCOME;
    kx_sock_frame_limit(sock, MAX_FRAME);
  }
  return true;
}

void Net::Peer::refuse(std::string_view kind, std::string_view body) {
  send(kind, body);
  closeAfterSend();
  standing = Standing::REFUSED;
}

void Net::Peer::keepAlive() {
  // The frame is spelled out whole: 5 as a four-byte length, then "PING" and its line break. The
  // sv suffix keeps the leading zero bytes, at which a plain C string would end.
  if (open) kx_sock_idle(sock, "\0\0\0\5PING\n"sv, 5000);
}

void Net::Peer::hangUp(bool graceful) {
  open = false;
  kx_http_release(std::exchange(authRequest, -1));
  kx_sock_close(std::exchange(sock, -1), graceful);
}

// Connections, listeners and datagram sockets behind small numbers, for the game thread. A thread behind them
// moves the bytes, so no call waits for the network: the game looks once a frame at what has come.
//
// A slot is taken from the call that opens it until it is closed, also when it has failed. In place of a slot
// -1 says that none is free.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/net/sockets_frames.h"

enum class SockState { OPENING, OPEN, CLOSED, FAILED };  // closed: by the other side or a broken line
enum class SockError { NONE, NO_NETWORK, UNKNOWN_HOST, UNREACHABLE };

int kx_sock_connect(std::string_view host, int port);
int kx_sock_listen(int port);  // on any other port when this one is in use
int kx_sock_udp(int port);     // 0: any port
int kx_sock_accept(int listener);

SockState kx_sock_state(int slot);
SockError kx_sock_error(int slot);
int kx_sock_port(int slot);
// How long a connection has been silent; 0 while a whole frame waits to be read.
int64_t kx_sock_quiet_ms(int slot);

// ---- connections
// False when the slot doesn't send any more or more than 32 MiB would be waiting: nothing is sent then.
bool kx_sock_write(int slot, std::string_view bytes);
bool kx_sock_send(int slot, std::string_view payload);  // as a frame
size_t kx_sock_waiting(int slot);                       // bytes that haven't gone out yet
SockRead kx_sock_next(int slot, std::string& payload);  // of a frame
SockRead kx_sock_line(int slot, size_t limit, std::string& line);
// From now on these bytes, at most 32, go out whenever nothing else was sent for so long; 0 ends it.
void kx_sock_idle(int slot, std::string_view bytes, int64_t ms);
// The longest frame to take from now on, compressed or not; 1 MiB until somebody is trusted with more, up to
// MAX_FRAME.
void kx_sock_frame_limit(int slot, size_t bytes);
uint32_t kx_sock_address(int slot);  // IPv4, of the other side; 0 for any other kind
// Gracefully: what waits is still sent, and the slot taken until the other side hangs up, for at most 5
// seconds.
void kx_sock_close(int slot, bool gracefully);

// ---- datagrams
struct Datagram {
  uint32_t address = 0;  // IPv4, the first byte highest
  int port = 0;
  std::string bytes;
};
struct NetInterface {
  uint32_t address, netmask;
};
constexpr uint32_t EVERYBODY = 0;  // this machine and everyone on its networks
void kx_sock_send_to(int slot, uint32_t address, int port, std::string_view bytes);
std::optional<Datagram> kx_sock_recv_from(int slot, size_t limit);  // cut to the limit
// The networks that EVERYBODY stands for, instead of the system's. Tests pass loopback ones or none, so that
// nothing leaves the machine.
void kx_net_interfaces(std::vector<NetInterface> interfaces);

// Closes every slot gracefully, within half a second; the program's end does it by itself.
void kx_net_close();

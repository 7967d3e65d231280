// Lines of text to and from relay servers. The first one says what a connection is for.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Net {

// The relay in use, as a host with an optional port; set before hosting. Empty: none.
extern std::string relayAddr;
bool relaySocketAddr0();  // there is one

struct Addr {
  std::string host;
  int port;
};
std::optional<Addr> relaySocketAddr(std::string_view address);

// Connections open by themselves; these only start them. What fails throws the text for the player.
int dial(const std::string& host, int port);
int relayDial(std::string_view address, std::string_view line);
std::string connectError(int socket, std::string_view what);

std::optional<std::string> line(int socket);  // when a whole one has come

}  // namespace Net

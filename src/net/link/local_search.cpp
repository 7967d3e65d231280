/*
 * Finds games on the local network over UDP and, on a host, answers those who search. A query is
 * QUERY with a code or ANY behind it; an answer is ANSWER with code, port, galaxy, players and
 * host, parted by tabs. Net::find sends queries and gathers answers in a Search while await draws
 * frames, and answerSearches is called with the host's session to reply from its UDP socket.
 */
#include "net/link/local_search.h"

#include <algorithm>
#include <string>

#include "net/link/fields.h"
#include "net/link/jobs.h"
#include "net/link/player_names.h"
#include "net/link/session.h"
#include "net/link/socket_owner.h"
#include "platform/net/sockets.h"
#include "platform/net/sockets_open.h"
#include "platform/platform.h"
#include "store/text.h"

namespace {

constexpr std::string_view QUERY = "VNTRL1?", ANSWER = "VNTRL1!", ANY = "*";
constexpr size_t DATAGRAM = 512, MAX_FOUND = 250;
constexpr int64_t ASK_EVERY_MS = 1000;
constexpr int READ_A_FRAME = 256, ANSWERED_A_FRAME = 32;  // somebody may send them without end

std::string dotted(uint32_t address) {
  std::string text = std::to_string(address >> 24);
  for (int shift = 16; shift >= 0; shift -= 8) text += "." + std::to_string(address >> shift & 255);
  return text;
}

std::optional<FoundGame> gameFrom(const Datagram& datagram) {
  const std::string text = sanitizeUtf8(datagram.bytes);
  if (!text.starts_with(ANSWER)) return {};
  const auto fields = splitText(std::string_view(text).substr(ANSWER.size()), "\t");
  if (fields.size() < 5) return {};
  FoundGame game;
  // The address is the one the datagram came from; the text names only the port. VNTRL1!4821,
  // 47616, Home, 2 and Ann, with tabs between, is game 4821 with 2 players at port 47616 of the
  // sender.
  game.address = dotted(datagram.address);
  game.port = parseInt(fields[1], 0);
  game.code = fields[0];
  game.name = fields[2];
  game.players = parseInt(fields[3], 1);
  game.host = fields[4];
  if (game.port < 1 || game.port > 65535) return {};
  return game;
}

// One search, looked at once a frame.
class Search {
 public:
  Search(int socket, std::string_view code) : socket(socket), code(code) {}

  bool over() {
    // Starting from 0, the first look asks at once. The query is repeated because datagrams can
    // get lost.
    if (const int64_t now = kx_time_uptime_ms(); now >= nextQuery) {
      kx_sock_send_to(socket, EVERYBODY, Net::SEARCH_PORT, std::string(QUERY) + code);
      nextQuery = now + ASK_EVERY_MS;
    }
    for (int i = 0; i < READ_A_FRAME; ++i) {
      const auto datagram = kx_sock_recv_from(socket, DATAGRAM);
      if (!datagram) break;
      if (auto game = gameFrom(*datagram)) add(std::move(*game));
      // A single code needs one answer, and add has let through only games with that code.
      if (code != ANY && !found.empty()) return true;
    }
    return Net::joinWaits();
  }

  std::vector<FoundGame> found;

 private:
  void add(FoundGame game) {
    // A host answers each repeated query, so the same code comes again every second and is kept
    // once.
    const auto isSame = [&](const FoundGame& other) { return other.code == game.code; };
    const bool wanted = code == ANY || code == game.code;
    if (wanted && found.size() < MAX_FOUND && std::none_of(found.begin(), found.end(), isSame))
      found.push_back(std::move(game));
  }

  const int socket;
  const std::string code;
  int64_t nextQuery = 0;
};

// Others could have their answers sent to whom they like.
bool isNear(uint32_t address) {
  if (address >> 24 == 127) return true;
  for (const auto& [own, netmask] : systemInterfaces()) {
    // The XOR leaves the bits in which the two differ. None under the netmask means the same
    // subnet; below 256 only the last byte differs, which is enough even with a narrower netmask.
    if (((address ^ own) & netmask) == 0 || (address ^ own) < 256) return true;
  }
  return false;
}

}  // namespace

std::vector<FoundGame> Net::find(std::string_view code, int64_t ms) {
  // Port 0 lets the system choose a free one, and the answers come back to it.
  const SocketOwner socket(kx_sock_udp(0));
  if (kx_sock_state(socket.get()) != SockState::OPEN) return {};
  Search search(socket.get(), code);
  // Running out of time is the usual end of a search for ANY, so the result isn't looked at.
  await([&] { return search.over(); }, ms);
  return std::move(search.found);
}

void Net::answerSearches(Session& session) {
  const int socket = session.doors.udpSocket, game = session.doors.listenSocket;
  int answered = 0;
  // Two limits: one for all that is read, junk included, and a lower one for what is sent in
  // reply.
  for (int i = 0; i < READ_A_FRAME && answered < ANSWERED_A_FRAME; ++i) {
    const auto datagram = kx_sock_recv_from(socket, DATAGRAM);
    if (!datagram) return;
    const std::string_view text = datagram->bytes;
    // Queries are taken off the socket even while the game isn't listening, so old ones don't pile
    // up until it is.
    if (!text.starts_with(QUERY) || kx_sock_state(game) != SockState::OPEN) continue;
    const std::string_view wanted = trimmed(text.substr(QUERY.size()));
    if ((wanted != ANY && wanted != session.code) || !isNear(datagram->address)) continue;
    ++answered;
    // The reply goes to the port the query came from, but the port inside it is that of the game's
    // own socket.
    kx_sock_send_to(socket, datagram->address, datagram->port,
                    std::string(ANSWER) + session.code + "\t" + std::to_string(kx_sock_port(game)) + "\t" +
                        clean(session.galaxyName) + "\t" + std::to_string(session.players()) + "\t" +
                        clean(session.name));
  }
}

/*
 * Runs the connections of a hosted game, one pollHost() a frame. It looks after the ports, takes
 * in new sockets, answers searches, polls the relay, hears the peers and then decides about seats,
 * so that a first message can be judged in the frame in which it is heard. New sockets enter
 * session.conns through connected(), which limits how many without a seat one address may hold.
 */
#include "net/link/host.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "net/link/account_check.h"
#include "net/link/admission.h"
#include "net/link/join_codes.h"
#include "net/link/local_search.h"
#include "net/link/relay_room.h"
#include "net/link/session.h"
#include "platform/net/sockets.h"
#include "platform/net/sockets_open.h"

namespace {

constexpr int64_t CHECK_PORTS_MS = 15'000, SEAT_MS = 60'000;
constexpr int ACCEPTED_A_FRAME = 16;
// So many connections of one address may say nothing or guess passwords, and so many have no seat at all:
// others must get in beside them. A relay's address is that of many players.
constexpr std::ptrdiff_t MAX_WAITING = 4, MAX_WAITING_AT_RELAY = 16, MAX_UNSEATED = 24;
constexpr int64_t FIRST_WORD_MS = 3000;  // after it a silent one makes room for others
constexpr size_t UNSEATED_FRAME = 64 << 10;
constexpr int HEARD_A_FRAME = 100, HEARD_UNSEATED = 4;

bool isOpen(int socket) {
  // A socket that is still opening counts too, or keepPorts() would close it and start again.
  const SockState state = kx_sock_state(socket);
  return state == SockState::OPENING || state == SockState::OPEN;
}

void keepPorts(Net::Session& session) {
  Net::Doors& doors = session.doors;
  if (session.now < doors.retryAt) return;
  doors.retryAt = session.now + CHECK_PORTS_MS;
  if (!isOpen(doors.listenSocket)) {
    kx_sock_close(doors.listenSocket, false);
    doors.listenSocket = kx_sock_listen(Net::GAME_PORT);
  }
  if (!isOpen(doors.udpSocket)) {
    kx_sock_close(doors.udpSocket, false);
    doors.udpSocket = kx_sock_udp(Net::SEARCH_PORT);
  }
  // Code and message come just when the search port is lost, so the player isn't told again every
  // 15 seconds. The code needs the port of listenSocket, so that socket is renewed first.
  const bool wasUnfindable = doors.unfindable;
  doors.unfindable = !isOpen(doors.udpSocket);
  if (!doors.unfindable || wasUnfindable) return;
  constexpr uint32_t LOOPBACK = 0x7F000001;
  const auto networks = systemInterfaces();
  session.code = JoinCodes::directCode(networks.empty() ? LOOPBACK : networks.front().address,
                                       kx_sock_port(doors.listenSocket));
  session.inbox.push({nullptr, "SEARCH",
                      "Another game on this computer answers searches: friends on this Wi-Fi need your "
                      "longer code"});
}

void hearInTurn(Net::Session& session) {
  // A copy, because peers leave it as they run out of messages but stay in conns. The start moves
  // on by one a frame: with 3 connections, turns 0 to 3 begin at 0, 1, 2 and 0, so a full inbox
  // doesn't hit the same peers each time.
  std::vector<Net::PeerPtr> speakers = session.conns;
  if (speakers.empty()) return;
  std::rotate(speakers.begin(), speakers.begin() + std::ptrdiff_t(session.turn++ % speakers.size()),
              speakers.end());
  for (int round = 0; round < HEARD_A_FRAME && !speakers.empty(); ++round) {
    // Each round takes one message per peer, so a talkative one doesn't keep the others waiting.
    // Peers without a seat drop out after 4 rounds, and what wasn't read waits for a later frame.
    std::erase_if(speakers, [&](const Net::PeerPtr& peer) {
      if (session.inbox.full() || (round >= HEARD_UNSEATED && !peer->admitted())) return true;
      return Net::read(session, peer) != Net::Heard::MESSAGE;
    });
  }
}

}  // namespace

void Net::connected(Session& session, int socket, bool relayed) {
  const uint32_t address = kx_sock_address(socket);
  const auto unseated = [&](const PeerPtr& peer) {
    return peer->open && !peer->admitted() && peer->address == address && peer->relayed == relayed;
  };
  const auto silent = [&](const PeerPtr& peer) {
    return unseated(peer) && peer->standing == Standing::SILENT;
  };
  const auto waits = [&](const PeerPtr& peer) {
    return silent(peer) || (unseated(peer) && peer->standing == Standing::GUESSED);
  };
  // At a limit the new connection displaces a silent one of the same address, the oldest, since
  // conns grows at its end. If none is silent, the new socket is closed instead: who has said
  // something isn't pushed out.
  if (std::ranges::count_if(session.conns, unseated) >= MAX_UNSEATED ||
      std::ranges::count_if(session.conns, waits) >= (relayed ? MAX_WAITING_AT_RELAY : MAX_WAITING)) {
    const auto oldest = std::ranges::find_if(session.conns, silent);
    if (oldest == session.conns.end()) return kx_sock_close(socket, false);
    (*oldest)->close();
  }
  kx_sock_frame_limit(socket, UNSEATED_FRAME);
  const auto peer = std::make_shared<Peer>(socket);
  peer->address = address;
  peer->relayed = relayed;
  session.conns.push_back(peer);
}

bool Net::hasPlaceForJoiner(const Session& session) {
  const auto holdsPlace = [&](const PeerPtr& peer) {
    // After 3 silent seconds a connection no longer holds its place, because connected() can close
    // it for a newcomer. With 15 places held, pending accepts included, one more may come; with
    // 16, none.
    return peer->open && peer->relayed && !peer->admitted() &&
           (peer->standing != Standing::SILENT || session.now - peer->since < FIRST_WORD_MS);
  };
  return std::ranges::count_if(session.conns, holdsPlace) + std::ssize(session.relay.accepts) <
         MAX_WAITING_AT_RELAY;
}

void Net::pollHost(Session& session) {
  keepPorts(session);
  for (int i = 0; i < ACCEPTED_A_FRAME; ++i) {
    const int socket = kx_sock_accept(session.doors.listenSocket);
    if (socket < 0) break;
    connected(session, socket, false);
  }
  answerSearches(session);
  pollRelay(session);
  hearInTurn(session);
  if (session.online) prepareAccounts();
  for (const PeerPtr& peer : std::vector(session.conns)) {  // one who comes back ends their old connection
    if (!peer->open || peer->admitted()) continue;
    admit(session, peer);
    if (!peer->admitted() && session.now - peer->since > SEAT_MS) peer->closeAfterSend();
  }
}

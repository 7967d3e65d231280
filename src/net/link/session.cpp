/*
 * Starts, polls and ends sessions, and takes in what their peers send. cur is the session that
 * pollNative drives; poll stores the time in now and hands over to the host's or the guest's side.
 * read takes at most one message of a peer at a call and passes it on, or keeps it in held until
 * its kind may be heard again. A connection that has ended leaves through lost, which puts "GONE"
 * in the inbox, on a host only for admitted peers.
 */
#include "net/link/session.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

#include "net/link/admission.h"
#include "net/link/host.h"
#include "net/link/jobs.h"
#include "net/link/joining.h"
#include "net/link/player_names.h"
#include "net/link/relay_room.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"
#include "store/text.h"
#include "world/random.h"

std::shared_ptr<Net::Session> Net::cur;

Net::Session::Session(bool hosting, std::string code, std::string name)
    : hosting(hosting), code(std::move(code)), name(std::move(name)) {}

void Net::Session::poll(int64_t uptimeMs) {
  if (closed) return;
  now = uptimeMs;
  if (hosting) {
    pollHost(*this);
  } else {
    pollGuest(*this);
  }
}

void Net::Session::send(std::string_view kind, std::string_view body) {
  if (hosting) {
    broadcast(kind, body);
  } else if (hostPeer && !asksForAccount()) {  // a host hangs up on anything but the answer
    hostPeer->send(kind, body);
  }
}

void Net::Session::broadcast(std::string_view kind, std::string_view body, const Peer* except) {
  // A send that fails may close a peer but doesn't take it off the list, so the loop stays valid;
  // lost removes it later.
  for (const PeerPtr& peer : peers) {
    if (peer.get() != except && peer->standing == Standing::WELCOME) peer->send(kind, body);
  }
}

void Net::Session::close() {
  // Clearing cur could drop the last reference to this session while its own method still runs.
  const auto kept = cur.get() == this ? std::exchange(cur, nullptr) : nullptr;  // until all is done
  end();
}

void Net::Session::end() {
  offer = {};
  // Set before anything is sent or closed, so a second call stops here.
  if (std::exchange(closed, true)) return;
  for (const PeerPtr& peer : peers) peer->send("BYE");
  if (hostPeer) hostPeer->send("BYE");
  for (const int socket : {doors.listenSocket, doors.udpSocket, relay.socket}) kx_sock_close(socket, false);
  for (const RelayRoom::Accept& accept : relay.accepts) kx_sock_close(accept.socket, false);
  doors = {};
  relay = {};
  // Hung up gracefully, so that the "BYE" sent above still goes out.
  for (const PeerPtr& peer : conns) peer->closeAfterSend();
  if (hostPeer) hostPeer->closeAfterSend();
}

void Net::install(std::shared_ptr<Session> session) {
  stop();
  cur = std::move(session);
}

std::shared_ptr<Net::Session> Net::startHost(std::string hostName, std::string galaxyName,
                                             const HostOptions& options) {
  if (options.dedicated) throw std::runtime_error("Consoles can't run a dedicated server");
  const Request hosting;  // instead of any join that is under way
  const int code = 1000 + Random::unseeded().nextInt(9000);
  const auto session = std::make_shared<Session>(true, std::to_string(code), hostName);
  session->hostName = std::move(hostName);
  session->galaxyName = std::move(galaxyName);
  session->publicRoom = options.publicRoom;
  // A wish for 50 players gives 32, and one for 1 gives 2.
  session->maxPlayers = std::clamp(options.maxPlayers, LEAST_PLAYERS, MOST_PLAYERS);
  session->password = shortText(options.password);
  session->mode = options.mode == "vs" ? "vs" : "coop";
  session->online = options.online;
  session->fog = options.fog;
  session->species = std::clamp(options.species, 0, 2);
  session->roomCode = options.roomCode;
  // Comes last: the former session is ended only when the new one is filled in.
  install(session);
  return session;
}

void Net::pollNative() {
  // The copy keeps the session alive should cur be cleared or replaced during the poll.
  if (const auto session = cur) session->poll(kx_time_uptime_ms());
}

void Net::stop() {
  if (cur) cur->close();
}

static Net::Msg messageFrom(const Net::PeerPtr& peer, std::string_view payload) {
  std::string text = sanitizeUtf8(payload);
  const size_t end = text.find('\n');
  std::string kind = text.substr(0, end);
  // "DIFF", a line break and "abc" give the kind "DIFF" and the body "abc". Without a line break
  // all is kind and the body is empty; npos + 1 would be 0 and erase nothing.
  text.erase(0, end == text.npos ? end : end + 1);
  return {peer, std::move(kind), std::move(text)};
}

// Of what costs a host or the others much, each guest has so many a second, and never two in a frame. A
// civilization also comes before each answer to another player, of which some may follow at once. The one too
// many waits here; other limits are in CoopHost::floods, which throws it away, and in checkPace, which
// refuses all that came with it.
static bool mayBeHeard(const Net::Session& session, Net::Peer& peer, std::string_view kind) {
  constexpr std::array<std::pair<std::string_view, int>, 6> A_SECOND{
      {{"DIFF", 10}, {"SYS", 15}, {"STRUCK", 15}, {"VIEW", 10}, {"POD", 10}, {"VS_STATE", 1}}};
  const auto limited = std::ranges::find(A_SECOND, kind, &std::pair<std::string_view, int>::first);
  if (!session.hosting || limited == A_SECOND.end()) return true;
  const int64_t savedUp = kind == "VS_STATE" ? 8000 : 0;  // ms
  // The key is the view from the table, whose literals last; kind points into a message that is
  // soon gone.
  int64_t& next = peer.nextAt.try_emplace(limited->first, session.now - savedUp).first->second;
  if (session.now < next || (savedUp && session.now == peer.toldAllAt)) return false;
  // A "DIFF" puts the next one off by 100 ms. For "VS_STATE" it is 1000 ms, counted from up to 8 s
  // back: after a long quiet, nine may pass in quick succession, one a frame, before the next has
  // to wait.
  next = std::max(next, session.now - savedUp) + 1000 / limited->second;
  if (savedUp) peer.toldAllAt = session.now;
  return true;
}

// Others are let in only once all is heard of who has left.
static Net::Heard hearHeld(Net::Session& session, const Net::PeerPtr& peer) {
  constexpr int64_t PATIENCE_MS = 2000;
  if (mayBeHeard(session, *peer, peer->held->kind)) {
    Net::Msg msg{peer, std::move(peer->held->kind), std::move(peer->held->body)};
    // Emptied before the message is handed on, so that nothing called from there finds it still
    // waiting.
    peer->held.reset();
    Net::heardGuest(session, std::move(msg));
    return Net::Heard::MESSAGE;
  }
  if (kx_sock_state(peer->sock) == SockState::OPEN) return Net::Heard::NOTHING;
  // Set once and not cleared, so the two seconds hold for all that is still held back after the
  // end, not for each message. While the connection is open there is no such limit.
  if (!peer->endedAt) peer->endedAt = session.now;
  if (session.now < peer->endedAt + PATIENCE_MS) return Net::Heard::NOTHING;
  Net::lost(session, peer);
  return Net::Heard::LOST;
}

Net::Heard Net::read(Session& session, const PeerPtr& peer) {
  if (peer->open && peer->held) return hearHeld(session, peer);
  if (peer->open) {
    const SockState state = kx_sock_state(peer->sock);  // first: the last frame comes just before the end
    std::string payload;
    const SockRead next = kx_sock_next(peer->sock, payload);
    if (next == SockRead::READY) {
      Msg msg = messageFrom(peer, payload);
      if (!mayBeHeard(session, *peer, msg.kind)) {
        peer->held = {std::move(msg.kind), std::move(msg.body)};
        return Heard::NOTHING;
      }
      if (msg.kind != "PING") (session.hosting ? heardGuest : heardHost)(session, std::move(msg));
      // The handler may have closed the peer; then it is lost at once, below.
      if (peer->open) return Heard::MESSAGE;
    } else if (next == SockRead::NOTHING && (state == SockState::OPENING || state == SockState::OPEN) &&
               kx_sock_quiet_ms(peer->sock) < peer->quietMs) {
      return Heard::NOTHING;
    }
  }
  lost(session, peer);
  return Heard::LOST;
}

// Takes its own reference, since the caller's may be the very list entry that is erased here.
void Net::lost(Session& session, PeerPtr peer) {
  peer->close();
  if (session.hosting) {
    // The lists also show whether this peer was dealt with before, so a second call adds no second
    // "GONE". The relay is told after the removal, when players() no longer counts the seat.
    if (std::erase(session.conns, peer) == 0) return;
    std::erase(session.peers, peer);
    if (peer->seat > 0) sendRelayInfo(session);
    if (!peer->admitted()) return;  // the game session never knew it
  } else if (!std::exchange(session.hostPeer, nullptr)) {
    return;
  }
  session.inbox.push({std::move(peer), "GONE", {}});
}

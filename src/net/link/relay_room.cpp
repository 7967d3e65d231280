/*
 * Keeps a hosted game reachable through a relay and makes peers of those who join there. In each
 * call pollRelay first tends the connection that keeps the room and queues joiners, then dials the
 * relay for each joiner that has a place, and last looks which of these connections have been
 * answered with "OK". Trouble with the room's connection ends in failed, which closes it and sets
 * the time of the next attempt. Deadlines are counted from session.now, which must be set before.
 */
#include "net/link/relay_room.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "net/link/found_game.h"
#include "net/link/host.h"
#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "net/link/session.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"
#include "store/text.h"

namespace {

constexpr int64_t ANSWER_MS = 28'000, SILENCE_MS = 90'000, PING_MS = 20'000;
constexpr int64_t RETRY_MS = 3000, MAX_RETRY_MS = 30'000;
// Bounds the work of one frame; further lines wait for the next.
constexpr int LINES_A_FRAME = 100;
constexpr size_t MAX_JOINERS = 250;

// The relay's own words, of which the player hears whenever they change.
struct RelaySaid : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The code outlives a lost connection, and keepRoom asks for it again. When the relay grants the
// same one, the player needn't be told. ready must be set before sendRelayInfo, which does nothing
// without it.
void registered(Net::Session& session, std::string_view code) {
  const bool isNew = session.roomCode != code;
  session.roomCode = code;
  session.relayStatus.clear();
  session.relay.failures = 0;
  session.relay.ready = true;
  kx_sock_idle(session.relay.socket, "PING\n", PING_MS);
  if (isNew) session.inbox.push({nullptr, "RELAY", {}});
  Net::sendRelayInfo(session);
}

void acceptJoiner(Net::Session& session, const std::string& id) {
  Net::RelayRoom& relay = session.relay;
  try {
    const int socket = Net::relayDial(relay.address, "VNTRLR1 ACCEPT " + id);
    // The connection has only been started; pollRelay waits for the relay's answer to it.
    relay.accepts.push_back({socket, session.now});
  } catch (const std::runtime_error& e) {  // this joiner's trouble; the room stays
    Log::w("Net", "A player can't join through the relay", e.what());
  }
}

// In the order in which they came, so that no crowd of others keeps a friend out.
void acceptJoiners(Net::Session& session) {
  auto& joiners = session.relay.joiners;
  std::erase_if(joiners, [&](const auto& joiner) { return session.now - joiner.since > ANSWER_MS; });
  // The place is checked anew for each joiner, and a joiner leaves the queue even if dialling
  // fails.
  for (; !joiners.empty() && Net::hasPlaceForJoiner(session); joiners.pop_front())
    acceptJoiner(session, joiners.front().id);
}

void heard(Net::Session& session, std::string_view line) {
  const auto after = [line](std::string_view word) { return trimmed(line.substr(word.size())); };
  auto& joiners = session.relay.joiners;
  // Before the room is granted, a line other than "ROOM ..." ends the attempt. Afterwards only
  // "CONN ..." counts; other lines, and joiners beyond MAX_JOINERS, are passed over.
  if (session.relay.ready) {
    if (line.starts_with("CONN ") && joiners.size() < MAX_JOINERS)
      joiners.push_back({std::string(after("CONN ")), session.now});
  } else if (line.starts_with("ROOM ")) {
    registered(session, after("ROOM "));
  } else {
    throw RelaySaid(line == "BUSY" ? "The relay server is full" : "Relay said: " + std::string(line));
  }
}

void keepRoom(Net::Session& session) {
  Net::RelayRoom& relay = session.relay;
  if (relay.socket < 0) {
    if (session.now < relay.retryAt) return;
    // Kept apart from relayAddr, which may change meanwhile: joiners have to be accepted at the
    // relay that announced them.
    relay.address = Net::relayAddr;
    relay.socket =
        Net::relayDial(relay.address, "VNTRLR1 HOST" + (session.roomCode ? " " + *session.roomCode : "") +
                                          (session.publicRoom ? " PUBLIC" : ""));
    relay.since = session.now;
  }
  for (int i = 0; i < LINES_A_FRAME; ++i) {
    const auto line = Net::line(relay.socket);
    if (!line) break;
    heard(session, *line);
  }
  if (!relay.ready && session.now - relay.since > ANSWER_MS)
    throw std::runtime_error("No answer from the relay server");
  if (relay.ready && kx_sock_quiet_ms(relay.socket) > SILENCE_MS) throw std::runtime_error("relay closed");
}

// The player hears of it once, not at every attempt.
void failed(Net::Session& session, const char* why, bool relaySaid) {
  Net::RelayRoom& relay = session.relay;
  kx_sock_close(relay.socket, false);
  relay.socket = -1;
  relay.ready = false;
  // The wait grows with each failure in a row: 3 s, 6 s, 9 s and so on, up to 30 s from the tenth.
  // registered sets the count back to 0.
  relay.retryAt = session.now + std::min(++relay.failures * RETRY_MS, MAX_RETRY_MS);
  // Has to be worked out before relayStatus is overwritten, since it compares the new reason with
  // the last one.
  const bool isNews = relay.failures == 1 || (relaySaid && session.relayStatus != why);
  session.relayStatus = why;
  if (isNews) session.inbox.push({nullptr, "RELAY", {}});
}

// Games are listed with "|" between these values.
std::string info(std::string_view text) {
  // clean takes out the TABs and line breaks that would split the INFO line; then "a|b" becomes
  // "a/b".
  std::string value = Net::clean(text);
  std::replace(value.begin(), value.end(), '|', '/');
  return value;
}

// NEVER stands for a refusal, a time-out and a lost connection alike.
enum class Through { NOT_YET, YES, NEVER };

Through isThrough(const Net::RelayRoom::Accept& accept, int64_t now) {
  try {
    if (const auto line = Net::line(accept.socket)) return *line == "OK" ? Through::YES : Through::NEVER;
    return now - accept.since <= ANSWER_MS ? Through::NOT_YET : Through::NEVER;
  } catch (const std::runtime_error&) {  // the joiner reads why from the relay
    return Through::NEVER;
  }
}

}  // namespace

void Net::pollRelay(Session& session) {
  // RelaySaid is caught before its base class, or a new reason from the relay would pass for one
  // more failed attempt and stay untold. A room that is already connected is kept even when
  // relayAddr has been emptied.
  try {
    if (session.relay.socket >= 0 || relaySocketAddr0()) keepRoom(session);
  } catch (const RelaySaid& e) {
    failed(session, e.what(), true);
  } catch (const std::runtime_error& e) {
    failed(session, e.what(), false);
  }
  acceptJoiners(session);
  // With YES the socket passes to connected, with NEVER it is closed here; either way the entry
  // goes. Nothing called from here may add to or remove from accepts while it is being walked.
  std::erase_if(session.relay.accepts, [&](const RelayRoom::Accept& accept) {
    const Through through = isThrough(accept, session.now);
    if (through == Through::YES) connected(session, accept.socket, true);
    if (through == Through::NEVER) kx_sock_close(accept.socket, false);
    return through != Through::NOT_YET;
  });
}

void Net::sendRelayInfo(Session& session) {
  if (!session.relay.ready) return;
  const auto flag = [](bool on) { return on ? "1" : "0"; };
  kx_sock_write(session.relay.socket,
                "INFO name=" + info(session.galaxyName) + "\thost=" + info(session.name) + "\tplayers=" +
                    std::to_string(session.players()) + "\tmax=" + std::to_string(session.maxPlayers) +
                    "\tproto=" + std::to_string(PROTOCOL_VERSION) + "\tmode=" + info(session.mode) +
                    "\tdedicated=0\tlocked=" + flag(!session.password.empty()) +
                    "\tauth=" + (session.online ? "online" : "offline") + "\tmap=0\n");
}

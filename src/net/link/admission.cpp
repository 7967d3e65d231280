#include "net/link/admission.h"

#include <algorithm>
#include <string>
#include <utility>

#include "net/link/account_check.h"
#include "net/link/fields.h"
#include "net/link/found_game.h"
#include "net/link/player_names.h"
#include "net/link/relay_room.h"
#include "net/link/session.h"
#include "platform/net/sockets.h"
#include "store/text.h"

namespace {

constexpr std::string_view NAMELESS = "Player";  // so the others call who never chose a name
constexpr int64_t CUT_OFF_MS = 10'000;
constexpr size_t REMEMBERED_ADDRESSES = 1000;

// Guessing gets slower: from the third wrong password in a row on, an address waits for each answer. Guests
// of a relay share its address, so there a few mistakes of one player don't cost the others much.
int64_t waitAfter(int before, const Net::Peer& peer) {
  constexpr int MISTAKES = 19;
  if (before < 2) return 0;
  if (peer.relayed) return before < MISTAKES ? 1000 : 10'000;
  return std::min(before - 1, 10) * 1000;
}

int64_t passwordWait(Net::Session& session, const Net::Peer& peer) {
  auto& wrong = session.wrongPasswords;
  if (wrong.size() >= REMEMBERED_ADDRESSES) wrong.clear();
  int& inARow = wrong[peer.address];
  return waitAfter(peer.rightPassword ? inARow : inARow++, peer);
}

// So does an address from which one new player after the other comes.
bool waitsForNewcomers(const Net::Session& session, const Net::Peer& peer) {
  const auto from = session.newcomers.find(peer.address);
  return from != session.newcomers.end() && session.now < from->second.nextAt;
}

void hello(Net::Session& session, const Net::PeerPtr& peer, std::string_view body) {
  auto fields = splitText(body, "\t");
  fields.resize(std::max<size_t>(fields.size(), 8));
  peer->name = fields[0].empty() ? NAMELESS : fields[0];
  peer->version = parseInt(fields[1], 1);
  peer->identity = trimmed(fields[3]);
  peer->species = std::clamp(parseInt(fields[4], 1), 0, 2);
  peer->spawnName = Net::spawnName(fields[5]);
  peer->allowNearby = fields[6] == "1";
  peer->canSetUp = trimmed(fields[7]) == "1";
  if (peer->version != PROTOCOL_VERSION) {
    peer->refuse("VERSION", std::to_string(PROTOCOL_VERSION));
    session.inbox.push({peer, "VERSION", {}});
    return;
  }
  peer->rightPassword = session.password.empty() || Net::shortText(fields[2]) == session.password;
  peer->judgedAt = session.password.empty() ? 0 : session.now + passwordWait(session, *peer);
  peer->standing = Net::Standing::GUESSED;
  Net::admit(session, peer);
}

// A player whose line was cut is back before the host has noticed: the old connection makes room.
void takeOver(Net::Session& session, const Net::Peer& peer) {
  if (peer.identity.empty()) return;
  const auto old = std::find_if(session.peers.begin(), session.peers.end(), [&](const Net::PeerPtr& other) {
    return other->identity == peer.identity && kx_sock_quiet_ms(other->sock) >= CUT_OFF_MS;
  });
  if (old != session.peers.end()) Net::lost(session, *old);
}

// Who has hung up is heard to the end first: it may be the same player, who is back already.
bool someoneLeaves(const Net::Session& session) {
  return std::any_of(session.peers.begin(), session.peers.end(), [](const Net::PeerPtr& peer) {
    return peer->open && kx_sock_state(peer->sock) == SockState::CLOSED;
  });
}

void letIn(Net::Session& session, const Net::PeerPtr& peer) {
  takeOver(session, *peer);
  const auto isTaken = [&](int seat) {
    return std::any_of(session.peers.begin(), session.peers.end(),
                       [seat](const Net::PeerPtr& other) { return other->open && other->seat == seat; });
  };
  int seat = 1;
  while (isTaken(seat)) ++seat;
  if (seat >= session.maxPlayers) return peer->refuse("FULL");
  peer->seat = seat;
  if (peer->name == NAMELESS) peer->name = Net::pname(seat, false);  // there may be several
  peer->standing = Net::Standing::SEATED;
  peer->keepAlive();
  session.peers.push_back(peer);
  session.inbox.push({peer, "HELLO", {}});
  Net::sendRelayInfo(session);
}

// What a player may say before the game session has welcomed them.
bool isEarly(std::string_view kind) { return kind == "VS_SETUP" || kind == "BYE"; }
// What only the connection itself says.
bool isNotice(std::string_view kind) {
  return kind == "GONE" || kind == "VERSION" || kind == "RELAY" || kind == "SEARCH";
}

}  // namespace

void Net::heardGuest(Session& session, Msg msg) {
  const PeerPtr& peer = msg.peer;
  if (msg.kind == "HELLO") {
    if (peer->standing != Standing::SILENT) return peer->closeAfterSend();
    hello(session, peer, msg.body);
  } else if (msg.kind == "AUTH") {
    if (peer->standing != Standing::ASKED) return peer->closeAfterSend();
    heardToken(*peer, msg.body);
  } else if (peer->standing == Standing::WELCOME ? !isNotice(msg.kind)
                                                 : peer->standing == Standing::SEATED && isEarly(msg.kind)) {
    session.inbox.push(std::move(msg));
  } else if (session.online && !peer->verified && peer->standing != Standing::SILENT) {
    peer->closeAfterSend();
  }
}

void Net::newcomer(Session& session, const Peer& peer) {
  constexpr int64_t LAPSE_MS = 600'000;
  if (session.newcomers.size() >= REMEMBERED_ADDRESSES) session.newcomers.clear();
  Session::Newcomers& from = session.newcomers[peer.address];
  if (session.now > from.nextAt + LAPSE_MS) from.inARow = 0;
  from.nextAt = session.now + waitAfter(++from.inARow, peer);
}

void Net::admit(Session& session, const PeerPtr& peer) {
  if (someoneLeaves(session)) return;
  if (peer->standing == Standing::GUESSED && session.now >= peer->judgedAt &&
      !waitsForNewcomers(session, *peer)) {
    if (!peer->rightPassword) return peer->refuse("WRONGPASS");
    session.wrongPasswords.erase(peer->address);
    if (!session.online) return letIn(session, peer);
    peer->standing = Standing::WAITING;
  }
  if (peer->standing == Standing::WAITING && prepareAccounts()) ask(*peer);
  if (peer->standing == Standing::CHECKED && isVerified(*peer)) letIn(session, peer);
}

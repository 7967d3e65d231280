/*
 * Brings a guest into a game: a socket is opened to the host or through a relay, then joinSocket
 * builds a session on it, installs it and sends HELLO. From then on pollGuest reads the host's
 * messages and heardHost deals with them, keeping the request for a token to itself and pushing
 * others to the inbox. The player's token waits in session.offer in the meantime. Frames are drawn
 * during each wait, so both joins look at the request again before they go on.
 */
#include "net/link/joining.h"

#include <algorithm>
#include <array>
#include <exception>
#include <optional>
#include <stdexcept>
#include <utility>

#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "net/link/secret_box.h"
#include "net/link/session.h"
#include "net/link/socket_owner.h"
#include "platform/platform.h"

namespace {

constexpr int64_t CONNECT_MS = 20'000, RELAY_MS = 28'000, AGREE_MS = 25'000;
constexpr int HEARD_A_FRAME = 100;
constexpr int TYPING_MS = 180'000;

std::shared_ptr<Net::Session> joinSocket(int socket, const FoundGame& game, const Net::JoinData& player) {
  const auto session = std::make_shared<Net::Session>(false, game.code, player.name);
  session->species = std::clamp(player.species, 0, 2);
  session->hostName = game.host;
  session->galaxyName = game.name;
  session->offer.token = player.token;
  // The time to agree runs from the greeting and not from the host's request, so these 25 seconds
  // cover both.
  session->offer.deadline = kx_time_uptime_ms() + AGREE_MS;
  session->hostPeer = std::make_shared<Net::Peer>(socket);
  session->hostPeer->seat = 0;
  session->hostPeer->name = game.host;
  kx_sock_frame_limit(socket, MAX_FRAME);
  Net::install(session);
  // The fields are told apart by their order alone, so an empty password or token of identity
  // still takes its place between two tabs.
  session->send("HELLO", Net::clean(player.name) + "\t" + std::to_string(PROTOCOL_VERSION) + "\t" +
                             Net::shortText(player.password) + "\t" + Net::clean(player.identity) + "\t" +
                             std::to_string(session->species) + "\t" + Net::clean(player.spawnName) + "\t" +
                             (player.allowNearby ? "1" : "0") + "\t1");
  return session;
}

std::string refusal(const std::string& line) {
  constexpr std::array<std::pair<std::string_view, std::string_view>, 4> REASONS = {{
      {"NOROOM", "Server offline or stopped"},
      {"TIMEOUT", "Host did not respond; server offline or relay connection lost"},
      {"FULL", "The game is full"},
      {"PRIVATE", "This relay does not allow public listing"},
  }};
  for (const auto& [word, reason] : REASONS) {
    if (line == word) return std::string(reason);
  }
  return "Relay unavailable: " + line;
}

// Token and key leave the offer before anything can fail, so a later call has none to send. AUTH
// goes out in any case, and its text is empty when the player said no, has no token or the
// encryption threw; trouble then keeps the reason of the last.
void sendToken(Net::Session& session, bool agreed) {
  Net::TokenOffer& offer = session.offer;
  const std::string token = std::exchange(offer.token, {}), key = std::exchange(offer.hostKey, {});
  std::string text;
  try {
    if (agreed && !token.empty()) text = MultiplayerAccountCrypto::protect(key, token);
  } catch (const std::exception& e) {
    offer.trouble = e.what();
  }
  session.send("AUTH", text);
}

}  // namespace

std::shared_ptr<Net::Session> Net::join(const FoundGame& game, const JoinData& player,
                                        const Request& request) {
  SocketOwner socket(dial(game.address, game.port));
  // A newer request ends the wait as well, so what came of it is read from the request and the
  // socket, not from the result of await.
  await([&] { return !request.current() || kx_sock_state(socket.get()) != SockState::OPENING; }, CONNECT_MS);
  if (!request.current()) return {};
  if (kx_sock_state(socket.get()) != SockState::OPEN)
    throw std::runtime_error(connectError(socket.get(), game.name));
  return joinSocket(socket.release(), game, player);
}

std::shared_ptr<Net::Session> Net::joinRelay(std::string_view relay, std::string_view room,
                                             const JoinData& player, const Request& request) {
  SocketOwner socket(relayDial(relay, "VNTRLR1 JOIN " + std::string(room)));
  std::optional<std::string> answer;
  // The request is looked at first, so no line is taken from the socket once the player wants
  // something else.
  await([&] { return !request.current() || (answer = line(socket.get())); }, RELAY_MS);
  if (!request.current()) return {};
  if (!answer) throw std::runtime_error("No answer from the relay server");
  if (*answer != "OK") throw std::runtime_error(refusal(*answer));
  // The relay answers with a bare OK, so general words stand in for the names of galaxy and host.
  FoundGame game;
  game.code = room;
  game.name = "the host's galaxy";
  game.host = "the host";
  const auto session = joinSocket(socket.release(), game, player);
  session->relay.address = relay;  // for those whom this player invites
  session->roomCode = room;
  return session;
}

void Net::pollGuest(Session& session) {
  const PeerPtr host = session.hostPeer;
  // The rest waits in the socket for the next frame, so a busy host can't hold up the drawing.
  for (int i = 0; host && i < HEARD_A_FRAME && !session.inbox.full(); ++i) {
    if (read(session, host) != Heard::MESSAGE) break;
  }
  // A question still open at the deadline counts as a no.
  if (session.asksForAccount() && session.now >= session.offer.deadline) session.answerAccount(false);
}

void Net::Session::answerAccount(bool agreed) {
  if (!asksForAccount()) return;
  if (!agreed) offer.trouble = "You didn't join: that game asks for your account";
  sendToken(*this, agreed);
}

void Net::heardHost(Session& session, Msg msg) {
  TokenOffer& offer = session.offer;
  if (msg.kind == "GONE") return;  // only the connection itself says that
  if (msg.kind == "AUTHREQ") {
    offer.hostKey = std::move(msg.body);
    // Without a token or a key there is nothing to ask the player, so the empty answer goes out at
    // once.
    if (offer.token.empty() || offer.hostKey.empty()) sendToken(session, false);
    return;
  }
  // The player gets the reason noted on this side, whatever text the host sent; it is empty when
  // none was noted.
  if (msg.kind == "ZEB_REQUIRED") msg.body = offer.trouble;
  // The longer silence is allowed until WELCOME sets it back.
  if (msg.kind == "OFFLINE_AUTHREQ") msg.peer->quietMs = TYPING_MS;
  if (msg.kind == "VS_SETUP") msg.peer->keepAlive();  // choosing may take longer than a host bears silence
  if (msg.kind == "WELCOME") {
    msg.peer->quietMs = Peer::QUIET_MS;
    msg.peer->keepAlive();
    // This also drops a token that the host never asked for.
    offer = {};
  }
  session.inbox.push(std::move(msg));
}

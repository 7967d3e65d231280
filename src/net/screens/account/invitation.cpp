/*
 * Turns the running game's room into a session id for a friend, and such an id back into a game to
 * join.
 */
#include "net/screens/account/invitation.h"

#include "net/link/join_codes.h"
#include "net/link/relay_line.h"
#include "net/link/session.h"
#include "sandbox/sim_view.h"

std::string Invitation::here(const SimView& sim) {
  const auto& net = Net::cur;
  if (!sim.session->live() || !net || !net->roomCode || net->players() >= net->maxPlayers) return {};
  const auto payload = SocialJoinSecret::encode(net->relay.address, *net->roomCode);
  // Either step of the encoding may fail, and the result is empty then, just as without a room.
  return payload ? ZebSessionId::encode(*payload).value_or("") : "";
}

std::optional<FoundGame> Invitation::game(std::string_view sessionId) {
  const auto payload = ZebSessionId::decode(sessionId);
  const auto secret = payload ? SocialJoinSecret::decode(*payload) : std::nullopt;
  if (!secret) return {};
  FoundGame game;
  game.name = "your friend's galaxy";
  game.code = game.room = secret->room;
  // A secret that names no relay means the one set in this program.
  game.relay = secret->relay.empty() ? Net::relayAddr : secret->relay;
  if (game.relay.empty()) return {};
  return game;
}

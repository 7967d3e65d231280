// What a host does for the players of a versus game, each of whom runs a civilization by itself.
#include <algorithm>
#include <utility>

#include "civ/rules/save/civ_name.h"
#include "civ/view/events/catastrophes.h"
#include "net/game/coop_host.h"
#include "net/game/versus/diplomacy.h"
#include "net/game/versus/recon.h"
#include "net/game/versus/vs_game.h"
#include "net/link/fields.h"
#include "net/link/player_names.h"
#include "platform/platform.h"
#include "sandbox/saves/players_away.h"
#include "store/text.h"

// Outside versus mode vs stays null, which most methods here check first. The callback hands news
// for the host's own player to heardOfPlayers, the same method that sorts such messages by kind
// for any player.
CoopHost::CoopHost(CivView& view, std::shared_ptr<Net::Session> session)
    : Coop(view, std::move(session)),
      vs(vsMode() ? std::make_unique<VsGame>(sim, *net,
                                             [this](std::string_view kind, const std::string& body) {
                                               heardOfPlayers(kind, body);
                                             })
                  : nullptr) {
  if (vs) vs->publishCivilizationNames();
}

// Defined here because destroying what vs holds needs the complete VsGame, which this file
// includes.
CoopHost::~CoopHost() = default;

std::set<int> CoopHost::homes() const { return vs ? vs->homes() : homesAway(sim); }

void CoopHost::save(SharedPreferences::Editor& edit, int slot) {
  if (vs) vs->write(edit, slot);
}

void CoopHost::leave() {
  if (vs) vs->persistNow();
  net->close();
}

// ---- a new player chooses how to begin

void CoopHost::askBeginning(Peer& peer) {
  // Milliseconds, so five minutes. The allowed silence is stretched to the same length and goes
  // back to normal once the answer is in.
  constexpr int TIME_TO_CHOOSE = 300'000;
  peer.setupDeadline = kx_time_uptime_ms() + TIME_TO_CHOOSE;
  peer.quietMs = TIME_TO_CHOOSE;  // older copies say nothing meanwhile
  peer.send("VS_SETUP", Net::clean(view.galaxy().name));
}

void CoopHost::beginning(const Net::Msg& msg) {
  Peer& peer = *msg.peer;
  // An answer counts only while a question is open, so a second one can't admit the peer again.
  // Clearing the deadline also keeps dropLate away from this peer.
  if (!peer.setupDeadline) return;
  peer.setupDeadline = 0;
  peer.quietMs = Peer::QUIET_MS;
  const auto fields = splitText(msg.body, "\t");
  // Clamped to the three species: 7 becomes 2.
  peer.species = std::clamp(parseInt(fields[0], peer.species), 0, 2);
  peer.spawnName = fields.size() > 1 ? Net::spawnName(fields[1]) : "";
  peer.allowNearby = fields.size() > 2 && trimmed(fields[2]) == "1";
  admit(msg.peer);
}

void CoopHost::dropLate(int64_t now) {
  // Goes through a copy of the list, so that it may change while peers are refused.
  for (const Net::PeerPtr& peer : std::vector(net->peers)) {
    if (!peer->setupDeadline || now < peer->setupDeadline) continue;
    peer->refuse("SETUP_LATE");
  }
}

// ---- what players tell

void CoopHost::ownState(const Net::Msg& msg) {
  if (vs) vs->receiveState(*msg.peer, msg.body);
}

void CoopHost::nearbyAllowed(const Net::Msg& msg) {
  if (vs && vs->forPeer(*msg.peer)) msg.peer->allowNearby = trimmed(msg.body) == "1";
}

void CoopHost::renamed(const Net::Msg& msg) {
  VsProfile* player = vs ? vs->forPeer(*msg.peer) : nullptr;
  if (!player) return;
  const bool done = vs->renameCiv(*player, msg.body);
  msg.peer->send("CIV_RENAME_RESULT", done ? "OK\t" + CivName::safe(msg.body) : "Invalid civilization name");
}

bool CoopHost::rename(std::string_view civilization) {
  VsProfile* own = vs ? vs->bySeat(0) : nullptr;
  if (!own || !vs->renameCiv(*own, civilization)) return false;
  if (sim.saveGame()) sim.toast("Civilization renamed");
  return true;
}

void CoopHost::requested(const VsRequest& request, const Net::Msg& msg) {
  VsProfile* from = vs ? vs->forPeer(*msg.peer) : nullptr;
  VsProfile* to = vs ? vs->bySeat(parseInt(msg.body, -1)) : nullptr;
  if (!from || !to) return;
  // A state still waiting is taken in first, so that the decision rests on what the player has
  // now, for example the credits for star charts.
  if (from->waits) vs->takeState(*from);
  request.decide(*vs, *from, *to);
}

// The host's own player is seat 0 and needs no message: the request is decided at once.
void CoopHost::ask(const VsRequest& request, int seat) {
  VsProfile *own = vs->bySeat(0), *other = vs->bySeat(seat);
  if (own && other) request.decide(*vs, *own, *other);
}

// ---- each frame

void CoopHost::versusFrame(int64_t now) {
  constexpr int64_t ROUND = 1000;
  if (!sim.game.civ) return;
  vs->frame(now);
  // The list is emptied before it is worked through, so whatever is found meanwhile waits for the
  // next frame.
  for (const PocketFound& found : std::exchange(vs->found, {})) view.catastrophes->happen(found);
  VsRecon::tick(*vs);
  // What stands above runs each frame, what follows at most once a second.
  if (now < vsRoundAt) return;
  vsRoundAt = now + ROUND;
  dropLate(now);
  vs->shareTerritory();
}

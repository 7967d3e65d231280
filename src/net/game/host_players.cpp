// Players come and go.
#include <algorithm>

#include "civ/view/hub/hub.h"
#include "net/game/coop_host.h"
#include "net/game/versus/vs_game.h"
#include "net/link/found_game.h"
#include "net/link/player_names.h"
#include "platform/platform.h"
#include "sandbox/saves/galaxy_state.h"
#include "sandbox/saves/players_away.h"
#include "store/text.h"
#include "ui/sfx.h"

void CoopHost::hello(const Net::Msg& msg) {
  Peer& peer = *msg.peer;
  peer.name = Net::shortText(peer.name);
  if (peer.name.empty()) peer.name = Net::pname(peer.seat, false);
  if (!sim.game.civ || !sim.game.galaxy) return peer.refuse("FULL");
  if (vs && peer.canSetUp && vs->isNew(peer)) return askBeginning(peer);
  admit(msg.peer);
}

// The galaxy as the guest builds it anew, and what has happened to it since.
std::string CoopHost::welcome(const Peer& peer) const {
  const Galaxy& g = view.galaxy();
  std::string text = std::to_string(peer.seat);
  const auto add = [&text](const std::string& field) { text += '\t' + field; };
  add(std::to_string(PROTOCOL_VERSION));
  add("0");  // no dedicated server
  add(net->mode);
  add(Net::clean(net->name));
  add(std::to_string(net->maxPlayers));
  text += '\n' + Net::clean(g.name);
  add(std::to_string(g.seed));
  for (const int value : {g.type, g.starCount, g.lifePercent, g.lanesAndHazard, g.version})
    add(std::to_string(value));
  add(numberText(sim.game.orbitRate));
  return text + '\n' + galState(sim.game);
}

std::vector<Session::Place> CoopHost::places() const {
  std::vector<Place> all{{0, view.shownSystem()}};
  for (const Net::PeerPtr& peer : net->peers)
    if (peer->standing == Net::Standing::WELCOME) all.push_back({peer->seat, peer->viewSystem});
  return all;
}

bool CoopHost::sameSide(int seat, int other) const {
  const VsProfile *const from = vs ? vs->bySeat(seat) : nullptr, *const to = vs ? vs->bySeat(other) : nullptr;
  return from && to && vs->faction(from->token).contains(to->token);
}

void CoopHost::admit(const Net::PeerPtr& guest) {
  Peer& peer = *guest;
  GuestRecord fresh;
  fresh.limits.swap(guests[peer.seat].limits);  // who comes again gains nothing by it
  guests[peer.seat] = std::move(fresh);
  VsProfile* const player = vs ? vs->join(guest) : nullptr;
  if (vs && !player) {
    const VsProfile* known = vs->byToken(peer.identity);
    return peer.refuse("FULL", known && known->connected() ? "STILL_HERE" : "");
  }
  peer.send("WELCOME", welcome(peer));
  peer.standing = Net::Standing::WELCOME;
  sendGalaxyTo(peer, (player ? *player->civ : view.civ()).homeSys);
  if (player) {
    sendGalaxy();  // the others shape the new home from worlds that it may have got just now
    vs->publishHomes();
  } else {  // of a versus game that was played here before
    peer.send("VS_HOMES", homesText(sim.store().getSharedPreferences(SaveSlots::STORE), sim.game.slotId));
  }
  sendSnapshot(peer, player ? player->civ->save() : snapshot());
  if (player) vs->welcome(*player);
  VantrelLog::log("INFO", "Multiplayer", peer.name + " joined (mode=" + net->mode + ")");
  sim.toast(peer.name + " joined your game");
  Sfx::play(Sfx::ORBIT);
  view.hub->event(peer.name + " joined the game");
  net->broadcast("EV", peer.name + " joined the game", &peer);
  net->publishRoster();
}

// Nothing more is heard of a refused guest, so a lost connection after its "BYE" isn't told again.
void CoopHost::gone(const Net::Msg& msg) {
  Peer& peer = *msg.peer;
  const bool played = peer.standing == Net::Standing::WELCOME;
  if (vs) vs->left(peer);
  peer.standing = Net::Standing::REFUSED;
  peer.closeAfterSend();
  std::erase(net->peers, msg.peer);
  guests[peer.seat].slowTime = {};  // its limits stay, for who comes next
  if (played) {
    const std::string text = peer.name + " left the game";
    VantrelLog::log("INFO", "Multiplayer", text);
    told(text);
    net->broadcast("EV", text);
  }
  net->publishRoster();
}

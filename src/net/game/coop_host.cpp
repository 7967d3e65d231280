/*
 * Keeps the guests told how the host's game stands. frame() runs the steps in order: who aims and
 * any change of time come first, then bodies and saved systems, and last the snapshot when it is
 * due. A change elsewhere does not send one itself; soon() moves snapshotAt forward and a later
 * frame sends it. In versus games the clock and the galaxy go out in place of a snapshot.
 */
#include "net/game/coop_host.h"

#include <algorithm>
#include <utility>

#include "civ/view/flight/flight.h"
#include "net/game/snapshot.h"
#include "net/game/versus/vs_game.h"
#include "platform/platform.h"
#include "sandbox/saves/galaxy_state.h"
#include "store/text.h"

namespace {

// Example: after a snapshot at 5000 the next is due at 6000. A change at 5030 moves it to 5100,
// and one at 5400 makes it overdue, so the next frame sends it.
constexpr int64_t SNAPSHOT_MS = 1000, SOON_MS = 100;

}  // namespace

void CoopHost::frame(int64_t now) {
  if (vs) versusFrame(now);
  if (!sim.game.civ || !sim.game.galaxy) return;
  // With no guest there is nobody to tell, and a slow time left from earlier must not carry over
  // to the next one.
  if (net->players() < 2) {
    slowTime = {};
    return;
  }
  tellWhoAims(now);
  // Catches a change of time that nobody announced, such as one by an event.
  if (!(time() == announced)) announceTime({});
  if (bodiesDue(now)) {
    sendShownBodies();
    // Loops over a copy, here and below, so that the list may change while messages are sent.
    for (const Net::PeerPtr& peer : std::vector(net->peers))
      if (peer->standing == Net::Standing::WELCOME) letArrive(peer->viewSystem);
  }
  for (const Net::PeerPtr& peer : std::vector(net->peers))
    if (peer->standing == Net::Standing::WELCOME) sendSavedSystems(*peer);
  if (now >= snapshotAt) sendSnapshots(now);
}

// ---- the civilization

// What a versus player's people report is for that player alone.
void CoopHost::share(std::string_view text) {
  if (!vs) net->broadcast("EV", worded(text));
}

// Several changes in a moment go out together.
void CoopHost::soon() { snapshotAt = std::min(snapshotAt, snapshotSent + SOON_MS); }

std::string CoopHost::snapshot() {
  // The text is made from the civilization, so flown craft have to be written back to it first.
  view.flight->syncCrafts();
  return snapshotText(view.civ());
}

void CoopHost::sendSnapshots(int64_t now) {
  snapshotAt = now + SNAPSHOT_MS;
  snapshotSent = now;
  if (vs) {
    net->broadcast("VS_CLOCK", std::to_string(sim.speedIndex) + (sim.paused ? "\t1\t" : "\t0\t") +
                                   numberText(sim.scene.time) + '\t' + numberText(sim.game.orbitRate) + '\t' +
                                   viewsText(views()));
    return sendGalaxy();
  }
  const std::string text = snapshot();
  for (const Net::PeerPtr& peer : std::vector(net->peers))
    if (peer->standing == Net::Standing::WELCOME) sendSnapshot(*peer, text);
  recent.add(text, now);
  sendGalaxy();
}

PlayersViews CoopHost::views() const {
  // Seat 0 is the host; a guest counts once it has a seat of its own.
  PlayersViews all{{0, view.shownSystem()}};
  for (const Net::PeerPtr& guest : net->peers)
    if (guest->open && guest->seat > 0) all[guest->seat] = guest->viewSystem;
  return all;
}

void CoopHost::sendSnapshot(Peer& peer, const std::string& text) {
  // The text is the same for all guests but the head is not: merged tells this guest which of its
  // own changes are already in the text.
  const SnapshotHead head{.merged = guests[peer.seat].merged,
                          .players = views(),
                          .speed = sim.speedIndex,
                          .paused = sim.paused,
                          .timeSeq = timeChanges,
                          .aiming = time().aiming,
                          .time = sim.scene.time,
                          .orbitRate = sim.game.orbitRate};
  peer.send("SNAP", head.text() + text);
}

// Its clock alone is no news, but bodies between the stars are.
void CoopHost::sendGalaxy() {
  const std::string state = galState(sim.game);
  // Drops the first line, which holds the clock, for the comparison alone; guests still get the
  // whole state.
  std::string changes = state.substr(state.find('\n') + 1);
  if (changes == sentGalaxy && sim.game.travellers.empty()) return;
  sentGalaxy = std::move(changes);
  net->broadcast("GAL", state);
}

// ---- time

bool CoopHost::slowed(bool aiming) const {
  const int64_t now = kx_time_uptime_ms();
  // Works on a copy, since asking must not change what is recorded about the host's aiming.
  SlowTime own = slowTime;
  own.aims(aiming, now);
  return own.slows(now) || std::ranges::any_of(net->peers, [&](const Net::PeerPtr& peer) {
           const auto guest = guests.find(peer->seat);
           return guest != guests.end() && guest->second.slowTime.slows(now);
         });
}

void CoopHost::aims(const Net::Msg& msg) {
  guests[msg.peer->seat].slowTime.aims(!vsMode() && trimmed(msg.body) == "1", kx_time_uptime_ms());
}

void CoopHost::tellWhoAims(int64_t now) {
  constexpr std::string_view TEXT = " is aiming · time runs slowly";
  slowTime.aims(sim.isAiming(), now);
  if (slowTime.tells(now)) net->broadcast("EV", net->name + std::string(TEXT));
  for (const Net::PeerPtr& peer : std::vector(net->peers)) {
    if (!guests[peer->seat].slowTime.tells(now)) continue;
    const std::string text = peer->name + std::string(TEXT);
    told(text);
    net->broadcast("EV", text, peer.get());
  }
}

// When nobody did it but an event, each guest is told its own seat: then no copy names a player.
void CoopHost::announceTime(std::optional<int> seat) {
  // Remembered first, so that the next frame does not announce the same change again.
  announced = time();
  ++timeChanges;
  // Speed 3, paused, as the 8th change and by seat 2, with nobody aiming, is sent as 3, 1, 8, 2, 0
  // between tabs.
  const std::string start = std::to_string(announced.speed) + (announced.paused ? "\t1\t" : "\t0\t") +
                            std::to_string(timeChanges) + '\t';
  for (const Net::PeerPtr& peer : net->peers)
    if (peer->standing == Net::Standing::WELCOME)
      peer->send("TIME",
                 start + std::to_string(seat.value_or(peer->seat)) + (announced.aiming ? "\t1" : "\t0"));
}

void CoopHost::timeWanted(const Net::Msg& msg) {
  const auto fields = splitText(trimmed(msg.body), "\t");
  int32_t speed;
  // In versus games a wish changes nothing; the answer repeats the time as it is, in the host's
  // name.
  if (vsMode()) return announceTime(0);
  if (fields.size() < 2 || !readInt(trimmed(fields[0]), speed)) return;
  const Time before = time();
  setTime(speed, trimmed(fields[1]) == "1");
  announceTime(msg.peer->seat);
  tellTime(msg.peer->name, before);
}

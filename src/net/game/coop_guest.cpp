/*
 * Plays on a copy and keeps the host informed: frame sends aiming, the bodies of a system that
 * this player flies, and the changes since the last report. In co-op those changes are a diff, in
 * a versus game the whole civilization. Time goes both ways, with a running number that tells old
 * news from new. Bodies that arrive go through take, which keeps, stores or shows them, depending
 * on whether play has started and which system is on show.
 */
#include "net/game/coop_guest.h"

#include <algorithm>
#include <utility>

#include "civ/view/flight/flight.h"
#include "platform/platform.h"
#include "sandbox/menus/world_load.h"
#include "sandbox/saves/body_line.h"
#include "store/text.h"

namespace {

constexpr int64_t CHANGES_MS = 500, SOON_MS = 100, WHOLE_MS = 2000;
constexpr int64_t OWN_TIME_MS = 2000;

}  // namespace

CoopGuest::CoopGuest(CivView& view, std::shared_ptr<Net::Session> net, bool typedPassword)
    : Coop(view, std::move(net)), typedPassword(typedPassword), bodies(view) {}

void CoopGuest::frame(int64_t now) {
  endReplay();
  if (!plays() || !sim.game.civ) return;
  if (const bool aims = sim.isAiming(); std::exchange(toldAim, aims) != aims) tell("AIM", aims ? "1" : "0");
  if (bodiesDue(now)) {
    const bool changed = std::exchange(abrupt, false);
    if (flies(view.shownSystem())) {
      SystemBodies own = shownBodies(false);
      // While time runs, the bodies go out at every turn; in a pause only after an abrupt change
      // or when their lines differ from the last ones sent.
      if (!sim.paused || changed || own.lines != sentBodies) tell("SYS", own.text());
      sentBodies = std::move(own.lines);
    }
  }
  if (now >= changesAt) sendChanges(true);
}

void CoopGuest::leave() {
  // Must come before the close, or the last changes would have no connection to go by.
  if (plays() && sim.game.joinedWorld) sendChanges(false);
  net->close();
  if (load) load->close();
}

void CoopGuest::end(const std::string& why) {
  sim.endSession();
  sim.toast(why);
}

void CoopGuest::backToTitle(const std::string& why) {
  sim.endSession();
  sim.openTitleMenu();
  sim.toast(why);
}

// ---- what the player changed

void CoopGuest::soon() {
  // Only ever brings the next send forward, and keeps 100 ms from the last one: sent at 1000 and
  // due at 1500, it becomes due at 1100.
  if (!vsMode()) changesAt = std::min(changesAt, changesSent + SOON_MS);
}

void CoopGuest::craftChanged(std::string_view name, bool gone) {
  if (!plays()) return;
  (gone ? copy.touched.removed : copy.touched.steered).emplace(name);
  soon();
}

// In co-op the lowest seat in a system is the one to report its bodies, so that two copies don't
// pull them about: seat 3 gives way to seat 1 there, but not to seat 4. In a versus game, or
// before play, any valid system counts as flown.
bool CoopGuest::flies(int system) const {
  if (!plays() || vsMode()) return system >= 0;
  return system >= 0 && std::ranges::none_of(players, [&](const auto& player) {
           return player.second == system && player.first < net->mySeat;
         });
}

Watch CoopGuest::watch() const {
  const int shown = view.shownSystem();
  const bool watched = std::ranges::any_of(
      players, [&](const auto& player) { return player.second == shown && player.first != net->mySeat; });
  return {shown, flies(shown), watched};
}

void CoopGuest::sendChanges(bool evenNone) {
  view.flight->syncCrafts();
  // A versus game sends the whole state whatever evenNone says.
  if (vsMode()) {
    changesSent = kx_time_uptime_ms();
    changesAt = changesSent + WHOLE_MS;
    return tell("VS_STATE", view.civ().save() + "charged\t" + std::to_string(charges) + '\n');
  }
  const Diff changes = tellChanges(copy, view.civ(), watch());
  if (evenNone || !changes.empty()) sendChanges(changes);
}

void CoopGuest::sendChanges(const Diff& changes) {
  changesSent = kx_time_uptime_ms();
  changesAt = changesSent + CHANGES_MS;
  tell("DIFF", diffText(changes, view.shownSystem()));
}

void CoopGuest::share(std::string_view text) {
  if (!vsMode()) tell("EV", net->playerName(net->mySeat) + ": " + worded(text));
}

// ---- time

// The shared clock is the host's to slow: on this copy alone, worlds would fall behind and jump.
bool CoopGuest::slowed(bool aiming) const { return plays() ? someoneAims || (vsMode() && aiming) : aiming; }

void CoopGuest::timeChanged() {
  if (!plays()) return;
  ownTimeUntil = kx_time_uptime_ms() + OWN_TIME_MS;
  pace.timeChanged();
  tell("TIME", std::to_string(sim.speedIndex) + (sim.paused ? "\t1" : "\t0"));
}

// The fields are speed, pause, number of the change, seat and aiming; the last two may be missing,
// and seat 0 then names the host. An unreadable number or an older change drops the whole message,
// while an equal number is still taken.
void CoopGuest::timeSet(const std::string& body) {
  const auto fields = splitText(trimmed(body), "\t");
  int32_t speed, change, seat = 0;
  if (fields.size() < 3 || !readInt(trimmed(fields[0]), speed) || !readInt(trimmed(fields[2]), change) ||
      (fields.size() > 3 && !readInt(trimmed(fields[3]), seat)) || change < timeChanges)
    return;
  timeChanges = change;
  ownTimeUntil = 0;
  someoneAims = fields.size() > 4 && trimmed(fields[4]) == "1";
  if (!plays()) return;  // the first snapshot tells it again
  const Time before = time();
  if (!setTime(speed, trimmed(fields[1]) == "1")) return;
  pace.timeChanged();
  bodies.timeChanged();
  if (seat != net->mySeat) tellTime(seat ? net->playerName(seat) : net->hostName, before);
}

// A snapshot that the host sent before it knew of this player's change doesn't undo it.
void CoopGuest::followTime(const SnapshotHead& head) {
  someoneAims = head.aiming;
  const int change = head.timeSeq.value_or(timeChanges);
  // With change 4 known and the player's own wish less than two seconds old, a head with 4 or with
  // no number is passed over, while 5 is followed at once. Aiming is taken over in either case.
  if (change <= timeChanges && kx_time_uptime_ms() < ownTimeUntil) return;
  timeChanges = std::max(timeChanges, change);
  if (!setTime(head.speed, head.paused)) return;
  pace.timeChanged();
  bodies.timeChanged();
}

// The host's word for this player's own place comes late, and a dedicated server has none.
std::vector<Session::Place> CoopGuest::places() const {
  std::map<int, int> all = players;
  all[net->mySeat] = view.shownSystem();
  if (net->dedicatedHost) all.erase(0);
  std::vector<Place> list;
  for (const auto& [seat, system] : all) list.push_back({seat, system});
  return list;
}

// ---- systems

void CoopGuest::systemEntered(int system) {
  bodies.clear();
  pace.systemEntered();
  // Emptied so that the new system's bodies are sent even in a pause.
  sentBodies.clear();
  arrived = true;
  tell("VIEW", std::to_string(system));
}

void CoopGuest::systemStored(int system) {
  if (!plays() || !flies(system)) return;
  if (const auto stored = SystemBodies::stored(*view.sysAt(system))) tell("SYS", stored->text());
}

// An older host passes over the message: there, nothing is harmed.
void CoopGuest::struck(const Body& by, const Body& world) {
  const int system = view.shownSystem();
  if (flies(system))
    tell("STRUCK", SystemBodies{.system = system, .lines = bodyLine(by) + '\n' + bodyLine(world)}.text());
}

// Before the start only the latest bodies of each system are kept. Another system's go into the
// game's store, and those of the shown one always reach receive, which runs ahead of the test for
// a snap.
void CoopGuest::take(SystemBodies&& theirs) {
  if (!started) {
    early[theirs.system] = std::move(theirs);
  } else if (theirs.system != view.shownSystem()) {
    theirs.store(sim.game);
    view.systemsStored();
  } else if (bodies.receive(theirs); theirs.snap) {
    view.flight->loseColonies();
  }
}

void CoopGuest::systemBodies(const std::string& body) {
  if (auto theirs = SystemBodies::read(body)) take(std::move(*theirs));
}

void CoopGuest::savedSystems(const std::string& body) {
  // Once play has started, a saved copy of the shown system is skipped, so that it can't move the
  // live bodies.
  for (SystemBodies& theirs : readSaved(body))
    if (!started || theirs.system != view.shownSystem()) take(std::move(theirs));
}

// What guests tell their host, and what the host makes of it.
#include <algorithm>
#include <array>

#include "civ/rules/events/payloads.h"
#include "civ/view/flight/drops.h"
#include "civ/view/flight/flight.h"
#include "net/game/coop_host.h"
#include "net/game/live_craft.h"
#include "net/game/versus/diplomacy.h"
#include "net/link/found_game.h"
#include "net/link/player_names.h"
#include "platform/platform.h"
#include "store/text.h"

// Chat gets the first chance at a message. After that come the check for guests who still choose,
// the flood limit and the versus requests, and only then the tables. A kind without a row in its
// table is dropped without an answer.
void CoopHost::hear(const Net::Msg& msg) {
  if (talk.hear(msg)) return;
  struct Row {
    std::string_view kind;
    void (CoopHost::*hear)(const Net::Msg&);
  };
  // These come without a peer, so their handlers must not touch msg.peer. The handlers of
  // FROM_GUESTS may, because hear picks that table only when there is a peer.
  static constexpr std::array NOTICES = {
      Row{"RELAY", &CoopHost::relayNews},
      Row{"SEARCH", &CoopHost::unfindable},
  };
  static constexpr std::array FROM_GUESTS = {
      Row{"VERSION", &CoopHost::otherVersion},
      Row{"HELLO", &CoopHost::hello},
      Row{"BYE", &CoopHost::gone},
      Row{"GONE", &CoopHost::gone},
      Row{"EV", &CoopHost::eventLine},
      Row{"POD", &CoopHost::pod},
      Row{"TIME", &CoopHost::timeWanted},
      Row{"AIM", &CoopHost::aims},
      Row{"SYS", &CoopHost::systemBodies},
      Row{"STRUCK", &CoopHost::struck},
      Row{"VIEW", &CoopHost::lookedAt},
      Row{"DIFF", &CoopHost::changes},
      Row{"DM_POST", &CoopHost::letter},
      Row{"DM_GET", &CoopHost::letter},
      Row{"VS_SETUP", &CoopHost::beginning},
      Row{"VS_STATE", &CoopHost::ownState},
      Row{"VS_NEARBY", &CoopHost::nearbyAllowed},
      Row{"CIV_RENAME", &CoopHost::renamed},
  };
  // Who still chooses how to begin takes no part.
  constexpr std::array<std::string_view, 3> WHILE_CHOOSING{"VS_SETUP", "BYE", "GONE"};
  if (msg.peer && msg.peer->setupDeadline &&
      std::ranges::find(WHILE_CHOOSING, msg.kind) == WHILE_CHOOSING.end())
    return;
  // This comes before both ways of dispatch, so versus requests are held back as well, and a
  // message over the limit costs no handler.
  if (msg.peer && floods(msg)) return;
  if (const VsRequest* request = msg.peer ? VsRequest::find(msg.kind) : nullptr)
    return requested(*request, msg);
  // The two arrays differ in length and so in type; as spans they can share one search.
  const std::span<const Row> rows = msg.peer ? std::span<const Row>(FROM_GUESTS) : NOTICES;
  const auto row = std::ranges::find(rows, msg.kind, &Row::kind);
  if (row != rows.end()) (this->*row->hear)(msg);
}

// What everybody hears of, or what costs the host more than the guest. The one too many is thrown away; other
// limits are in mayBeHeard, where it waits, and in checkPace, which refuses all that came with it.
bool CoopHost::floods(const Net::Msg& msg) {
  constexpr int LINES = 10, LINES_MS = 10'000;
  constexpr std::array<std::string_view, 2> OTHERS{"TIME", "CIV_RENAME"};
  const bool line = msg.kind == "EV";
  // Kinds that aren't limited here return before the map of limits is touched. A "DIFF" is among
  // them: what it brings is counted in checkPace instead.
  if (!line && !VsRequest::find(msg.kind) && std::ranges::find(OTHERS, msg.kind) == OTHERS.end())
    return false;
  // The count belongs to the seat and the kind, so a burst of "TIME" leaves the allowance for "EV"
  // as it was. Event lines may come 10 in 10,000 ms; the other kinds have ChatRelay::MOST_A_SECOND
  // in 1000 ms.
  return !guests[msg.peer->seat].limits[msg.kind].allows(
      kx_time_uptime_ms(), line ? LINES : ChatRelay::MOST_A_SECOND, line ? LINES_MS : 1000);
}

// ---- notices

void CoopHost::relayNews(const Net::Msg&) {
  // Trouble with the relay is told before a room code is looked at. With neither a status nor a
  // code, the player sees nothing.
  if (!net->relayStatus.empty())
    sim.toast("Relay server: " + net->relayStatus + " · retrying");
  else if (net->roomCode)
    sim.toast(std::string("Friends on any network can join now") +
              (net->publicRoom ? " · listed in Servers" : "") + " · your code is in " + codePlace());
}

void CoopHost::unfindable(const Net::Msg& msg) { sim.toast(msg.body); }

void CoopHost::otherVersion(const Net::Msg& msg) {
  sim.toast(msg.peer->version < PROTOCOL_VERSION
                ? "Your friend needs to update"
                : "A friend with a newer version tried to join · update the app to play together");
}

// ---- the game

// Whoever tells it can't speak for somebody else.
void CoopHost::eventLine(const Net::Msg& msg) {
  // The cut comes before the name is put in front, so a long text can't push the name out, and the
  // result may exceed 512 units by that name. From Ann, "Ann: hi" stays as it is, while "Bob: hi"
  // becomes "Ann: Bob: hi".
  constexpr size_t LONGEST = 512;
  const std::string name = net->playerName(msg.peer->seat) + ": ";
  std::string text(trimmed(utf16Prefix(Net::clean(msg.body), LONGEST)));
  if (!text.starts_with(name)) text = name + text;
  told(text);
  net->broadcast("EV", text, msg.peer.get());
}

// Only a drop in the system that the sender last said it looks at is shown. What goes on to others
// is written anew from the parsed drop, not copied from the message.
void CoopHost::pod(const Net::Msg& msg) {
  const auto event = Payload::read(msg.body);
  const auto* drop = event ? std::get_if<Payload::Drop>(&*event) : nullptr;
  if (!drop || drop->sys != msg.peer->viewSystem || !sim.game.civ) return;
  view.drops->show(*drop);
  net->broadcast("SEV", Payload::text(*drop), msg.peer.get());
}

// The system looked at is noted before the merge, so it counts even if the changes are refused. In
// versus mode nothing is merged here.
void CoopHost::changes(const Net::Msg& msg) {
  if (vsMode() || !sim.game.civ) return;
  const int system = sysOf(msg.body);
  msg.peer->viewSystem = inGalaxy(system) ? system : -1;
  // receiveDiff compares with what civ.save() writes. Without this step the records would lack
  // where craft have flown since, and the merge would work from old positions.
  view.flight->syncCrafts();
  const Received received = receiveDiff(view.civ(), guests[msg.peer->seat], recent, msg.body);
  followRecords(view, true);
  if (!received.refusal.empty()) msg.peer->send("EV", received.refusal);
  // A refusal asks for a snapshot too, because the sender still shows changes that the host didn't
  // take.
  if (received.urgent || !received.refusal.empty()) soon();
}

// Private messages are kept by dedicated servers only.
void CoopHost::letter(const Net::Msg& msg) {
  constexpr size_t LONGEST = 4096;
  // The first reason that fits is told: a guest who isn't signed in hears of that even when the
  // text is also too long. The last branch makes every outcome an error.
  const std::string_view error =
      !msg.peer->verified || msg.peer->identity.empty() ? "Sign in with Zembrel first"
      : utf16Length(msg.body) > LONGEST                 ? "Conversation request too large"
                                                        : "Private messaging requires a dedicated server";
  // The texts above are constants without quotes or backslashes, so they need no escaping in JSON.
  msg.peer->send("DM_RESULT", "{\"error\":\"" + std::string(error) + "\"}");
}

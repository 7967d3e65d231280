// What a host tells its guests.
#include <algorithm>
#include <array>
#include <utility>

#include "civ/rules/events/payloads.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/events/news.h"
#include "civ/view/flight/drops.h"
#include "net/game/coop_guest.h"
#include "net/link/fields.h"
#include "net/link/found_game.h"
#include "net/link/player_names.h"
#include "net/link/secret_box.h"
#include "platform/platform.h"
#include "ui/text_prompt.h"

// Turns what the host sends into calls on this guest. The talk object has the first look at a
// message, then come the roster, a table from kinds to methods, news of players once the guest
// plays, and at last refused, which ends the visit or ignores the kind. Joining goes through
// passwordWanted, where a server has accounts, and welcomed, which keeps the host's world text and
// starts the building of the galaxy. Events come in runs: the first sends the player's own
// changes, and the next message of another kind closes the run before anything else is done with
// it.
void CoopGuest::hear(const Net::Msg& msg) {
  if (msg.kind != "SEV") endReplay();
  struct Row {
    std::string_view kind;
    void (CoopGuest::*hear)(const std::string& body);
  };
  static constexpr std::array ROWS = {
      Row{"WELCOME", &CoopGuest::welcomed},
      Row{"SNAP", &CoopGuest::snapshot},
      Row{"GAL", &CoopGuest::galaxy},
      Row{"TIME", &CoopGuest::timeSet},
      Row{"SYS", &CoopGuest::systemBodies},
      Row{"SAVED", &CoopGuest::savedSystems},
      Row{"SEV", &CoopGuest::event},
      Row{"EV", &CoopGuest::told},
      Row{"POCKET", &CoopGuest::pocketFound},
      Row{"OP_TERR", &CoopGuest::allTerritory},
      Row{"FOG_STATE", &CoopGuest::fogSet},
      Row{"OFFLINE_AUTHREQ", &CoopGuest::passwordWanted},
      Row{"VS_SETUP", &CoopGuest::beginningWanted},
      Row{"VS_CLOCK", &CoopGuest::clock},
      Row{"VS_HOMES", &CoopGuest::homesTold},
      Row{"CIV_RENAME_RESULT", &CoopGuest::renamed},
      Row{"CHEAT_RES", &CoopGuest::granted},
  };
  if (talk.hear(msg)) return;
  if (msg.kind == "ROSTER") return net->receiveRoster(msg.body);
  const auto row = std::ranges::find(ROWS, msg.kind, &Row::kind);
  if (row != ROWS.end()) return (this->*row->hear)(msg.body);
  if (plays() && heardOfPlayers(msg.kind, msg.body)) return;
  refused(msg.kind, msg.body);
}

// When the host fell behind or this copy did, only the newest state of a kind counts.
void CoopGuest::skipStale(std::deque<Net::Msg>& messages) const {
  if (!started || messages.size() < 2) return;
  std::vector<std::string> seen;  // later in the queue
  // Goes from the newest message to the oldest, so the first one met of a state is the one that
  // stays. Erasing at i moves only messages behind it, which are done with, and the indices still
  // to come stay right. SNAP, SYS 4, SNAP, SYS 4 shrinks to its last two.
  for (size_t i = messages.size(); i-- > 0;) {
    const Net::Msg& msg = messages[i];
    std::string state;
    if (msg.kind == "SNAP") state = msg.kind;
    if (const size_t end = msg.body.find('\n'); msg.kind == "SYS" && end != std::string::npos) {
      const auto head = splitText(std::string_view(msg.body).substr(0, end), "\t");
      // Bodies are told apart by the first field, so news of 4 doesn't push out news of 7. With a
      // 1 in the third field the state stays empty: such a message isn't dropped, and it makes no
      // older one stale.
      if (head.size() < 3 || trimmed(head[2]) != "1") state = std::string(trimmed(head[0]));
    }
    if (state.empty()) continue;
    if (std::ranges::find(seen, state) != seen.end())
      messages.erase(messages.begin() + ptrdiff_t(i));
    else
      seen.push_back(std::move(state));
  }
}

// ---- joining

void CoopGuest::welcomed(const std::string& body) {
  const size_t line = body.find('\n');
  const auto fields = splitText(std::string_view(body).substr(0, line), "\t");
  // Checked before the missing line end, so that a host of another version is met with the advice
  // to update even if its welcome has another form.
  if (fields.size() < 2 || parseInt(fields[1], 0) != PROTOCOL_VERSION)
    return end("Your friend needs to update");
  const auto seat = Net::seatIn(fields[0]);
  if (!seat || line == std::string::npos) return end("Couldn't open the host's galaxy");
  // Fields past the end read as empty. A short line thus means a friend's game in co-op, and
  // leaves the host's name and the number of seats as they were.
  const auto field = [&fields](size_t at) {
    return at < fields.size() ? trimmed(fields[at]) : std::string_view();
  };
  net->mySeat = *seat;
  net->dedicatedHost = field(2) == "1";
  net->mode = field(3) == "vs" ? "vs" : "coop";
  if (net->dedicatedHost)
    net->hostName = "the server";
  else if (!field(4).empty())
    net->hostName = Net::shortText(field(4));
  const auto [least, most] =
      net->dedicatedHost ? std::pair(1, Net::LAST_SEAT) : std::pair(Net::LEAST_PLAYERS, Net::MOST_PLAYERS);
  if (int32_t seats; readInt(field(5), seats) && seats >= least && seats <= most) net->maxPlayers = seats;
  // A second welcome renews what the session knows, but the galaxy isn't built twice.
  if (started || load) return;
  world = body.substr(line + 1);
  if (const std::string why = buildGalaxy(); !why.empty()) end(why);
}

// Kinds that are neither handled here nor listed in ENDS fall through without effect, so a message
// this guest doesn't know can't end its game.
void CoopGuest::refused(std::string_view kind, const std::string& body) {
  struct Row {
    std::string_view kind, text;
  };
  static constexpr std::array ENDS = {
      Row{"SETUP_LATE",
          "You took too long to choose, so your place was given up. Join again when you're ready"},
      Row{"ZEB_REQUIRED", "Online Mode: a signed-in Zembrel account is required"},
      Row{"ZEB_INVALID", "Zembrel sign-in was rejected or expired; sign in again"},
      Row{"AUTH_UNAVAILABLE",
          "Online Mode: server cannot reach Zembrel verification. Ask the host to check public DNS/HTTPS."},
      Row{"OFFLINE_BAD_PASSWORD", "Offline account password incorrect, locked, or registration failed"},
      Row{"OFFLINE_INVALID_NAME", "Offline usernames must be 3-24 letters, digits or underscores"},
  };
  if (kind == "BYE") return backToTitle("Host stopped the server. Multiplayer save remains with the host");
  if (kind == "GONE")
    return backToTitle("Server or relay offline: disconnected. Your galaxy is saved only by the host");
  if (kind == "FULL")
    return end(started                ? "The host closed the game"
               : body == "STILL_HERE" ? "You're still in that game from before. Try again in half a minute"
                                      : "That server is full");
  if (kind == "WRONGPASS") {
    // The attempt is ended first and the password asked for afterwards, if askPassword is set at
    // all.
    end(typedPassword ? "Wrong password for that game" : "That game needs a password");
    return askPassword ? askPassword() : void();
  }
  // The body is the host's version. If ours were 12, an 11 would ask the friend to update and a 13
  // would ask this player; what isn't a number reads as 0 and counts as older.
  if (kind == "VERSION")
    return end(parseInt(body, 0) < PROTOCOL_VERSION
                   ? "Your friend needs to update"
                   : "Your friend has a newer version · update the app to join");
  const auto row = std::ranges::find(ENDS, kind, &Row::kind);
  if (row != ENDS.end()) end(kind == "ZEB_REQUIRED" && !body.empty() ? body : std::string(row->text));
}

// A dedicated server has accounts of its own. Its question counts only at the door, and once.
void CoopGuest::passwordWanted(const std::string& body) {
  if (load || started || sim.screens.find<TextPrompt>()) return;
  const size_t tab = body.find('\t');
  // Without a tab there is no key to protect a password with, so the answer goes out bare and no
  // prompt opens.
  if (tab == std::string::npos) return net->send("OFFLINE_AUTH");
  const bool isNew = body.substr(0, tab) == "register";
  // The prompt's callbacks may outlast the session. They hold it weakly, so they neither keep it
  // open nor send anything once it is gone.
  const std::weak_ptr<Net::Session> session = net;
  const auto answer = [session, key = body.substr(tab + 1)](std::string password) {
    std::string secret;
    try {
      // A cancelled prompt, an empty password and a failed encryption all leave the secret empty,
      // and the answer is sent all the same.
      if (!password.empty()) secret = MultiplayerAccountCrypto::protectSecret(key, password);
    } catch (const std::exception& e) {
      Log::w("VantrelCoop", "the password can't be sent", e.what());
    }
    std::ranges::fill(password, '\0');
    if (const auto open = session.lock()) open->send("OFFLINE_AUTH", secret);
  };
  SimView& view = sim;
  const auto ask = [&view](std::string title, std::function<void(const std::string&)> reply,
                           std::function<void()> cancelled) {
    view.host->openPrompt(
        {std::move(title), {}, PromptRequest::PASSWORD, std::move(reply), std::move(cancelled)});
  };
  const auto refuse = [answer] { answer({}); };  // or the server waits for minutes
  ask(
      isNew ? "Create this server's offline password (8+ characters)"
            : "Enter this server's offline account password",
      [&view, ask, isNew, answer, refuse](const std::string& password) {
        // Only a new account's password is typed twice. An empty one is passed on at once, as
        // there is nothing to confirm.
        if (!isNew || password.empty()) return answer(password);
        ask(
            "Confirm your new server password",
            [&view, answer, password](const std::string& again) {
              if (again == password) return answer(password);
              view.toast("Passwords did not match. Reconnect to try again.");
              answer({});
            },
            refuse);
      },
      refuse);
}

// ---- events

// What events do to the civilization here isn't the player's doing. A moment brings several, which are told
// apart from it together: in a large civilization that takes longer than an event.
void CoopGuest::event(const std::string& body) {
  if (!plays() || !sim.game.civ) return;
  const auto event = Payload::read(body);
  // A drop is only shown. It returns before the flag is set, so it opens no run, nor does it close
  // one that is open.
  if (const auto* drop = event ? std::get_if<Payload::Drop>(&*event) : nullptr)
    return view.drops->show(*drop);
  // The exchange lets only the first event of a run send the player's changes, which must be told
  // before disregardChanges. Three events and a snapshot make one sending before the first event
  // and one disregardChanges before the snapshot. In VS the flag stays false, and endReplay has
  // nothing to do.
  if (!vsMode() && !std::exchange(replaying, true)) sendChanges(false);
  view.replay(body);
}

// Must run before a snapshot is taken over or changes are told again, or the effects of the
// replayed events would go out as the player's doing.
void CoopGuest::endReplay() {
  if (std::exchange(replaying, false) && sim.game.civ) disregardChanges(copy, view.civ());
}

void CoopGuest::pocketFound(const std::string& body) {
  int32_t index;
  if (!plays() || !sim.game.civ || !readInt(trimmed(body), index)) return;
  view.news->forAll([&] { view.catastrophes->happen(PocketFound{index}); });
  // Comes after the event was played, so that the stars are renewed from the galaxy as the event
  // left it.
  sim.game.stars.renew(*sim.game.galaxy);
}

// ---- territories

void CoopGuest::allTerritory(const std::string& body) {
  constexpr std::string_view ALLOWED = "OP\t1\n";
  if (!net->dedicatedHost || vsMode()) return;
  // Anything but this exact beginning withdraws the view and hands on an empty text; with it, only
  // what follows the first line is handed on.
  seesAllTerritory = body.starts_with(ALLOWED);
  territories(seesAllTerritory ? body.substr(ALLOWED.size()) : std::string());
}

// Sets the same seesAllTerritory as allTerritory does, so the later message decides. A missing
// second field counts as no.
void CoopGuest::fogSet(const std::string& body) {
  if (!net->dedicatedHost) return;
  const auto fields = splitText(body, "\t");
  hidesTerritory = trimmed(fields[0]) == "1";
  seesAllTerritory = fields.size() > 1 && trimmed(fields[1]) == "1";
}

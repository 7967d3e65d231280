/*
 * Starts, joins and ends shared games, and keeps the running one in sim.session as a CoopHost or a
 * CoopGuest. A typed code becomes a FoundGame: at once for a relay room or an address, after a
 * search on the Wi-Fi for four digits. Both ways meet in the join that takes a FoundGame, which
 * sees to the password, leaves the current game and connects in a job. Jobs carry a Net::Request,
 * which tells whether their result is still wanted.
 */
#include "net/game/shared_games.h"

#include <algorithm>
#include <exception>
#include <memory>

#include "net/game/coop_guest.h"
#include "net/game/coop_host.h"
#include "net/link/join_codes.h"
#include "net/link/local_search.h"
#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "platform/platform.h"
#include "sandbox/menus/title.h"
#include "store/text.h"

namespace {

// Somebody else's world isn't played on without them. False: the player stays, and has been told why.
bool depart(SimView& sim) {
  // A failed save holds the player back only where the saves are their own, not in somebody else's
  // world.
  if (!sim.saveGame() && sim.ownsSaves()) return false;
  const bool inIt = sim.game.joinedWorld && !sim.screens.find<TitleMenu>();
  sim.endSession();
  if (inIt) sim.openTitleMenu();
  return true;
}

// Returns to join with the password filled in. For a locked game an empty entry asks once more,
// since join checks it again.
void askPassword(CivView& view, const FoundGame& game, Net::JoinData player) {
  view.sim.host->editPassword("Password for " + (game.name.empty() ? "that game" : game.name),
                              [&view, game, player](const std::string& typed) mutable {
                                player.password = trimmed(typed);
                                SharedGames::join(view, game, player);
                              });
}

// In a job: the player may want something else by now.
void connect(CivView& view, const FoundGame& game, const Net::JoinData& player, const Net::Request& request) {
  const bool listed = !game.relay.empty();
  try {
    const auto net =
        listed ? Net::joinRelay(game.relay, game.room, player, request) : Net::join(game, player, request);
    if (!net) return;
    if (!game.name.empty()) net->galaxyName = game.name;
    // An attempt that fails or brings no connection doesn't get this far and leaves sim.session
    // alone.
    view.sim.endSession();
    const auto guest = std::make_shared<CoopGuest>(view, net, !player.password.empty());
    // Keeps the game and the player's data, so that another try needs nothing but a new password.
    guest->askPassword = [&view, game, player] { askPassword(view, game, player); };
    view.sim.session = guest;
  } catch (const std::exception& e) {
    Log::w("Net", "joining failed", e.what());
    // The failure is logged in any case, but a player who has moved on isn't bothered with it.
    if (!request.current()) return;
    view.sim.toast(listed ? e.what()
                          : "Couldn't connect to " + game.name + ". Check you're on the same Wi-Fi");
  }
}

void search(CivView& view, const std::string& code, const Net::JoinData& player) {
  if (!depart(view.sim)) return;
  view.sim.toast("Looking for that game on this Wi-Fi...");
  Net::addJob("net-find", [&view, code, player, request = Net::Request()] {
    constexpr int64_t SEARCH_MS = 5000;
    const auto found = Net::find(code, SEARCH_MS);
    // The search can take five seconds, in which the player may have turned to something else.
    if (!request.current()) return;
    if (found.empty())
      view.sim.toast("No game with that code found. Both phones need to be on the same Wi-Fi");
    else
      SharedGames::join(view, found.front(), player);
  });
}

}  // namespace

void SharedGames::host(CivView& view, const std::string& playerName, const Net::HostOptions& options) {
  SimView& sim = view.sim;
  if (!sim.game.civ || !sim.game.galaxy) return;
  sim.endSession();
  try {
    Net::HostOptions chosen = options;
    // The open civilization decides the species, whatever the options say.
    chosen.species = view.civ().species;
    const auto net = Net::startHost(playerName, view.galaxy().name, chosen);
    view.civ().craftTag.clear();
    sim.session = std::make_shared<CoopHost>(view, net);
    sim.toast(std::string("Hosting ") + (net->mode == "vs" ? "VS." : "Co-op") +
              (net->password.empty() ? "" : " · password on") + " · your code is in " +
              (net->mode == "vs" ? "Menu > Players & Alliances" : "Menu > Players"));
  } catch (const std::exception& e) {
    Log::w("Net", "hosting failed", e.what());
    sim.toast("Couldn't start hosting on this network");
  }
}

void SharedGames::join(CivView& view, std::string_view typed, const Net::JoinData& player) {
  const std::string code(trimmed(typed));
  // Tested before the other kinds, so four digits mean a search on this network: "0427" is
  // searched for, while "427" and "04a7" go on to the checks below.
  if (code.size() == 4 && std::ranges::all_of(code, [](char c) { return c >= '0' && c <= '9'; }))
    return search(view, code, player);
  FoundGame game;
  game.code = upper(code);
  game.host = "the host";
  if (JoinCodes::isRelayCode(code)) {
    // The code gives only the room; the relay's address comes from this player's own setting.
    if (!Net::relaySocketAddr0())
      return view.sim.toast(
          "Set the relay server first (Multiplayer > Relay server), the same one the host uses");
    game.relay = Net::relayAddr;
    game.room = JoinCodes::relayCodeOf(code);
  } else if (const auto address = JoinCodes::directAddress(code)) {
    game.name = "the host's galaxy";
    game.address = address->host;
    game.port = address->port;
  } else {
    return view.sim.toast("That isn't a code. Anyone in the game finds it in Menu > Players");
  }
  join(view, game, player);
}

void SharedGames::join(CivView& view, const FoundGame& game, const Net::JoinData& player) {
  // What can stop the join is checked before depart, so a missing token or password doesn't cost
  // the player the running game.
  if (game.online && trimmed(player.token).empty())
    return view.sim.toast("This server is Online Mode: sign into Zembrel before joining");
  if (game.locked && player.password.empty()) return askPassword(view, game, player);
  if (!depart(view.sim)) return;
  const std::string note = "Joining " + (game.name.empty() ? "the game" : game.name) + "...";
  view.sim.toast(note);
  Net::addJob("net-join", [&view, game, player, note, request = Net::Request()] {
    underWay = note;
    connect(view, game, player, request);
    // Reached after a failed attempt too, as connect catches standard exceptions itself.
    underWay.clear();
  });
}

// Sends three fields split by tabs: the species as a number, the cleaned name, and 1 or 0 for
// friends nearby. Without a connection nothing is sent.
void SharedGames::begin(int species, std::string_view nearFriend, bool friendsNearby) {
  if (Net::cur)
    Net::cur->send("VS_SETUP",
                   std::to_string(species) + '\t' + Net::clean(nearFriend) + (friendsNearby ? "\t1" : "\t0"));
}

void SharedGames::leave(CivView& view) {
  SimView& sim = view.sim;
  if (sim.session->status().empty()) return;  // alone
  // Read before the session ends, since the message at the end depends on which side the player
  // was on.
  const bool joined = sim.game.joinedWorld;
  sim.saveGame();
  sim.endSession();
  sim.openTitleMenu();
  sim.toast(joined ? "Disconnected. Only the host keeps the multiplayer save"
                   : "Stopped hosting. The host's galaxy is saved");
}

/*
 * Fills the pages for playing together and carries out their rows. Settings are read anew at each
 * fill, so a row shows a change without being told of it. Hosting goes through mayHost() first,
 * then a galaxy is created or opened, and only then does OnlineScreens::host() offer it to others.
 * What the player types arrives later through closures that hold OnlineScreens or its settings and
 * not the page.
 */
#include "net/screens/multiplayer_menu.h"

#include <algorithm>
#include <string>

#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "net/screens/relays_menu.h"
#include "net/screens/servers_menu.h"
#include "sandbox/menus/create_page.h"
#include "sandbox/menus/online_commands.h"
#include "store/text.h"

void MultiplayerMenu::fill(Column& column) {
  const OnlineSettings& set = online.settings;
  const std::string relay = set.relay();
  column.add(Cmd::HOST_GAME, "Host a game", "Friends anywhere join with your online code", Icon::GALAXY,
             true);
  column.add(Cmd::JOIN_CODE, "Join a host", "Type the host's online code (or Wi-Fi 4-digit code)",
             Icon::SYSTEM);
  column.add(Cmd::SERVERS, "Servers", "Browse public games, dedicated servers and this Wi-Fi", Icon::PLANET);
  column.add(Cmd::RELAY_SERVER, "Relay server",
             relay.empty() ? "Not set · needed for mobile data and strict networks" : relay, Icon::GALAXY);
  column.add(
      Cmd::RELAYS, "Browse relays",
      "Manage " + std::to_string(set.relays().size()) + " selected relays (+/-), or add a private relay",
      Icon::PLANET);
  // A signed-in account brings its own name, so this row is left out then; rows() must make the
  // same choice.
  if (online.accountName().empty())
    column.add(Cmd::PLAYER_NAME, "Player name: " + set.playerName(), "What the others call you",
               Icon::SYSTEM);
  column.add(Cmd::PAGE_BACK, "Back", {}, Icon::CROSS);
}

bool MultiplayerMenu::command(int id) {
  switch (id) {
    case Cmd::HOST_GAME: sim.screens.open<HostMenu>(online); return true;
    case Cmd::JOIN_CODE:
      sim.host->editText("Host's code (like ABC-DEF), or 4 digits on the same Wi-Fi", {},
                         [&online = online](const std::string& code) { online.join(code); });
      return true;
    case Cmd::SERVERS:
      // The page opens before the search starts, as the results come in later.
      sim.screens.open<ServersMenu>(online);
      online.findServers();
      return true;
    case Cmd::RELAY_SERVER: askRelay(); return true;
    case Cmd::RELAYS:
      sim.screens.open<RelaysMenu>(online);
      online.fetchRelays();
      return true;
    case Cmd::PLAYER_NAME: askName(); return true;
    default: return OnlineMenu::command(id);
  }
}

void MultiplayerMenu::askRelay() {
  sim.host->editText(
      "Relay server address (like relay.example.com or 203.0.113.5:47620). Leave empty to turn it off",
      online.settings.relay(), [&online = online](const std::string& typed) {
        // The address that setRelay returns is used, not the text as typed, and the message is
        // chosen by it: an empty one means that the relay is off.
        Net::relayAddr = online.settings.setRelay(typed);
        online.sim.toast(Net::relayAddr.empty()
                             ? "Relay server off · online play uses your router (works on most home Wi-Fi)"
                             : "Relay server set to " + Net::relayAddr +
                                   " · host and join codes now work on any network");
      });
}

void MultiplayerMenu::askName() {
  sim.host->editText("Player name (up to 32 characters)", online.settings.playerName(),
                     [&set = online.settings](const std::string& typed) { set.setPlayerName(typed); });
}

// ---- hosting

// The galaxy that others are to join.
class HostedGalaxyPage : public CreatePage {
 public:
  explicit HostedGalaxyPage(OnlineScreens& online) : CreatePage(online.sim), online(online) {}

  bool command(int id) override {
    // Asked before anything is created, so that nobody makes a galaxy that can't be hosted.
    // mayHost() has told the player why, so the command counts as handled.
    if (id == Cmd::CREATE_GALAXY && !online.mayHost()) return true;
    const bool done = CreatePage::command(id);
    // The page being over after the command is the sign that the new galaxy is open; otherwise the
    // game still running would be offered to others.
    if (id == Cmd::CREATE_GALAXY && over()) online.host();  // it stays when the open game can't be left
    return done;
  }

 private:
  OnlineScreens& online;
};

// The last one played that has a civilization, else the newest.
const SaveSlot* HostMenu::saved() const {
  const auto fits = [](const SaveSlot& slot) {
    // Left out are slots that can't be read, creative ones, and those that need an upgrade first.
    return slot.readable && !slot.creative && !slot.needsUpgrade;
  };
  // The store gives -1 when no slot was played yet, and a slot may have been deleted since, so the
  // result is tested before use.
  const SaveSlot* last =
      sim.saves.byId(sim.store().getSharedPreferences(SaveSlots::STORE).getInt("lastSlot", -1));
  if (last && fits(*last)) return last;
  // Takes the first that fits, so this is the newest only as long as the slots are kept with the
  // newest first.
  const auto newest = std::ranges::find_if(sim.saves.slots, fits);
  // Points into the list of slots and lasts only until that changes, which is why fill() and
  // command() each ask anew.
  return newest == sim.saves.slots.end() ? nullptr : &*newest;
}

void HostMenu::fill(Column& column) {
  const OnlineSettings& set = online.settings;
  const SaveSlot* slot = saved();
  column.add(Cmd::HOST_NEW, "Host a new galaxy", "Create a galaxy for everyone to build together",
             Icon::GALAXY, true);
  // Without a fitting slot the row stays in place but is disabled, so the page keeps its eight
  // rows.
  column
      .add(Cmd::HOST_SAVED, "Host a saved game",
           slot ? slot->name + " · " + slot->place : "No civilisation saved yet", Icon::SYSTEM)
      .disabled = !slot;
  const bool listed = set.isPublic(), locked = !set.password().empty(), accounts = set.accountsOnly();
  column.add(Cmd::HOST_PUBLIC, listed ? "List publicly: On" : "List publicly: Off",
             listed ? "Anyone can find your game in Servers"
                    : "People with the code, and anybody on this network, can join",
             Icon::PLANET, listed);
  column.add(Cmd::HOST_PASSWORD, locked ? "Password: On" : "Password: Off",
             locked ? "Joiners must type it · tap to change" : "Tap to set one", Icon::SYSTEM);
  column.add(Cmd::HOST_CAPACITY, "Players: " + std::to_string(set.capacity()) + " / 32 max",
             "Set any room size from 2 to 32, including yourself", Icon::SYSTEM);
  column.add(Cmd::HOST_MODE, set.mode() == "vs" ? "Game mode: VS." : "Game mode: Co-op",
             "Co-op: one shared species. VS.: independent species and alliances.", Icon::SYSTEM);
  column.add(Cmd::HOST_ONLINE,
             accounts ? "Account mode: Online (ZEB required)" : "Account mode: Offline (guests)",
             accounts ? "Only verified Zembrel accounts may join" : "Friends can join without an account",
             Icon::PLANET);
  column.add(Cmd::PAGE_BACK, "Back", {}, Icon::CROSS);
}

bool HostMenu::command(int id) {
  OnlineSettings& set = online.settings;
  switch (id) {
    case Cmd::HOST_NEW:
      if (online.mayHost()) sim.screens.open<HostedGalaxyPage>(online);
      return true;
    case Cmd::HOST_SAVED:
      // The order counts: a slot must exist, hosting must be allowed, and the slot must really
      // open. If one fails, the rest isn't tried and nothing is hosted.
      if (const SaveSlot* slot = saved(); slot && online.mayHost() && sim.openSlot(slot->id)) online.host();
      return true;
    case Cmd::HOST_PUBLIC: set.setPublic(!set.isPublic()); return true;
    case Cmd::HOST_PASSWORD: askPassword(); return true;
    case Cmd::HOST_CAPACITY: askCapacity(); return true;
    case Cmd::HOST_MODE:
      // Any mode other than "vs" counts as co-op, so the first tap on an unknown one gives "vs".
      set.setMode(set.mode() == "vs" ? "coop" : "vs");
      sim.toast(set.mode() == "vs" ? "Host game mode: VS." : "Host game mode: Co-op");
      return true;
    case Cmd::HOST_ONLINE:
      set.setAccountsOnly(!set.accountsOnly());
      sim.toast(set.accountsOnly() ? "Online mode: ZEB account required"
                                   : "Offline mode: guest accounts accepted");
      return true;
    default: return OnlineMenu::command(id);
  }
}

void HostMenu::askPassword() {
  sim.host->editPassword("Password friends must type to join (leave empty for none)",
                         [&online = online](const std::string& typed) {
                           online.settings.setPassword(typed);
                           // Goes by the password as it was stored and not by the typed text, so
                           // the message fits what joiners will be asked.
                           online.sim.toast(online.settings.password().empty()
                                                ? "No password · anyone with the code can join"
                                                : "Password set for games you host");
                         });
}

void HostMenu::askCapacity() {
  sim.host->editNumber("Maximum players (2 to 32, including host)",
                       std::to_string(online.settings.capacity()),
                       [&online = online](const std::string& typed) {
                         int32_t players;
                         // players has no value until readInt succeeds, so this test must come
                         // before the range. " 8 " is trimmed and accepted, while "eight" ends
                         // here and leaves the old capacity.
                         if (!readInt(trimmed(typed), players))
                           return online.sim.toast("Enter a whole number between 2 and 32");
                         // Both ends are allowed, and a number outside is refused instead of being
                         // moved to the nearest one.
                         if (players < Net::LEAST_PLAYERS || players > Net::MOST_PLAYERS)
                           return online.sim.toast("Choose a player count from 2 to 32");
                         online.settings.setCapacity(players);
                         online.sim.toast("Room capacity set to " + std::to_string(players) + " players");
                       });
}

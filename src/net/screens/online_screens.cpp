/*
 * Joins the online pages to the settings, the account and the shared games. frame() keeps messages
 * and questions up to date, while host() and join() gather the player's data and pass it to
 * SharedGames. Searching for servers, fetching relays and trying an address run as jobs, each
 * behind a flag that is set at the start and cleared when the job is done, so none runs twice at
 * once. The pages read the rows and status texts that these jobs leave here.
 */
#include "net/screens/online_screens.h"

#include <algorithm>
#include <exception>
#include <functional>
#include <utility>

#include "civ/view/civ_view.h"
#include "net/account/controller.h"
#include "net/game/shared_games.h"
#include "net/link/account_check.h"
#include "net/link/identity.h"
#include "net/link/jobs.h"
#include "net/link/listings.h"
#include "net/link/local_search.h"
#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "net/link/server_address.h"
#include "net/screens/account/account_screens.h"
#include "net/screens/account_question.h"
#include "net/screens/address_page.h"
#include "net/screens/multiplayer_menu.h"
#include "net/screens/players_page.h"
#include "net/screens/server_list.h"
#include "net/screens/servers_menu.h"
#include "net/screens/vs_setup.h"
#include "platform/platform.h"
#include "store/text.h"

OnlineScreens::OnlineScreens(CivView& civ, ZebController* account)
    : sim(civ.sim), settings(sim.store().getSharedPreferences(SaveSlots::STORE)), account(account), civ(civ) {
  current = this;
  // The hook holds this object, so the destructor has to clear it before the object is gone.
  SharedGames::askBeginning = [this](CivView&, const std::string& galaxy) {
    sim.screens.open<VsSetup>(*this, Net::shortText(galaxy));
  };
}

OnlineScreens::~OnlineScreens() {
  SharedGames::askBeginning = {};
  current = alone;
}

void OnlineScreens::frame() {
  // Who opens a world has given up the game that doesn't answer.
  if (std::exchange(world, sim.game.serial) != sim.game.serial) Net::Request();
  const std::string& note = SharedGames::underWay;
  // The note is shown again only when no toast with the same text is left, so it stays visible
  // without piling up every frame.
  if (!note.empty() && std::ranges::find(sim.toasts, note, &UiKit::Toast::text) == sim.toasts.end())
    sim.toast(note);
  if (AccountQuestion::wanted() && !sim.screens.find<AccountQuestion>())
    sim.screens.open<AccountQuestion>(sim);
  if (account)
    AccountScreens::frame(sim, *account,
                          [this](const FoundGame& invited) { SharedGames::join(civ, invited, player()); });
}

// ---- for the title and the pause menu

void OnlineScreens::openMultiplayer() { sim.screens.open<MultiplayerMenu>(*this); }

void OnlineScreens::openFriends() {
  if (account)
    AccountScreens::openFriends(civ, *account);
  else
    sim.toast("ZEB sign-in is not configured on this platform");
}

void OnlineScreens::openPlayers() { sim.screens.open<PlayersPage>(sim); }

void OnlineScreens::leaveGame() { SharedGames::leave(civ); }

void OnlineScreens::toggleNearby() {
  const bool allowed = !settings.allowsNearby();
  settings.setAllowsNearby(allowed);
  // Only a guest in a running versus game tells the host at once; otherwise the setting goes along
  // with the next join.
  if (sim.session->live() && sim.session->vsMode() && !Net::cur->hosting)
    Net::cur->send("VS_NEARBY", allowed ? "1" : "0");
}

// ---- hosting and joining

std::string OnlineScreens::accountName() const {
  constexpr size_t LONGEST = 32;
  if (!account) return {};
  // Held in a variable because profile refers into it.
  const auto snapshot = account->snapshot();
  const ZebSocial::Profile& profile = snapshot->account.profile;
  // No account and nobody signed in both give an empty name, which the callers take as the sign
  // that there is no verified account.
  if (!profile.signedIn()) return {};
  // The name is cleaned and trimmed before it is cut, so what is removed doesn't use up the 32
  // UTF-16 units.
  return std::string(utf16Prefix(trimmed(Net::clean(profile.username)), LONGEST));
}

Net::JoinData OnlineScreens::player() {
  const std::string name = accountName();
  return {.name = name.empty() ? settings.playerName() : name,
          .identity = settings.identity(),
          .species = settings.species(),
          .token = account ? account->activeAccessToken() : std::string(),
          .allowNearby = settings.allowsNearby()};
}

bool OnlineScreens::mayHost() {
  // Without the demand for accounts anybody may host; with it, the host needs one too. The refusal
  // is shown here, so callers only have to stop.
  const bool may = !settings.accountsOnly() || !accountName().empty();
  if (!may) sim.toast("Online mode requires signing in to your Zembrel account");
  return may;
}

void OnlineScreens::host() {
  const bool vs = settings.mode() == "vs";
  const std::string name = accountName();
  // Set before SharedGames::host(), so the game starts with the relay and the account service as
  // they are now.
  Net::relayAddr = settings.relay();
  Net::accountService = AccountService(sim.store()).address();
  if (vs) {
    // A versus game begins at one fixed speed and running, whatever was set before.
    sim.speedIndex = CIV_SPEED;
    sim.paused = false;
  }
  SharedGames::host(civ, name.empty() ? settings.playerName() : name,
                    {.publicRoom = settings.isPublic(),
                     .password = settings.password(),
                     .mode = settings.mode(),
                     .online = settings.accountsOnly(),
                     .maxPlayers = settings.capacity()});
}

void OnlineScreens::join(std::string_view code) {
  Net::relayAddr = settings.relay();
  SharedGames::join(civ, code, player());
}

void OnlineScreens::join(const FoundGame& listed) {
  Net::JoinData data = player();
  // Checked from the version on, as signing in or waiting for a place wouldn't help with a game
  // that speaks another protocol.
  if (listed.version != PROTOCOL_VERSION)
    return sim.toast(listed.version < PROTOCOL_VERSION
                         ? "That game runs an older version of VantrelCiv"
                         : "That game needs a newer version · update the app to join");
  if (listed.online && data.token.empty())
    return sim.toast("Online Mode: sign into your Zembrel account to join this server");
  // Only a game listed by a relay is refused here for being full; for one found nearby this check
  // is passed over.
  if (!listed.relay.empty() && listed.players >= listed.maxPlayers)
    return sim.toast("That game is full (" + std::to_string(listed.maxPlayers) + " players at most)");
  // Whoever knows the identity gets the player's versus civilizations; this one serves as well elsewhere.
  if (listed.mode == "coop") data.identity = ZebIdentity::token(data.identity);
  SharedGames::join(civ, listed, data);
}

// ---- games that can be joined

void OnlineScreens::findServers() {
  if (std::exchange(searching, true)) return;
  Net::Request();  // who looks for another game has given up the one that doesn't answer
  serverRows.clear();
  serverPage = 0;
  Net::addJob("net-list", [this] {
    constexpr int64_t NEAR_MS = 2500, LISTED_MS = 7000;
    const auto relays = settings.relays();
    std::vector<Listings::Server> servers;
    // A private server that is also among the relays is left out here, so it isn't asked twice.
    for (const std::string& address : settings.privateServers())
      if (std::ranges::find(relays, address) == relays.end()) servers.push_back({address, true});
    for (const std::string& address : relays) servers.push_back({address});

    // The nearby search comes first and its games lead the list; only then are the listed servers
    // asked, for at most 7 seconds.
    std::vector<FoundGame> found = Net::find("*", NEAR_MS);
    Listings listings(std::move(servers));
    // Ends early when the listings are complete or when a join is waiting, so that the player's
    // join isn't held up by the search.
    Net::await([&listings] { return listings.poll() || Net::joinWaits(); }, LISTED_MS);
    std::ranges::copy(listings.games(), std::back_inserter(found));
    searching = false;
    serverRows = mergeServers(found);
    // Nothing is said when a join cut the search short, since an empty list then proves nothing.
    if (serverRows.empty() && !Net::joinWaits())
      sim.toast("No games found on this Wi-Fi or the relay servers right now");
  });
}

// ---- public relays

void OnlineScreens::fetchRelays() {
  if (std::exchange(directoryFetching, true)) return;
  directoryStatus = "Checking public relays...";
  Net::addJob("relay-directory", [this] {
    try {
      const std::string service = sim.store().getSharedPreferences(SaveSlots::STORE).getString("webService");
      // fetch does its waiting through this function, so a waiting join ends it here too. The
      // condition is held by reference, which is enough because await returns before it goes away.
      directoryRelays = RelayDirectory::fetch(service, [](const std::function<bool()>& here, int64_t ms) {
        return Net::await([&here] { return here() || Net::joinWaits(); }, ms);
      });
      directoryStatus = directoryRelays.empty()
                            ? "No public relays are online"
                            : std::to_string(directoryRelays.size()) + " public relays online";
    } catch (const std::exception& e) {
      Log::w("Net", "the relay directory", e.what());
      // When fetch throws, directoryRelays hasn't been assigned, so the relays of an earlier fetch
      // stay on the list.
      directoryStatus = "Directory unavailable; saved relays still available";
    }
    // After the try block, so that a failed fetch can be repeated too.
    directoryFetching = false;
  });
}

void OnlineScreens::toggleRelay(const std::string& address) {
  const size_t before = settings.relays().size();
  settings.toggleRelay(address);
  // The count tells which way it went: from 3 relays to 2 means removed, anything else is reported
  // as added.
  sim.toast((settings.relays().size() < before ? "Removed relay: " : "Added relay: ") + address);
}

std::vector<RelayDirectory::Entry> OnlineScreens::relayRows() const {
  auto rows = directoryRelays;
  for (const std::string& address : settings.relays()) {
    const bool listed = std::ranges::find(rows, address, &RelayDirectory::Entry::address) != rows.end();
    // Selected relays that the directory doesn't list are added at the end, so they can be taken
    // off even when the directory is empty.
    if (!listed) rows.push_back({"Saved relay", address, {}});
  }
  return rows;
}

// ---- a server that is being added

void OnlineScreens::saveAddress() {
  if (addressVerifying) return;
  const auto address = normalizePrivateServer(addressHost + ":" + addressPort);
  if (!address) return sim.toast("Enter a valid IP/hostname and a port between 1 and 65535");
  // The same flag decides which list is searched. A known address needs no trial, so the page
  // closes at once.
  const auto known = addressRelay ? settings.relays() : settings.privateServers();
  if (std::ranges::find(known, *address) != known.end()) {
    sim.toast((addressRelay ? "Relay already added: " : "Private server already saved: ") + *address);
    return sim.screens.close<AddressPage>();
  }
  addressVerifying = true;
  sim.toast("Connecting to " + *address + "...");
  // The address and its kind are copied, because the player can change the fields while the answer
  // is awaited.
  Net::addJob("verify-private-endpoint", [this, address = *address, relay = addressRelay] {
    constexpr int64_t ANSWER_MS = 5000;
    Listings listings({{address, !relay}});
    Net::await([&listings] { return listings.poll(); }, ANSWER_MS);
    addressVerifying = false;
    // An answer that nobody waits for is dropped without a word: the page was closed, or the
    // fields now give another address, such as port 47621 after 47620 was tried.
    const bool wanted =
        sim.screens.find<AddressPage>() && normalizePrivateServer(addressHost + ":" + addressPort) == address;
    // A relay only has to answer, as it may have no games; a private server must list at least
    // one.
    if (wanted) verified(address, relay, relay ? listings.answered() : !listings.games().empty());
  });
}

void OnlineScreens::verified(const std::string& address, bool relay, bool answers) {
  if (!answers)
    return sim.toast(std::string(relay ? "Relay" : "Dedicated server") +
                     " is unreachable or failed the Vantrel handshake");
  if (relay) {
    // Toggling adds it here, since saveAddress() has turned away relays that were already
    // selected.
    toggleRelay(address);
  } else if (settings.addPrivateServer(address)) {
    sim.toast("Saved private server: " + address);
    // An open list of servers is searched anew so that the new one shows up.
    if (sim.screens.find<ServersMenu>()) findServers();
  } else {
    // Returns before the page closes, as a failed trial does above, so the typed address stays for
    // another try.
    return sim.toast("Private server list is full (32 entries)");
  }
  sim.screens.close<AddressPage>();
}

// Playing together, from the menus' side: one record that its pages share, and what they do with it. The work
// itself is done below: SharedGames hosts and joins, net/link finds games and servers.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "net/link/found_game.h"
#include "net/link/joining.h"
#include "net/link/relay_directory.h"
#include "net/screens/online_settings.h"
#include "sandbox/menus/online_layer.h"

class CivView;
class SimView;
class ZebController;

class OnlineScreens : public OnlineLayer {
 public:
  // Without an account nobody can sign in.
  explicit OnlineScreens(CivView& civ, ZebController* account = nullptr);
  ~OnlineScreens() override;

  SimView& sim;
  OnlineSettings settings;
  ZebController* const account;

  void frame();  // also while the window is hidden

  // ---- for the title and the pause menu
  void openMultiplayer() override;
  void openFriends() override;
  void openPlayers() override;
  void leaveGame() override;
  bool allowsNearby() const override { return settings.allowsNearby(); }
  void toggleNearby() override;

  // ---- with what the player has set
  bool mayHost();  // else the player is told why not
  void host();     // the open civilization, once that is so
  void join(std::string_view code);
  void join(const FoundGame& listed);
  Net::JoinData player();
  std::string accountName() const;  // empty while nobody is signed in

  // ---- games that can be joined
  void findServers();
  std::vector<FoundGame> serverRows;
  int serverPage = 0;
  bool searching = false;

  // ---- public relays
  void fetchRelays();
  void toggleRelay(const std::string& address);
  std::vector<RelayDirectory::Entry> relayRows() const;  // and those that the player has added
  std::vector<RelayDirectory::Entry> directoryRelays;
  std::string directoryStatus;
  bool directoryFetching = false;

  // ---- a server that is being added
  void saveAddress();
  std::string addressHost, addressPort;
  bool addressRelay = false;  // else a private server
  bool addressVerifying = false;

 private:
  void verified(const std::string& address, bool relay, bool answers);

  CivView& civ;
  int64_t world = 0;                   // the open one's serial number
  OnlineLayer* const alone = current;  // what stood in its place
};

// What the player has set for shared games. It is read from the store at each use, so a change counts from
// the next game that is hosted or joined.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "store/context.h"

class OnlineSettings {
 public:
  explicit OnlineSettings(SharedPreferences& prefs) : prefs(prefs) {}

  // ---- the player
  std::string playerName() const;  // while no account is signed in
  void setPlayerName(std::string_view typed);
  std::string identity();  // by which a versus host knows this copy of the game again
  int species() const;     // of a versus civilization
  void setSpecies(int species) { put("vsSpecies", std::to_string(species)); }
  bool allowsNearby() const { return prefs.getBoolean("allowVsNearbySpawns", false); }
  void setAllowsNearby(bool allowed) { put("allowVsNearbySpawns", allowed); }

  // ---- the games hosted here
  std::string mode() const { return prefs.getString("coopGameMode") == "vs" ? "vs" : "coop"; }
  void setMode(std::string mode) { put("coopGameMode", std::move(mode)); }
  bool isPublic() const { return prefs.getBoolean("coopPublic", false); }
  void setPublic(bool listed) { put("coopPublic", listed); }
  bool accountsOnly() const { return prefs.getBoolean("coopAccountOnline", false); }
  void setAccountsOnly(bool only) { put("coopAccountOnline", only); }
  std::string password() const { return prefs.getString("coopPassword"); }
  void setPassword(std::string_view typed);
  int capacity() const;
  void setCapacity(int players) { put("coopMaxPlayers", std::to_string(players)); }

  // ---- servers, by address
  std::string relay() const;  // that leads friends from elsewhere here; empty: none
  std::string setRelay(std::string_view typed);
  std::vector<std::string> relays() const;  // asked for public games
  void toggleRelay(const std::string& address);
  std::vector<std::string> privateServers() const;
  bool addPrivateServer(const std::string& address);  // false when there is no room for it

 private:
  void put(std::string_view key, std::string value) {
    prefs.edit().putString(key, std::move(value)).commit();
  }
  void put(std::string_view key, bool value) { prefs.edit().putBoolean(key, value).commit(); }
  std::vector<std::string> addresses(std::string_view key) const;

  SharedPreferences& prefs;
};

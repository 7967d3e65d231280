/*
 * Prepares found games for the server list: mergeServers() drops repeats and sorts, and
 * serverRowSub() writes the line beneath each name. Both tell games on this network from relayed
 * ones by whether the relay is empty.
 */
#include "net/screens/server_list.h"

#include <algorithm>
#include <set>

#include "civ/rules/words.h"
#include "store/text.h"

namespace {

// The prefixes keep the two kinds apart. Case is ignored in the relay's name but counts in the
// room.
std::string key(const FoundGame& game) {
  return game.relay.empty() ? "w:" + game.address + ":" + std::to_string(game.port)
                            : "r:" + lower(game.relay) + "/" + game.room;
}

// The version is tested first, so even a dedicated server goes last when its protocol differs.
int rank(const FoundGame& game) {
  if (game.version != PROTOCOL_VERSION) return 3;
  if (game.dedicated) return 0;
  return game.relay.empty() ? 1 : 2;
}

}  // namespace

std::vector<FoundGame> mergeServers(const std::vector<FoundGame>& found) {
  std::set<std::string> seen;
  std::vector<FoundGame> list;
  std::ranges::copy_if(found, std::back_inserter(list),
                       [&seen](const FoundGame& game) { return seen.insert(key(game)).second; });
  // Stable, so games of equal rank keep the order in which they were found; of repeats, the first
  // found stays.
  std::ranges::stable_sort(list, {}, rank);
  return list;
}

std::string serverRowSub(const FoundGame& game) {
  const std::string seats = std::to_string(game.players) + "/" + std::to_string(game.maxPlayers);
  const std::string ping = std::to_string(game.pingMs) + " ms";
  if (game.privateServer)
    return "Private dedicated server · " + seats + " players · " + ping + " · " + game.relay + " · direct IP";
  if (game.relay.empty()) return count(game.players, "player") + " · this Wi-Fi · tap to join";
  std::string text;
  if (!game.region.empty()) text += game.region + " / ";
  // A negative ping is left out. A full line starts like "EU / 40 ms / VS. · Dedicated server ·
  // 3/8 - guests allowed".
  if (game.pingMs >= 0) text += ping + " / ";
  if (game.version != PROTOCOL_VERSION) return text + "Needs update · " + game.relay;
  text += game.mode == "vs" ? "VS. · " : "Co-op · ";
  if (game.dedicated)
    text += "Dedicated server · ";
  else if (!game.host.empty())
    text += game.host + " · ";
  text += seats + (game.online ? " - ZEB required" : " - guests allowed");
  if (game.locked) text += " · password";
  if (game.players >= game.maxPlayers) text += " · full";
  return text + " · " + game.relay;
}

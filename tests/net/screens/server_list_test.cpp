/*
 * Checks how found games are merged and sorted for the server list, and the line of text that
 * describes each of them.
 */
#include "net/screens/server_list.h"

#include <gtest/gtest.h>

namespace {

// An empty relay means a game on the same Wi-Fi.
FoundGame game(std::string name, std::string relay, std::string room, bool dedicated = false) {
  FoundGame g;
  g.name = std::move(name);
  g.relay = std::move(relay);
  g.room = std::move(room);
  g.dedicated = dedicated;
  return g;
}

}  // namespace

TEST(ServerList, EachGameOnceAndWhatCanBeJoinedFirst) {
  FoundGame old = game("old", "r:1", "BBBBBB", true);
  old.version = PROTOCOL_VERSION - 1;
  std::string order;
  // "again" has the relay and room of "listed" but for the case of a letter, so it is dropped.
  // "elsewhere" shares only the room and stays. The dedicated server comes first, yet the old one
  // is last although it is dedicated too, because its version can't be joined.
  for (const FoundGame& g : mergeServers({old, game("listed", "r:1", "AAAAAA"), game("near", "", ""),
                                          game("again", "R:1", "AAAAAA"), game("elsewhere", "q:1", "AAAAAA"),
                                          game("server", "r:1", "CCCCCC", true)}))
    order += g.name + " ";
  EXPECT_EQ(order, "server near listed elsewhere old ");
}

TEST(ServerList, SaysWhatAPlayerWantsToKnow) {
  // The same game is changed step by step, so each line also shows what was set before.
  FoundGame g;
  g.players = 1;
  EXPECT_EQ(serverRowSub(g), "1 player · this Wi-Fi · tap to join");
  g.players = 2;
  EXPECT_EQ(serverRowSub(g), "2 players · this Wi-Fi · tap to join");
  g.relay = "r:1";
  g.host = "Kestrel";
  g.region = "EU";
  g.pingMs = 38;
  g.locked = true;
  EXPECT_EQ(serverRowSub(g), "EU / 38 ms / Co-op · Kestrel · 2/4 - guests allowed · password · r:1");
  g.players = 4;
  g.mode = "vs";
  g.dedicated = g.online = true;
  EXPECT_EQ(serverRowSub(g),
            "EU / 38 ms / VS. · Dedicated server · 4/4 - ZEB required · password · full · r:1");
  g.version = PROTOCOL_VERSION - 1;
  EXPECT_EQ(serverRowSub(g), "EU / 38 ms / Needs update · r:1");
  // The version is still the old one, but the line of a private server doesn't say so, and it
  // leaves out region and mode.
  g.privateServer = true;
  EXPECT_EQ(serverRowSub(g), "Private dedicated server · 4/4 players · 38 ms · r:1 · direct IP");
}

/*
 * Checks how lists of games are read from servers and gathered. Small servers on the loopback,
 * driven step by step in the same thread as the listings, send good, broken, endless and private
 * lists. The result must keep the order of the servers, whatever the others did.
 */
#include "net/link/listings.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/net/sockets.h"

namespace {

TEST(ListedGame, IsReadFieldByField) {
  const auto game = parseGame("GAME K7MWQ2|Willowmere||2|8|77|vs|DLO|SA-ASIA|more");
  ASSERT_TRUE(game);
  EXPECT_EQ(game->room + game->code + game->name + game->host + game->mode + game->region,
            "K7MWQ2K7MWQ2WillowmerevsSA-ASIA");
  EXPECT_TRUE(game->dedicated && game->locked && game->online);
  // Single sums stand for three fields: 2 players, 8 places and version 77 make 20000 + 8000 + 77.
  EXPECT_EQ(game->players * 10000 + game->maxPlayers * 1000 + game->version, 28077);

  const auto odd = parseGame("GAME K7MWQ2|||many||1.5|coop|dlo|eu");
  ASSERT_TRUE(odd);
  EXPECT_FALSE(odd->dedicated || odd->locked || odd->online);
  // Numbers that can't be read fall back to defaults: 14000 is 1 player of 4, with version 0.
  EXPECT_EQ(odd->players * 10000 + odd->maxPlayers * 1000 + odd->version, 14000);
  EXPECT_EQ(odd->region, "");

  // The second line has seven fields and lacks the eighth, the flags, which may be empty but must
  // be there.
  for (const char* line : {"GAME ", "GAME K7MWQ2|a|b|1|4|77|coop", "GAME K7MWQ0|a|b|1|4|77|coop|"})
    EXPECT_FALSE(parseGame(line)) << line;
}

// A server that sends its text to whoever asks for its games, and then hangs up or falls silent.
struct Talker {
  std::string text;
  bool hangsUp = false, isPrivate = false;
  int listener = kx_sock_listen(0), guest = -1;

  // Takes one step and returns if there is no guest or no full line yet, because the listings are
  // polled in the same thread and would stand still if this waited.
  void run() {
    if (guest < 0) guest = kx_sock_accept(listener);
    std::string line;
    if (kx_sock_line(guest, 100, line) != SockRead::READY) return;
    EXPECT_EQ(line, "VNTRLR1 LIST");
    kx_sock_write(guest, text);
    if (hangsUp) kx_sock_close(guest, true);
    guest = -1;
  }
};

TEST(Listings, KeepWhatCameFromEachServer) {
  const auto game = [](const std::string& name, const char* flags = "") {
    return "GAME K7MWQ2|" + name + "|Ann|1|4|77|coop|" + flags + "\n";
  };
  std::vector<Talker> talkers;
  for (int i = 0; i < 15; ++i) talkers.push_back({game("silent")});  // they hold all places but one
  talkers.push_back({"END\n" + game("behind the end")});
  talkers.push_back({game("first") + "GAME nonsense\n" + game("") + "END\n"});
  talkers.push_back({game("cut") + "GAME K7MWQ3|half", true});
  talkers.push_back({game("long") + std::string(2000, 'x')});
  talkers.push_back({"\x80\xff\n"});
  talkers.push_back({game("no server of its own"), false, true});
  talkers.push_back({game("", "D") + game("second", "D"), false, true});

  std::vector<Listings::Server> servers = {{"no address:"}};
  for (const Talker& talker : talkers)
    servers.push_back({"127.0.0.1:" + std::to_string(kx_sock_port(talker.listener)), talker.isPrivate});
  Listings listings(servers);

  std::string names;
  // The private server is last in the list, so once its name appears the earlier ones have had
  // their turn.
  for (int i = 0; i < 5000 && names.find("Private") == names.npos; ++i) {
    for (Talker& talker : talkers) talker.run();
    listings.poll();
    names.clear();
    for (const FoundGame& found : listings.games()) names += found.name + ", ";
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  std::string expected;
  for (int i = 0; i < 15; ++i) expected += "silent, ";
  // Lost on the way are the game after END, the nonsense line, both unfinished lines, the private
  // server's game without the D flag and its second game. Empty names get a default.
  EXPECT_EQ(names, expected + "first, Co-op game, cut, long, Private dedicated server, ");
  const FoundGame last = listings.games().back();
  EXPECT_EQ(last.relay, servers.back().address);
  EXPECT_TRUE(last.privateServer && last.pingMs >= 0);
  kx_net_close();
}

}  // namespace

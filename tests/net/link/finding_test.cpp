// How friends find a game: by a search on their network, and through a relay server.
#include "net/link/join_codes.h"
#include "net/link/local_search.h"
#include "net/link/relay_line.h"
#include "shared_game.h"

namespace {

using LocalSearch = SharedGame;

TEST_F(LocalSearch, FindsAGameByItsCode) {
  const auto host = this->host();
  // Tabs separate the fields of an answer, so one inside a name would shift those after it. It
  // arrives as a space.
  host->galaxyName = "Willow\tmere";
  const auto games = Net::find(host->code, 5000);
  ASSERT_EQ(games.size(), 1U);
  EXPECT_EQ(games[0].address, "127.0.0.1");
  EXPECT_EQ(games[0].port, kx_sock_port(host->doors.listenSocket));
  EXPECT_EQ(games[0].name + games[0].host + games[0].code, "Willow mereAnn" + host->code);
  EXPECT_TRUE(Net::find("none", 100).empty());
  // The star matches any game, whatever its code.
  EXPECT_EQ(Net::find("*", 100).size(), 1U);
}

TEST_F(LocalSearch, SaysWhenAnotherGameAnswers) {
  const auto first = host(), second = host();
  EXPECT_EQ(next(*second).substr(0, 21), "SEARCH:Another game o");
  // While the first game answers searches, the second can't be found that way, but its code alone
  // still leads to its port.
  const auto address = JoinCodes::directAddress(second->code);
  ASSERT_TRUE(address);
  EXPECT_EQ(address->port, kx_sock_port(second->doors.listenSocket));
  first->close();
  EXPECT_TRUE(await([&] {
    // Each look moves the clock on, so that the second game tries again to become findable now
    // that the first is closed.
    later += 15'000;
    return !second->doors.unfindable;
  }));
  EXPECT_EQ(Net::find(second->code, 5000).size(), 1U);
}

TEST_F(LocalSearch, BelievesOnlyWholeAnswers) {
  // The test holds the search port itself, so the only answers are the ones it makes up.
  const int liar = kx_sock_udp(Net::SEARCH_PORT);
  const auto lie = [&] {
    const auto query = kx_sock_recv_from(liar, 512);
    if (!query) return;
    // In order: a field missing, a port that is no number, a port above 65535, a wrong separator,
    // bytes that aren't text, and another game's code. Only the last answer is believed: its
    // unreadable player count becomes 1 and its extra field is ignored.
    for (const char* answer : {"VNTRL1!4821\t47616\tfour\t1", "VNTRL1!4821\tport\tno port\t1\tAnn",
                               "VNTRL1!4821\t70000\tfar\t1\tAnn", "VNTRL1?4821", "\xff\xff",
                               "VNTRL1!4822\t1\tother\t1\tAnn", "VNTRL1!4821\t1\tright\tmany\tAnn\tmore"})
      kx_sock_send_to(liar, query->address, query->port, answer);
  };
  // Net::find doesn't return until it is done, so the answers have to be given from this callback,
  // which runs while it waits.
  Net::frames = [&] {
    lie();
    return true;
  };
  const auto games = Net::find("4821", 5000);
  ASSERT_EQ(games.size(), 1U);
  EXPECT_EQ(games[0].name, "right");
  EXPECT_EQ(games[0].players, 1);
}

// Its own end of every connection is played by the test.
class Relay : public SharedGame {
 protected:
  Relay() { Net::relayAddr = "127.0.0.1:" + std::to_string(kx_sock_port(listener)); }
  ~Relay() override { Net::relayAddr.clear(); }

  int accept() {
    int socket = -1;
    await([&] { return (socket = kx_sock_accept(listener)) >= 0; });
    return socket;
  }
  std::string line(int socket) {
    std::string text = "nothing came";
    await([&] { return kx_sock_line(socket, 1024, text) == SockRead::READY; });
    return text;
  }

  int listener = kx_sock_listen(0);
};

TEST_F(Relay, LeadsGuestsToTheHost) {
  const auto host = this->host({.publicRoom = true, .password = "secret"});
  const int control = accept();
  EXPECT_EQ(line(control), "VNTRLR1 HOST PUBLIC");
  // The space after the code must not become part of it.
  kx_sock_write(control, "ROOM K7MWQ2 \n");
  EXPECT_EQ(next(*host), "RELAY:");
  EXPECT_EQ(host->roomCode, "K7MWQ2");
  // The game describes itself as soon as it has a room. The password shows only as locked=1, and
  // the host counts as a player, so one guest makes it 2 further down.
  EXPECT_EQ(line(control),
            "INFO name=Willowmere\thost=Ann\tplayers=1\tmax=4\tproto=77\tmode=coop\tdedicated=0\tlocked=1\t"
            "auth=offline\tmap=0");

  int joiner = -1, accepted = -1;
  bool through = false;
  // The relay's whole part is played in here, as joinRelay holds the test up until the guest is
  // through. It goes step by step over several frames: take the guest's connection, tell the host
  // of it with CONN, take the connection the host opens in reply, confirm both with OK, and from
  // then on carry messages both ways.
  Net::frames = [&] {
    frame();
    std::string text;
    if (joiner < 0) {
      joiner = kx_sock_accept(listener);
    } else if (accepted < 0) {
      if (kx_sock_line(joiner, 1024, text) == SockRead::READY) kx_sock_write(control, "CONN 1\n");
      accepted = kx_sock_accept(listener);
    } else if (!through) {
      through = kx_sock_line(accepted, 1024, text) == SockRead::READY && text == "VNTRLR1 ACCEPT 1";
      // Nothing is written until the host's line has come, since an early OK would let the guest
      // speak with nobody at the other end.
      for (const int side : {accepted, joiner}) kx_sock_write(side, through ? "OK\n" : "");
    } else {
      for (const auto& [from, to] : {std::pair(joiner, accepted), std::pair(accepted, joiner)}) {
        if (kx_sock_next(from, text) == SockRead::READY) kx_sock_send(to, text);
      }
    }
    return true;
  };
  const auto guest = kept(Net::joinRelay(Net::relayAddr, "K7MWQ2", {"Bo", "secret"}, Net::Request()));
  EXPECT_EQ(next(*host), "HELLO:");
  peer->send("WELCOME");
  EXPECT_EQ(next(*guest), "WELCOME:");
  EXPECT_EQ(line(control).substr(0, 39), "INFO name=Willowmere\thost=Ann\tplayers=2");
}

TEST_F(Relay, IsAskedAgainForTheSameRoom) {
  const auto host = this->host();
  int control = accept();
  line(control);
  kx_sock_write(control, "ROOM K7MWQ2\n");
  EXPECT_EQ(next(*host), "RELAY:");
  // The wait grows by 3000 with every loss, as the relay never confirms the room in between. Each
  // time the host asks for its old room by code, so that a code already given to friends stays
  // good.
  for (const int64_t wait : {3000, 6000, 9000}) {
    kx_sock_close(control, false);
    ASSERT_TRUE(await([&] { return host->relay.socket < 0; }));
    EXPECT_EQ(host->relayStatus, "relay closed");
    EXPECT_EQ(host->relay.retryAt - host->now, wait);
    later += wait;
    control = accept();
    EXPECT_EQ(line(control), "VNTRLR1 HOST K7MWQ2");
  }
  kx_sock_write(control, "BUSY\n");
  ASSERT_TRUE(await([&] { return host->relay.socket < 0; }));
  EXPECT_EQ(host->relayStatus, "The relay server is full");
  EXPECT_EQ(next(*host) + next(*host), "RELAY:RELAY:");  // one for the loss, one for the answer
  // Three losses and a refusal brought only two messages: repeated losses are not reported again.
  EXPECT_FALSE(host->inbox.take());
  // Moves the clock far enough for another try after BUSY. This time the room is confirmed, which
  // clears the status without a message.
  later += 30'000;
  control = accept();
  kx_sock_write(control, "ROOM K7MWQ2\n");
  EXPECT_TRUE(await([&] { return host->relayStatus.empty(); }));
  EXPECT_FALSE(host->inbox.take());
}

// The places of those who guess passwords or say nothing come free in time.
TEST_F(Relay, KeepsAFriendWaitingWhileTheHostIsBusy) {
  for (const char* said : {"HELLO\nEve\t77\twrong", ""}) {
    SCOPED_TRACE(said);
    const auto host = this->host({.password = "secret"});
    const int control = accept();
    line(control);
    kx_sock_write(control, "ROOM K7MWQ2\n");
    EXPECT_EQ(next(*host), "RELAY:");
    // Marks the address that all these connections share as one that has guessed wrong many times.
    host->wrongPasswords[kx_sock_address(control)] = 100;

    std::vector<int> joiners;
    const auto join = [&](const std::string& text) {
      const int joiner = joiners.emplace_back(accept());
      EXPECT_EQ(line(joiner), "VNTRLR1 ACCEPT 1");
      kx_sock_write(joiner, "OK\n");
      if (!text.empty()) kx_sock_send(joiner, text);
    };
    // Sixteen connections take up the places, either with a wrong password or with silence. The
    // next CONN finds none free and must wait in relay.joiners instead of being dropped.
    for (int i = 0; i < 16; ++i) {
      kx_sock_write(control, "CONN 1\n");
      join(said);
    }
    kx_sock_write(control, "CONN 1\n");
    ASSERT_TRUE(await([&] { return !host->relay.joiners.empty(); }));
    // Forgetting the wrong guesses and moving the clock on frees places, so the host now opens the
    // connection it had put off, and the friend gets in.
    host->wrongPasswords.clear();
    later += 10'000;
    join("HELLO\nBo\t77\tsecret");
    EXPECT_EQ(next(*host), "HELLO:");
    host->close();
    // The test's own ends are closed and the clock set back, so that the second pass starts like
    // the first.
    for (const int joiner : joiners) kx_sock_close(joiner, false);
    later = 0;
  }
}

TEST_F(Relay, TellsAJoinerWhy) {
  struct Case {
    const char *answer, *text;
  };
  // A known answer gets a text of its own, an unknown one is quoted, and a connection closed
  // without a word is reported as just that.
  for (const auto& [answer, text] : {Case{"NOROOM\n", "Server offline or stopped"},
                                     {"maybe\n", "Relay unavailable: maybe"},
                                     {"", "relay closed"}}) {
    int joiner = -1;
    Net::frames = [&, answer = std::string(answer)] {
      frame();
      // Only the first connection is answered; once it has been taken, later frames do nothing
      // more here.
      if (joiner >= 0 || (joiner = kx_sock_accept(listener)) < 0) return true;
      kx_sock_write(joiner, answer);
      kx_sock_close(joiner, true);
      return true;
    };
    try {
      Net::joinRelay(Net::relayAddr, "K7MWQ2", {"Bo"}, Net::Request());
      FAIL() << text;
    } catch (const std::runtime_error& e) {
      EXPECT_STREQ(e.what(), text);
    }
  }
}

TEST(RelayAddress, MayNameAPort) {
  struct Case {
    const char *text, *host;
    int port;
  };
  // One colon with a host before it and a number after it sets the port. "fe80::1" has several
  // colons and is taken whole as an address, and ":80" has no host before the colon, so it is
  // taken whole as well. Both get the default port.
  for (const auto& [text, host, port] : {Case{" relay.example ", "relay.example", 47620},
                                         {"relay.example:80", "relay.example", 80},
                                         {"fe80::1", "fe80::1", 47620},
                                         {":80", ":80", 47620}}) {
    const auto address = Net::relaySocketAddr(text);
    ASSERT_TRUE(address) << text;
    EXPECT_EQ(address->host, host);
    EXPECT_EQ(address->port, port);
  }
  // A port that is no number spoils the whole address; it doesn't fall back to the default.
  for (const char* text : {"", " ", "relay.example:many"}) EXPECT_FALSE(Net::relaySocketAddr(text)) << text;
}

}  // namespace

/*
 * Plays whole sessions between a host and its guests over the loopback. A guest says HELLO, the
 * host checks version, password and free seats, and the test, in place of the game, answers with
 * WELCOME. The messages then come out of the inboxes in order, with next() drawing frames until
 * one is there and noting its sender in peer. Tests that depend on time move the sessions' clock
 * with later and stopped instead of waiting.
 */
#include "net/link/session.h"

#include <algorithm>
#include <set>

#include "net/link/player_names.h"
#include "shared_game.h"

namespace {

using Sessions = SharedGame;

TEST_F(Sessions, LetPlayersJoin) {
  const auto host = this->host({.mode = "vs", .species = 0, .maxPlayers = 3});
  const auto guest = guestOf(*host, {"Bo\t ", "", "someone", 2});
  ASSERT_EQ(next(*host), "HELLO:");
  const Net::PeerPtr bo = peer;
  EXPECT_EQ(bo->seat, 1);
  EXPECT_EQ(bo->species, 2);
  EXPECT_EQ(bo->identity, "someone");

  // Before WELCOME a guest gets no broadcasts and the host drops its DIFF, but VS_SETUP gets
  // through because it belongs to the preparations.
  host->broadcast("SNAP", "too early");
  guest->send("DIFF", "too early");
  guest->send("VS_SETUP", "in time");
  EXPECT_EQ(next(*host), "VS_SETUP:in time");
  bo->send("WELCOME", "1\n2");
  EXPECT_EQ(next(*guest), "WELCOME:1\n2");
  bo->name = "Bo";
  host->publishRoster();
  ASSERT_EQ(next(*guest), "ROSTER:3\n0\tAnn (Aquatic)\n1\tBo (Robotic)");
  // Lines with a bad seat or without a tab are skipped, long names are cut to 40 characters, and
  // seats from 3 on don't exist with three players. Seat 4 therefore falls back to its number plus
  // one.
  guest->receiveRoster("3\n0\tAnn\n1\tBo\nx\tCy\n-1\tCy\nno TAB\n2\t" + std::string(50, 'c') +
                       "\n3\tDi\n4\tEd");
  EXPECT_EQ(guest->playerName(1), "Bo");
  EXPECT_EQ(guest->playerName(2), std::string(40, 'c'));
  EXPECT_EQ(guest->playerName(4), "Player 5");
  EXPECT_EQ(guest->maxPlayers, 3);

  // GONE is the session's own word for a lost connection, so a guest that sends it isn't believed
  // and the EV comes next.
  guest->send("GONE");
  // A byte that isn't UTF-8 arrives as U+FFFD, which is EF BF BD.
  guest->send("EV", std::string(100'000, 'x') + "\xff\n");
  EXPECT_TRUE(next(*host) == "EV:" + std::string(100'000, 'x') + "\xEF\xBF\xBD\n");
  EXPECT_EQ(host->players(), 2);

  guest->close();
  EXPECT_EQ(next(*host), "BYE:");
  EXPECT_EQ(next(*host), "GONE:");
  EXPECT_EQ(peer, bo);
  EXPECT_EQ(host->players(), 1);
  host->close();
}

TEST_F(Sessions, TellThoseApartWhoChoseNoName) {
  const auto host = this->host();
  const auto one = guestOf(*host, {""}), other = guestOf(*host, {"Player"});
  std::set<std::string> names;
  for (int i = 0; i < 2; ++i) {
    ASSERT_EQ(next(*host), "HELLO:");
    names.insert(peer->name);
  }
  // An empty name and the plain "Player" both count as none and are numbered by seat: seats 1 and
  // 2 give 2 and 3.
  EXPECT_EQ(names, (std::set<std::string>{"Player 2", "Player 3"}));
}

TEST_F(Sessions, TurnAwayWhoMayNotPlay) {
  // This only matches the guest's 60 letters if the leading space goes and both are cut to the
  // same length, at most 45.
  const auto host = this->host({.password = " " + std::string(45, 'p'), .maxPlayers = 2});
  const std::string right(60, 'p');
  EXPECT_EQ(next(*guestOf(*host, {"Eve", "guess"})), "WRONGPASS:");
  const auto bo = guestOf(*host, {"Bo", right});
  EXPECT_EQ(next(*host), "HELLO:");
  const auto late = guestOf(*host, {"Cy", right});
  EXPECT_EQ(next(*late), "FULL:");
  EXPECT_EQ(next(*late), "GONE:");

  // A bare socket is needed here, because a guest made by join would send the current version.
  const int old = kx_sock_connect("127.0.0.1", kx_sock_port(host->doors.listenSocket));
  kx_sock_send(old, "HELLO\nDi\t76");
  kx_sock_send(old, "DIFF\nmerge me");
  // The host's game is told about the old version too, but the DIFF that followed it is dropped.
  EXPECT_EQ(next(*host), "VERSION:");
  EXPECT_EQ(peer->version, 76);
  std::string refusal;
  EXPECT_TRUE(await([&] { return kx_sock_next(old, refusal) == SockRead::READY; }));
  EXPECT_EQ(refusal, "VERSION\n77");
  EXPECT_FALSE(host->inbox.take());
}

// The host may have been busy from before the player left until after they were back.
TEST_F(Sessions, HearWhoLeftBeforeWhoIsBack) {
  const auto host = this->host({.maxPlayers = 2});
  const auto guest = guestOf(*host);
  next(*host);
  const Net::PeerPtr before = peer;
  before->send("WELCOME");
  for (int i = 0; i < 150; ++i) guest->send("EV");  // more than a host hears in a frame
  guest->close();
  // Frames no longer poll the sessions, so the host hears neither the goodbye nor the new guest
  // until polling is back.
  Net::frames = [] { return true; };
  ASSERT_TRUE(await([&] { return kx_sock_state(before->sock) == SockState::CLOSED; }));
  const auto again = guestOf(*host);
  Net::frames = [this] {
    frame();
    return true;
  };
  // What the guest sent before leaving still counts. Its seat must then be free before the new
  // HELLO is handled, as there is just one for guests.
  for (int i = 0; i < 150; ++i) ASSERT_EQ(next(*host), "EV:");
  for (const char* message : {"BYE:", "GONE:", "HELLO:"}) EXPECT_EQ(next(*host), message);
  EXPECT_EQ(peer->seat, 1);
}

TEST_F(Sessions, MakeGuessersWait) {
  // With the clock stopped, no waiting time runs out by itself, however slow the machine is.
  stopped = kx_time_uptime_ms();
  const auto host = this->host({.password = "secret"});
  for (int i = 0; i < 2; ++i) EXPECT_EQ(next(*guestOf(*host, {"Eve", "guess"})), "WRONGPASS:");
  const auto third = guestOf(*host, {"Eve", "guess"});
  const auto friendly = guestOf(*host, {"Bo", "secret"});
  for (int i = 0; i < 50; ++i) frame();
  // After two wrong guesses the answers are held back. The right password waits as well, since
  // both come from the same address.
  EXPECT_FALSE(third->inbox.take());
  EXPECT_FALSE(host->inbox.take());
  for (int i = 0; i < 2; ++i) guestOf(*host, {"Eve", "guess"});
  const auto guesses = [&] {
    return std::ranges::count(host->conns, Net::Standing::GUESSED, &Net::Peer::standing);
  };
  // The third guesser, Bo and the two new ones make four that wait. The next connection is closed.
  ASSERT_TRUE(await([&] { return guesses() == 4; }));
  const int tooMany = kx_sock_connect("127.0.0.1", kx_sock_port(host->doors.listenSocket));
  EXPECT_TRUE(await([&] { return kx_sock_state(tooMany) == SockState::CLOSED; }));
  later += 2000;
  EXPECT_EQ(next(*third), "WRONGPASS:");
  EXPECT_EQ(next(*host), "HELLO:");
  // Bo's right password has cleared the count, so this guess is answered at once.
  EXPECT_EQ(next(*guestOf(*host, {"Eve", "guess"})), "WRONGPASS:");  // from the beginning
}

TEST_F(Sessions, HearEverybodyInTurn) {
  const auto host = this->host();
  const auto loud = guestOf(*host, {"Loud"}), quiet = guestOf(*host, {"Quiet"});
  for (int i = 0; i < 2; ++i) {
    next(*host);
    peer->send("WELCOME");
  }
  for (int i = 0; i < 1000; ++i) loud->send("EV", "again");
  EXPECT_TRUE(await([&] { return host->inbox.full(); }));
  quiet->send("EV", "hear me");
  int heard = 0;
  // The loud guest sends one more message for each one heard, so its backlog doesn't shrink. The
  // quiet one is heard only if the host takes from both in turn.
  constexpr int LONG_ENOUGH = 20'000;  // the message is a while on its way
  while (next(*host) != "EV:hear me" && ++heard < LONG_ENOUGH) loud->send("EV", "again");
  EXPECT_LT(heard, LONG_ENOUGH);
}

TEST_F(Sessions, StayOpenBesideSilentConnections) {
  const auto host = this->host();
  std::vector<int> silent;
  for (int i = 0; i < 60; ++i) {
    if (silent.size() == 20) {  // this process has only so many sockets itself
      kx_sock_close(silent.front(), false);
      silent.erase(silent.begin());
    }
    silent.push_back(kx_sock_connect("127.0.0.1", kx_sock_port(host->doors.listenSocket)));
    frame();
  }
  // Connections that say nothing are held to a few, so they can't use up the places of real
  // guests.
  EXPECT_LE(host->conns.size(), 5U);
  const auto guest = guestOf(*host);
  EXPECT_EQ(next(*host), "HELLO:");
  later += 61'000;
  EXPECT_TRUE(await([&] { return host->conns.size() == 1; }));
}

TEST_F(Sessions, LeaveRoomBesideThoseWhoDontAnswer) {
  const auto host = this->host({.online = true});
  std::vector<int> asked;
  for (int i = 0; i < 30; ++i) {
    asked.push_back(kx_sock_connect("127.0.0.1", kx_sock_port(host->doors.listenSocket)));
    kx_sock_send(asked.back(), "HELLO\nEve\t77");
    ASSERT_TRUE(await([&] { return kx_sock_state(asked.back()) != SockState::OPENING; }));
    // Gives the host time to accept this one and read its HELLO before the next arrives.
    for (int frames = 0; frames < 5; ++frames) frame();
  }
  EXPECT_TRUE(await([&] { return kx_sock_state(asked.back()) == SockState::CLOSED; }));
  // Those who were asked first keep their places and the newest is refused, unlike a queue that
  // pushes out its oldest.
  EXPECT_EQ(kx_sock_state(asked.front()), SockState::OPEN);
  EXPECT_LE(host->conns.size(), 24U);
}

TEST_F(Sessions, NoticeALostConnectionOnce) {
  const auto host = this->host();
  const auto guest = guestOf(*host);
  next(*host);
  peer->send("WELCOME");
  next(*guest);
  guest->hostPeer->quietMs = peer->quietMs = 50;  // their keep-alives come every 5 s
  EXPECT_EQ(next(*host), "GONE:");
  EXPECT_EQ(next(*guest), "GONE:");
  // Sending on a lost connection must not report the loss a second time.
  guest->send("EV");
  for (int i = 0; i < 20; ++i) frame();
  EXPECT_FALSE(guest->inbox.take() || host->inbox.take());
}

TEST_F(Sessions, ForgetARequestThatThePlayerDropped) {
  const auto host = this->host();
  FoundGame game;
  game.address = "127.0.0.1";
  game.port = kx_sock_port(host->doors.listenSocket);
  const Net::Request request;
  // Making a newer request outdates the older one, so that join gives nothing and leaves no
  // current session, although the host can be reached.
  const Net::Request newer;
  EXPECT_FALSE(Net::join(game, {"Bo"}, request));
  EXPECT_FALSE(Net::cur);
  game.port = 1;
  game.name = "Willowmere";
  try {
    Net::join(game, {"Bo"}, newer);
    FAIL();
  } catch (const std::runtime_error& e) {
    EXPECT_STREQ(e.what(), "Can't reach Willowmere");
  }
}

TEST(PlayerNames, TravelCleanAndHaveDefaults) {
  EXPECT_EQ(Net::clean("a\tb\nc"), "a b c");
  EXPECT_EQ(Net::spawnName(" Ann_2\t"), "Ann_2");
  for (const char* name : {"ab", "An n", "Änn", ""}) EXPECT_EQ(Net::spawnName(name), "") << name;
  EXPECT_EQ(Net::pname(0, false) + Net::pname(1, true), "Player 1Player 1");
  EXPECT_EQ(Net::pcol(4), 0xFF66C8FF);
  EXPECT_EQ(Net::pcol(-1), 0xFFFF7AD0);
}

}  // namespace

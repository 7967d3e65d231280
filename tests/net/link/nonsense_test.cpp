// Whatever comes in, no copy of the game crashes, hangs or fills its memory. This is the short form; for a
// long one build with the sanitizers and add --gtest_filter='Nonsense.*' --gtest_shuffle --gtest_repeat=100,
// which draws anew each time.
#include <random>

#include "net/link/local_search.h"
#include "net/link/relay_line.h"
#include "platform/net/sockets_frames.h"
#include "shared_game.h"

namespace {

// Draws the nonsense that the tests send: raw bytes, tab-separated fields, frames as players
// exchange them and lines as a relay sends them. Most frames are well formed, so that the nonsense
// gets past the framing and into the handlers behind it.
class Nonsense : public SharedGame {
 protected:
  // The address is global and would otherwise send the hosts of later tests to a relay that is
  // gone.
  ~Nonsense() override { Net::relayAddr.clear(); }

  // Gives 0 to below - 1, so below must be at least 1.
  int draw(int below) { return std::uniform_int_distribution(0, below - 1)(random); }
  template <size_t N>
  std::string one(const char* const (&texts)[N]) {
    return texts[draw(N)];
  }
  std::string bytes(int most) {
    std::string text(size_t(draw(most + 1)), '\0');
    for (char& byte : text) byte = char(draw(256));
    return text;
  }
  // Makes 1 to 12 fields, each followed by the separator. About one field in 200 grows by up to
  // 69,999 characters, to try lengths that no handler expects.
  std::string fields(const char* separator) {
    std::string text;
    for (int i = draw(12); i >= 0; --i) {
      text += one({"", "0", "1", "77", "-1", "99999999999", "1e9", "nan", "coop", "K7MWQ2",
                   "name=", "\xff\xc0", "é"});
      if (draw(200) == 0) text += std::string(size_t(draw(70'000)), 'x');
      text += separator;
    }
    return text;
  }
  std::string frame() {
    static const std::string bomb = frameOf(std::string(3 << 20, 'x'));  // small here, large there
    // Eight of 2000 draws are special, about one frame in 250, because a connection is of no more
    // use after them. The lengths in cases 1 to 4 are 2147483647, -2147483648, 65536 and -32 as
    // signed numbers. Literals with a zero byte need their size given, or the string would end
    // there.
    switch (draw(2000)) {  // nothing more is read after one of these
      case 0: return bytes(200);
      case 1: return "\x7f\xff\xff\xff" + bytes(20);                  // huge
      case 2: return std::string("\x80\0\0\0", 4) + bytes(20);        // as far as numbers go
      case 3: return std::string("\0\1\0\0", 4) + bytes(100);         // half
      case 4: return std::string("\xff\xff\xff\xe0", 4) + bytes(32);  // no gzip
      case 5: return bomb;
      case 6: return frameOf("HELLO\n" + fields("\t"));
      case 7: return frameOf("AUTH\n" + fields("\t"));
    }
    return frameOf(one({"AUTHREQ\n", "WELCOME\n", "ROSTER\n", "GONE\n", "PING\n", "VS_SETUP\n", "DIFF\n",
                        "OFFLINE_AUTHREQ\n", "ZEB_REQUIRED", "\n", ""}) +
                   fields("\t"));
  }
  // One line in five lacks its line break and runs into whatever is sent next.
  std::string line() {
    return one({"ROOM ", "CONN ", "OK", "BUSY", "END", "NOROOM", "", "VNTRL1!", "VNTRL1?*"}) +
           (draw(3) == 0 ? bytes(100) : fields("\t")) + (draw(5) == 0 ? "" : "\n");
  }

  // Opens what has closed.
  void keep(int& socket, int port) {
    // A socket that is still opening is left alone, or a slow connection would be replaced before
    // it ever came about.
    if (kx_sock_state(socket) == SockState::OPEN || kx_sock_state(socket) == SockState::OPENING) return;
    kx_sock_close(socket, false);
    socket = kx_sock_connect("127.0.0.1", port);
  }

  // Each test starts from the seed of the run, so the same seed brings the same draws again.
  std::mt19937 random{uint32_t(testing::UnitTest::GetInstance()->random_seed())};
};

TEST_F(Nonsense, ComesFromGuests) {
  const auto host = this->host({.password = draw(2) ? "1" : "", .online = draw(4) == 0, .maxPlayers = 8});
  std::vector<int> guests(10, -1);
  for (int round = 0; round < 100; ++round) {
    for (int& guest : guests) {
      // Must be asked before keep replaces the socket. One that is still opening counts as new too
      // and may get a second HELLO.
      const bool isNew = kx_sock_state(guest) != SockState::OPEN;
      keep(guest, kx_sock_port(host->doors.listenSocket));
      if (isNew) kx_sock_send(guest, "HELLO\n" + (draw(4) ? "Eve\t77\t1\tme" : fields("\t")));
      for (int i = draw(60); i > 0; --i) kx_sock_write(guest, frame());
    }
    // The clock runs ahead by another 100 ms each round, so that time limits come into play as
    // well.
    host->poll(kx_time_uptime_ms() + round * 100);
    // Answering with WELCOME lets guests past the greeting, where the host listens to more kinds
    // of messages.
    while (const auto msg = host->inbox.take()) {
      if (msg->kind == "HELLO") msg->peer->send("WELCOME");
    }
    host->publishRoster();
  }
  EXPECT_LE(host->conns.size(), 64U);
}

TEST_F(Nonsense, ComesFromAHost) {
  const int listener = kx_sock_listen(0);
  FoundGame game;
  game.address = "127.0.0.1";
  game.port = kx_sock_port(listener);
  for (int round = 0; round < 5; ++round) {
    const auto guest = kept(Net::join(game, {.name = "Bo", .token = std::string(50, 't')}, Net::Request()));
    int host = -1;
    ASSERT_TRUE(await([&] { return (host = kx_sock_accept(listener)) >= 0; }));
    for (int i = 0; i < 500; ++i) kx_sock_write(host, frame());
    kx_sock_send(host, "BYE");
    for (bool over = false; !over;) {
      SharedGame::frame();
      // Half a frame would swallow the BYE too, and then only the limit on silence can end the
      // loop.
      if (guest->hostPeer) guest->hostPeer->quietMs = 100;  // after half a frame nothing more comes
      while (const auto msg = guest->inbox.take()) {
        over = over || msg->kind == "BYE" || msg->kind == "GONE";
        if (msg->kind == "ROSTER") guest->receiveRoster(msg->body);
      }
      guest->answerAccount(true);
    }
    EXPECT_LE(guest->roster().size(), 257U);
    // Takes the session out of those that frame() polls before the next round joins anew.
    sessions.clear();
    kx_sock_close(host, false);
  }
}

TEST_F(Nonsense, AnswersASearch) {
  const int liar = kx_sock_udp(Net::SEARCH_PORT);
  std::optional<Datagram> query;
  Net::frames = [&] {
    // Remembers the latest query, since answers need the address and port it came from, and then
    // sends 100 of them in each frame.
    if (const auto next = kx_sock_recv_from(liar, 512)) query = next;
    for (int i = 0; query && i < 100; ++i)
      kx_sock_send_to(liar, query->address, query->port, draw(2) ? "VNTRL1!" + fields("\t") : line());
    return true;
  };
  EXPECT_LE(Net::find("*", 50).size(), 250U);
}

TEST_F(Nonsense, ComesFromARelay) {
  const int listener = kx_sock_listen(0);
  Net::relayAddr = "127.0.0.1:" + std::to_string(kx_sock_port(listener));
  const auto host = this->host();
  std::vector<int> lines;
  for (int round = 0; round < 500; ++round) {
    if (const int socket = kx_sock_accept(listener); socket >= 0) lines.push_back(socket);
    for (const int socket : lines) {
      if (draw(4) == 0) kx_sock_write(socket, "ROOM K7MWQ2\n");
      kx_sock_write(socket, draw(8) ? line() : frame());
    }
    // Hanging up on the oldest connection makes the host cope with lost lines as well as bad ones.
    if (lines.size() > 10) {
      kx_sock_close(lines.front(), false);
      lines.erase(lines.begin());
    }
    // A second more per round lets waits of the host pass that would outlast the test.
    host->poll(kx_time_uptime_ms() + round * 1000);
    while (host->inbox.take()) {}
  }
}

}  // namespace

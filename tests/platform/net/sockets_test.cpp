/*
 * Runs the kx_sock functions over loopback. The fixture links a guest to a host through a
 * listener, and the tests send from one end and read at the other, as frames, lines or raw bytes,
 * besides datagrams. Reads say NOTHING rather than wait, so await and nextFrame ask again until
 * something has happened. The slots come from one table, which kx_net_close must empty before the
 * next test starts.
 */
#include "platform/net/sockets.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace {

using namespace std::chrono_literals;

// Looks again and again, like the game in its frames.
template <class Condition>
bool await(Condition condition) {
  for (int i = 0; i < 60'000; ++i) {
    if (condition()) return true;
    std::this_thread::sleep_for(1ms);
  }
  return false;
}

std::string nextFrame(int slot) {
  // Stays if nothing comes within the minute or so that await allows, so the comparison fails with
  // a readable text.
  std::string payload = "nothing came";
  await([&] { return kx_sock_next(slot, payload) != SockRead::NOTHING; });
  return payload;
}

std::string noise(size_t size) {
  std::string bytes;
  for (uint32_t state = 7; bytes.size() < size; state = state * 1664525 + 1013904223)
    bytes += char(state >> 24);
  return bytes;
}

// A guest and the host's end of its connection.
class Sockets : public testing::Test {
 protected:
  Sockets() {
    // Port 0 lets the system choose. The guest may still be OPENING when connect returns, so both
    // ends are awaited before a test begins.
    listener = kx_sock_listen(0);
    guest = kx_sock_connect("127.0.0.1", kx_sock_port(listener));
    await([&] { return (host = kx_sock_accept(listener)) >= 0; });
    await([&] { return kx_sock_state(guest) != SockState::OPENING; });
  }
  ~Sockets() override { kx_net_close(); }

  int listener, guest, host = -1;
};

TEST_F(Sockets, CarryFramesInOrder) {
  const std::string payloads[] = {
      "",   "x", noise(512), noise(513), std::string(513, 'x'), noise(300'000), std::string(900'000, 'x'),
      "end"};
  for (const int from : {guest, host}) {
    // All frames are sent before the first is read, so they must queue. Noise hardly shrinks when
    // compressed, while the runs of x do.
    for (const std::string& payload : payloads) EXPECT_TRUE(kx_sock_send(from, payload));
    for (const std::string& payload : payloads)
      EXPECT_TRUE(nextFrame(from == guest ? host : guest) == payload);
  }
  std::string payload;
  EXPECT_EQ(kx_sock_next(host, payload), SockRead::NOTHING);
}

TEST_F(Sockets, TakeLargeFramesFromTheAdmittedOnly) {
  std::string payload;
  for (const std::string& large : {std::string(5 << 20, 'x'), noise(3 << 20)}) {
    kx_sock_frame_limit(host, 1 << 20);
    kx_sock_send(guest, "first");
    kx_sock_send(guest, large);
    EXPECT_EQ(nextFrame(host), "first");
    // The run of x's is used up by this refusal, since the next round reads "first" after it. The
    // noise stays, and can be read once the limit is raised.
    EXPECT_TRUE(await([&] { return kx_sock_next(host, payload) == SockRead::BAD; }));
    if (large[0] == 'x') continue;  // it came whole and is lost
    kx_sock_frame_limit(host, MAX_FRAME);
    EXPECT_TRUE(nextFrame(host) == large);
  }
  kx_sock_write(guest, std::string("\x02\0\0\1", 4));
  EXPECT_TRUE(await([&] { return kx_sock_next(host, payload) == SockRead::BAD; }));
}

TEST_F(Sockets, ReadLinesBeforeFrames) {
  std::string line;
  // Both \r before the \n go, the second \n makes an empty line, and the 100 x's are a line that
  // hasn't ended.
  kx_sock_write(guest, "HELLO\r\r\n\n" + std::string(100, 'x'));
  EXPECT_TRUE(await([&] { return kx_sock_line(host, 128, line) == SockRead::READY; }));
  EXPECT_EQ(line, "HELLO");
  EXPECT_EQ(kx_sock_line(host, 128, line), SockRead::READY);
  EXPECT_EQ(line, "");
  // One character too many is BAD, yet nothing is taken, so the same bytes are merely unfinished
  // under a limit of 100.
  EXPECT_TRUE(await([&] { return kx_sock_line(host, 99, line) == SockRead::BAD; }));
  EXPECT_EQ(kx_sock_line(host, 100, line), SockRead::NOTHING);
  kx_sock_write(guest, "\n");
  kx_sock_send(guest, "a frame");
  EXPECT_TRUE(await([&] { return kx_sock_line(host, 100, line) == SockRead::READY; }));
  EXPECT_EQ(nextFrame(host), "a frame");
}

TEST_F(Sockets, NoticeSilenceInMidFrame) {
  EXPECT_TRUE(await([&] { return kx_sock_quiet_ms(host) > 0; }));
  kx_sock_send(guest, "whole");
  EXPECT_TRUE(await([&] { return kx_sock_quiet_ms(host) == 0; }));
  std::this_thread::sleep_for(5ms);
  EXPECT_EQ(kx_sock_quiet_ms(host), 0);
  EXPECT_EQ(nextFrame(host), "whole");
  // Announces nine bytes and brings four. The first five of the idle text complete the frame, as
  // "halfa fra".
  kx_sock_write(guest, std::string("\0\0\0\x09half", 8));
  EXPECT_TRUE(await([&] { return kx_sock_quiet_ms(host) > 100; }));
  kx_sock_idle(guest, "a frame's rest", 20);
  EXPECT_EQ(nextFrame(host), "halfa fra");
}

TEST_F(Sockets, CloseAfterSendingAll) {
  const std::string large = noise(3 << 20);
  // Closing a TCP socket that still holds unread bytes can reset the connection, and what the
  // other end hasn't got would be lost. These bytes put the host in that position.
  kx_sock_send(guest, large);  // never read
  kx_sock_send(host, large);
  kx_sock_send(host, "bye");
  kx_sock_close(host, true);
  std::this_thread::sleep_for(300ms);  // the guest can't take it all yet
  kx_sock_frame_limit(guest, MAX_FRAME);
  EXPECT_FALSE(kx_sock_send(host, "too late"));
  EXPECT_TRUE(nextFrame(guest) == large);
  // The end is seen while "bye" is still unread, and must not discard it.
  EXPECT_TRUE(await([&] { return kx_sock_state(guest) == SockState::CLOSED; }));
  EXPECT_FALSE(kx_sock_send(guest, "too late"));
  EXPECT_EQ(nextFrame(guest), "bye");
  kx_sock_close(guest, false);
  EXPECT_TRUE(await([&] { return kx_sock_state(host) == SockState::FAILED; }));  // the slot is free
}

// A refused guest reads the reason, though what it goes on sending breaks the line.
TEST_F(Sockets, ReadWhatCameBeforeTheEnd) {
  kx_sock_send(host, "FULL");
  kx_sock_close(host, true);
  // Sends until the connection is known to be broken; the frame that came before must still be
  // there.
  await([&] { return !kx_sock_send(guest, "more"); });
  EXPECT_EQ(nextFrame(guest), "FULL");
}

TEST_F(Sockets, TellWhyTheyFail) {
  const int port = kx_sock_port(listener);
  const int second = kx_sock_listen(port);
  EXPECT_EQ(kx_sock_state(second), SockState::OPEN);
  EXPECT_NE(kx_sock_port(second), port);

  const int free = kx_sock_port(second);
  // Once this is closed nobody listens on the port, so connecting there is refused.
  kx_sock_close(second, false);
  await([&] { return kx_sock_state(second) == SockState::FAILED; });
  const int refused = kx_sock_connect("127.0.0.1", free);
  const int unknown = kx_sock_connect(std::string(300, 'x'), port);
  EXPECT_TRUE(await([&] { return kx_sock_state(refused) == SockState::FAILED; }));
  EXPECT_TRUE(await([&] { return kx_sock_state(unknown) == SockState::FAILED; }));
  EXPECT_EQ(kx_sock_error(refused), SockError::UNREACHABLE);
  EXPECT_EQ(kx_sock_error(unknown), SockError::UNKNOWN_HOST);

  const int datagrams = kx_sock_udp(port);
  EXPECT_EQ(kx_sock_state(datagrams), SockState::OPEN);
  // Slots go out lowest first, 64 in all. The two failed ones still count, until closing one makes
  // it the only free slot.
  for (int slot = datagrams + 1; slot < 64; ++slot) EXPECT_EQ(kx_sock_udp(0), slot);
  EXPECT_EQ(kx_sock_udp(0), -1);
  kx_sock_close(refused, false);
  EXPECT_TRUE(await([&] { return kx_sock_listen(0) == refused; }));
}

// A game that is hosted anew keeps the ports by which its friends find it.
TEST_F(Sockets, GiveTheirPortsBack) {
  const int port = kx_sock_port(listener), datagrams = kx_sock_udp(port);
  for (const int closed : {listener, datagrams}) kx_sock_close(closed, false);
  // The fixture's connection still uses this port, and listening must get the same one, not a
  // substitute as in TellWhyTheyFail.
  EXPECT_EQ(kx_sock_port(kx_sock_listen(port)), port);
  EXPECT_EQ(kx_sock_state(kx_sock_udp(port)), SockState::OPEN);
}

TEST_F(Sockets, ReachEverybodyWithDatagrams) {
  // The mask leaves the last byte open, and all of 127.0.1.x is this machine, so the one game
  // socket gets a copy for each address reached.
  kx_net_interfaces({{0x7F000101, 0xFFFFFF00}});  // 127.0.1.1
  const int game = kx_sock_udp(0), search = kx_sock_udp(0);
  kx_sock_send_to(search, EVERYBODY, kx_sock_port(game), "anyone?");
  int received = 0;
  std::optional<Datagram> query;
  while (const auto next = kx_sock_recv_from(game, 512)) {
    EXPECT_EQ(next->bytes, "anyone?");
    query = next;
    ++received;
  }
  EXPECT_GT(received, 200);  // 255, unless there is no room for so many
  ASSERT_TRUE(query);
  EXPECT_EQ(query->port, kx_sock_port(search));
  kx_sock_send_to(game, query->address, query->port, "a long answer");
  // Only 6 bytes are asked for, so the datagram is cut there.
  const auto answer = kx_sock_recv_from(search, 6);
  ASSERT_TRUE(answer);
  EXPECT_EQ(answer->bytes, "a long");
}

}  // namespace

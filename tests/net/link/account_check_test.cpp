/*
 * Checks that an online host admits a guest only after the account service has confirmed the
 * token, and only if the player agreed to hand it over. The guest is asked, answers through
 * answerAccount, and the host then sends the token to the service. A test has to call answer()
 * between that consent and the host's next message, because the host waits for the reply.
 */
#include "net/link/account_check.h"

#include "shared_game.h"

namespace {

const std::string TOKEN(43, 't');

// The account service is played by the test, one answer after another.
class OnlineMode : public SharedGame {
 protected:
  OnlineMode() { Net::accountService = "http://127.0.0.1:" + std::to_string(kx_sock_port(listener)); }
  // The address outlives the fixture, so it is cleared here. Later tests would otherwise ask a
  // service that is gone.
  ~OnlineMode() override { Net::accountService.clear(); }

  // Of a player who lets this host have the token.
  std::shared_ptr<Net::Session> willingGuestOf(const Net::Session& host, const Net::JoinData& player) {
    const auto guest = guestOf(host, player);
    EXPECT_TRUE(await([&] { return guest->asksForAccount(); }));
    guest->answerAccount(true);
    return guest;
  }
  void answer(const std::string& status, const std::string& body) {
    int client = -1;
    std::string text, request;
    await([&] { return (client = kx_sock_accept(listener)) >= 0; });
    // Collects the header line by line. Each line is stored with its line feed, so the empty one
    // that ends an HTTP header shows as two in a row.
    await([&] {
      while (kx_sock_line(client, 4096, text) == SockRead::READY) request += text + "\n";
      return request.ends_with("\n\n");
    });
    EXPECT_NE(request.find("GET /oauth/userinfo "), request.npos);
    EXPECT_NE(request.find("Authorization: Bearer " + TOKEN + "\n"), request.npos);
    kx_sock_write(client, "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                              "\r\nConnection: close\r\n\r\n" + body);
    kx_sock_close(client, true);
  }

  int listener = kx_sock_listen(0);
};

TEST_F(OnlineMode, AdmitsVerifiedAccountsOnly) {
  const auto host = this->host({.online = true});
  // The identity claimed here must count for nothing: the one expected below is another, and so is
  // the name, which loses its leading space and has its tab turned into a space.
  const Net::JoinData player = {.name = "Bo", .identity = "somebody else", .token = TOKEN};
  const auto guest = willingGuestOf(*host, player);
  answer("200 OK", R"({"id": "other", "sub": "abc", "username": " B\to"})");
  ASSERT_EQ(next(*host), "HELLO:");
  EXPECT_EQ(peer->name + " " + peer->identity, "B o f7c14768-ca40-333a-83ee-7230d282c4b5");
  EXPECT_TRUE(peer->verified);

  struct Case {
    const char *status, *body, *refusal;
  };
  // A refusal by the service and a blank name both make the account invalid. A reply that isn't
  // JSON, or a server error, says nothing about the account and is reported as an outage.
  for (const auto& [status, body, refusal] : {Case{"403 Forbidden", "", "ZEB_INVALID:"},
                                              {"200 OK", R"({"id": "abc", "username": " "})", "ZEB_INVALID:"},
                                              {"200 OK", "<html>", "AUTH_UNAVAILABLE:"},
                                              {"500 Oh dear", "{}", "AUTH_UNAVAILABLE:"}}) {
    const auto refused = willingGuestOf(*host, player);
    answer(status, body);
    EXPECT_EQ(next(*refused), refusal);
  }
  Net::accountService.clear();
  EXPECT_EQ(next(*willingGuestOf(*host, player)), "AUTH_UNAVAILABLE:");
}

TEST_F(OnlineMode, AsksThePlayerBeforeTheTokenIsGiven) {
  const auto host = this->host({.online = true});
  EXPECT_EQ(next(*guestOf(*host, {"Signed out"})), "ZEB_REQUIRED:");

  const auto unwilling = guestOf(*host, {.name = "Bo", .token = TOKEN});
  ASSERT_TRUE(await([&] { return unwilling->asksForAccount(); }));
  unwilling->send("PING");  // an older host would hang up
  // Nobody answers the question, so the clock is moved on until the wait runs out.
  later += 25'000;
  EXPECT_EQ(next(*unwilling), "ZEB_REQUIRED:You didn't join: that game asks for your account");
  later = 0;

  const auto willing = willingGuestOf(*host, {.name = "Bo", .token = TOKEN});
  answer("200 OK", R"({"id": "abc", "username": "Bo"})");
  EXPECT_EQ(next(*host), "HELLO:");

  // This refusal comes without a call to answer(), so the service has no part in it.
  const auto tooLong = willingGuestOf(*host, {.name = "Bo", .token = std::string(191, 't')});
  EXPECT_EQ(next(*tooLong), "ZEB_REQUIRED:Your account's sign-in is too long for this server");
}

TEST_F(OnlineMode, HangsUpOnWhoeverDoesntFollow) {
  const auto host = this->host({.online = true});
  // Each second message comes out of turn. Plain sockets send them, and the host must hang up
  // without passing anything on to the game.
  for (const char* second : {"AUTH\nunasked", "HELLO\nagain\t77", "DIFF\nearly"}) {
    const int guest = kx_sock_connect("127.0.0.1", kx_sock_port(host->doors.listenSocket));
    kx_sock_send(guest, "HELLO\nEve\t77");
    kx_sock_send(guest, second);
    EXPECT_TRUE(await([&] { return kx_sock_state(guest) == SockState::CLOSED; })) << second;
  }
  EXPECT_FALSE(host->inbox.take());
}

}  // namespace

/*
 * Drives the account controller against a scripted service, browser and clock. A test calls the
 * controller, finds the request with asked(), replies with answer() and moves time on with
 * frame(); the result is then read from the snapshot, the status, the browser or the kept token.
 * The tests cover signing in by code, refreshing tokens, backing off after failures, friends and
 * invitations. Order matters, since several tests let a reply arrive after the player has already
 * moved on.
 */
#include "net/account/controller.h"

#include "account_fixture.h"

namespace {

const std::string CODE =
    R"({"device_code":"secret","user_code":"AB-12","verification_uri_complete":"https://accounts.example/link?c"})";

class Controller : public AccountTest {};

TEST_F(Controller, SignsInByCodeAndComesBack) {
  start();
  zeb->startDeviceLink();
  EXPECT_EQ(asked("POST /api/device/code")->body,
            R"({"client_id":"vantrel-mobile","platform":"console","device_name":"Vantrel"})");
  answer("POST /api/device/code", 200, CODE);
  EXPECT_EQ(browser.opened, "https://accounts.example/link?c");
  EXPECT_EQ(zeb->snapshot()->link->userCode, "AB-12");
  // The address to show has lost its scheme and its query, while the browser got the full one.
  EXPECT_EQ(zeb->snapshot()->link->address, "accounts.example/link");

  // Approval is asked for again after five seconds. The reply authorization_pending comes with
  // status 400 but doesn't end the link, so a second question follows.
  frame(5000);
  answer("POST /api/device/token", 400, R"({"error":"authorization_pending"})");
  frame(5000);
  answer("POST /api/device/token", 200, tokens("1"));
  EXPECT_FALSE(zeb->snapshot()->link);
  EXPECT_EQ(keptToken(), token("refresh 1"));
  answer("GET /api/social/friends", 200,
         R"({"friends":[{"status":"incoming","user":{"id":")" + id('b') + R"(","username":"Bo"}}]})");
  EXPECT_EQ(zeb->snapshot()->account.friends.at(0).name, "Bo");
  EXPECT_EQ(zeb->activeAccessToken(), token("access 1"));

  // Starting again signs in with the refresh token kept from the first run. The reply brings a new
  // one, which must replace the old one in the store.
  start();
  EXPECT_NE(asked("POST /api/mobile/token")->body.find(token("refresh 1")), std::string::npos);
  answer("POST /api/mobile/token", 200, tokens("2"));
  EXPECT_EQ(status(), "Connected to Zembrel");
  EXPECT_EQ(keptToken(), token("refresh 2"));
}

// Each case begins a new link after the one before has failed, all within one start(), so a failed
// link must leave nothing behind that blocks the next.
TEST_F(Controller, SaysWhyALinkEnded) {
  const struct {
    const char* request;
    int status;
    std::string reply, text;
  } cases[] = {
      {"POST /api/device/code", -1, "", "Could not reach accounts.example"},
      {"POST /api/device/code", 200, R"({"device_code":"secret"})", "Could not reach accounts.example"},
      {"POST /api/device/token", 400, R"({"error":"access_denied"})", "Device link cancelled"},
      {"POST /api/device/token", 400, R"({"error":"expired_token"})", "Link code expired — try again"},
      {"POST /api/device/token", 200, R"({"access_token":"short"})", "Invalid sign-in response"},
  };
  start();
  for (const auto& [request, status, reply, text] : cases) {
    zeb->startDeviceLink();
    // A case about the code finds its request waiting at once. A case about the token doesn't, so
    // the code is granted first and five seconds pass until the token is asked for.
    if (!asked(request)) {
      answer("POST /api/device/code", 200, CODE);
      frame(5000);
    }
    answer(request, status, reply);
    EXPECT_FALSE(zeb->snapshot()->link) << text;
    // The loop's own status hides the fixture's method of that name, hence this->.
    EXPECT_EQ(this->status(), text);
  }
}

// The code arrives after the cancelling, so it must neither open a browser nor bring the link
// back.
TEST_F(Controller, HearsNothingOfACancelledLink) {
  start();
  zeb->startDeviceLink();
  zeb->cancelDeviceLink();
  answer("POST /api/device/code", 200, CODE);
  EXPECT_EQ(browser.opened, "");
  EXPECT_FALSE(zeb->snapshot()->link);
}

// An address that isn't a web page stays unopened, yet the link lives on, because the player can
// still type in the code elsewhere.
TEST_F(Controller, OpensOnlyWebPages) {
  start();
  zeb->startDeviceLink();
  answer("POST /api/device/code", 200,
         R"({"device_code":"secret","user_code":"AB","verification_uri_complete":"file:///bin/sh"})");
  EXPECT_EQ(browser.opened, "");
  EXPECT_EQ(zeb->snapshot()->link->status, "No browser has opened. Waiting for approval...");
}

// An empty address and one with plain http both leave the controller without a service: the link
// says so, and not one request goes out.
TEST_F(Controller, HasNoServiceWithoutASafeAddress) {
  for (const char* address : {"", "http://accounts.example"}) {
    context.stores["vantrel"].values["accountService"] = address;
    start();
    zeb->startDeviceLink();
    EXPECT_EQ(zeb->snapshot()->link->status, "Offline or HTTPS unavailable") << address;
  }
  EXPECT_TRUE(service.exchanges.empty());
}

// Signing out while a refresh is under way must win over its reply: the new tokens are neither
// kept nor used. The disconnect therefore carries the first access token, the last one the
// controller had.
TEST_F(Controller, StaysSignedOutWhateverComesLate) {
  signIn();
  frame(840'000);  // the token runs out soon
  ASSERT_TRUE(asked("POST /api/mobile/token"));
  zeb->signOut();
  answer("POST /api/mobile/token", 200, tokens("2"));
  EXPECT_EQ(status(), "Signed out");
  EXPECT_EQ(keptToken(), "");
  EXPECT_EQ(zeb->activeAccessToken(), "");
  EXPECT_EQ(asked("POST /api/mobile/disconnect")->token, token("access 1"));
}

TEST_F(Controller, KeepsTheProfileThatARefreshLeavesOut) {
  signIn();
  frame(840'000);
  // The reply has new tokens but no profile, so the name from signing in has to survive.
  answer("POST /api/mobile/token", 200, tokens("2", ""));
  EXPECT_EQ(zeb->snapshot()->account.profile.username, "Ann");
  EXPECT_EQ(zeb->activeAccessToken(), token("access 2"));
}

// Plays so many seconds with a service that gives every request the same answer.
TEST_F(Controller, LeavesAFailingServiceAlone) {
  signIn();
  // Runs ten frames of 100 ms for each second and answers whatever is still open after a frame, so
  // a reply is picked up in a later frame at the earliest. Returns how many requests were added
  // meanwhile.
  const auto play = [this](int seconds, int status) {
    const size_t before = service.exchanges.size();
    for (int i = 0; i < 10 * seconds; ++i) {
      frame(100);
      for (auto& exchange : service.exchanges) {
        if (exchange.released) continue;
        exchange.status = status;
        exchange.reply = exchange.request.ends_with("token") ? tokens("next") : "{}";
      }
    }
    return service.exchanges.size() - before;
  };
  play(60, 200);
  // Five minutes without an answer may cost at most 8 requests, about one in 37 seconds. Once the
  // service works again, the controller has to find its way back unaided.
  EXPECT_LE(play(300, -1), 8u);
  EXPECT_GE(play(320, 200), 4u);
  EXPECT_EQ(status(), "Connected to Zembrel");
}

// The refresh itself succeeds each time, but the friends request is refused again with the new
// token. The wait therefore doubles from 5 to 10 to 20 seconds instead of starting over.
TEST_F(Controller, RefreshesARefusedTokenLessAndLessOften) {
  signIn();
  frame(15'000);
  for (const int64_t wait : {5'000, 10'000, 20'000}) {
    answer("GET /api/social/friends", 401, "{}");
    EXPECT_EQ(zeb->activeAccessToken(), "");
    // Stops 100 ms before the refresh is due and then steps onto the exact moment, which pins the
    // wait from both sides.
    frame(wait - 100);
    EXPECT_FALSE(asked("POST /api/mobile/token")) << wait;
    frame(100);
    answer("POST /api/mobile/token", 200, tokens("next"));
  }
  answer("GET /api/social/friends", 200, "{}");
  EXPECT_EQ(zeb->activeAccessToken(), token("access next"));
}

TEST_F(Controller, AsksForWhatThePlayerDoes) {
  signIn();
  // The odd id has 32 characters, 4 and 28, so its length passes; its slashes must be escaped or
  // they would change the path.
  const std::string b = id('b'), odd = "/../" + std::string(28, '?');
  zeb->search("né b");
  zeb->addFriend("Bo\"b");
  zeb->acceptFriend(b);
  zeb->acceptFriend(odd);
  zeb->inviteFriend(b, "s1.room");
  const size_t before = service.exchanges.size();
  // A name of two letters, an id of one letter and an empty session id are turned down before a
  // request is made.
  zeb->addFriend("Bo");
  zeb->acceptFriend("b");
  zeb->inviteFriend(b, "");
  EXPECT_EQ(service.exchanges.size(), before);

  const std::pair<std::string, std::string> expected[] = {
      {"GET /api/social/friends/search?q=n%C3%A9%20b", ""},
      {"POST /api/social/friends/request", R"({"username":"Bo\"b"})"},
      {"POST /api/social/friends/" + b + "/accept", "{}"},
      {"POST /api/social/friends/%2F..%2F", "{}"},
      {"POST /api/social/invites", R"({"userId":")" + b + R"(","sessionId":"s1.room"})"},
  };
  for (const auto& [request, body] : expected) {
    const auto* exchange = asked(request);
    ASSERT_TRUE(exchange) << request;
    EXPECT_EQ(exchange->body, body);
    EXPECT_EQ(exchange->token, token("access 1"));
  }

  // The service's own error text reaches the player as the notice.
  answer("POST /api/social/friends/request", 404, R"({"error":"Nobody is called that"})");
  EXPECT_EQ(zeb->takeNotice(), "Nobody is called that");
}

TEST_F(Controller, ShowsOpenInvitationsAndJoinsTheirGames) {
  signIn();
  const auto invite = [&](char letter, char to, const char* state, int64_t expires) {
    return R"({"id":")" + id(letter) + R"(","kind":"direct","status":")" + state +
           R"(","recipient":{"id":")" + id(to) + R"("},"expiresAt":)" + std::to_string(expires) + "}";
  };
  frame(15'000);
  answer("GET /api/social/friends", 200, "{}");
  // Of the four invitations only c stays: d ran out a millisecond ago, e is for somebody else and
  // f has been accepted already.
  answer("GET /api/social/invites", 200,
         R"({"invites":[)" + invite('c', 'a', "pending", now + 60'000) + "," +
             invite('d', 'a', "pending", now - 1) + "," + invite('e', 'b', "pending", now + 60'000) + "," +
             invite('f', 'a', "accepted", now + 60'000) + "]}");
  const auto before = zeb->snapshot();
  ASSERT_EQ(before->account.invites.size(), 1u);
  zeb->acceptInvite(before->account.invites[0].id);
  answer("POST /api/social/invites/" + id('c') + "/accept", 200, R"({"sessionId":"s1.room"})");
  EXPECT_EQ(zeb->takeAcceptedSessionId(), "s1.room");
  // Taking the session id empties it, so a game is joined once.
  EXPECT_EQ(zeb->takeAcceptedSessionId(), "");

  // The clock has now reached the moment at which c runs out.
  frame(60'000);
  EXPECT_TRUE(zeb->snapshot()->account.invites.empty());
  EXPECT_EQ(before->account.invites.size(), 1u);  // what a screen holds never changes
}

}  // namespace

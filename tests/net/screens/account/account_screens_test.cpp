/*
 * Checks the screens for sign-in, friends, invitations and messages without a window or a real
 * service. Commands and touches go into the simulated view, requests are caught and answered by
 * the test, and the next frame shows the result. Some tests draw the view alone with sim.frame(),
 * while step() first runs the account screens, which open the sign-in card and lead into games.
 */
#include "net/screens/account/account_screens.h"

#include <gtest/gtest.h>

#include "civ/view/civ_view.h"
#include "net/account/account_fixture.h"
#include "net/link/join_codes.h"
#include "net/screens/account/commands.h"
#include "net/screens/account/link_card.h"
#include "net/screens/account/messages_panel.h"
#include "platform/platform.h"

namespace {

class AccountScreensTest : public AccountTest {
 protected:
  struct Prompts : Host {
    // Holds the answer function of the last prompt, so that a test can reply whenever it likes,
    // even after the player has moved on.
    std::function<void(const std::string&)> reply;
    void openPrompt(PromptRequest request) override { reply = std::move(request.reply); }
  };

  AccountScreensTest() {
    now = kx_time_now_ms();
    sim.host = &prompts;
    sim.consoleSetSize(1280, 720);
  }
  // The account screens come first, so that the view draws what they have just opened or closed.
  // Games to join are merely collected.
  void step() {
    AccountScreens::frame(sim, *zeb, [this](const FoundGame& game) { joined.push_back(game); });
    sim.frame();
  }
  std::string top() { return std::string(sim.screens.top().name()); }

  // The view keeps a pointer to this one, so it stands before sim and is destroyed after it.
  Prompts prompts;
  SimView sim{context};
  CivView view{sim};
  std::vector<FoundGame> joined;
};

TEST_F(AccountScreensTest, TheCardOfASignInTakesEverythingUntilItIsCancelled) {
  start();
  AccountScreens::openFriends(view, *zeb);
  step();
  sim.command(Cmd::SIGN_IN);
  step();
  EXPECT_EQ(top(), "link");
  // Neither a touch in the middle of the window nor the command of the screen below may get past
  // the card. Going back is what cancels the sign-in, and its link disappears from the snapshot.
  for (const int action : {MotionEvent::DOWN, MotionEvent::UP})
    sim.onTouchEvent(MotionEvent::pointer(action, 640, 360));
  sim.command(Cmd::FRIENDS_CLOSE);
  step();
  EXPECT_EQ(top(), "link");
  EXPECT_TRUE(sim.onBack());
  step();
  EXPECT_EQ(top(), "friends");
  EXPECT_FALSE(zeb->snapshot()->link);
}

TEST_F(AccountScreensTest, AnAcceptedInvitationLeadsIntoItsGame) {
  signIn();
  // Plays a whole acceptance: the request goes out, the service answers with the session id, and
  // the next step reads it.
  const auto accept = [this](const std::string& session) {
    zeb->acceptInvite(id('c'));
    auto* exchange = asked("POST /api/social/invites/" + id('c') + "/accept");
    ASSERT_TRUE(exchange);
    exchange->status = 200;
    exchange->reply = R"({"sessionId":")" + session + R"("})";
    step();
  };
  accept(ZebSessionId::encode(SocialJoinSecret::encode("203.0.113.5:47620", "K7M-WQ2").value()).value());
  ASSERT_EQ(joined.size(), 1);
  EXPECT_EQ(joined[0].relay + " " + joined[0].room, "203.0.113.5:47620 K7MWQ2");
  // These lack the prefix, have nothing after it, hold a character outside the alphabet or break
  // off early. The count of joined games must stay at one.
  for (const char* unreadable : {"4821", "s1.", "s1.djF8!", "s1.djF8"}) accept(unreadable);
  EXPECT_EQ(joined.size(), 1);
  EXPECT_EQ(sim.toasts.back().text, "That invitation can't be read");
}

TEST_F(AccountScreensTest, AMessageGoesWhereItWasBegun) {
  signIn();
  sim.screens.open<MessagesPanel>(view, *zeb);
  const auto conversation = [](char letter) { return std::string(36, letter); };
  answer(
      "GET /api/social/messages", 200,
      R"({"conversations":[{"id":")" + conversation('a') + R"("},{"id":")" + conversation('b') + R"("}]})");
  sim.frame();
  sim.command(Cmd::CONVERSATION);
  sim.frame();
  sim.command(Cmd::MESSAGE_SEND);
  // A copy, made while the first conversation is open. The reply given after the switch to the
  // second must still name the first, or a message would reach the wrong people.
  const auto reply = prompts.reply;
  sim.command(Cmd::MESSAGES_LIST);
  sim.frame();
  sim.command(Cmd::CONVERSATION + 1);
  reply("Hello");
  frame();
  ASSERT_TRUE(asked("POST /api/social/messages"));
  EXPECT_EQ(asked("POST /api/social/messages")->body,
            R"({"action":"send","id":")" + conversation('a') + R"(","text":"Hello"})");
}

TEST_F(AccountScreensTest, ADimmedButtonDoesNothing) {
  start();
  AccountScreens::openFriends(view, *zeb);
  step();
  // The button has to be there, otherwise a command without effect would prove nothing.
  ASSERT_TRUE(sim.uiById(Cmd::MESSAGES));
  sim.command(Cmd::MESSAGES);
  step();
  EXPECT_EQ(top(), "friends");
}

TEST_F(AccountScreensTest, TheNewestMessagesStayInSightWhenTheWindowGrows) {
  const std::string conversation(36, 'a');
  std::string messages;
  for (int i = 0; i < 100; ++i) messages += std::string(i ? "," : "") + R"({"name":"Bo","text":"Hello"})";
  signIn();
  sim.screens.open<MessagesPanel>(view, *zeb);
  answer("GET /api/social/messages", 200, R"({"conversations":[{"id":")" + conversation + R"("}]})");
  sim.frame();
  sim.command(Cmd::CONVERSATION);
  frame();
  answer("GET /api/social/messages", 200,
         R"({"id":")" + conversation + R"(","messages":[)" + messages + "]}");
  sim.frame();
  const Screen& panel = sim.screens.top();
  // If the messages fitted the panel, both values below could be 0 and agree by accident.
  ASSERT_GT(panel.listMost, 0);
  sim.consoleSetSize(1920, 1080);
  sim.frame();
  // A larger window shows more and changes how far the list can scroll, so the position has to
  // move along with the end.
  EXPECT_EQ(panel.listScroll, panel.listMost);
}

TEST_F(AccountScreensTest, AGuestWritesOnTheChannelsOfTheGalaxy) {
  // Stands for a game that was joined: it is live, but the galaxy belongs to someone else. It
  // notes what is said.
  struct Joined : NoSession {
    bool live() const override { return true; }
    bool ownsGalaxy() const override { return false; }
    void say(std::string_view channel, std::string_view text) override {
      said = std::string(channel) + ": " + std::string(text);
    }
    std::string said;
  };
  signIn();
  sim.screens.open<MessagesPanel>(view, *zeb);
  sim.frame();
  sim.command(Cmd::SERVER_CHANNEL + int(ChatChannels::TRADING));
  // Without a session there is no channel to open, so the command leaves the panel as it was.
  EXPECT_EQ(top(), "loading messages");

  const auto session = std::make_shared<Joined>();
  sim.session = session;
  sim.frame();
  sim.command(Cmd::SERVER_CHANNEL + int(ChatChannels::TRADING));
  sim.frame();
  EXPECT_EQ(top(), "server channel");
  sim.command(Cmd::MESSAGE_SEND);
  prompts.reply("  ");
  // Blank text isn't sent.
  EXPECT_EQ(session->said, "");
  prompts.reply("Ore for food");
  EXPECT_EQ(session->said, "trading: Ore for food");
  // Channel messages travel through the session and don't go to the account service.
  EXPECT_FALSE(asked("POST /api/social/messages"));
}

TEST_F(AccountScreensTest, EveryFriendOfALongListCanBeReached) {
  constexpr int COUNT = 700;
  std::string friends;
  for (int i = 0; i < COUNT; ++i) {
    // Four digits for each of the 700, from 1000 to 1699, keep the ids equally long at 32
    // characters.
    const std::string number = std::to_string(1000 + i);
    friends += (i ? "," : "") + (R"({"status":"incoming","user":{"id":")" + std::string(28, 'f') + number) +
               R"(","username":"p)" + number + R"("}})";
  }
  signIn();
  frame(15'000);
  answer("GET /api/social/friends", 200, R"({"friends":[)" + friends + "]}");
  AccountScreens::openFriends(view, *zeb);
  sim.frame();
  EXPECT_TRUE(sim.uiById(Cmd::FRIENDS_ROW));
  // Rows out of sight have no element on the screen. The far end must be scrolled to before its
  // row can be used.
  EXPECT_FALSE(sim.uiById(Cmd::FRIENDS_ROW + COUNT - 1));
  // Far more than the list is long, so the scrolling has to stop at its end.
  sim.screens.wheel(0, 0, -10'000);
  sim.frame();
  EXPECT_FALSE(sim.uiById(Cmd::FRIENDS_ROW));
  ASSERT_TRUE(sim.uiById(Cmd::FRIENDS_ROW + COUNT - 1));
  sim.command(Cmd::FRIENDS_ROW + COUNT - 1);
  // The last row has index 699, and 1000 + 699 gives the 1699 in its id. The friend is "incoming",
  // so choosing the row accepts the request.
  EXPECT_TRUE(asked("POST /api/social/friends/" + std::string(28, 'f') + "1699/accept"));
}

}  // namespace

/*
 * Follows account messages from the player's send to the service and back, on the same scripted
 * fixture as the controller's tests. Messages wait in a queue that doesn't depend on the open
 * conversation; those that fail return as drafts of the conversation they were meant for. The
 * tests also check that threads are polled while open and that replies, drafts and queued messages
 * don't end up with the wrong conversation or player.
 */
#include "net/account/messages.h"

#include "account_fixture.h"

namespace {

const std::string BO(36, 'b'), CY(36, 'c');
const std::string PATH = "/api/social/messages", LIST = "GET " + PATH, ACTION = "POST " + PATH;

// With two conversations open to choose from.
class Messages : public AccountTest {
 protected:
  Messages() {
    signIn();
    zeb->messages().open();
    // The third conversation has an id too short to be one, so two rows remain.
    answer(
        LIST, 200,
        R"({"self":"me","conversations":[{"id":")" + BO +
            R"(","type":"direct","title":"Direct messages","members":[{"id":"me"},{"id":"b","name":"Bo"}]},)" +
            R"({"id":")" + CY + R"(","type":"group","title":"Outer rim","pending":true},{"id":"odd"}]})");
  }

  // The member keeps the snapshot alive for the reference returned. The next call replaces it, so
  // a reference from an earlier call mustn't be used after that.
  const ZebSocial::Messages& shown() { return (snapshot = zeb->snapshot())->messages; }
  static std::string sent(const std::string& to, const std::string& text) {
    return R"({"action":"send","id":")" + to + R"(","text":")" + text + "\"}";
  }

  std::shared_ptr<const ZebSocial::Snapshot> snapshot;
};

TEST_F(Messages, ShowConversationsAsTheyCome) {
  const auto& rows = *shown().conversations;
  ASSERT_EQ(rows.size(), 2u);
  // A direct conversation is named after its other member, leaving out "me"; a group keeps its
  // title.
  EXPECT_EQ(rows[0].title + ", " + rows[1].title, "Bo, Outer rim");
  EXPECT_TRUE(rows[1].pending);

  zeb->messages().show(CY);
  answer(LIST + "?id=" + CY, 200, R"({"messages":[{"name":"Cy","text":"Hello"}],"canManage":true})");
  EXPECT_EQ(shown().thread->title, "Outer rim");
  // The reply doesn't mention pending, so the thread isn't, although its row in the list was.
  EXPECT_TRUE(shown().thread->canManage && !shown().thread->pending);
  EXPECT_EQ(shown().thread->messages.at(0).text, "Hello");

  frame(4500);
  EXPECT_TRUE(asked(LIST + "?id=" + CY));
  zeb->messages().close();
  // Settles the request still open at closing; a minute later no new one has been made.
  answer(LIST, 200, "{}");
  frame(60'000);
  EXPECT_FALSE(asked(LIST));
}

TEST_F(Messages, NeverShowAnotherConversationsReply) {
  zeb->messages().show(BO);
  // Showing a conversation asks for it at once, so the last exchange is Bo's. It is answered by
  // hand after Cy's has been opened.
  const size_t question = service.exchanges.size() - 1;
  zeb->messages().show(CY);
  service.exchanges[question].status = 200;
  service.exchanges[question].reply = R"({"title":"Bo","messages":[{"name":"Bo","text":"Only for you"}]})";
  frame();
  EXPECT_EQ(shown().thread->title, "Outer rim");
  EXPECT_TRUE(shown().thread->messages.empty());
  EXPECT_TRUE(asked(LIST + "?id=" + CY));
}

// Neither opening another conversation nor closing them all may redirect, reorder or drop what is
// queued. Spaces round a text are kept too.
TEST_F(Messages, GoWhereTheyWereWritten) {
  zeb->messages().show(BO);
  zeb->messages().send(BO, "one");
  zeb->messages().show(CY);
  zeb->messages().send(CY, "two");
  zeb->messages().show(BO);
  zeb->messages().send(BO, " three ");
  zeb->messages().close();
  frame();
  for (const auto& body : {sent(BO, "one"), sent(CY, "two"), sent(BO, " three ")}) {
    ASSERT_TRUE(asked(ACTION));
    EXPECT_EQ(asked(ACTION)->body, body);
    answer(ACTION, 200, R"({"ok":true})");
  }
  EXPECT_FALSE(asked(ACTION));
}

// A refused token isn't the message's fault: it stays queued through the refresh and goes out
// unchanged with the new token.
TEST_F(Messages, WaitForATokenThatWorks) {
  zeb->messages().send(BO, "one");
  frame();
  answer(ACTION, 401, R"({"error":"invalid_token"})");
  frame(5'000);
  EXPECT_FALSE(asked(ACTION));
  answer("POST /api/mobile/token", 200, tokens("2"));
  EXPECT_EQ(asked(ACTION)->token, token("access 2"));
  EXPECT_EQ(asked(ACTION)->body, sent(BO, "one"));
}

TEST_F(Messages, BecomeDraftsWhenTheyDontGetThrough) {
  const std::string tooLong(513, 'x');
  zeb->messages().send(CY, tooLong);
  EXPECT_EQ(zeb->takeNotice(), "Message must be 1-512 characters");
  EXPECT_EQ(shown().drafts.at(CY), tooLong);

  zeb->messages().send(BO, "one");
  zeb->messages().send(BO, "two");
  frame();
  answer(ACTION, -1, "");
  EXPECT_EQ(zeb->takeNotice(), "Account messages unavailable: no answer");
  answer(ACTION, 403, R"({"error":"You can't write to Bo"})");
  EXPECT_EQ(zeb->takeNotice(), "You can't write to Bo");
  // Both failed texts are joined by a space in the order they were written.
  EXPECT_EQ(shown().drafts.at(BO), "one two");

  // The third argument names the draft that the text grew from, so that draft is cleared. When
  // sending fails, the text becomes the draft again.
  zeb->messages().send(BO, "one, two", "one two");
  EXPECT_FALSE(shown().drafts.count(BO));
  frame();
  answer(ACTION, -1, "");
  // Sent without naming a draft, this message leaves the one that has just come back untouched.
  zeb->messages().send(BO, "begun before it failed");
  EXPECT_EQ(shown().drafts.at(BO), "one, two");

  zeb->messages().keep(BO, "one, two, thr", "one, two");
  EXPECT_EQ(shown().drafts.at(BO), "one, two, thr");
}

// A refused refresh ends the session, unlike a refused access token. The waiting message and one
// sent afterwards both land in the draft.
TEST_F(Messages, BecomeDraftsWhenTheSessionExpires) {
  zeb->messages().send(BO, "one");
  frame();
  answer(ACTION, 401, R"({"error":"invalid_token"})");
  frame(5'000);
  answer("POST /api/mobile/token", 400, R"({"error":"invalid_grant"})");
  const std::string why = "Session expired; sign in again";
  EXPECT_EQ(zeb->takeNotice(), why);
  EXPECT_EQ(shown().status, why);
  zeb->messages().send(BO, "two");
  EXPECT_EQ(zeb->takeNotice(), why);
  EXPECT_EQ(shown().drafts.at(BO), "one two");
}

TEST_F(Messages, BelongToTheirPlayer) {
  zeb->messages().send(BO, "one");
  zeb->signOut();
  frame();
  EXPECT_FALSE(asked(ACTION));
  EXPECT_FALSE(shown().conversations || shown().open);
}

}  // namespace

/*
 * Runs a host and a guest together and checks what reaches whose chat log. Some lines go through a
 * session, as a player's would; others are sent raw through guestNet to imitate a guest who makes
 * messages up or sends too many. Since messages travel between the two, a test waits with await()
 * for a late one before it judges the earlier ones.
 */
#include <algorithm>

#include "civ/view/hub/hub.h"
#include "net/game/coop_fixture.h"

namespace {

class ChatTest : public CoopTest {
 protected:
  const std::deque<Chat::Line>& hostLog() { return view->hub->chat.log; }
  const std::deque<Chat::Line>& guestLog() { return guest->hub->chat.log; }
  static bool heard(const std::deque<Chat::Line>& log, std::string_view text) {
    return std::ranges::any_of(log, [text](const Chat::Line& line) { return line.text == text; });
  }
};

TEST_F(ChatTest, LinesCommandsAndPingsReachTheOthers) {
  join();
  guestRun->view.session->say("trading", "ore for food");
  ASSERT_TRUE(await([this] { return heard(hostLog(), "ore for food"); }));
  EXPECT_EQ(hostLog().back().seat, guestNet->mySeat);
  EXPECT_EQ(hostLog().back().channel, ChatChannels::TRADING);
  // The guest's own line appears once and isn't echoed back as a second.
  EXPECT_EQ(guestLog().size(), 1u);

  run->view.session->say("alliance", "deal");  // in a shared civilization all are allies
  ASSERT_TRUE(await([this] { return heard(guestLog(), "deal"); }));
  EXPECT_EQ(guestLog().back().seat, 0);

  guestRun->view.session->say("global", "/players now");
  ASSERT_TRUE(await([this] { return heard(guestLog(), "2 players: Ann, Bo"); }));
  guestRun->view.session->say("global", "/ help");
  ASSERT_TRUE(await([this] { return heard(guestLog(), "Unknown command /. Type /help for the list"); }));
  // Just the trade and the deal: commands and their answers stay with the one who typed them.
  EXPECT_EQ(hostLog().size(), 2u);

  guestRun->view.session->ping(4);
  const std::string pinged = "Bo pinged " + view->sysAt(4)->name;
  EXPECT_TRUE(await([&] { return !view->hub->feed.empty() && view->hub->feed.back().text == pinged; }));
}

// Whoever made the message up.
TEST_F(ChatTest, GuestsSpeakForThemselvesAndNotForever) {
  join();
  guestNet->send("CHAT", "0\tI am the host");
  ASSERT_TRUE(await([this] { return heard(hostLog(), "I am the host"); }));
  // The message claims seat 0, the host's, but the line is filed under the seat it really came
  // from.
  EXPECT_EQ(hostLog().back().seat, guestNet->mySeat);
  for (const char* body : {"", "global", "\thello", "team\thello", "global\t \x01"})
    guestNet->send("CHAT2", body);
  guestNet->send("MARK", "0\tnowhere");
  for (int i = 0; i < 100; ++i) guestNet->send("CHAT2", "global\tspam");
  // Sent after the flood, so once it arrives the rest has been dealt with. Besides the first line,
  // at most 20 of the 100 got through.
  guestRun->view.session->share("done");
  ASSERT_TRUE(await([this] { return told(run->view, "Bo: done"); }));
  EXPECT_LE(hostLog().size(), 21u);
}

// What costs a host much waits for its turn, and so does all that is behind it.
TEST_F(ChatTest, NothingIsLostOfAGuestWhoIsTooQuick) {
  join();
  guestRun->view.session = std::make_shared<NoSession>();
  constexpr int LAST = 11;
  for (int system = 0; system <= LAST; ++system) guestNet->send("VIEW", std::to_string(system));
  guestNet->send("CHAT2", "global\tdone");
  // Twelve views in a row are more than the host takes at once, so one is held.
  ASSERT_TRUE(await([this] { return hostNet->peers[0]->held.has_value(); }));
  // The chat line behind the held view must wait as well, which keeps the guest's messages in
  // order. Ending at system 11 shows that the last view wasn't dropped.
  EXPECT_FALSE(heard(hostLog(), "done"));
  EXPECT_TRUE(await([this] { return heard(hostLog(), "done"); }));
  EXPECT_EQ(hostNet->peers[0]->viewSystem, LAST);
}

}  // namespace

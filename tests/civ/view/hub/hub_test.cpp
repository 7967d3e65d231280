/*
 * Drives the hub and its chat through the real interface: events, news, pings and chat lines go in
 * by direct calls, and buttons are then found by id and touched. What comes out is read from the
 * feed, the unread counts, the toasts and the star selected on the map. Tests with a second player
 * swap the session for a fake one that records what it was asked to send. Since buttons come from
 * drawn frames, a state that is set by hand needs some steps before a press can find its button.
 */
#include "civ/view/hub/hub.h"

#include "civ/view/commands.h"
#include "civ/view/hub/hub_card.h"
#include "civ/view/hud_fixture.h"

namespace {

// A shared game that says only what it is asked.
class TwoPlayers : public NoSession {
 public:
  bool live() const override { return true; }
  std::string playerName(int seat) const override { return seat ? "Bo" : "Ann"; }
  std::vector<Place> places() const override { return {{0, -1}, {1, 3}}; }
  void say(std::string_view channel, std::string_view text) override {
    said = std::string(channel) + ": " + std::string(text);
  }
  void ping(int system) override { pinged = system; }

  std::string said;
  int pinged = -1;
};

class HubTest : public CivGameTest {
 protected:
  SimView& sim() { return run->view; }
  Hub& hub() { return *view->hub; }
  // Clears the selection, so that a star selected later in a test must come from what the test
  // did.
  void openMap() {
    sim().openGalaxy();
    sim().map.selected = nullptr;
    run->steps();
  }
  // Touches the middle of a button, with a frame after the finger goes down and another after it
  // lifts. The point is worked out before the first touch, so the frames in between can't move it.
  // A missing button ends this helper but not the test that called it.
  void press(int id) {
    const Btn* button = sim().uiById(id);
    ASSERT_TRUE(button) << id;
    const float x = button->rect.centerX(), y = button->rect.centerY();
    for (const int action : {MotionEvent::DOWN, MotionEvent::UP}) {
      sim().onTouchEvent(MotionEvent::pointer(action, x, y));
      run->steps();
    }
  }
};

TEST_F(HubTest, EventsTellWhomTheyAreAbout) {
  struct Case {
    std::string_view text;
    Hub::Entry::Kind kind;
    int seat;
    std::string_view shown;
  };
  // Players are numbered from 1 and seats from 0, so "Player 3" is seat 2 and the prefix is taken
  // off. Without a readable number the line stays whole and has no seat. Capitals make news of "A
  // STAR DIES", but not once a player is named before it, and not of the shorter "A STAR".
  for (const Case& c : {Case{"Player 3: built a dock", Hub::Entry::PLAYER, 2, "built a dock"},
                        {"Player x: built a dock", Hub::Entry::PLAYER, -1, "Player x: built a dock"},
                        {"Player 2: A STAR DIES", Hub::Entry::PLAYER, 1, "A STAR DIES"},
                        {"A STAR DIES", Hub::Entry::NEWS, -1, "A STAR DIES"},
                        {"A STAR", Hub::Entry::PLAYER, -1, "A STAR"}}) {
    hub().event(c.text);
    const Hub::Entry& entry = hub().feed.back();
    EXPECT_EQ(entry.kind, c.kind) << c.text;
    EXPECT_EQ(entry.seat, c.seat) << c.text;
    EXPECT_EQ(entry.title + entry.text, c.shown);
  }
  const size_t before = hub().feed.size();
  // "A STAR" came after the first telling, so the search for a repeat must look further back than
  // the newest entry.
  hub().event("A STAR DIES");  // every copy of the game tells it
  EXPECT_EQ(hub().feed.size(), before);
}

TEST_F(HubTest, CountsWhatThePlayerHasNotSeen) {
  // The feed stops at 80 entries, and the label shows any larger count of unread ones as 9+.
  for (int i = 0; i < 100; ++i) hub().event("Mine " + std::to_string(i) + " was dug");
  EXPECT_EQ(hub().feed.size(), 80u);
  EXPECT_EQ(hub().label(), "Hub · 9+");
  openMap();
  press(Cmd::HUB);
  ASSERT_TRUE(hub().isOpen());
  EXPECT_EQ(hub().label(), "Galaxy Hub");
  // An event that arrives while the hub is open on its first tab counts as seen; on the players'
  // tab it stays unread.
  hub().event("Bo is here");
  EXPECT_EQ(hub().unread(), 0);
  press(Cmd::HUB_TAB + int(Hub::PLAYERS));
  hub().event("Bo has left");
  EXPECT_EQ(hub().unread(), 1);
}

TEST_F(HubTest, LeadsToWhereSomethingHappened) {
  const int star = (civ().homeSys + 1) % 60;
  view->news->publish({.headline = "A STAR IS BORN", .text = "Far away", .system = star});
  openMap();
  press(Cmd::HUB);
  // The id of an entry's button is HUB_ENTRY plus its place in the feed, so this is the newest
  // one.
  press(Cmd::HUB_ENTRY + int(hub().feed.size()) - 1);
  ASSERT_TRUE(sim().map.selected);
  EXPECT_EQ(sim().map.selected->index, star);
  EXPECT_FALSE(hub().isOpen());
}

TEST_F(HubTest, APingIsShownOncePerPlayer) {
  const auto shared = std::make_shared<TwoPlayers>();
  sim().session = shared;
  hub().mark(1, 5);
  EXPECT_EQ(hub().feed.back().text, "Bo pinged " + view->sysAt(5)->name);
  EXPECT_TRUE(holds(sim().toasts.back().text, "see the galaxy map"));
  // The galaxy has 60 stars, so a ping at number 60000 must add nothing to the one entry made
  // above.
  hub().mark(1, 60000);
  EXPECT_EQ(hub().feed.size(), 1u);
  openMap();
  sim().map.selected = view->sysAt(7);
  run->steps(20);
  press(Cmd::PING);
  EXPECT_EQ(shared->pinged, 7);
}

TEST_F(HubTest, TheChatIsReadTypedAndCounted) {
  const auto shared = std::make_shared<TwoPlayers>();
  sim().session = shared;
  Chat& chat = hub().chat;
  run->steps();
  ASSERT_TRUE(sim().uiById(Cmd::CHAT));
  chat.heard(1, ChatChannels::GLOBAL, "hello");
  chat.heard(1, ChatChannels::ALLIANCE, "psst");
  chat.heard(0, ChatChannels::GLOBAL, "my own");
  // Counts are kept by channel, global first and alliance last. The line from seat 0 is the
  // player's own and isn't counted.
  EXPECT_EQ(chat.unread, (std::array{1, 0, 1}));
  for (const auto& toast : sim().toasts) EXPECT_FALSE(holds(toast.text, "hello"));  // it is seen anyway

  press(Cmd::CHAT);
  EXPECT_TRUE(chat.isOpen());
  // The chat opens on the global channel, so that count alone is cleared; the alliance keeps its
  // line until its own tab is pressed.
  EXPECT_EQ(chat.unread, (std::array{0, 0, 1}));
  press(Cmd::CHAT_CHANNEL + int(ChatChannels::ALLIANCE));
  chat.heard(1, ChatChannels::ALLIANCE, "here?");
  run->steps();
  EXPECT_EQ(chat.unread, (std::array{0, 0, 0}));
  // The alliance tab is on show, so these lines go unread. The log drops old lines beyond 120, but
  // the count goes on to 130.
  for (int i = 0; i < 130; ++i) chat.heard(1, ChatChannels::GLOBAL, std::to_string(i));
  EXPECT_EQ(chat.log.size(), 120u);
  EXPECT_EQ(chat.unread[ChatChannels::GLOBAL], 130);

  sim().session = std::make_shared<NoSession>();
  run->steps(2);
  EXPECT_FALSE(chat.isOpen());
  EXPECT_FALSE(sim().uiById(Cmd::CHAT));
}

TEST_F(HubTest, AHomeThatIsNotChartedCannotBeFound) {
  const auto& systems = view->galaxy().systems;
  // The rival needs a capital at a star that the player has not charted, or the press below would
  // have somewhere to lead.
  const auto hidden = std::ranges::find_if(systems, [this](const auto& s) { return !sim().charted(s); });
  ASSERT_NE(hidden, systems.end());
  Rival rival;
  rival.id = 0;
  rival.met = true;
  rival.capitalSys = hidden->index;
  civ().rivals.push_back(rival);
  openMap();
  hub().open(Hub::CIVS);
  run->steps();
  press(Cmd::HUB_RIVAL);
  EXPECT_TRUE(hub().isOpen());
  EXPECT_FALSE(sim().map.selected);
}

TEST_F(HubTest, EveryTabLeadsSomewhereAndFits) {
  sim().session = std::make_shared<TwoPlayers>();
  for (int i = 0; i < 30; ++i) hub().event("Player 2: has found another world, number " + std::to_string(i));
  for (const auto& [width, height] : {std::pair{800, 450}, {1280, 720}, {1920, 1080}}) {
    sim().consoleSetSize(width, height);
    openMap();
    hub().open(Hub::FEED);
    run->steps();
    // Tabs are tried until an id has no button, so one added at the end is covered without a
    // change here.
    for (int tab = 0; sim().uiById(Cmd::HUB_TAB + tab); ++tab) {
      press(Cmd::HUB_TAB + tab);
      EXPECT_EQ(hub().tab, tab);
      const RectF card = hub().place();
      EXPECT_GE(card.left, 0);
      EXPECT_LE(card.bottom, float(height));
    }
  }
}

}  // namespace

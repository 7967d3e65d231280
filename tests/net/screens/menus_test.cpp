/*
 * Drives the online menus as a player would: commands go to the view, prompts and screens open on
 * it, and the tests then read what reached the store, a session or a loopback socket. The fixture
 * installs a host that turns prompt requests into screens, so that answer() can find each prompt
 * and fill it in. Screens react while the game runs, so the tests let steps, frames or queued jobs
 * run before they look at the result.
 */
#include <functional>

#include "civ/view/hud_fixture.h"
#include "net/link/identity.h"
#include "net/link/jobs.h"
#include "net/screens/multiplayer_menu.h"
#include "net/screens/player_deals.h"
#include "platform/net/sockets.h"
#include "sandbox/menus/online_commands.h"
#include "store/text.h"
#include "ui/text_prompt.h"

namespace {

// Puts the prompt among the view's own screens, where a test can find it by type. It keeps a
// reference only, so the view has to outlive it.
struct PromptingHost : Host {
  explicit PromptingHost(SimView& view) : view(view) {}
  void openPrompt(PromptRequest request) override { view.screens.open<TextPrompt>(view, std::move(request)); }
  SimView& view;
};

}  // namespace

struct OnlineMenusTest : CivGameTest {
  void SetUp() override {
    CivGameTest::SetUp();
    host = std::make_unique<PromptingHost>(run->view);
    // The view gets the bare address; the fixture's member keeps the ownership.
    run->view.host = host.get();
    online = std::make_unique<OnlineScreens>(*view);
  }
  // Each value is followed by a space. A missing key gives "-" and an empty text gives nothing, so
  // the two can be told apart.
  std::string settings() {
    std::string text;
    for (const std::string_view key : {"relay", "multiplayerName", "coopPassword", "coopMaxPlayers"})
      text += run->store().getString(key, "-") + " ";
    return text;
  }
  // Opens each prompt of the two pages and answers it.
  void answer(const std::function<void(TextPrompt&)>& how) {
    SimView& v = run->view;
    v.openTitleMenu();
    online->openMultiplayer();
    for (const int id : {Cmd::RELAY_SERVER, Cmd::PLAYER_NAME, Cmd::JOIN_CODE, Cmd::HOST_GAME,
                         Cmd::HOST_PASSWORD, Cmd::HOST_CAPACITY}) {
      v.command(id);
      // This command has no prompt to answer. It stands before the password and the capacity
      // because those are asked for on the page it opens.
      if (id == Cmd::HOST_GAME) continue;
      TextPrompt* prompt = v.screens.find<TextPrompt>();
      // A failed ASSERT leaves only this function; the test that called it goes on.
      ASSERT_TRUE(prompt) << id;
      how(*prompt);
      run->steps();
    }
  }

  std::unique_ptr<PromptingHost> host;
  std::unique_ptr<OnlineScreens> online;
};

// The text 7 is valid for each of the four settings, so one answer serves them all. The last round
// shows that emptying a prompt isn't the same as cancelling it: relay, name and password become
// empty, but the capacity stays 7.
TEST_F(OnlineMenusTest, ACancelledPromptChangesNothing) {
  answer([](TextPrompt& prompt) {
    prompt.selectAll();
    prompt.insert("7");
    prompt.ok();
  });
  EXPECT_EQ(settings(), "7 7 7 7 ");
  answer([](TextPrompt& prompt) { prompt.cancel(); });
  EXPECT_EQ(settings(), "7 7 7 7 ");
  answer([](TextPrompt& prompt) {
    prompt.selectAll();
    // Inserting nothing over a selection deletes it.
    prompt.insert("");
    prompt.ok();
  });
  EXPECT_EQ(settings(), "   7 ");
  // The stored name is empty by now, and the default is supplied on reading.
  EXPECT_EQ(online->settings.playerName(), "Player");
}

// Else it would take the player away from there when it answers at last.
TEST_F(OnlineMenusTest, AnOpenedWorldEndsTheWaitForAnotherPlayers) {
  online->frame();
  // Made after a first frame, so that the next one shows that a frame alone doesn't end a request.
  // Only the frame after a world was opened does.
  const Net::Request joining;
  online->frame();
  EXPECT_TRUE(joining.current());
  ASSERT_TRUE(run->view.openWorld({}));
  online->frame();
  EXPECT_FALSE(joining.current());
}

TEST_F(OnlineMenusTest, NoWarIsDeclaredOnAnAlly) {
  // A live versus session with one rival, player 1, that writes down the actions it is asked for.
  struct Allied : NoSession {
    bool live() const override { return true; }
    bool vsMode() const override { return true; }
    std::vector<Player> roster() const override { return {{1, "Bo", {}}}; }
    Standing standing(int) const override { return allied; }
    void act(VsAction action, int) override { asked.push_back(action); }
    std::vector<VsAction> asked;
    Standing allied;
  };
  const auto session = std::make_shared<Allied>();
  session->allied.allied = true;
  SimView& v = run->view;
  v.session = session;
  v.screens.open<PlayerDeals>(v, 1);
  run->steps();
  // The commands go straight to the view, whatever the screen offers. The charts are there to
  // prove that it does listen, so that the missing wars mean a refusal.
  for (const int id : {Cmd::DEAL_WAR, Cmd::DEAL_ALLIANCE_WAR, Cmd::DEAL_CHARTS}) v.command(id);
  EXPECT_EQ(session->asked, std::vector{Session::CHARTS});
}

// Whoever knows it gets the player's civilizations in versus games.
TEST_F(OnlineMenusTest, HostsOfListedCoopGamesDontLearnTheVersusIdentity) {
  const std::string identity = online->settings.identity();
  const int listener = kx_sock_listen(0);
  FoundGame game;
  game.address = "127.0.0.1";
  game.port = kx_sock_port(listener);
  // One listener serves all three rounds. Only "coop" is told the token made from the identity; a
  // game without a mode is treated like a versus game.
  for (const auto& [mode, told] :
       {std::pair("coop", ZebIdentity::token(identity)), {"vs", identity}, {"", identity}}) {
    game.mode = mode;
    online->join(game);
    Net::runJobs();
    int guest = -1;
    std::string hello;
    ASSERT_TRUE(Net::await([&] { return (guest = kx_sock_accept(listener)) >= 0; }, 60'000));
    ASSERT_TRUE(Net::await([&] { return kx_sock_next(guest, hello) == SockRead::READY; }, 60'000));
    // The identity travels as the fourth field of the first frame, between tabs.
    EXPECT_EQ(splitText(hello, "\t").at(3), told) << mode;
  }
  run->view.endSession();
  kx_net_close();
}

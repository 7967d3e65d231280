#include <functional>

#include "civ/view/hud_fixture.h"
#include "net/link/jobs.h"
#include "net/screens/multiplayer_menu.h"
#include "sandbox/menus/online_commands.h"
#include "ui/text_prompt.h"

namespace {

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
    run->view.host = host.get();
    online = std::make_unique<OnlineScreens>(*view);
  }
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
      if (id == Cmd::HOST_GAME) continue;
      TextPrompt* prompt = v.screens.find<TextPrompt>();
      ASSERT_TRUE(prompt) << id;
      how(*prompt);
      run->steps();
    }
  }

  std::unique_ptr<PromptingHost> host;
  std::unique_ptr<OnlineScreens> online;
};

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
    prompt.insert("");
    prompt.ok();
  });
  EXPECT_EQ(settings(), "   7 ");
  EXPECT_EQ(online->settings.playerName(), "Player");
}

// Else it would take the player away from there when it answers at last.
TEST_F(OnlineMenusTest, AnOpenedWorldEndsTheWaitForAnotherPlayers) {
  online->frame();
  const Net::Request joining;
  online->frame();
  EXPECT_TRUE(joining.current());
  ASSERT_TRUE(run->view.openWorld({}));
  online->frame();
  EXPECT_FALSE(joining.current());
}

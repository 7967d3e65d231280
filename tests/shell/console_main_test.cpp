/*
 * Drives the whole console program frame by frame without a real window, and checks how it follows
 * the window's size and focus and how text is typed into prompts. Input goes into the queue first,
 * and the next frame() works through it. Replies of prompts gather in answers, where a test can
 * see what came and how often.
 */
#include "shell/console_main.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "platform/host.h"
#include "platform/input.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"

namespace {

// Lets each frame go ahead at once and drops what was drawn, so no test waits for a display.
struct Frames : GameHost {
  bool next() override { return true; }
  void finished(FrameListPtr) override {}
};

class ConsoleMainTest : public testing::Test {
 protected:
  // The home folder and the host are set once, before the first console is built; the console
  // itself is new for each test.
  static void SetUpTestSuite() {
    hostHomeDir(std::filesystem::path(testing::TempDir()) / "console_main_test");
    hostUse(frames, {1280, 720});
  }

  void frame(std::initializer_list<InputEvent> events = {}) {
    for (const InputEvent& event : events) kx_iq_push(event);
    console.frame();
  }
  void ask(const char* initial = "") {
    // The semicolon makes an empty reply visible and shows when one came twice.
    console.editText("Name", initial, [this](const std::string& text) { answers += text + ";"; });
  }

  static inline Frames frames;
  ConsoleMain console{std::make_unique<CredentialStore>()};
  std::string answers;
};

constexpr InputEvent typed(char32_t c) { return {InputEvent::TEXT, 0, int(c)}; }
constexpr InputEvent key(int code) { return {InputEvent::KEY, 0, code, 1}; }
constexpr int ENTER = 66, ESCAPE = 111;

TEST_F(ConsoleMainTest, AResizedWindowIsTheViewsSizeFromTheNextFrameOn) {
  hostScreen({900, 500});
  frame();
  EXPECT_EQ(console.view.width, 900);
  // The density is the height divided by 550, so a lower window shrinks the controls.
  EXPECT_FLOAT_EQ(console.view.density, 500 / 550.f);
  hostScreen({200, 100});
  frame();
  // A window of 200 by 100 is smaller than the view may get, so the view stops at 320 by 240.
  EXPECT_EQ(console.view.width, 320);
  EXPECT_EQ(console.view.height, 240);
}

TEST_F(ConsoleMainTest, AGameOfOnePlayerStandsStillWhileMinimised) {
  frame();
  const int before = console.view.frameCount;
  hostScreen({1280, 720, 60, false});
  for (int i = 0; i < 5; ++i) frame();
  EXPECT_EQ(console.view.frameCount, before);
  hostScreen({1280, 720});
  frame();
  // Exactly one more: the five frames spent minimised are not made up for.
  EXPECT_EQ(console.view.frameCount, before + 1);
}

TEST_F(ConsoleMainTest, AGameIsSavedWhenAnotherWindowComesToTheFront) {
  SimView& view = console.view;
  view.newGalaxy.stars = 50;
  view.command(Cmd::NEW_GALAXY);
  view.command(Cmd::CREATE_GALAXY);
  frame();
  // This value is set in memory only, so finding it in the store proves that a save came after it.
  // The galaxy has to exist by then, hence the frame before.
  view.game.galTime = 77;
  HostScreen screen{1280, 720};
  for (const bool focused : {false, false, true}) {
    screen.focused = focused;
    hostScreen(screen);
    frame();
  }
  const std::string key = SaveSlots::key("gstate", view.game.slotId);
  EXPECT_TRUE(view.store().getSharedPreferences(SaveSlots::STORE).getString(key).starts_with("g1\t77"));
}

TEST_F(ConsoleMainTest, APromptIsTypedWithTheKeyboard) {
  View::post([this] { ask(); });
  frame({typed('n')});  // belongs to the key that opened it
  // The 8 is a backspace and takes away the x. The last character does not fit into 16 bits, so it
  // also shows that text goes through by whole code points.
  frame({typed(U'é'), typed('x'), typed(8), typed(U'🛰'), key(ENTER)});
  EXPECT_EQ(answers, "é🛰;");
  EXPECT_NE(console.view.screens.top().name(), "prompt");
  frame();
  // The prompt has closed, so this letter must not reach it or bring a second reply.
  frame({typed('x')});
  EXPECT_EQ(answers, "é🛰;");
}

TEST_F(ConsoleMainTest, ASlipIsMendedWhereItIs) {
  constexpr InputEvent shift{InputEvent::KEY, 0, Key::SHIFT, 1}, control{InputEvent::KEY, 0, Key::CONTROL, 1};
  const auto mended = [this](std::initializer_list<InputEvent> events) {
    answers.clear();
    ask("Nwe Horizon");
    frame();
    frame(events);
    // Shift and Control are let go here, or they would still be held in the next call.
    frame({key(ENTER), {InputEvent::KEY, 0, Key::SHIFT, 0}, {InputEvent::KEY, 0, Key::CONTROL, 0}});
    return answers;
  };
  // The whole name is selected at first.
  const InputEvent left = key(Key::LEFT), right = key(Key::RIGHT),
                   heldRight{InputEvent::KEY, 3, Key::RIGHT, 1};
  // Left drops the selection and goes to the start, Right passes the N, and Delete takes the w.
  // The held key repeats past the e, and the typed w lands there: Nwe, Ne, New.
  EXPECT_EQ(mended({left, right, key(Key::DELETE), heldRight, typed('w')}), "New Horizon;");
  EXPECT_EQ(mended({key(Key::END), typed('s'), key(Key::HOME), typed('A')}), "ANwe Horizons;");
  // With Shift held, three steps select Nwe, and the X takes its place.
  EXPECT_EQ(mended({key(Key::HOME), shift, right, right, right, typed('X')}), "X Horizon;");
  EXPECT_EQ(mended({key(Key::HOME), control, key(Key::A), typed('X')}), "X;");
}

TEST_F(ConsoleMainTest, ASecondPromptCancelsTheFirst) {
  std::string order;
  console.openPrompt({"One", "", PromptRequest::TEXT, {}, [&] { order += "cancelled "; }});
  ask("kept");
  // This prompt was open before the frame began, so its very first key counts, and Enter accepts
  // the text it started with.
  frame({key(ENTER)});
  EXPECT_EQ(order, "cancelled ");
  EXPECT_EQ(answers, "kept;");
  ask();
  frame({key(ESCAPE)});
  EXPECT_NE(console.view.screens.top().name(), "prompt");
  // Escape closes the prompt without a reply, not even an empty one.
  EXPECT_EQ(answers, "kept;");
}

}  // namespace

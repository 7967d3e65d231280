/*
 * Hands SDL events to WindowInput and reads what the program gets from kx_input_poll. In between
 * lies one queue for the whole program, which merges moves and is emptied by each poll. Most
 * events are built by hand; only the game pad is a virtual device whose events come through SDL
 * itself. Many expectations are texts in which each event is written as type, id, a, b and c. The
 * queue, the text mode and the hidden pointer outlast a test, so the fixture resets them.
 */
#include "platform/input.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/input_window.h"

namespace {

using Events = std::vector<InputEvent>;

// Copies the events, because a span doesn't own them and a test may keep them beyond the next
// poll.
Events poll() {
  const std::span<const InputEvent> events = kx_input_poll();
  return {events.begin(), events.end()};
}

std::string text(const Events& events) {
  std::string out;
  for (const InputEvent& e : events) {
    char line[80];
    // %g writes whole numbers without decimals, which keeps the expected texts short.
    snprintf(line, sizeof line, "%d:%d:%d:%g:%g ", e.type, e.id, e.a, e.b, e.c);
    out += line;
  }
  return out;
}

TEST(InputQueue, MergesMovesButLosesNoPress) {
  // Of a thousand moves the last remains, at 999. The release after them is an event of its own.
  for (int i = 0; i < 1000; ++i) kx_iq_push({InputEvent::POINTER, 0, 2, float(i), 1});
  kx_iq_push({InputEvent::POINTER, 0, 1, 7, 1});
  // The two axes take turns, so merging has to look further back than the newest event.
  for (int i = 0; i < 1000; ++i) {
    kx_iq_push({InputEvent::AXIS, 0, 0, float(i)});
    kx_iq_push({InputEvent::AXIS, 0, 1, float(-i)});
  }
  EXPECT_EQ(text(poll()), "5:0:2:999:1 5:0:1:7:1 4:0:0:999:0 4:0:1:-999:0 ");
  EXPECT_TRUE(poll().empty());
}

class WindowInputTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    // Hints have to be set before SDL_Init. The dummy driver needs no display, and the second hint
    // lets pads report although no window has the focus.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
  }
  static void TearDownTestSuite() { SDL_Quit(); }

  void SetUp() override {
    input.setSize(640, 360, 1280, 720);  // two pixels for each window unit
    // Throws away what an earlier test left in the queue.
    poll();
  }
  void TearDown() override {
    kx_input_text_mode(false);
    kx_input_show_pointer(true);
  }

  // The parameter is the button. The field SDL itself calls which, the mouse, stays 0.
  void button(Uint32 type, Uint8 which, int x, int y) {
    SDL_Event e{};
    e.button = {type, 0, 0, 0, which, Uint8(type == SDL_MOUSEBUTTONDOWN ? SDL_PRESSED : SDL_RELEASED),
                1,    0, x, y};
    input.handle(e);
  }
  // xrel is the distance moved, given apart from the position because a hidden pointer is judged
  // by it.
  void motion(int x, int y, int xrel = 1) {
    SDL_Event e{};
    e.motion = {SDL_MOUSEMOTION, 0, 0, 0, 0, x, y, xrel, 0};
    input.handle(e);
  }
  // place is where the key sits and sym is what the layout puts there.
  void key(Uint32 type, SDL_Scancode place, SDL_Keycode sym, bool repeat = false, Uint16 mod = 0) {
    SDL_Event e{};
    e.key = {type, 0, 0, Uint8(type == SDL_KEYDOWN), Uint8(repeat), 0, 0, {place, sym, mod, 0}};
    input.handle(e);
  }
  // SDL gives fingers as a share of the window, from 0 to 1, and not in window units.
  void finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event e{};
    e.tfinger = {type, 0, 1, id, x, y, 0, 0, 1, 0};
    input.handle(e);
  }
  void loseFocus() {
    SDL_Event e{};
    e.window.type = SDL_WINDOWEVENT;
    e.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    input.handle(e);
  }
  void pump() {
    SDL_Event e;
    while (SDL_PollEvent(&e)) input.handle(e);
  }

  WindowInput input;
};

TEST_F(WindowInputTest, MouseDragsInDrawablePixels) {
  motion(1, 1);  // hovering
  button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 10, 20);
  motion(30, 40);
  button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 50, 60);
  // Each position is doubled, and hovering sent nothing. In the third number a press is 0, a
  // release 1 and a move 2.
  EXPECT_EQ(text(poll()), "5:0:0:20:40 5:0:2:60:80 5:0:1:100:120 ");
}

TEST_F(WindowInputTest, LosingTheFocusCancelsWhatIsHeld) {
  button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 0, 0);
  button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 0, 0);
  finger(SDL_FINGERDOWN, 5, 0, 0);
  poll();
  loseFocus();
  // One event each for the left button, the right button and the finger. The right one is reported
  // like a key that was let go.
  EXPECT_EQ(text(poll()), "5:0:3:0:0 8:0:1002:0:0 6:0:4355:0:0 ");
  // The real releases come late and must send nothing, as everything was already ended above.
  button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 0, 0);
  finger(SDL_FINGERUP, 5, 0, 0);
  EXPECT_EQ(text(poll()), "");
}

TEST_F(WindowInputTest, KeysCarryTheProgramsCodes) {
  struct {
    SDL_Scancode place;
    SDL_Keycode sym;
    int code;
  } cases[] = {
      {SDL_SCANCODE_0, SDLK_0, 7},          {SDL_SCANCODE_Z, SDLK_z, 54},
      {SDL_SCANCODE_SPACE, SDLK_SPACE, 62}, {SDL_SCANCODE_ESCAPE, SDLK_ESCAPE, 111},
      {SDL_SCANCODE_F12, SDLK_F12, 142},    {SDL_SCANCODE_KP_9, SDLK_KP_9, 153},
      {SDL_SCANCODE_Q, SDLK_a, 29},         // a French keyboard: what the key says
      {SDL_SCANCODE_1, SDLK_AMPERSAND, 8},  // and its digits, which need Shift
      {SDL_SCANCODE_W, 0x446, 51},          // a Cyrillic one: where the key is
      {SDL_SCANCODE_SLASH, 0x44E, 76},      {SDL_SCANCODE_PRINTSCREEN, SDLK_PRINTSCREEN, 0},
  };
  for (const auto& c : cases) {
    key(SDL_KEYDOWN, c.place, c.sym);
    key(SDL_KEYUP, c.place, c.sym);
    const Events events = poll();
    // The program has no code for this key, so neither the press nor the release may arrive.
    if (c.code == 0) {
      EXPECT_TRUE(events.empty());
      continue;
    }
    ASSERT_EQ(events.size(), 2u) << c.code;
    EXPECT_EQ(events[0].a, c.code);
    EXPECT_EQ(events[1].a, c.code);
  }
}

TEST_F(WindowInputTest, HeldKeysCountTheirRepeats) {
  key(SDL_KEYDOWN, SDL_SCANCODE_SPACE, SDLK_SPACE);
  for (int i = 0; i < 2; ++i) key(SDL_KEYDOWN, SDL_SCANCODE_SPACE, SDLK_SPACE, true);
  key(SDL_KEYUP, SDL_SCANCODE_SPACE, SDLK_SPACE);
  // The id of a key event counts the repeats: 0, 1 and 2 while held, and 0 again for the release.
  EXPECT_EQ(text(poll()), "8:0:62:1:0 8:1:62:1:0 8:2:62:1:0 8:0:62:0:0 ");
}

TEST_F(WindowInputTest, TextArrivesOnlyWhileAskedFor) {
  // Types two characters, presses Backspace and pastes with Ctrl+V. Only the codes of TEXT events
  // are returned; those of the keys are passed over.
  const auto type = [&] {
    SDL_Event e{};
    e.type = SDL_TEXTINPUT;
    strcpy(e.text.text, "é★");
    input.handle(e);
    key(SDL_KEYDOWN, SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE);
    key(SDL_KEYDOWN, SDL_SCANCODE_V, SDLK_v, false, KMOD_LCTRL);
    std::string typed;
    for (const InputEvent& event : poll())
      if (event.type == InputEvent::TEXT) typed += std::to_string(event.a) + " ";
    return typed;
  };
  SDL_SetClipboardText("aß😀");
  EXPECT_EQ(type(), "");
  kx_input_text_mode(true);
  // One event for each character and not for each byte: é and ★, then 8 for Backspace, then the
  // three from the clipboard, of which the last takes four bytes in UTF-8.
  EXPECT_EQ(type(), "233 9733 8 97 223 128512 ");
}

TEST_F(WindowInputTest, FingersComeAsGroups) {
  finger(SDL_FINGERDOWN, 70, 0.5f, 0.5f);
  finger(SDL_FINGERDOWN, 71, 0.25f, 0.5f);
  // Each change sends an event for every finger that is down, so the second touch brings the first
  // finger along. Half of 1280 by 720 is 640 by 360.
  EXPECT_EQ(text(poll()), "6:0:4352:640:360 6:0:517:640:360 6:1:4613:320:360 ");
  // Both moves end up in one group that has only the last position.
  finger(SDL_FINGERMOTION, 70, 0, 0);
  finger(SDL_FINGERMOTION, 70, 1, 1);
  EXPECT_EQ(text(poll()), "6:0:514:1280:720 6:1:4610:320:360 ");
  finger(SDL_FINGERUP, 70, 1, 1);
  // Finger 71 had the id 1 while two were down and has 0 from here on.
  finger(SDL_FINGERMOTION, 71, 0, 0);  // the one that is left is now the first
  finger(SDL_FINGERUP, 71, 0, 0);
  EXPECT_EQ(text(poll()), "6:0:518:1280:720 6:1:4614:320:360 6:0:4354:0:0 6:0:4353:0:0 ");
}

TEST_F(WindowInputTest, AMouseTakenUpAgainShowsItselfWhileHidden) {
  kx_input_show_pointer(false);
  motion(10, 10);
  EXPECT_EQ(text(poll()), "");  // a knock against the table
  // The distance of 40 brings the pointer back, where a distance of 1 did not. The event carries
  // the doubled position.
  motion(50, 10, 40);
  EXPECT_EQ(text(poll()), "7:0:0:100:20 ");
}

TEST_F(WindowInputTest, PadsComeAndGoAtAnyTime) {
  const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                              SDL_CONTROLLER_BUTTON_MAX, 0);
  ASSERT_GE(index, 0) << SDL_GetError();
  pump();
  const Events connected = poll();
  ASSERT_EQ(connected.size(), 1u);
  EXPECT_EQ(connected[0].type, InputEvent::PAD_CONNECTED);
  // SDL's instance id, which stays with the pad for as long as it is connected. Detaching it below
  // takes the device index instead.
  const int id = connected[0].id;

  SDL_Joystick* pad = SDL_JoystickFromInstanceID(id);
  SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_START, 1);
  // The lowest value an axis can have, which has to arrive as exactly -1.
  SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MIN);
  // Values set on a virtual pad take effect at an update, which also queues the events that pump()
  // fetches.
  SDL_GameControllerUpdate();
  pump();
  const Events used = poll();
  // Searched for and not compared as a whole, since other events may come with it.
  EXPECT_NE(text(used).find("3:" + std::to_string(id) + ":16:1:0 "), std::string::npos) << text(used);
  EXPECT_NE(text(used).find("4:" + std::to_string(id) + ":1:-1:0 "), std::string::npos) << text(used);

  SDL_JoystickDetachVirtual(index);
  pump();
  const Events gone = poll();
  ASSERT_FALSE(gone.empty());
  // Only the last event is looked at, because the button and axis still held may be let go before
  // it.
  EXPECT_EQ(gone.back().type, InputEvent::PAD_DISCONNECTED);
  EXPECT_EQ(gone.back().id, id);
}

}  // namespace

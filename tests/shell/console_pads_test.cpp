#include "shell/console_pads.h"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>
#include <string>

#include "shell/console_osk.h"
#include "store/context.h"
#include "ui/text_prompt.h"

namespace {

// Nothing here should need saved settings, so asking for them fails the test.
struct NoStore : Context {
  SharedPreferences& getSharedPreferences(std::string_view) override { throw std::logic_error("no store"); }
};

// Everyone who may get a record; each writes down what reached it.
class ConsolePadsTest : public testing::Test {
 protected:
  struct Pad : PadReader {
    explicit Pad(std::string& log) : log(log) {}
    void connect(int id, std::string_view family, std::string_view name) override {
      log += std::string(family) + "/" + std::string(name);
      note(log, "", id);
    }
    void button(int id, int code, bool pressed) override { note(log, "pad", id, code, pressed); }
    void axis(int id, int axis, float value) override { note(log, "axis", id, axis, value); }
    // Leaves no trace in the log; it only changes what inUse() answers from then on.
    void leave() override { used = false; }
    bool inUse() const override { return used; }
    std::string& log;
    bool used = true;
  };
  struct Keys : KeyReader {
    explicit Keys(std::string& log) : log(log) {}
    bool generic(const MotionEvent& e) override {
      note(log, "wheel", e.x(), e.y(), e.scroll);
      return true;
    }
    bool key(int code, int repeats, bool pressed) override {
      note(log, "key", code, repeats, pressed);
      return true;
    }
    std::string& log;
  };
  struct Root : UiKit {
    Root(Context& context, std::string& log) : UiKit(context), log(log) {}
    void frame() override {}
    void draw(Canvas&) const override {}
    void onSizeChanged(int, int) override {}
    bool onTouchEvent(const MotionEvent& e) override {
      // The fourth finger is logged rather than the third, because a finger with too high a number
      // ends up there.
      note(log, "view", e.action, e.pointerCount, e.xs[0], e.xs[1], e.xs[3]);
      return true;
    }
    std::string& log;
  };

  template <typename... Numbers>
  static void note(std::string& log, std::string_view who, Numbers... numbers) {
    // Values are cut to whole numbers, so only those that are whole by nature can be told apart:
    // 0.6 would be logged as 0.
    log += who;
    ((log.append(" ").append(std::to_string(int(numbers)))), ...);
    log += "; ";
  }

  std::string after(std::initializer_list<InputEvent> events) {
    // The log is emptied first, so the result holds only what these records caused. State inside
    // pads, such as the places of fingers, lasts from one call to the next.
    log.clear();
    for (const InputEvent& event : events) kx_iq_push(event);
    pads.poll();
    return log;
  }

  std::string log;
  NoStore context;
  Root view{context, log};
  Pad pad{log};
  Keys keys{log};
  ConsoleOsk osk;
  // Comes last because it is built from the members above.
  ConsolePads pads{view, osk, pad, keys};
};

TEST_F(ConsolePadsTest, EachRecordReachesItsReader) {
  EXPECT_EQ(after({{InputEvent::PAD_CONNECTED, 7, 3}, {InputEvent::PAD_CONNECTED, 8, 9}}),
            "switch/Nintendo Controller 7; xboxseries/Controller 8; ");
  EXPECT_EQ(after({{InputEvent::BUTTON, 7, 1, 1}, {InputEvent::AXIS, 7, 2, -1}}), "pad 7 1 1; axis 7 2 -1; ");
  // Using a pad hides the pointer; the wheel below brings it back.
  EXPECT_FALSE(kx_input_pointer_shown());
  // A key record holds the repeats before the code, while the reader gets the code first.
  // Scrolling arrives in thousandths, so -2000 becomes -2.
  EXPECT_EQ(after({{InputEvent::KEY, 2, 62, 1}, {InputEvent::SCROLL, -2000, 0, 30, 40}}),
            "key 62 2 1; wheel 30 40 -2; ");
  EXPECT_TRUE(kx_input_pointer_shown());
}

TEST_F(ConsolePadsTest, FingersActOnceTheirGroupIsWhole) {
  // One number packs the action into the low 8 bits, the count of fingers into the next 4, and the
  // mark of the group's last record into bit 12.
  const int move = MotionEvent::MOVE, last = 1 << 12;
  EXPECT_EQ(after({{InputEvent::TOUCH, 0, move | 2 << 8, 10, 0}}), "");
  EXPECT_EQ(after({{InputEvent::TOUCH, 1, move | 2 << 8 | last, 20, 0}}), "view 2 2 10 20 0; ");
  // Out-of-range values are brought down to what an event can hold: a count of 15 becomes 4, and
  // finger 7 takes the last place, index 3.
  EXPECT_EQ(after({{InputEvent::TOUCH, 7, move | 15 << 8 | last, 30, 0}}), "view 2 4 10 20 30; ");
  // A count of 0 is read as one finger. The other places keep their old values, which is why 20
  // and 30 still show.
  EXPECT_EQ(after({{InputEvent::TOUCH, 0, move | last, 40, 0}}), "view 2 1 40 20 30; ");
}

TEST_F(ConsolePadsTest, TheKeyboardKeepsItsGesturesToItself) {
  view.consoleSetSize(800, 450);
  std::string answer;
  PromptRequest request;
  request.initial = "x";
  request.reply = [&](const std::string& text) { answer = text; };
  const auto prompt = std::make_shared<TextPrompt>(view, std::move(request));
  prompt->onClose = [this] { osk.close(); };
  osk.open(prompt);
  osk.layOut(800, 450, 1);

  // This point is above the on-screen keyboard, so the view gets it.
  EXPECT_EQ(after({{InputEvent::POINTER, 0, 0, 400, 20}}), "view 0 1 400 0 0; ");
  EXPECT_EQ(after({{InputEvent::AXIS, 0, 0, 1}, {InputEvent::BUTTON, 0, 1, 1}}), "");  // presses Q
  const int down = 1 << 12, up = 1 | 1 << 12;
  const float okX = 400 + 680 * 0.2f, okY = 430;
  EXPECT_EQ(after({{InputEvent::TOUCH, 0, down, okX, okY}, {InputEvent::TOUCH, 0, up, okX, okY}}), "");
  // The typed letter replaced the x, and the touch on the OK key sent the reply. Neither showed up
  // in the log.
  EXPECT_EQ(answer, "q");
  EXPECT_TRUE(pads.fingers());
  // The reply closed the prompt and with it the keyboard, so the same button goes to the pad
  // again.
  EXPECT_EQ(after({{InputEvent::BUTTON, 0, 1, 1}}), "pad 0 1 1; ");
}

}  // namespace

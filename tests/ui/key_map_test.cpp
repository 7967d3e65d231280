/*
 * Drives the page on which a player rebinds inputs, without a window: tests lay out the page,
 * press its controls by id through onUi, offer inputs through answer and move the clock by hand.
 * Page, Controls and KeyMap work on one in-memory store, so a binding made on the page can be read
 * back by a new Controls. Buttons belong to the last layout, so build has to run again after a
 * change of device or scroll before they are looked up.
 */
#include "ui/key_map.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "platform/host.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"
#include "ui/memory_store.h"

namespace {

// Hands out the same store whatever name is asked for, so the page and the Controls built on it
// share their values.
struct StoreContext : Context {
  MemoryStore store;
  SharedPreferences& getSharedPreferences(std::string_view) override { return store; }
};

struct Page : UiKit {
  using UiKit::UiKit;
  void frame() override {}
  void draw(Canvas&) const override {}
  bool onTouchEvent(const MotionEvent&) override { return false; }
  void onSizeChanged(int, int) override {}
};

class KeyMapTest : public testing::Test {
 protected:
  // The clock is stopped first and the size set before build, because the layout needs the size
  // and the time limits need a known start. The clock belongs to the whole process, so the
  // destructor has to release it.
  KeyMapTest() {
    hostFreezeClock(1'700'000'000'000);
    at(0);
    view.density = 1;
    view.consoleSetSize(1280, 720);
    build();
  }
  ~KeyMapTest() override { hostRunClock(); }
  void at(int64_t ms) { hostSetUptime(ms * 1'000'000); }
  // Buttons and sheet are emptied first, or uiById would still find those of the previous layout.
  // The list is 626 high (686 - 60); whatever the content has beyond that becomes scrollMax.
  void build() {
    view.btnCount = 0;
    sheet.clear();
    const RectF list{340, 60, 940, 686};
    scrollMax = std::max(0.0f, map.layOut(sheet, list, scroll) - list.height());
  }
  // Four ids are set aside for each action, so slot 2 of action 5 is KEY_SLOT + 22. A slot above 3
  // would run into the next action.
  static int slot(Controls::Act act, int slot) { return Cmd::KEY_SLOT + 4 * act + slot; }

  StoreContext context;
  Page view{context};
  Controls controls{context.store};
  KeyMap map{view, controls};
  Sheet sheet;
  float scroll = 0, scrollMax = 0;
};

TEST_F(KeyMapTest, EachDeviceHasItsOwnTable) {
  EXPECT_TRUE(view.uiById(slot(Controls::BACK, 2)));
  EXPECT_FALSE(view.uiById(slot(Controls::CONFIRM, 0)));
  scroll = scrollMax;
  build();
  EXPECT_TRUE(view.uiById(Cmd::KEYS_RESET));

  controls.device = Controls::PAD;
  // The press is consumed but asks nothing, since the button was laid out for the keyboard while
  // the pad's table is now current.
  EXPECT_TRUE(map.onUi(slot(Controls::BACK, 0)));  // of a page that no longer fits
  EXPECT_EQ(map.asking(), Controls::NO_ACT);
  build();
  EXPECT_EQ(scroll, 0);
  EXPECT_TRUE(view.uiById(slot(Controls::CONFIRM, 1)));
  EXPECT_FALSE(view.uiById(slot(Controls::CONFIRM, 2)));
}

// Inputs that can't be an answer, such as a key without a name or one from the other device,
// return false and leave the question open. A fitting one closes it and is saved at once. Move
// wants a stick, so a button is consumed but the question stays.
TEST_F(KeyMapTest, AsksForAnInputThatFits) {
  map.onUi(slot(Controls::BACK, 2));
  EXPECT_EQ(map.asking(), Controls::BACK);
  EXPECT_FALSE(map.answer(1, Controls::KEYS));  // a key without a name
  EXPECT_FALSE(map.answer(Pad::A, Controls::PAD));
  EXPECT_TRUE(map.answer(45, Controls::KEYS));
  EXPECT_EQ(map.asking(), Controls::NO_ACT);
  EXPECT_EQ(Controls(context.store).keyAct(45), Controls::BACK);

  controls.device = Controls::PAD;
  build();
  map.onUi(slot(Controls::MOVE, 0));
  EXPECT_TRUE(map.answer(Pad::A, Controls::PAD));
  EXPECT_EQ(map.asking(), Controls::MOVE);
  EXPECT_TRUE(map.answer(Pad::R_STICK, Controls::PAD));
  EXPECT_EQ(controls.stickOn(Pad::R_STICK), Controls::MOVE);
  EXPECT_EQ(view.toasts.back().text, "Swapped with \"Scroll\"");
}

// A question asked at 0 still stands at 8000 ms and is gone at 8001. A change of device hides it
// at once, and after a tick it doesn't return with the old device.
TEST_F(KeyMapTest, TheQuestionLapses) {
  map.onUi(slot(Controls::BACK, 0));
  at(8000);
  map.tick();
  EXPECT_EQ(map.asking(), Controls::BACK);
  at(8001);
  map.tick();
  EXPECT_EQ(map.asking(), Controls::NO_ACT);

  map.onUi(slot(Controls::BACK, 0));
  controls.device = Controls::PAD;  // another device was taken up
  EXPECT_EQ(map.asking(), Controls::NO_ACT);
  map.tick();
  controls.device = Controls::KEYS;
  EXPECT_EQ(map.asking(), Controls::NO_ACT);
}

// The press at 5000 comes too late to confirm the one at 0 and counts as a first press again. The
// one at 8000 follows it by 3 seconds and resets.
TEST_F(KeyMapTest, ResetTakesTwoPresses) {
  controls.assign(Controls::BACK, 0, 45, Controls::KEYS);
  map.onUi(Cmd::KEYS_RESET);
  at(5000);
  map.onUi(Cmd::KEYS_RESET);
  EXPECT_EQ(controls.keyAct(45), Controls::BACK);
  at(8000);
  map.onUi(Cmd::KEYS_RESET);
  EXPECT_EQ(controls.keyAct(45), Controls::NO_ACT);
}

TEST_F(KeyMapTest, SymbolsGoRoundThroughThePadsOwn) {
  map.onUi(Cmd::KEYS_FAMILY_PREV);
  EXPECT_EQ(controls.symbols, "vive");
  map.onUi(Cmd::KEYS_FAMILY_NEXT);
  EXPECT_EQ(controls.symbols, "");
}

}  // namespace

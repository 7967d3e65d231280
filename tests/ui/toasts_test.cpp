#include <gtest/gtest.h>

#include "gfx/test_screen.h"
#include "ui/command_ids.h"
#include "ui/memory_store.h"
#include "ui/ui_kit.h"

namespace {

struct MemoryContext : Context {
  MemoryStore store;
  SharedPreferences& getSharedPreferences(std::string_view) override { return store; }
  MemoryContext() { density = 0.1f; }
};

struct Kit : UiKit {
  explicit Kit(Context& context) : UiKit(context) { width = height = TestScreen::SIZE; }
  void frame() override {}
  void draw(Canvas&) const override {}
  bool onTouchEvent(const MotionEvent&) override { return false; }
  void onSizeChanged(int, int) override {}

  // The light of the toasts within these columns.
  double between(int left, int right) {
    Sheet sheet;
    layOutToasts(sheet, 60, float(width));
    const Picture seen = picture([&](Canvas& canvas) { sheet.draw(canvas); });
    double sum = 0;
    for (int y = 0; y < height; ++y)
      for (int x = left; x < right; ++x) sum += seen.at(x, y).b;
    return sum;
  }
};

TEST(ToastsTest, KeepClearOfControls) {
  MemoryContext context;
  Kit kit(context);
  kit.toast("Saved");
  kit.toastTimes.back() -= 1000;  // it no longer fades in
  EXPECT_GT(kit.between(44, 84), 0);
  kit.btn(0, Kind::PLATE, 0, {}, false, 0, 0, 128, 128);  // behind all
  EXPECT_GT(kit.between(44, 84), 0);
  kit.btn(1, Kind::PILL, 0, {}, false, 44, 50, 84, 80);  // they go up or down
  EXPECT_GT(kit.between(44, 84), 0);
  kit.btn(2, Kind::PLATE, 0, {}, false, 44, 0, 84, 128);  // beside it
  EXPECT_EQ(kit.between(44, 84), 0);
  EXPECT_GT(kit.between(0, 128), 0);
}

}  // namespace

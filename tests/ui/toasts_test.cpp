/*
 * Checks that the toolkit keeps only the three latest toasts and cuts an overlong text to 512
 * characters.
 */
#include <gtest/gtest.h>

#include "ui/memory_store.h"
#include "ui/ui_kit.h"

namespace {

struct MemoryContext : Context {
  MemoryStore store;
  SharedPreferences& getSharedPreferences(std::string_view) override { return store; }
};

struct Kit : UiKit {
  using UiKit::UiKit;
  void frame() override {}
  void draw(Canvas&) const override {}
  bool onTouchEvent(const MotionEvent&) override { return false; }
  void onSizeChanged(int, int) override {}
};

TEST(Toasts, AreTheLastThreeAndNeverEndless) {
  MemoryContext context;
  Kit kit(context);
  // With the long text that follows, five toasts are sent. The oldest give way first, which leaves
  // "c", "a" and the long one, in that order.
  for (const char* text : {"a", "b", "c", "a"}) kit.toast(text);
  kit.toast(std::string(100'000, 'x'));
  ASSERT_EQ(kit.toasts.size(), 3u);
  EXPECT_EQ(kit.toasts[0].text, "c");
  EXPECT_EQ(kit.toasts[1].text, "a");
  EXPECT_EQ(kit.toasts[2].text.size(), 512u);
}

}  // namespace

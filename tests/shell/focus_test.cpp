/*
 * Checks how the focus moves between buttons when there is no pointer: that it can get to each
 * usable control, that pages remember their place, and that a repeated press does no harm. After a
 * command, a step lets the view lay out its buttons, and only then does refresh() bring the focus
 * up to date. The last tests try the aiming stick and the choice of the next spot on their own,
 * without a view.
 */
#include "shell/focus.h"

#include <functional>
#include <set>

#include "sandbox/game_fixture.h"
#include "shell/stick_aim.h"

namespace {

class FocusTest : public GameTest {
 protected:
  std::set<int> visible() {
    std::set<int> ids;
    for (int i = 0; i < run.view.btnCount; ++i) {
      const Btn& b = run.view.btnPool[size_t(i)];
      // A button counts only if a touch at its centre would hit it, which rules out those that are
      // covered or scrolled out of sight.
      const bool shown = run.view.hitUi(b.rect.centerX(), b.rect.centerY()) == &b;
      if (b.id != 0 && !b.disabled && shown) ids.insert(b.id);
    }
    return ids;
  }
  // By any way of stepping from where the focus is first.
  std::set<int> reachable() {
    Focus focus(run.view);
    focus.refresh();
    // A focus that rests nowhere yet needs a first step to settle on a button.
    if (!focus.spot()) focus.step(Way::DOWN);
    std::set<int> ids;
    const std::function<void(const Focus&)> visit = [&](const Focus& at) {
      // A button already seen is not followed again, so the search ends although the steps lead in
      // circles.
      if (!at.spot() || !ids.insert(at.spot()->id).second) return;
      for (const Way way : {Way::UP, Way::DOWN, Way::LEFT, Way::RIGHT}) {
        // Each way starts from a copy, so trying one does not move the focus for the other three.
        Focus next = at;
        next.step(way);
        visit(next);
      }
    };
    visit(focus);
    return ids;
  }

  Run run{home};
};

TEST_F(FocusTest, ReachesEveryVisibleControl) {
  SimView& view = run.view;
  // The order matters, since most places start from what the one before left open: the end of the
  // options scrolls the page just opened, and the powers first drop the body just selected.
  const std::pair<const char*, std::function<void()>> places[] = {
      {"title", [] {}},
      {"singleplayer", [&] { view.command(Cmd::SINGLEPLAYER); }},
      {"new galaxy", [&] { view.command(Cmd::NEW_GALAXY); }},
      {"options", [&] { view.openTitleMenu(), view.command(Cmd::OPTIONS); }},
      {"end of the options", [&] { view.screens.top().scrollBy(10000); }},
      {"keys", [&] { view.command(Cmd::KEY_MAP); }},
      {"sandbox", [&] { view.openSandbox(); }},
      {"planet", [&] { view.setMode(2); }},
      {"selected body", [&] { view.selected = view.scene.bodies[3]; }},
      {"powers", [&] { view.selected = nullptr, view.onUi(Cmd::POWERS); }},
      {"end of the powers", [&] { view.screens.top().scrollBy(10000); }},
  };
  for (const auto& [name, open] : places) {
    open();
    run.steps(3);
    // Two empty sets would be equal as well, so a page without controls has to fail here.
    EXPECT_GT(visible().size(), 2u) << name;
    EXPECT_EQ(reachable(), visible()) << name;
  }
}

TEST_F(FocusTest, ReturnsToWhereItWas) {
  Focus focus(run.view);
  const auto page = [&](int command) {
    run.view.command(command);
    run.steps();
    focus.refresh();
    return focus.spot()->id;
  };
  EXPECT_EQ(page(Cmd::SINGLEPLAYER), Cmd::NEW_GALAXY);
  focus.step(Way::DOWN);
  EXPECT_EQ(focus.spot()->id, Cmd::SAVED_GALAXIES);
  // Going back lands on the button that opened the page, and opening it again lands on the one
  // last used there.
  EXPECT_EQ(page(Cmd::PAGE_BACK), Cmd::SINGLEPLAYER);
  EXPECT_EQ(page(Cmd::SINGLEPLAYER), Cmd::SAVED_GALAXIES);
  run.view.command(Cmd::PAGE_BACK);
  EXPECT_FALSE(focus.spot());  // its page has gone

  // With a galaxy to go on with, the page offers Continue, and that comes before the remembered
  // button.
  run.newGalaxy(50);
  run.view.openTitleMenu();
  run.steps();
  focus.refresh();
  EXPECT_EQ(page(Cmd::SINGLEPLAYER), Cmd::CONTINUE) << "the page has a new main button";
}

// What a press has made of its order: another button or the same takes it back, or it is idle.
class Orders : public Screen {
 public:
  enum Pressed { NOT_YET, REPLACED, TURNED, IDLE };
  enum : int { ADD = 9001, CANCEL, OTHER };
  using Screen::Screen;
  std::string_view name() const override { return "orders"; }
  // The first order button stays in place whatever happens. REPLACED gives it another id and a
  // cross, TURNED keeps the id but shows the cross, and IDLE keeps both and disables it.
  void layOut() override {
    kit.btn(Cmd::BACK, 0, Icon::CROSS, {}, false, {700, 10, 740, 50});
    const bool undoes = pressed == REPLACED || pressed == TURNED;
    kit.btn(pressed == REPLACED ? CANCEL : ADD, 0, undoes ? Icon::CROSS : Icon::ROCKET, {}, false,
            {100, 300, 500, 340})
        .disabled = pressed == IDLE;
    kit.btn(OTHER, 0, Icon::ROCKET, {}, false, {100, 350, 500, 390});
  }
  Pressed pressed = NOT_YET;
};

TEST_F(FocusTest, ASecondPressUndoesNothing) {
  // Where a second press would take the order back, the focus goes to Back and not to the other
  // order just below. An idle button does nothing when pressed, so the focus may stay on it.
  for (const auto& [pressed, next] : {std::pair{Orders::REPLACED, int(Cmd::BACK)},
                                      {Orders::TURNED, int(Cmd::BACK)},
                                      {Orders::IDLE, int(Orders::ADD)}}) {
    Focus focus(run.view);
    Orders& orders = run.view.screens.open<Orders>(run.view);
    run.steps();
    focus.refresh();
    EXPECT_EQ(focus.spot()->id, Orders::ADD);
    orders.pressed = pressed;
    run.steps();
    focus.refresh();
    EXPECT_EQ(focus.spot()->id, next) << pressed;
    orders.close();
  }
}

TEST(StickAimTest, OnePullIsGoodForOneBurn) {
  StickAim aim;
  const Tilt pull{0.6f, 0};
  EXPECT_TRUE(aim.follow(pull));
  aim.end();
  // The stick is still held over from the burn that ended, so it must not start another. It has to
  // come back to the middle first, as it does in the next call.
  EXPECT_FALSE(aim.follow(pull));
  EXPECT_FALSE(aim.follow({}));
  EXPECT_TRUE(aim.follow(pull));
}

TEST(NextSpotTest, PrefersTheSameRow) {
  const Spot spots[] = {{1, {0, 0, 100, 40}, 50, nullptr},
                        {2, {150, 0, 250, 40}, 200, nullptr},
                        {3, {110, 80, 210, 120}, 160, nullptr},
                        {4, {0, 200, 100, 240}, 50, nullptr}};
  const auto next = [&](int from, Way way) {
    // The spots are numbered from 1 in the order of the array, so a spot's index is its id less
    // one.
    const Spot* to = nextSpot(spots, spots[from - 1].rect, from, way);
    return to ? to->id : 0;
  };
  // Spot 3 begins only 10 to the right and spot 2 begins 50 away, but spot 2 is in the same row.
  EXPECT_EQ(next(1, Way::RIGHT), 2);
  // Spot 4 is straight below but 160 away; spot 3 is 10 to the side and only 40 down, and wins.
  EXPECT_EQ(next(1, Way::DOWN), 3);
  EXPECT_EQ(next(2, Way::LEFT), 1);
  EXPECT_EQ(next(4, Way::DOWN), 0);

  // The arrows of a chooser, and a large picture close below them.
  const Spot chooser[] = {{1, {1229, 532, 1299, 591}, 1264, nullptr},
                          {2, {1565, 532, 1635, 591}, 1600, nullptr},
                          {3, {1478, 609, 1892, 871}, 1685, nullptr}};
  // The picture begins 179 to the right and just 18 below the arrows, while the second arrow is
  // 266 away. The row still decides.
  EXPECT_EQ(nextSpot(chooser, chooser[0].rect, 1, Way::RIGHT)->id, 2);
}

}  // namespace

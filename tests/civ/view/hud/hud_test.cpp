/*
 * Checks the interface as a whole: where its buttons lie, which warning it shows, and which card
 * gets to speak. The layout test goes through the selections and the aiming mode at several screen
 * sizes and compares the drawn buttons pair by pair. The other two set the civilization's state or
 * the list of cards by hand and read the answer.
 */
#include "civ/view/hud/hud.h"

#include <functional>
#include <vector>

#include "civ/view/hud/cards.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/launch/aim.h"

namespace {

class CivHudTest : public CivGameTest {
 protected:
  void show(int width, int height) {
    SimView& sim = run->view;
    sim.consoleSetSize(width, height);
    // The scale follows the tighter side of the screen, but smaller screens get a second, larger
    // measure that stops at 1. For 800 x 450 the first gives 0.73 and the second 0.82, which wins;
    // for 1920 x 1080 the first wins with 1.75.
    sim.density = std::max({0.55f, std::min(float(width) / 1100, float(height) / 600),
                            std::min({1.0f, float(width) / 860, float(height) / 550})});
    run->steps(2);
  }
};

TEST_F(CivHudTest, ControlsStayClearOfEachOther) {
  SimView& sim = run->view;
  const BodyPtr craft = station(*homeWorld());
  for (bool& known : civ().researched) known = true;
  const std::vector<std::pair<std::string_view, std::function<void()>>> states{
      {"nothing selected", [&] { sim.selected = nullptr; }},
      {"home", [&] { sim.selected = homeWorld(); }},
      {"another world", [&] { sim.selected = neighbour(); }},
      {"craft", [&] { sim.selected = craft; }},
      {"star", [&] { sim.selected = *std::ranges::find(sim.scene.bodies, true, &Body::isStar); }},
      {"aiming",
       [&] {
         sim.selected = nullptr;
         view->aim->mode = Aim::LAUNCH;
       }},
  };
  for (const auto& [width, height] : {std::pair{800, 450}, {1100, 600}, {1920, 1080}, {800, 1000}}) {
    for (const auto& [name, enter] : states) {
      // Aiming is the last state of each round and would otherwise carry over into the next size.
      view->aim->mode = Aim::OFF;
      enter();
      show(width, height);
      SCOPED_TRACE(testing::Message() << name << " at " << width << " x " << height);
      std::vector<const Btn*> shown;
      for (int i = 0; i < sim.btnCount; ++i) {
        const Btn& b = sim.btnPool[size_t(i)];
        if (b.kind != Kind::PLATE) shown.push_back(&b);
      }
      // Without this, a screen that shows no buttons would pass the checks below.
      EXPECT_GE(shown.size(), 5u);
      for (size_t i = 0; i < shown.size(); ++i) {
        const RectF& r = shown[i]->rect;
        EXPECT_TRUE(r.left >= 0 && r.top >= 0 && r.right <= float(width) && r.bottom <= float(height))
            << shown[i]->label;
        for (size_t j = 0; j < i; ++j) {
          const RectF& other = shown[j]->rect;
          // Half a pixel is taken off each side, so buttons that just touch don't count as
          // overlapping.
          const RectF inner(r.left + 0.5f, r.top + 0.5f, r.right - 0.5f, r.bottom - 0.5f);
          EXPECT_FALSE(RectF::intersects(inner, other)) << shown[i]->label << " over " << shown[j]->label;
        }
      }
    }
  }
}

TEST_F(CivHudTest, TellsTheMostPressingProblemFirst) {
  Civ& c = civ();
  EXPECT_EQ(view->hud->alertLine(), "");
  c.unrest = 0.4;
  c.overcrowded = true;
  EXPECT_TRUE(view->hud->alertLine().starts_with("OVERCROWDED"));
  // The unrest and the crowding from above are still there: hunger takes the front place from the
  // crowding, and the unrest is added at the end.
  c.shortage = true;
  c.fed = 0.75;
  EXPECT_EQ(view->hud->alertLine(),
            "FAMINE · 75% of the food needed · unrest: output -18% (farms unaffected)");
  c.species = ROBOTIC;
  c.rate[Civ::STRUCTURALS] = -1;
  EXPECT_EQ(view->hud->alertLine(),
            "BLACKOUT · 75% of the structurals needed · unrest: output -18% (mines unaffected)");
  // An empty treasury comes before even the blackout, which hasn't ended.
  c.inDebt = true;
  EXPECT_TRUE(view->hud->alertLine().starts_with("TREASURY EMPTY"));
}

TEST_F(CivHudTest, OnlyOneCardSpeaksAtATime) {
  std::string shown;
  for (const char name : {'a', 'b', 'c'}) {
    // Each card goes in at the front, so they are asked in the order c, b, a. The first one that
    // returns true ends the round: c declines, b speaks, and a is never asked.
    view->cards->all.insert(view->cards->all.begin(), [&shown, name](Sheet&) {
      shown += name;
      return name == 'b';
    });
  }
  run->steps();
  EXPECT_EQ(shown, "cb");
}

}  // namespace

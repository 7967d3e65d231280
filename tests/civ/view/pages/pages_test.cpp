/*
 * Checks the frame that the pages share, which is scrolling, clipping, tabs and closing, and then
 * single pages from research to diplomacy. Tests either tap through real touch events, which need
 * the button on screen, or hand an id to the view, which also reaches actions whose button is
 * hidden or disabled. Pages are laid out anew as the simulation steps, so a step has to follow a
 * change before buttons and scroll range can be read. Refusals are checked by their toast and by
 * state that stays as it was.
 */
#include "civ/view/pages/pages.h"
#include "civ/view/commands.h"

#include <functional>

#include "civ/rules/fleet/launch_queue.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/page_contents.h"

namespace {

class PagesTest : public CivGameTest {
 protected:
  Pages& pages() { return *view->pages; }
  SimView& sim() { return run->view; }

  void open(int page) {
    pages().show(page);
    run->steps(1);
  }
  // A page with this content.
  void open(std::function<void()> draw) {
    // The page keeps this function and calls it again in later frames, so what it captures by
    // reference has to live as long as the page is shown.
    pages().contents[Pages::GOALS].draw = std::move(draw);
    open(Pages::GOALS);
  }
  // Both events come at the same spot with no step between them, which makes a tap and not a drag.
  void tap(float x, float y) {
    sim().onTouchEvent(MotionEvent::pointer(MotionEvent::DOWN, x, y));
    sim().onTouchEvent(MotionEvent::pointer(MotionEvent::UP, x, y));
    run->steps(1);
  }
  void press(int id) {
    const Btn* button = sim().uiById(id);
    // The assertion leaves only this helper when the button is missing; the test itself runs on.
    ASSERT_TRUE(button) << id;
    tap(button->rect.centerX(), button->rect.centerY());
  }
  std::string told() { return sim().toasts.empty() ? "" : sim().toasts.back().text; }
};

constexpr int BUTTON = 2999;  // of nobody else

TEST_F(PagesTest, RowsTakeTapsOnlyWhereThePageShowsThem) {
  float height = 0;
  const auto rows = [&] {
    // The cursor moves down as cards are added, so its way from top to end is the height of the
    // content. Taking the difference keeps the scroll position out of it.
    const float top = pages().cursorY, dp = sim().density;
    for (int i = 0; i < 40; ++i) {
      const RectF card = pages().card(0x14FFFFFF, 40 * dp);
      pages().button(BUTTON + i, {"Go"}, card);
    }
    height = pages().cursorY - top;
  };
  open(rows);
  const float whole = height;
  ASSERT_GT(pages().scrollMax, 0);
  EXPECT_TRUE(sim().uiById(BUTTON));
  EXPECT_FALSE(sim().uiById(BUTTON + 39));

  pages().scrollBy(20 * sim().density);
  run->steps(1);
  // The first card is 40 dp high and half of it is now scrolled away. Its button is cut off at the
  // edge of the page, so a tap above that edge cannot reach it.
  EXPECT_EQ(sim().uiById(BUTTON)->rect.top, pages().area.top);
  EXPECT_LT(sim().uiById(BUTTON)->rect.height(), 21 * sim().density);

  // This goes far beyond the end and has to stop at the greatest scroll. There the first row has
  // lost its button and the last one fits.
  pages().scrollBy(1e6f);
  run->steps(1);
  EXPECT_EQ(pages().scroll, pages().scrollMax);
  EXPECT_FALSE(sim().uiById(BUTTON));
  EXPECT_LE(sim().uiById(BUTTON + 39)->rect.bottom, pages().area.bottom);
  // Rows out of sight still take up their height; otherwise the scroll range would change while
  // scrolling.
  EXPECT_FLOAT_EQ(height, whole);

  // A page that has become shorter comes back into range at once.
  open([] {});
  pages().scroll = 500;
  run->steps(1);
  EXPECT_EQ(pages().scroll, 0);
}

TEST_F(PagesTest, NarrowButtonsGiveTheirReasonBriefly) {
  // The full reason fits into 140 dp but not into 120, where the short wording takes its place.
  for (const auto& [width, label] : {std::pair{120, "Has port"}, {140, "Already has a spaceport"}}) {
    // The width is copied into the function, since the page still holds it after this turn of the
    // loop.
    open([&, width = width] {
      const float dp = sim().density, top = pages().cursorY;
      pages().button(BUTTON, {"Already has a spaceport"}, {300, top, 300 + float(width) * dp, top + 30 * dp});
    });
    EXPECT_EQ(sim().uiById(BUTTON)->label, label);
  }
}

TEST_F(PagesTest, TabsAndTheCloseButtonLeadOnButATapBesideThePageDoesNothing) {
  open(Pages::EMPIRE);
  press(Cmd::CIV_TAB + 2);
  EXPECT_EQ(pages().open, Pages::SUPPLY);
  // A point 4 pixels from the left edge, at half the height, lies outside the page.
  tap(4, float(sim().height) / 2);
  EXPECT_EQ(pages().open, Pages::SUPPLY);
  press(Cmd::PAGE_CLOSE);
  EXPECT_EQ(pages().open, Pages::NONE);

  // This page closes by a button with an id of its own.
  open(Pages::ASCENSION);
  press(Cmd::ASCENSION_CLOSE);
  EXPECT_EQ(pages().open, Pages::NONE);
}

TEST_F(PagesTest, BranchesStandInTheAtlasTheRestInLists) {
  open(Pages::RESEARCH);
  EXPECT_TRUE(pages().atlasShown);
  press(Cmd::ATLAS_RECOMMENDED);
  EXPECT_FALSE(pages().atlasShown);
  EXPECT_TRUE(sim().uiById(Cmd::RESEARCH_RECOMMENDED)->active);
  press(Cmd::RESEARCH_BRANCH + 1);
  EXPECT_TRUE(pages().atlasShown);

  // Everything meant for this species is now researched and the rest is not. A branch that simply
  // selected its first open technology would land on one of another species.
  for (const Tech& tech : Civ::TECHS) civ().researched[size_t(tech.id)] = civ().forMe(tech);
  for (int branch = 0; branch < Tech::BRANCHES; ++branch) {
    view->onUi(Cmd::RESEARCH_BRANCH + branch);
    EXPECT_TRUE(civ().forMe(Civ::TECHS[size_t(pages().atlas.selected)])) << "of another species";
  }
}

TEST_F(PagesTest, TheMarketTradesAndTellsWhatChanged) {
  civ().res = {100, 100, 5, 0, 60, 0};
  ASSERT_TRUE(civ().hasPort(civ().homeSys));
  open(Pages::SUPPLY);
  // Ids leave ten ways to each resource. Way 0 sells, 2 buys ten units, and 3 buys more than the
  // credits here can pay for.
  const auto button = [](int resource, int way) { return Cmd::MARKET_TRADE + 10 * resource + way; };
  EXPECT_FALSE(sim().uiById(button(Civ::EXOTICS, 2)));  // only merchants sell them
  EXPECT_TRUE(sim().uiById(button(Civ::STRUCTURALS, 0))->disabled);

  // Buying food while the shortage stands at 1 sends the message and moves it on to 2.
  civ().shortageSeen = 1;
  view->onUi(button(Civ::FOOD, 2));
  EXPECT_DOUBLE_EQ(civ().res[Civ::FOOD], 110);
  EXPECT_LT(civ().res[Civ::CREDITS], 100);
  EXPECT_TRUE(holds(told(), "Bought 10 food"));
  ASSERT_FALSE(civ().messages.empty());
  EXPECT_TRUE(holds(civ().messages.back().text, "Food is on its way"));
  EXPECT_EQ(civ().shortageSeen, 2);

  // The button is disabled, but its id still arrives this way, so the trade itself has to refuse
  // it.
  view->onUi(button(Civ::STRUCTURALS, 0));
  EXPECT_EQ(told(), "Not enough structurals");
  view->onUi(button(Civ::FOOD, 3));
  EXPECT_EQ(told(), "Not enough credits");
  // Neither an article that is not for sale here nor a way that does not exist may touch the
  // stocks.
  const auto before = civ().res;
  view->onUi(button(Civ::EXOTICS, 2));
  view->onUi(button(Civ::FOOD, 7));
  EXPECT_EQ(civ().res, before);
}

TEST_F(PagesTest, AFreightLineNeedsTheDriveAPortInReachAndItsPrice) {
  Galaxy& galaxy = *sim().game.galaxy;
  // Finds the first system at exactly this distance from home, or -1 if there is none.
  const auto at = [&](int jumps) {
    for (const auto& sys : galaxy.systems)
      if (civ().plainJumps(civ().homeSys, sys.index) == jumps) return sys.index;
    return -1;
  };
  const int near = at(1), far = at(4);
  ASSERT_TRUE(near >= 0 && far >= 0);
  // The conditions are met one by one, since the missing drive is reported first, then the
  // distance, then the price. The far system is 4 jumps away, one more than a line may span.
  view->onUi(Cmd::OPEN_FREIGHT + near);
  EXPECT_EQ(told(), "Freight lines need the Jump Drive");
  civ().researched[Tech::JUMP_DRIVE] = true;
  view->onUi(Cmd::OPEN_FREIGHT + far);
  EXPECT_EQ(told(), "No linked spaceport within 3 jumps");
  civ().res = {59, 100, 100, 100, 0, 0};
  view->onUi(Cmd::OPEN_FREIGHT + near);
  EXPECT_TRUE(civ().freight.empty());
  // The line costs 60 credits, so having just that much is enough and leaves 0.
  civ().res[Civ::CREDITS] = 60;
  view->onUi(Cmd::OPEN_FREIGHT + near);
  ASSERT_EQ(civ().freight.size(), 1u);
  EXPECT_EQ(civ().freight[0].toSys, near);
  EXPECT_EQ(civ().freight[0].jumps, 1);
  EXPECT_EQ(civ().res[Civ::CREDITS], 0);
}

TEST_F(PagesTest, PlannedLaunchesAreCancelledByTheirRow) {
  const int sys = civ().homeSys;
  // The later launch is added first on purpose. The page lists by day, so its first row belongs to
  // plan 1 and not to plan 0.
  LaunchQueue::add(civ(), sys, "Here", Civ::COMM_RELAY, "Later", civ().day + 20);
  LaunchQueue::add(civ(), sys, "Here", Civ::COMM_RELAY, "Sooner", civ().day + 10);
  open(Pages::LAUNCHES);
  press(Cmd::CANCEL_LAUNCH);
  EXPECT_EQ(told(), "Launch order cancelled");
  // A cancelled plan stays in the list with its new status but loses its row, so one button is
  // left.
  EXPECT_EQ(civ().launchPlans[1].status, LaunchQueue::Plan::CANCELLED);
  EXPECT_EQ(civ().launchPlans[0].status, LaunchQueue::Plan::QUEUED);
  EXPECT_FALSE(sim().uiById(Cmd::CANCEL_LAUNCH + 1));

  view->onUi(Cmd::QUEUE_LAUNCH);  // nothing is captured
  EXPECT_EQ(civ().launchPlans.size(), 2u);
  EXPECT_TRUE(holds(told(), "Unable to queue launch"));
}

TEST_F(PagesTest, QuickDragsScrollWhateverTheyBeginOn) {
  for (int i = 0; i < 30; ++i)
    LaunchQueue::add(civ(), civ().homeSys, "Here", Civ::COMM_RELAY, "There", civ().day + 10 + i);
  open(Pages::LAUNCHES);
  const RectF cancel = sim().uiById(Cmd::CANCEL_LAUNCH + 5)->rect;
  // Each drag goes up by the height of one button from the same point on the screen. The rows move
  // beneath it, so the next drag may begin on something else.
  const float x = cancel.centerX(), way = cancel.height(), from = cancel.centerY() - way;
  for (int drags = 1; drags <= 3; ++drags) {
    const float before = pages().scroll;
    for (const auto& [action, y] : {std::pair{MotionEvent::DOWN, from},
                                    {MotionEvent::MOVE, from - way},
                                    {MotionEvent::UP, from - way}}) {
      sim().onTouchEvent(MotionEvent::pointer(action, x, y));
      // A step after each event lets the page see the movement between press and release.
      run->steps();
    }
    EXPECT_GT(pages().scroll, before) << drags;
  }
}

TEST_F(PagesTest, NobodyDealsWithACivilizationThatIsGone) {
  Rival& rival = civ().rivals.emplace_back();
  rival.met = true;
  view->diplomacy->open(rival.id);
  for (const bool gone : {false, true}) {
    rival.eliminated = gone;
    // The credits are set anew in each round, so a gift that was paid in the first cannot blur the
    // second.
    const double credits = civ().res[Civ::CREDITS] = 500;
    view->onUi(int(Cmd::DEAL) + DiplomacyPages::GIFT);
    // Credits must fall while the rival exists and stay at 500 once it is gone.
    EXPECT_EQ(civ().res[Civ::CREDITS] < credits, !gone);
  }
  EXPECT_EQ(told(), "They are gone");
}

TEST_F(PagesTest, RenamesTheCivilization) {
  struct Player : Host {
    std::string answer;
    // The answer comes back within the call, so the name can be checked right after the command.
    void openPrompt(PromptRequest request) override { request.reply(answer); }
  };
  static Player player;  // outlives the view
  sim().host = &player;
  // The second answer is too short and must leave the earlier name in place.
  for (const auto& [answer, name] : {std::pair{"Sea of Stars", "Sea of Stars"}, {"ab", "Sea of Stars"}}) {
    player.answer = answer;
    view->onUi(Cmd::RENAME);
    EXPECT_EQ(civ().civName, name);
  }
}

TEST_F(PagesTest, EveryPageFitsEveryWindow) {
  civ().researched.fill(true);
  civ().researched[Tech::ASCENSION_GATE] = false;
  sim().selected = station(*homeWorld());
  for (const auto& [width, height] : {std::pair{800, 450}, {1100, 600}, {1920, 1080}}) {
    sim().consoleSetSize(width, height);
    // The density follows the height: 0.75 at 450, 1 at 600 and 1.8 at 1080.
    sim().density = std::max(0.75f, float(height) / 600);
    for (int page = Pages::RESEARCH; page < Pages::PAGE_COUNT; ++page) {
      open(page);
      // Opening may bring up the atlas. Switching it off and stepping once more measures the page
      // with its lists instead.
      pages().atlasShown = false;
      run->steps(1);
      SCOPED_TRACE(testing::Message() << "page " << page << " at " << width << " x " << height);
      EXPECT_GT(pages().area.height(), 0.4f * float(height));
      const int close = page == Pages::ASCENSION ? Cmd::ASCENSION_CLOSE : Cmd::PAGE_CLOSE;
      ASSERT_TRUE(sim().uiById(close));
      EXPECT_LT(sim().uiById(close)->rect.right, float(width));
    }
  }
}

}  // namespace

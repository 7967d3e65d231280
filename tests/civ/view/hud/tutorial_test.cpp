/*
 * Follows the tutorial from step to step and checks what it says and points at on the way. Tests
 * put the civilization at a step, set the stocks, flags or pages that the step looks at, and then
 * ask for its text or the body it wants. Moving on happens in frame(), and closing the card goes
 * through onUi(). The shortage card has a state of its own, shortageSeen, which is 1 while it is
 * up and 2 once it is over.
 */
#include "civ/view/hud/tutorial.h"
#include "civ/rules/research/goals.h"
#include "civ/view/commands.h"

#include "civ/view/hud_fixture.h"
#include "civ/view/pages/pages.h"

namespace {

class TutorialTest : public CivGameTest {
 protected:
  Tutorial& tutorial() { return view->hud->tutorial; }
};

TEST_F(TutorialTest, StepsEndOnceTheyAreDone) {
  EXPECT_EQ(civ().tutorialStep, Tutorial::STATION);
  civ().goalFlags[Civ::GOAL_STATION] = true;
  tutorial().frame();
  EXPECT_EQ(civ().tutorialStep, Tutorial::ORBITAL_AGE);
  EXPECT_EQ(run->view.toasts.back().text, "Tutorial step 1 done");
  // A second frame must not move on again, since nothing of the new step has been done.
  tutorial().frame();
  EXPECT_EQ(civ().tutorialStep, Tutorial::ORBITAL_AGE);

  // This step is done by opening the page of goals, with no flag to set.
  civ().tutorialStep = Tutorial::NEXT_GOALS;
  view->pages->show(Pages::GOALS);
  tutorial().frame();
  EXPECT_EQ(civ().tutorialStep, Tutorial::OVER);
}

TEST_F(TutorialTest, ThePageSaysWhatToDoThere) {
  civ().tutorialStep = Tutorial::ORBITAL_AGE;
  view->pages->show(Pages::FLEET);
  EXPECT_EQ(tutorial().onThisPage(), "") << "science has to come in first";
  // The advice waits until research can be paid, and then depends on the page: elsewhere it leads
  // to Research, and there it says what to start.
  civ().res[Civ::SCIENCE] = 1000;
  EXPECT_EQ(tutorial().onThisPage(), "Tap Research.");
  view->pages->show(Pages::RESEARCH);
  EXPECT_TRUE(holds(tutorial().onThisPage(), "Start research"));
}

TEST_F(TutorialTest, SaysWhatIsMissingInsteadOfPointingAtWhatCantBePaid) {
  station(*homeWorld());
  civ().tutorialStep = Tutorial::MINING_RIG;
  run->view.selected = nullptr;
  EXPECT_TRUE(tutorial().wantedBody());
  // The step needs a station with power and enough structurals. While either is missing the text
  // gives the reason, and no body is wanted.
  civ().craft.back()->dormantDays = 3;
  EXPECT_TRUE(
      holds(tutorial().text(Tutorial::MINING_RIG), "has no power after a solar flare · back in 3 days"));
  EXPECT_FALSE(tutorial().wantedBody());
  civ().craft.back()->dormantDays = 0;
  civ().res[Civ::STRUCTURALS] = 0;
  // At 2 a day the missing 40 take 20 days. With a falling stock below, no number of days would
  // do, so the text names the market instead.
  civ().rate[Civ::STRUCTURALS] = 2;
  EXPECT_TRUE(holds(tutorial().text(Tutorial::MINING_RIG), "need 40 structurals more · 20 days left"));
  EXPECT_FALSE(tutorial().wantedBody());
  civ().rate[Civ::STRUCTURALS] = -1;
  EXPECT_TRUE(holds(tutorial().text(Tutorial::MINING_RIG), "market in Supply"));
}

TEST_F(TutorialTest, HomeBringsTheStationIntoView) {
  const BodyPtr craft = station(*homeWorld());
  civ().tutorialStep = Tutorial::MINING_RIG;
  run->view.selected = nullptr;
  run->view.camera.follow = false;
  // Screen heights are divided by the zoom to get distances in the world. At 0.48 of the height
  // from the middle, the station is just inside the edge at 0.5, and with follow off the camera
  // stays there.
  run->view.camera.camY = craft->y + 0.48 * run->view.height / run->view.camera.zoom;  // under the top bar
  run->steps(2);
  EXPECT_TRUE(holds(tutorial().text(Tutorial::MINING_RIG), "Home to see your station"));
  view->showHome();
  run->steps(2);
  EXPECT_TRUE(holds(tutorial().text(Tutorial::MINING_RIG), "Tap your station (circled)"));
}

TEST_F(TutorialTest, ClosingEndsTheShortageOrElseTheTutorial) {
  civ().shortageSeen = 1;
  // The first press takes away the shortage card and leaves the step alone; the second one ends
  // the tutorial.
  tutorial().onUi(Cmd::TUTORIAL_CLOSE);
  EXPECT_EQ(civ().shortageSeen, 2);
  EXPECT_EQ(civ().tutorialStep, Tutorial::STATION);
  tutorial().onUi(Cmd::TUTORIAL_CLOSE);
  EXPECT_EQ(civ().tutorialStep, Tutorial::OVER);
}

TEST_F(TutorialTest, TheShortagesCardGoesWithIt) {
  civ().shortageSeen = 1;
  civ().shortage = true;
  // The card must go with the shortage and not wait for the unrest to settle.
  civ().unrest = 0.5;  // it lasts longer
  tutorial().frame();
  EXPECT_EQ(civ().shortageSeen, 1);
  civ().shortage = false;
  tutorial().frame();
  EXPECT_EQ(civ().shortageSeen, 2);
}

TEST_F(TutorialTest, InAShortageItPointsAtWhatCanBePaid) {
  civ().shortageSeen = 1;
  civ().shortage = true;
  view->pages->show(Pages::SUPPLY);
  for (const double credits : {0.0, 5000.0}) {
    civ().res[Civ::CREDITS] = credits;
    run->steps(2);
    // Each resource has ten ids from MARKET_TRADE on, and this is number 2 of those for food. The
    // button is there with no credits too; it just isn't pointed at.
    ASSERT_TRUE(run->view.uiById(Cmd::MARKET_TRADE + 10 * Civ::FOOD + 2));
    EXPECT_EQ(tutorial().wants(Cmd::MARKET_TRADE + 10 * Civ::FOOD + 2), credits > 0);
  }
}

TEST_F(TutorialTest, CountsTheMoonsOfTheHomeWorld) {
  int moons = 0;
  for (const BodyPtr& b : run->view.scene.bodies) moons += b->moon && view->flight->hostOf(*b) == homeWorld();
  tutorial().countHomeMoons();
  EXPECT_EQ(civ().homeMoons, moons);
  EXPECT_EQ(civ().homeMoonsUsed, 0);
}

TEST_F(TutorialTest, HomeSetupAsksForWhatIsMissing) {
  station(*homeWorld());
  civ().homeMoons = 1;
  // The only moon is taken and has no telescope, so the text asks for that; with no moons at all,
  // it asks for a rig on another world.
  civ().homeMoonsUsed = 1;
  civ().homeMoonScopes = 0;
  civ().tutorialStep = Tutorial::HOME_SYSTEM;
  EXPECT_TRUE(holds(tutorial().text(Tutorial::HOME_SYSTEM), "Telescope Base"));
  EXPECT_EQ(
      HomeGoal::text(civ()),
      "○ station in orbit, ○ homeworld Farm Lv3 (now Lv2), ○ a mining rig ✓ and a telescope base on its "
      "moon (they can share it)");
  civ().homeMoons = 0;
  EXPECT_TRUE(holds(tutorial().text(Tutorial::HOME_SYSTEM), "Mining Rig on another world"));
}

}  // namespace

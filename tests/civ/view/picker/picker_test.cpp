/*
 * Drives the picker sheet the way a player does: a fixture sets up a rich civilization with one
 * dockyard, three freighter designs and one docked ship, then sends command ids to the view and
 * reads back button labels, toasts and the model. Opening a sheet, choosing tiles and committing
 * are separate commands, and many tests check the model between them, since a choice alone must
 * leave it as it was. Other tests change the model while a sheet is open and expect it to close or
 * refuse. The last two test the text and comparison helpers without a view.
 */
#include "civ/view/picker/picker.h"
#include "civ/rules/supply/supply.h"
#include "civ/view/commands.h"

#include "civ/view/hud_fixture.h"
#include "civ/view/pages/pages.h"
#include "civ/view/picker/picker_sheet.h"

namespace {

struct Prompts : Host {
  // Holds the last request so that a test can call its reply itself, as often as it likes.
  PromptRequest latest;
  void openPrompt(PromptRequest request) override { latest = std::move(request); }
};

// Everything is researched and stocks are plentiful, so a test that wants something blocked has to
// take away just that one thing.
class PickerTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    run->view.host = &prompts;
    civ().researched.fill(true);
    civ().res.fill(5000);
    civ().matStock[civ().homeSys].fill(500);
    civ().docks = {{civ().homeSys, civ().homeWorld, false, 2}};
    civ().designs = {{"Barge", Vessel::FREIGHTER},
                     {"Fast barge", Vessel::FREIGHTER, Hull::IRON, Weapon::NONE, Drive::FUSION},
                     {"Ark", Vessel::FREIGHTER, Hull::TITANIUM, Weapon::RAILGUN}};
    Design::list(civ());
    Vessel& v = civ().vessels.emplace_back();
    v.name = "Freighter 1";
    v.home = civ().homeSys;
    v.homeBody = civ().homeWorld;
    // A reason for waiting is set on purpose, so that the route test can see a new order clear it.
    v.hold = "No berth free";
  }

  // Old toasts go first, so what toast() returns afterwards comes from this press or what followed
  // it. The steps after it let the view lay out again, which the button lookups rely on. The
  // command goes straight to the view, so even a disabled button's id gets through.
  void press(int id) {
    run->view.toasts.clear();
    view->onUi(id);
    run->steps();
  }
  // Tiles are numbered in blocks of MOST_OPTS per group: pick(0, 1) presses PICK + 1, and pick(2,
  // 1) presses PICK + 2 * MOST_OPTS + 1.
  void pick(int group, int place) { press(Cmd::PICK + PickerChoice::MOST_OPTS * group + place); }
  // The lookup gives null for an id that is not on show, so ask only for buttons the open sheet
  // has.
  const Btn& button(int id) { return *run->view.uiById(id); }
  std::string toast() { return run->view.toasts.empty() ? "" : run->view.toasts.back().text; }
  Vessel& ship() { return civ().vessels.front(); }

  Prompts prompts;
};

// Place 0 keeps the ship docked and place 1 is the home system. Until the commit the target stays
// at -1, the value for no destination.
TEST_F(PickerTest, RouteIsSetOnlyWhenCommitted) {
  press(Cmd::VESSEL_ROUTE);
  EXPECT_EQ(button(Cmd::PICK_COMMIT).label, "Stay docked");
  pick(0, 1);
  EXPECT_EQ(ship().target, -1);
  EXPECT_EQ(button(Cmd::PICK_COMMIT).label, "Send to " + civ().systemName(civ().homeSys));
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(ship().target, civ().homeSys);
  EXPECT_TRUE(ship().hold.empty());
  EXPECT_FALSE(view->picker->isOpen());
}

TEST_F(PickerTest, OfManySystemsTheNearestAreOffered) {
  for (const Galaxy::StarSys& s : view->galaxy().systems)
    if (s.index != civ().homeSys) civ().colonies.emplace_back().sys = s.index;
  press(Cmd::VESSEL_ROUTE);
  const auto offers = [this](int place) {
    pick(0, place);
    return button(Cmd::PICK_COMMIT).label;
  };
  EXPECT_EQ(offers(1), "Send to " + civ().systemName(civ().homeSys));
  // The second offer must be the smallest value among the home system's neighbours, not whichever
  // the list happens to name first.
  EXPECT_EQ(offers(2),
            "Send to " + civ().systemName(std::ranges::min(view->galaxy().neighbours(civ().homeSys))));
}

// The order to stay docked is kept apart from the run in progress: route() already says -1 while
// target still names the system the ship is flying to.
TEST_F(PickerTest, AShipUnderWayFinishesItsRunFirst) {
  ship().target = civ().homeSys;
  ship().state = Vessel::OUTBOUND;
  press(Cmd::VESSEL_ROUTE);
  pick(0, 0);
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(ship().target, civ().homeSys);
  EXPECT_EQ(ship().route(), -1);
}

TEST_F(PickerTest, PadConfirmsTheTileItJustChose) {
  run->view.controls.device = Controls::PAD;
  press(Cmd::VESSEL_DRIVE);
  // Place 0 is the automatic drive, so the tile of a drive sits one place after its own number. On
  // a pad the first press only chooses, and the second on the same tile commits and closes.
  pick(0, 1 + Drive::ION);
  EXPECT_EQ(ship().drive, Drive::AUTOMATIC);
  pick(0, 1 + Drive::ION);
  EXPECT_EQ(ship().drive, Drive::ION);
  EXPECT_FALSE(view->picker->isOpen());
}

TEST_F(PickerTest, SheetClosesWithTheShipItIsAbout) {
  press(Cmd::VESSEL_DRIVE);
  civ().vessels.clear();
  // The ship vanishes without any command, so the sheet gets some steps in which to notice.
  run->steps(20);
  EXPECT_FALSE(view->picker->isOpen());
  press(Cmd::VESSEL_DRIVE);
  EXPECT_FALSE(view->picker->isOpen());
}

TEST_F(PickerTest, WhatIsBlockedChangesNothing) {
  civ().researched[Tech::FUSION_TORCH] = false;
  press(Cmd::VESSEL_DRIVE);
  pick(0, 1 + Drive::FUSION);
  EXPECT_EQ(toast(), "Fusion: Needs Fusion Torch");
  // The refused tile did not become the choice; the sheet still offers the drive it opened with.
  EXPECT_EQ(button(Cmd::PICK_COMMIT).label, "Use auto");

  ship().drive = Drive::FUSION;  // set before its technology was lost
  // The sheet is closed and opened again so that it starts from the drive just written into the
  // ship.
  press(Cmd::PICK_CANCEL);
  press(Cmd::VESSEL_DRIVE);
  EXPECT_TRUE(button(Cmd::PICK_COMMIT).disabled);
  // Pressing the disabled button still gives the reason and keeps the sheet open.
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(toast(), "Needs Fusion Torch");
  EXPECT_TRUE(view->picker->isOpen());
}

TEST_F(PickerTest, RefitFollowsDesignsAndParts) {
  // The order of the tile groups on the sheet, used as the first argument of pick().
  enum : int { DESIGN, HULL, WEAPON };
  press(Cmd::VESSEL_REFIT);  // opens on the first design that would change its parts
  press(Cmd::PICK_COMMIT);
  // These are Ark's parts. Fast barge comes before it in the list but was passed over, as it
  // differs from Barge in its drive and not in hull or weapon.
  EXPECT_EQ(ship().hull, Hull::TITANIUM);
  EXPECT_EQ(ship().weapon, Weapon::RAILGUN);
  EXPECT_EQ(ship().refitDays, 4);
  // With four days of refit left, no second one can be started; clearing refitDays below stands
  // for the work being done.
  press(Cmd::VESSEL_REFIT);
  EXPECT_FALSE(view->picker->isOpen());

  ship().refitDays = 0;
  press(Cmd::VESSEL_REFIT);
  pick(WEAPON, Weapon::MISSILES);  // no design has these
  pick(HULL, Hull::COMPOSITE);
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(ship().hull, Hull::COMPOSITE);
  EXPECT_EQ(ship().weapon, Weapon::MISSILES);
}

// Fast barge shares hull and weapon with Barge, so taking it over swaps the drive at once, with no
// days in dock and no resource spent.
TEST_F(PickerTest, NewDriveAloneIsFree) {
  const auto before = civ().res;
  press(Cmd::VESSEL_REFIT);
  pick(0, 1);
  EXPECT_EQ(button(Cmd::PICK_COMMIT).label, "Use Fast barge");
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(ship().drive, Drive::FUSION);
  EXPECT_EQ(ship().refitDays, 0);
  EXPECT_EQ(civ().res, before);
}

TEST_F(PickerTest, DesignsAreChangedAddedAndRemoved) {
  enum : int { DESIGN, HULL, WEAPON, DRIVE };
  const size_t count = civ().designs.size();
  press(Cmd::SHIP_DESIGNS);
  pick(HULL, Hull::COMPOSITE);
  // This button has two uses. With a changed part on show it adds a new design and leaves the old
  // one alone; further down, once the change is saved, it removes the design.
  press(Cmd::PICK_SECOND);
  ASSERT_EQ(civ().designs.size(), count + 1);
  EXPECT_EQ(civ().designs.back().name, "Composite freighter");
  EXPECT_EQ(civ().designs.front().hull, Hull::IRON);

  pick(WEAPON, Weapon::MISSILES);  // the new one is on show
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(civ().designs.back().weapon, Weapon::MISSILES);
  EXPECT_TRUE(view->picker->isOpen());
  press(Cmd::PICK_SECOND);
  EXPECT_EQ(civ().designs.size(), count);

  // With five designs, places 0 to 4 would be the designs and 5 + TANKER the tile that begins a
  // tanker.
  pick(DESIGN, int(count) + Vessel::TANKER);  // the tiles that begin a new one follow the list
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(civ().designs.back().kind, Vessel::TANKER);
  while (civ().designs.size() < Design::MOST) civ().designs.push_back(civ().designs.back());
  // With the list full, place MOST would be the first tile for a new design, so no such button may
  // exist.
  run->steps(20);
  EXPECT_EQ(run->view.uiById(Cmd::PICK + int(Design::MOST)), nullptr);
}

TEST_F(PickerTest, SecondTapRenamesADesign) {
  press(Cmd::SHIP_DESIGNS);
  // The sheet opens with Barge chosen, so this is already the second tap.
  pick(0, 0);
  EXPECT_EQ(prompts.latest.initial, "Barge");
  // A copy, to be called several times: names are compared without regard to case, blank ones are
  // ignored, and tabs and outer spaces are tidied.
  const auto answer = prompts.latest.reply;
  answer("ARK");
  EXPECT_EQ(toast(), "You already have a design called ARK");
  answer("  ");
  EXPECT_EQ(civ().designs[0].name, "Barge");
  answer(" Great\tbarge ");
  EXPECT_EQ(civ().designs[0].name, "Great barge");
  answer("Late");  // there is no Barge any more
  EXPECT_EQ(civ().designs[0].name, "Great barge");
}

TEST_F(PickerTest, DockyardBuildsTheChosenDesign) {
  press(int(Cmd::DOCK_BUILD) + Vessel::TANKER);  // only one design: nothing to choose
  EXPECT_FALSE(view->picker->isOpen());
  press(int(Cmd::DOCK_BUILD) + Vessel::FREIGHTER);
  pick(0, 2);
  press(Cmd::PICK_COMMIT);
  // The ship from SetUp, the tanker built at once and the Ark.
  ASSERT_EQ(civ().vessels.size(), 3u);
  EXPECT_EQ(civ().vessels.back().hull, Hull::TITANIUM);

  press(int(Cmd::DOCK_BUILD) + Vessel::FREIGHTER);
  // The dock goes while the sheet is open, so the commit has to check again rather than rely on
  // what held at opening.
  civ().docks.clear();
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(toast(), "No dockyard");
  EXPECT_EQ(civ().vessels.size(), 3u);
}

TEST_F(PickerTest, WarshipPreviewIsWhatTheFleetGets) {
  civ().designs.push_back({"Fist", Design::WARSHIP, Hull::RARE_METAL, Weapon::MISSILES});
  civ().warFleet = 2.5;  // battle has worn one down
  civ().fleetPower = 1.2;
  view->picker->openBuild(Design::WARSHIP);
  pick(0, 1);
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(civ().warFleet, 3);
  // The worn fleet of 2.5 counts as two whole ships at 1.2, and the new one brings 2.5: (2.4 +
  // 2.5) / 3 is about 1.63.
  EXPECT_NEAR(civ().fleetPower, (2 * 1.2 + 2.5) / 3, 1e-9);
}

TEST_F(PickerTest, StockLevelsNeedASpaceport) {
  // The tile at place 3 stands for a stock of 100.
  const int keep = Civ::TITANIUM, hundred = 3;
  view->picker->openKeep(civ().homeSys, keep);
  pick(0, hundred);
  press(Cmd::PICK_COMMIT);
  EXPECT_EQ(Supply::keepOf(civ(), civ().homeSys, keep), 100);

  // Any system but the home one: 1 if home is 0, otherwise 0.
  const int wilds = civ().homeSys ? 0 : 1;
  view->picker->openKeep(wilds, keep);
  pick(0, hundred);
  EXPECT_TRUE(button(Cmd::PICK_COMMIT).disabled);
  pick(0, 0);
  EXPECT_FALSE(button(Cmd::PICK_COMMIT).disabled);
}

TEST_F(PickerTest, SheetTakesTouchesAndBackFromWhatLiesBelow) {
  SimView& sim = run->view;
  view->pages->show(Pages::FLEET);
  press(Cmd::SHIP_DESIGNS);
  const float x = view->picker->body.centerX(), y = view->picker->body.centerY();
  const float top = button(Cmd::PICK).rect.bottom;
  sim.onTouchEvent(MotionEvent::pointer(MotionEvent::DOWN, x, y));
  sim.onTouchEvent(MotionEvent::pointer(MotionEvent::MOVE, x, y - 40));
  sim.onTouchEvent(MotionEvent::pointer(MotionEvent::UP, x, y - 40));
  run->steps();
  // The sheet's tiles moved by the whole 40 while the page beneath kept its scroll, so the drag
  // reached one of them and not both.
  EXPECT_FLOAT_EQ(button(Cmd::PICK).rect.bottom, top - 40);
  EXPECT_EQ(view->pages->scroll, 0);

  sim.onBack();
  EXPECT_FALSE(view->picker->isOpen());
  EXPECT_EQ(view->pages->open, Pages::FLEET);

  sim.openGalaxy();
  view->picker->openSatellite(civ().homeSys);
  run->steps();
  EXPECT_NE(sim.uiById(Cmd::PICK_COMMIT), nullptr);
  // Each step back takes off one layer: the sheet, then the star's card, then the map.
  sim.onBack();
  EXPECT_TRUE(sim.mapOpen());
  EXPECT_TRUE(sim.map.selected);
  sim.onBack();
  EXPECT_TRUE(sim.mapOpen() && !sim.map.selected) << "the star's card closes before the map";
  sim.onBack();
  EXPECT_FALSE(sim.mapOpen());
}

TEST(PickerText, WritesFactorsAsPlayersReadThem) {
  EXPECT_EQ(PickerText::times(3), "×3");
  EXPECT_EQ(PickerText::times(0.8), "×0.8");
  EXPECT_EQ(PickerText::times(1.25), "×1.25");
  // Part of a day is written as a whole one, so 0.4 reads 1 and not 0.
  EXPECT_EQ(PickerText::days(0.4), "1");
  EXPECT_EQ(PickerText::days(2.5), "3");
}

// The sign tells gain from loss, not up from down: going from 2 to 1 is +1 where less is better.
// Differences as tiny as 1e-10 count as none.
TEST(PickerDiff, TellsBetterFromWorse) {
  EXPECT_EQ(tone(1, 1 + 1e-10, Better::MORE), 0);
  EXPECT_EQ(tone(1, 2, Better::MORE), 1);
  EXPECT_EQ(tone(1, 2, Better::LESS), -1);
  EXPECT_EQ(tone(2, 1, Better::LESS), 1);
  EXPECT_EQ(diff("Fuel", 1.01, 1.02, Better::LESS, Civ::fmt).tone, 0);  // it reads the same
}

}  // namespace

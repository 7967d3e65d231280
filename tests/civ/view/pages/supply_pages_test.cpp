/*
 * Checks the supply pages, where materials are ordered, loads rushed and sites cancelled, and the
 * list of alerts drawn from the whole civilization. Tests fill the rules' lists directly, open a
 * page and send a command plus a row number to the view. A row number counts what the page lists,
 * so the page that is open and the order of its rows decide what an id means.
 */
#include "civ/view/pages/supply_pages.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/supply.h"
#include "civ/view/commands.h"

#include "civ/view/hud_fixture.h"
#include "civ/view/pages/alerts.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/pages.h"

namespace {

class SupplyPagesTest : public CivGameTest {
 protected:
  // The row is added to the first id of its group; for orders of material it is the material
  // itself.
  void press(int first, int row = 0) {
    view->onUi(first + row);
    run->steps();
  }
  std::string_view toast() {
    return run->view.toasts.empty() ? std::string_view() : run->view.toasts.back().text;
  }
  SupplyPages& supply() { return *view->pages->supply; }
};

TEST_F(SupplyPagesTest, OrdersAreRaisedAndCancelledAsListed) {
  const int home = civ().homeSys;
  supply().openSystem(home);
  press(Cmd::ORDER_MATERIAL, Civ::WATER);
  // Ordering the same material again raises the amount of the one request, by 50 each time,
  // instead of adding a second.
  press(Cmd::ORDER_MATERIAL, Civ::WATER);
  ASSERT_EQ(civ().supplyReqs.size(), 1u);
  EXPECT_EQ(civ().supplyReqs[0].amount, 100);
  Supply::request(civ(), home, Civ::IRON, Supply::BUILD, -1, false, 30);
  run->steps();

  // The rows follow the list of requests, with water in row 0 and iron in row 1. Raising turns the
  // iron wanted for building into an order of its own.
  press(Cmd::ORDER_RAISE + 1);
  EXPECT_TRUE(Supply::find(civ(), home, Civ::IRON, Supply::ORDER));
  press(Cmd::ORDER_CANCEL);
  EXPECT_FALSE(Supply::find(civ(), home, Civ::WATER, Supply::ORDER));
}

TEST_F(SupplyPagesTest, ALoadIsRushedOnceAndOnlyOnItsWay) {
  const int home = civ().homeSys;
  Supply::Load& load = civ().supplyLoads.emplace_back();
  load.id = 5;
  load.from = load.to = home;
  load.amount = 20;
  load.daysLeft = 8;
  civ().res[Civ::VOLATILES] = 100;
  supply().openSystem(home);
  run->steps();
  press(Cmd::LOAD_RUSH);
  // The first press halves the 8 days to 4 and takes 4 volatiles. The second must neither shorten
  // the trip again nor charge for it.
  press(Cmd::LOAD_RUSH);
  EXPECT_EQ(toast(), "Already rushed");
  EXPECT_EQ(civ().supplyLoads[0].daysLeft, 4);
  EXPECT_EQ(civ().res[Civ::VOLATILES], 96);
  // The load is gone while its button may still be pressed, so the command has to cope with a row
  // that no longer exists.
  civ().supplyLoads.clear();
  view->onUi(Cmd::LOAD_RUSH);
  EXPECT_EQ(toast(), "That load has already arrived");
}

// Its rows share their ids with the buttons that cancel sites.
TEST_F(SupplyPagesTest, TheHundredthSystemOfAMaterialCancelsNoSite) {
  const int home = civ().homeSys;
  supply().openSystem(home);
  Sites::start(civ(), home, Civ::STAR_BASE);
  // Each system holds one unit less than the one before, from 500 in system 0 to 399 in system
  // 101. Listed from the largest stock, row 101 is therefore system 101.
  for (int sys = 0; sys < 150; ++sys) civ().matStock[sys][Civ::IRON] = 500 - sys;
  press(Cmd::OPEN_MATERIALS, Civ::STRUCTURALS);
  press(Cmd::MATERIAL, Civ::IRON);
  press(Cmd::MATERIAL_SYSTEM + 101);
  // The site begun above would be the victim if the row were taken for its cancel button.
  EXPECT_EQ(civ().sites.size(), 1u);
  EXPECT_EQ(view->pages->open, Pages::SYSTEM_SUPPLY);
  EXPECT_EQ(supply().system, 101);

  // Back on the system's page the site's own button has to work.
  supply().openSystem(home);
  press(Cmd::SITE_CANCEL);
  EXPECT_TRUE(civ().sites.empty());
}

TEST_F(SupplyPagesTest, LinesTellTheirPrice) {
  // A line from the home system to itself spans no jumps and costs nothing; -1 stands for no
  // system at all.
  EXPECT_TRUE(holds(supply().lineText(civ().homeSys), "Runs 0 jumps: upkeep 0.0 cr a day"));
  EXPECT_TRUE(holds(supply().lineText(-1), "No linked spaceport within 3 jumps yet."));
}

// ---- alerts

TEST_F(SupplyPagesTest, UrgentAlertsLeadAndEachProblemIsToldOnce) {
  EXPECT_TRUE(view->pages->alerts->list().empty());
  const int home = civ().homeSys;
  Vessel& ship = civ().vessels.emplace_back();
  ship.name = "Tanker 4";
  ship.home = ship.target = home;
  ship.hold = "No berth free";
  // Three orders fail in the same system, yet they make a single alert.
  for (int material : {Civ::IRON, Civ::WATER, Civ::TITANIUM})
    Supply::request(civ(), home, material, Supply::ORDER, -1, false, 40)->status = {Supply::Status::NO_LINE,
                                                                                    "No line reaches it"};
  // This order is being delivered and must not show up among the alerts.
  Supply::request(civ(), home, Civ::HELIUM_3, Supply::ORDER, -1, false, 40)->status = {
      Supply::Status::ON_ITS_WAY, "On its way"};
  Rival& rival = civ().rivals.emplace_back();
  rival.name = "Vaun";
  rival.atWar = true;
  civ().inDebt = civ().shortage = true;
  civ().fed = 0.456;

  const std::vector<Alert> alerts = view->pages->alerts->list();
  std::vector<std::string> titles;
  for (const Alert& a : alerts) titles.push_back(a.title);
  const std::vector<std::string> expected{"Treasury empty", "Famine", "At war with the Vaun",
                                          "Tanker 4 can't leave",
                                          "Order for " + civ().systemName(home) + " can't be filled"};
  EXPECT_EQ(titles, expected);
  // The share of 0.456 is rounded to a whole percentage.
  EXPECT_TRUE(holds(alerts[1].detail, "46% of the food"));
  EXPECT_EQ(alerts[2].detail, "No front yet");
}

TEST_F(SupplyPagesTest, AShipsAlertBringsItIntoView) {
  for (int i = 0; i < 30; ++i) {
    Vessel& v = civ().vessels.emplace_back();
    v.name = "Freighter " + std::to_string(10 + i);
    v.home = v.target = civ().homeSys;
  }
  // Only this ship is held, so its alert is the first row, and the ship is far enough down the
  // list to need scrolling.
  civ().vessels[25].hold = "No berth free";
  press(Cmd::OPEN_ALERTS);
  press(Cmd::ALERT);
  run->steps();
  EXPECT_EQ(view->pages->open, Pages::FLEET);
  // The button of ship 25 is on screen and that of the first ship is not, which shows that the
  // list has scrolled.
  EXPECT_TRUE(run->view.uiById(Cmd::VESSEL_ROUTE + 25));
  EXPECT_FALSE(run->view.uiById(Cmd::VESSEL_ROUTE));

  // The jump to the ship happens once. If it were repeated in each frame, the player could not
  // scroll away.
  view->pages->scroll = 0;  // the player moves away
  run->steps(2);
  EXPECT_EQ(view->pages->scroll, 0);
}

}  // namespace

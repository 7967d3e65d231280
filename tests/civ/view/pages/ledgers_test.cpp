/*
 * Checks the tables of ships, the buttons in their rows, payload drops and the summary of freight
 * lines. The helpers put colonies and vessels straight into the civilization, and a test then
 * sends button ids to the view and looks at the rules' state, the toasts or the buttons on screen.
 * A row's id is a command plus the ship's place in the list of vessels, so removing a ship changes
 * which one an id means. What a press does shows only after the simulation has stepped, which the
 * helpers see to.
 */
#include "civ/view/pages/ledgers.h"

#include <chrono>
#include <thread>
#include <vector>

#include "civ/rules/fleet/vessels.h"
#include "civ/view/commands.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/pages/pages.h"

namespace {

class LedgersTest : public CivGameTest {
 protected:
  // A colony is active only if it has people, so a population of 0 gives an inactive one. It has a
  // spaceport in either case.
  Colony& colony(int sys, std::string world, double pop) {
    Colony& c = civ().colonies.emplace_back();
    c.sys = sys;
    c.sysName = civ().systemName(sys);
    c.world = std::move(world);
    c.pop = pop;
    c.active = pop > 0;
    c.spaceport = true;
    return c;
  }
  Vessel& vessel(std::string name, int kind, int target) {
    Vessel& v = civ().vessels.emplace_back();
    v.name = std::move(name);
    v.kind = kind;
    v.home = civ().homeSys;
    v.homeBody = civ().homeWorld;
    v.target = target;
    return v;
  }
  // This promises only a system other than home: 0, or 1 when home is 0 itself. It says nothing
  // about the distance.
  int neighbourSystem() { return civ().homeSys ? 0 : 1; }
  void open(int page) {
    view->pages->show(page);
    run->steps(2);
  }
  // The rows of a table, from the top, by the places in the list that their buttons carry.
  std::vector<int> order(int firstId, int count) {
    // Rows without a button on screen are left out, so the result can be shorter than the count.
    // With tops of 90, 50 and 130 the places come out as 1, 0, 2.
    std::vector<std::pair<float, int>> rows;
    for (int i = 0; i < count; ++i)
      if (const Btn* b = run->view.uiById(firstId + i)) rows.push_back({b->rect.top, i});
    std::ranges::sort(rows);
    std::vector<int> places;
    for (const auto& row : rows) places.push_back(row.second);
    return places;
  }
  // The id goes straight to the view without a touch, so the button need not be on screen and the
  // page need not be open.
  void press(int id) {
    view->onUi(id);
    run->steps();
  }
  std::string_view toast() {
    return run->view.toasts.empty() ? std::string_view() : run->view.toasts.back().text;
  }
};

TEST_F(LedgersTest, ShipsSortByTheTappedColumn) {
  const int far = neighbourSystem();
  vessel("Miner 3", Vessel::MINER, -1);
  vessel("Escort 9", Vessel::ESCORT, far).state = Vessel::OUTBOUND;
  vessel("Tanker 1", Vessel::TANKER, far).hold = "No berth free";
  const int ship = 1;  // the table
  struct Case {
    int column;
    std::vector<int> rows;
  };
  // The cases build on each other, since the table keeps its column and direction from one tap to
  // the next. Places are those of creation: 0 is the miner, 1 the escort, 2 the tanker, so sorting
  // by name gives 1, 0, 2.
  const std::vector<Case> taps{
      {-1, {1, 0, 2}},  // by name at first
      {3, {2, 1, 0}},   // what needs the player leads
      {3, {0, 1, 2}},   // the second tap turns it round
      {1, {1, 0, 2}},   // numbers begin with the highest
      {0, {1, 0, 2}},
  };
  open(Pages::FLEET);
  for (const Case& tap : taps) {
    // Ids leave ten columns to each table: column 3 of table 1 is TABLE_SORT + 13. A column of -1
    // means that nothing is tapped, to see the order at the start.
    if (tap.column >= 0) press(Cmd::TABLE_SORT + 10 * ship + tap.column);
    EXPECT_EQ(order(Cmd::VESSEL_ROUTE, 3), tap.rows) << "column " << tap.column;
  }
}

TEST_F(LedgersTest, ShipButtonsChangeTheFleet) {
  vessel("Freighter 1", Vessel::FREIGHTER, neighbourSystem()).hold = "No berth free";
  vessel("Freighter 2", Vessel::FREIGHTER, neighbourSystem()).state = Vessel::OUTBOUND;
  EXPECT_TRUE(civ().vessels[0].stuck());
  // Joining a convoy has to free a ship that was held.
  press(Cmd::VESSEL_CONVOY);
  EXPECT_TRUE(civ().vessels[0].convoy);
  EXPECT_FALSE(civ().vessels[0].stuck());

  press(Cmd::VESSEL_SCRAP + 1);  // it is away
  // There is no ship at place 7, and such an id must change nothing.
  press(Cmd::VESSEL_SCRAP + 7);
  EXPECT_EQ(civ().vessels.size(), 2u);
  const double before = civ().res[Civ::STRUCTURALS];
  press(Cmd::VESSEL_SCRAP);
  ASSERT_EQ(civ().vessels.size(), 1u);
  EXPECT_EQ(civ().vessels[0].name, "Freighter 2");
  // Scrapping pays back 40% of the structurals that the ship cost. The stock is read just before,
  // so that nothing else enters the difference.
  EXPECT_NEAR(civ().res[Civ::STRUCTURALS] - before,
              0.4 * Logistics::V_COST[Vessel::FREIGHTER][Civ::STRUCTURALS], 1e-6);
}

TEST_F(LedgersTest, AHeldButtonMeansItsOwnShipOnly) {
  for (const char* name : {"Miner 1", "Miner 2", "Miner 3"}) vessel(name, Vessel::MINER, -1);
  open(Pages::FLEET);
  SimView& sim = run->view;
  // The rectangle is copied, so both touches hit the same spot even though the rows are laid out
  // anew in between.
  const RectF scrap = sim.uiById(Cmd::VESSEL_SCRAP + 1)->rect;
  const auto touch = [&](int action) {
    sim.onTouchEvent(MotionEvent::pointer(action, scrap.centerX(), scrap.centerY()));
    run->steps();
  };
  touch(MotionEvent::DOWN);
  // The finger went down on Miner 2. Now Miner 3 has moved up to place 1 and lies under it, with
  // the very id that was pressed.
  civ().vessels.erase(civ().vessels.begin());  // lost, and the next one moves up
  run->steps();
  touch(MotionEvent::UP);
  // Letting go must scrap neither of the two that are left. A full tap on the same spot further
  // down does scrap one.
  EXPECT_EQ(civ().vessels.size(), 2u);
  std::this_thread::sleep_for(std::chrono::milliseconds(550));  // sooner, it would be half a double tap
  touch(MotionEvent::DOWN);
  touch(MotionEvent::UP);
  EXPECT_EQ(civ().vessels.size(), 1u);
}

TEST_F(LedgersTest, PayloadsDropOnlyFromAStationOverThatWorld) {
  press(Cmd::WORLD_DROP);
  EXPECT_TRUE(toast().starts_with("No station of yours orbits"));
  const BodyPtr craft = station(*homeWorld());
  // The station counts as orbiting only once it is placed; the press before found none.
  craft->craft.lock()->placed = true;
  run->steps();
  press(Cmd::WORLD_DROP);
  EXPECT_EQ(view->pages->open, Pages::DROP);
  EXPECT_EQ(run->view.selected, craft);
}

TEST_F(LedgersTest, LinesCountWhatCarriesGoods) {
  const int home = civ().homeSys;
  std::vector<int> others;
  // The loop ends only when it has three systems less than 99 jumps away, so the galaxy has to
  // hold that many.
  for (int sys = 0; others.size() < 3; ++sys)
    if (sys != home && civ().plainJumps(home, sys) < 99) others.push_back(sys);
  for (int sys : others) colony(sys, "World " + std::to_string(sys), 10);
  // The first two run between the same systems in opposite directions and must merge into one
  // line. The third is cut.
  civ().freight = {{home, others[0], 2}, {others[0], home, 2}, {home, others[1], 3, true}};
  vessel("Freighter 1", Vessel::FREIGHTER, others[0]).state = Vessel::OUTBOUND;
  vessel("Freighter 2", Vessel::FREIGHTER, others[2]).hold = "Every route is closed";

  const std::vector<FreightLine> lines = FreightLine::all(civ());
  ASSERT_EQ(lines.size(), 2u);  // the line that is cut is none
  const FreightLine &busy = lines[0], &stalled = lines[1];
  EXPECT_EQ(busy.low, std::min(home, others[0]));
  // Two freight lines and the freighter under way make three loads.
  EXPECT_EQ(busy.loads, 3);
  EXPECT_EQ(busy.freightLines, 2);
  EXPECT_EQ(busy.freighter, 0);
  // The held freighter is all there is on this route, so the line exists but carries nothing, and
  // that raises the highest concern tested here.
  EXPECT_TRUE(stalled.stalled);
  EXPECT_EQ(stalled.loads, 0);
  EXPECT_EQ(stalled.freighter, 1);
  EXPECT_EQ(stalled.level(), FreightLine::ALARMING);
}

}  // namespace

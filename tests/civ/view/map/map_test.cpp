// The galaxy map of a civilization: its card and commands, what it knows, and its hazard stars.
#include <gtest/gtest.h>

#include <cmath>

#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/launches/base_ships.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/view/commands.h"
#include "civ/view/hud_fixture.h"
#include "civ/view/map/civ_map.h"
#include "civ/view/map/contour.h"
#include "world/catalogue/materials.h"

namespace {

class MapTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    civ().tutorialStep = -1;
    run->view.openGalaxy();
    run->steps();
  }
  Galaxy& galaxy() { return view->galaxy(); }
  Galaxy::StarSys& homeStar() { return galaxy().systems[size_t(civ().homeSys)]; }
  // Gives the first star at exactly that many jumps from home and passes over hazard stars, which
  // can't be settled. If there is none, the test is marked as failed but goes on with the home
  // star, so the reference is still good.
  Galaxy::StarSys& starAway(int jumps) {
    for (auto& sys : galaxy().systems) {
      if (sys.hazardKind < 0 && civ().plainJumps(civ().homeSys, sys.index) == jumps) return sys;
    }
    ADD_FAILURE() << "no star " << jumps << " jumps away";
    return homeStar();
  }
  // The frame afterwards lets the card offer the buttons that belong to the new selection.
  void select(Galaxy::StarSys* sys) {
    run->view.map.selected = sys;
    run->steps();
  }
  void tap(float x, float y) {
    for (int action : {MotionEvent::DOWN, MotionEvent::UP}) {
      run->view.screens.touch(MotionEvent::pointer(action, x, y));
      run->steps();
    }
  }
  // A missing button fails the test without stopping it, and a blank one stands in so that the
  // caller can go on reading. The result refers to the interface's own button, so copy what is
  // needed beyond the next frame.
  const Btn& button(int id) {
    const Btn* found = run->view.uiById(id);
    EXPECT_TRUE(found) << "no button " << id;
    static const Btn NONE;
    return found ? *found : NONE;
  }
  // Puts a finished base straight into the civilization's list, with no cost or launch. The number
  // of craft so far makes its name unique. The reference stays good when more craft are added,
  // because the list holds shared pointers and not the records themselves.
  CraftRec& base(int sys, double crew) {
    auto craft = std::make_shared<CraftRec>();
    craft->kind = Civ::STAR_BASE;
    craft->name = "Starbase " + std::to_string(civ().craft.size());
    craft->sys = sys;
    craft->world = galaxy().systems[size_t(sys)].planets.empty()
                       ? "Rock"
                       : galaxy().systems[size_t(sys)].planets[0].name;
    craft->placed = true;
    craft->crew = crew;
    civ().craft.push_back(craft);
    return *craft;
  }
  void enrich() {
    civ().res = {1e5, 1e5, 1e5, 1e5, 1e5, 1e5};
    for (auto& stock : civ().matStock[civ().homeSys]) stock = 1e4;
  }
};

TEST_F(MapTest, OffersWhatTheSelectedStarAllows) {
  select(&homeStar());
  EXPECT_EQ(button(Cmd::MAP_TRAVEL).label, "Return here");
  EXPECT_TRUE(button(Cmd::SEND_STARSHIP).disabled);
  EXPECT_TRUE(run->view.uiById(Cmd::STAR_SUPPLY));

  Galaxy::StarSys& far = starAway(4);
  select(&far);
  EXPECT_EQ(button(Cmd::MAP_TRAVEL).label, "Out of range");
  EXPECT_FALSE(run->view.uiById(Cmd::STAR_SUPPLY));
  // Given as a command, past the button, so the refusal must come from the command itself; the map
  // staying open shows it.
  run->view.command(Cmd::MAP_TRAVEL);
  EXPECT_TRUE(run->view.mapOpen()) << "what nobody sees can't be visited";

  // Sending a starship takes both the drive and a spaceport here, and the star has to be near
  // enough.
  civ().researched[Tech::JUMP_DRIVE] = true;
  civ().colonies[0].spaceport = true;
  select(&starAway(1));
  EXPECT_EQ(button(Cmd::MAP_TRAVEL).label, "View system");
  EXPECT_FALSE(button(Cmd::SEND_STARSHIP).disabled);

  select(nullptr);
  EXPECT_FALSE(run->view.uiById(Cmd::MAP_TRAVEL));
}

TEST_F(MapTest, TheSecondOfTwoQuickPressesTakesNoOtherButton) {
  select(&homeStar());
  // A copy, since the button goes away when the selection is cleared below.
  const RectF back = button(Cmd::MAP_TRAVEL).rect;
  // The first tap lands on empty map, and then the star's card puts a button under the same point.
  // The second tap must not press it, so the map stays open. A third tap counts, whether it lands
  // elsewhere on the button or on the same point again, and leads out of the map.
  for (const float third : {back.left + 20, back.centerX()}) {
    run->view.openGalaxy();
    select(nullptr);
    tap(back.centerX(), back.centerY());
    select(&homeStar());
    tap(back.centerX(), back.centerY());
    EXPECT_TRUE(run->view.mapOpen());
    tap(third, back.centerY());
    EXPECT_FALSE(run->view.mapOpen()) << "elsewhere, or once more, it is meant";
  }
}

TEST_F(MapTest, TheStarOnShowStandsClearOfItsCardAtEveryOpening) {
  // The second round starts from the view that the first one left behind, which must not bring the
  // star under the card.
  for (int opening = 0; opening < 2; ++opening) {
    run->view.openGalaxy();
    run->steps(40);
    const auto star = run->view.mapPlane().at(homeStar());
    EXPECT_LT(star.y, run->view.map.card.top) << "opening " << opening;
    run->view.closeMap();
    run->steps();
  }
}

TEST_F(MapTest, StarBasesSendSatellitesAndCrews) {
  const int near = starAway(1).index, far = starAway(2).index;
  enrich();
  civ().researched[size_t(Civ::KIND_TECH[Civ::SURVEY_SATELLITE])] = true;
  EXPECT_EQ(BaseShips::satSource(civ(), near), -1);

  // A crew takes 10 and at least 22 must stay. Of 31 just 9 can go, so this base can't send one;
  // with 32 it can, and 22 are left at the end.
  CraftRec& home = base(civ().homeSys, 31);
  EXPECT_EQ(BaseShips::satSource(civ(), civ().homeSys), -1) << "a base doesn't serve its own star";
  // Satellites need 70 days for each jump, so two jumps take 140. The crew sent below covers one
  // jump in 28.
  EXPECT_EQ(BaseShips::satDays(civ(), near), 70);
  EXPECT_EQ(BaseShips::satDays(civ(), far), 140);
  EXPECT_FALSE(BaseShips::crewSource(civ(), near)) << "9 to spare are one too few";
  home.crew = 32;

  BaseShips::sendSatellite(civ(), Civ::SURVEY_SATELLITE, near);
  BaseShips::sendCrew(civ(), near);
  ASSERT_EQ(civ().starships.size(), 2u);
  EXPECT_EQ(civ().starships[0].kind, Civ::SURVEY_SATELLITE);
  EXPECT_EQ(civ().starships[0].daysLeft, 70);
  EXPECT_EQ(civ().starships[1].daysLeft, 28);
  EXPECT_EQ(home.crew, 22);

  civ().res = {};
  BaseShips::sendSatellite(civ(), Civ::SURVEY_SATELLITE, near);
  EXPECT_EQ(civ().starships.size(), 2u) << "nothing leaves unpaid";
}

TEST_F(MapTest, ListsStocksThatMatter) {
  const int sys = starAway(1).index;
  // Stocks are told in whole units. The first, 0.4, rounds to nothing and its small loss doesn't
  // matter either; the second, 0.5, rounds up to 1. The third is empty but grows by 0.2 a day,
  // which is enough to list it.
  civ().matStock[sys] = {0.4, 0.5, 0, 0, 0, 0};
  civ().matRate[sys] = {-0.04, 0, 0.2, 0, 0, 0};
  const auto lines = view->map->card.facts.details(galaxy().systems[size_t(sys)]);
  ASSERT_FALSE(lines.empty());
  EXPECT_EQ(lines[0].text, "Stock: Titanium 1 · Silicates 0 +0.2/d");
}

TEST_F(MapTest, KnowsRichWorldsOnlyWhereItHasLooked) {
  StarFacts& facts = view->map->card.facts;
  EXPECT_TRUE(facts.knownRich().empty());
  // A key of this form stands for a look at the whole system, so the rich worlds of the galaxy
  // become known at once, except those at home.
  for (const auto& sys : galaxy().systems) civ().doneKeys.insert("sys:" + std::to_string(sys.index));
  const auto all = facts.knownRich();
  ASSERT_FALSE(all.empty());
  for (const auto& world : all) EXPECT_NE(world.sys, civ().homeSys);

  // The key of a single world reveals that world alone, and a system key without a number must
  // match nothing.
  civ().doneKeys = {Civ::key(all[0].sys, all[0].name), "sys:nowhere"};
  ASSERT_EQ(facts.knownRich().size(), 1u);
  EXPECT_EQ(facts.knownRich()[0].name, all[0].name);
}

TEST_F(MapTest, TellsAndSetsThePolicyOfAGate) {
  const auto chokes = Chokes::of(galaxy());
  ASSERT_FALSE(chokes->chokes.empty());
  Galaxy::StarSys& sys = galaxy().systems[size_t(chokes->chokes[0].sys)];
  // Taken before the player has a base there, to show later that the policy is added to the note
  // and replaces none of it.
  const std::string plain = view->map->marks.chokeNote(sys);
  select(&sys);
  EXPECT_FALSE(run->view.uiById(Cmd::GATE_POLICY)) << "not the player's";

  base(sys.index, 20);
  // With the base in place one press sets the toll, and the button then names the policy that the
  // next press would bring.
  view->map->card.onUi(Cmd::GATE_POLICY);
  EXPECT_EQ(Chokes::yours(civ(), sys.index), Chokes::TOLL);
  EXPECT_EQ(view->map->marks.chokeNote(sys), plain + ": yours, toll");
  run->steps();
  EXPECT_TRUE(holds(button(Cmd::GATE_POLICY).label, "Toll ▸ Closed"));
}

TEST_F(MapTest, RanksHazardStarsFromTheBases) {
  const auto stars = Hazard::byDistance(civ());
  // No base has been added, so the distances count from the home star. More than two stars are
  // needed for the order to mean something.
  ASSERT_GT(stars.size(), 2u);
  for (size_t i = 1; i < stars.size(); ++i) {
    EXPECT_LE(Galaxy::distance(homeStar(), *stars[i - 1]), Galaxy::distance(homeStar(), *stars[i]));
  }
  select(&galaxy().systems[size_t(stars[0]->index)]);
  EXPECT_EQ(button(Cmd::SEND_STARSHIP).label, "Can't be settled");
  EXPECT_TRUE(button(Cmd::SEND_SURVEY).disabled);
}

TEST_F(MapTest, CommandsStayClearOfEachOther) {
  civ().scopeAimed = true;
  base(civ().homeSys, 60);
  for (const auto& [w, h] : {std::pair{800, 450}, {1920, 1080}, {900, 1600}}) {
    run->view.consoleSetSize(w, h);
    // Another base joins the same star for each screen size, so the card has more to show as the
    // test goes on.
    base(starAway(1).index, 60);
    select(&starAway(1));
    const SimView& sim = run->view;
    for (int i = 0; i < sim.btnCount; ++i) {
      const Btn& a = sim.btnPool[size_t(i)];
      // Entries without a positive id are no commands and may lie under others.
      if (a.id <= 0) continue;
      EXPECT_TRUE(a.rect.left >= 0 && a.rect.right <= float(w) && a.rect.bottom <= float(h)) << a.label;
      for (int k = i + 1; k < sim.btnCount; ++k) {
        const Btn& b = sim.btnPool[size_t(k)];
        EXPECT_FALSE(b.id > 0 && RectF::intersects(a.rect, b.rect)) << a.label << " / " << b.label;
      }
    }
  }
}

// A ring around the middle: two outlines, as far out as the field says.
TEST(ContourTest, FollowsAFieldWithAHole) {
  // The field is 5 at a distance of 20 from the middle and falls by 1 for each step away from
  // there, so it crosses zero at 15 and at 25. There are 61 samples on a side for 60 cells, and
  // the offset of -30 puts the middle at zero.
  constexpr int N = 60;
  std::vector<float> field;
  for (int row = 0; row <= N; ++row) {
    for (int column = 0; column <= N; ++column) {
      field.push_back(5 - std::abs(float(std::hypot(column - 30, row - 30)) - 20));
    }
  }
  Path fill, border;
  traceContour({field, N, -30, -30, 1}, 0, fill, border);
  EXPECT_EQ(std::ranges::count(fill.ops, Path::CLOSE), 2);
  for (size_t i = 0; i < fill.coords.size(); i += 2) {
    const float r = std::hypot(fill.coords[i], fill.coords[i + 1]);
    // Both outlines pass this one check, as 15 and 25 are each 5 away from 20.
    EXPECT_NEAR(std::abs(r - 20), 5, 0.2);
  }

  Path large, edge;
  // The hole covers about 707 (pi times 15 squared) and the outer outline about 1963, so a least
  // size of 1000 drops the hole and keeps the rest.
  traceContour({field, N, -30, -30, 1}, 1000, large, edge);
  EXPECT_EQ(std::ranges::count(large.ops, Path::CLOSE), 1) << "the hole is too small";
}

TEST(ContourTest, LeavesLinesThatEndAtTheRimOpen) {
  // Four rows of 1, 1, -1, -1: the zero line runs straight between the second and third columns
  // and leaves the field at both ends. It never closes, so there is nothing to fill, but the
  // border still has to be drawn.
  const std::vector<float> field{1, 1, -1, -1, 1, 1, -1, -1, 1, 1, -1, -1, 1, 1, -1, -1};
  Path fill, border;
  traceContour({field, 3}, 0, fill, border);
  EXPECT_TRUE(fill.isEmpty());
  EXPECT_FALSE(border.isEmpty());
}

}  // namespace

/*
 * Describes worlds and craft to the body panel and reads back its lines of text, its actions and
 * its zones. Tests write the civilization's state directly, such as stocks, levels, surveys and
 * rivals, and then describe the body again, because the panel's contents are worked out in that
 * call. Some facts are worded outside the panel as well, by the surveys and the panel texts, and
 * those are checked here too. An action can be absent or be listed but disabled, and the tests
 * tell the two apart.
 */
#include "civ/view/hud/body_panel.h"
#include "civ/rules/exploration/surveys.h"
#include "civ/view/commands.h"

#include "civ/view/flight/craft_texts.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hud_fixture.h"

namespace {

class BodyPanelTest : public CivGameTest {
 protected:
  // Returns the one panel of the interface, not a copy. A reference kept from an earlier call
  // therefore shows whatever was described last, which the tests use when they call this again and
  // drop the result.
  const BodyPanel& describe(const BodyPtr& body) {
    view->hud->bodyPanel.describe(body);
    return view->hud->bodyPanel;
  }
  static bool says(const BodyPanel& panel, std::string_view text) {
    return std::ranges::any_of(panel.lines, [&](const auto& l) { return holds(l.text, text); });
  }
  // Null means that the action isn't offered at all. The pointer leads into the panel's list, so
  // look it up again after the next describe().
  static const BodyPanel::Action* find(const BodyPanel& panel, int id) {
    const auto at = std::ranges::find(panel.actions, id, &BodyPanel::Action::id);
    return at == panel.actions.end() ? nullptr : &*at;
  }
};

TEST_F(BodyPanelTest, HomeWorldOffersWhatCanBePaid) {
  civ().researched[Tech::HYDROPONICS] = true;
  Colony& colony = civ().colonies.front();
  // With no farm yet, the upgrade is labelled as building one.
  colony.farmLevel = 0;
  colony.mineLevel = 1;
  civ().res = {1000, 0, 1000, 0, 0, 0};
  const BodyPanel& panel = describe(homeWorld());
  EXPECT_TRUE(says(panel, "Settlement · 650M of "));
  EXPECT_TRUE(says(panel, "Your species lives on land"));
  ASSERT_TRUE(find(panel, Cmd::FARM_UPGRADE));
  EXPECT_TRUE(find(panel, Cmd::FARM_UPGRADE)->label.starts_with("Build "));
  EXPECT_TRUE(find(panel, Cmd::MINE_UPGRADE)->enabled);
  EXPECT_TRUE(find(panel, Cmd::LAUNCH_HERE));

  // What can't be paid stays listed but disabled, while a mine at its highest level loses the
  // action altogether.
  civ().res = {};
  describe(homeWorld());
  EXPECT_FALSE(find(panel, Cmd::MINE_UPGRADE)->enabled);
  colony.mineLevel = civ().maxMine(colony);
  describe(homeWorld());
  EXPECT_FALSE(find(panel, Cmd::MINE_UPGRADE));
}

TEST_F(BodyPanelTest, DepositsAreKnownAfterASurvey) {
  const BodyPtr world = neighbour();
  const BodyPanel& panel = describe(world);
  EXPECT_TRUE(says(panel, "Unsurveyed · research"));
  EXPECT_FALSE(says(panel, "Structurals"));
  // A survey is remembered as a key made of the system and the world's name; adding that key is
  // enough to reveal the deposits.
  civ().doneKeys.insert(Civ::key(civ().homeSys, world->name));
  describe(world);
  EXPECT_FALSE(says(panel, "Unsurveyed"));
  EXPECT_TRUE(says(panel, "Structurals"));
}

TEST_F(BodyPanelTest, WorksAreToldBeforeTheirWorldIsSurveyed) {
  const BodyPtr world = neighbour();
  world->setType(World::LAVA);
  WorldOp& tap = civ().worldOps.emplace_back();
  // An operation is tied to its world by system and name, so both must match for the panel to find
  // it.
  tap.sys = civ().homeSys;
  tap.world = world->name;
  tap.kind = Civ::MAGMA_TAP;
  tap.level = 1;
  EXPECT_TRUE(says(describe(world), "Magma Tap Lv1"));
}

TEST_F(BodyPanelTest, RobotsReadTheEnergyOfAWorldAlikeInSurveyAndPanel) {
  civ().species = ROBOTIC;
  const BodyPtr world = neighbour();
  Surveys::surveyLocal(civ(), civ().homeSys, world->name);
  // The expected figure is worked out from the deposits themselves, so the message and the panel
  // are each held to it and not just to one another.
  const double energy = civ().energyRich(civ().worlds->deposits(civ().homeSys, world->name, world->type));
  EXPECT_TRUE(holds(civ().messages.back().text, ": energy " + Civ::fixed(energy, 1) + " · "));
  EXPECT_TRUE(says(describe(world), "Energy " + Civ::fixed(energy, 1) + " "));
}

TEST_F(BodyPanelTest, PeoplesShareTheZonesOfTheirWorld) {
  const BodyPtr world = neighbour();
  world->setType(World::TERRAN);
  Rival& rival = civ().rivals.emplace_back();
  rival.id = 1;
  rival.name = "Kesh";
  rival.polity = "Combine";
  rival.species = TERRESTRIAL;
  rival.color = 0xFF00FF00;
  rival.met = true;
  RCol& theirs = civ().rivalColonies.emplace_back();
  theirs.rival = 1;
  theirs.sys = civ().homeSys;
  theirs.world = world->name;
  theirs.pop = theirs.cap = 100;

  const BodyPanel& panel = describe(world);
  ASSERT_TRUE(panel.zones);
  EXPECT_EQ(panel.zones->colorA, rival.color);
  EXPECT_TRUE(says(panel, "the Kesh live here"));
  EXPECT_TRUE(says(panel, "Their world"));
  EXPECT_FALSE(says(panel, "Unclaimed"));
  EXPECT_TRUE(find(panel, Cmd::RIVAL_OF_WORLD));

  // A copy of the home colony, moved here. Both peoples fill their capacity, 50 of 50 and 100 of
  // 100, and then have equal shares of at most half in each zone, although one is twice as large.
  // With a colony of the player's here, the action that leads to the rival goes.
  Colony& mine = civ().colonies.emplace_back(civ().colonies.front());
  mine.world = world->name;
  mine.pop = mine.cap = 50;
  describe(world);
  for (size_t z = 0; z < 3; ++z) {
    EXPECT_DOUBLE_EQ(panel.zones->usedA[z], panel.zones->usedB[z]);
    EXPECT_LE(panel.zones->usedA[z], 0.5);
  }
  EXPECT_FALSE(find(panel, Cmd::RIVAL_OF_WORLD));
}

TEST_F(BodyPanelTest, CraftManoeuvreWhileTheyHaveDeltaV) {
  const BodyPtr body = station(*homeWorld());
  const Civ::CraftPtr craft = body->craft.lock();
  struct Case {
    double dv;
    bool burn, brake;
  };
  // Braking needs less than a burn: 0.01 is still enough to brake but not to burn, and 0.005 is
  // enough for neither.
  for (const auto& [dv, burn, brake] : {Case{1, true, true}, {0.01, false, true}, {0.005, false, false}}) {
    craft->dv = dv;
    const BodyPanel& panel = describe(body);
    EXPECT_EQ(find(panel, Cmd::BURN)->enabled, burn) << dv;
    EXPECT_EQ(find(panel, Cmd::BRAKE)->enabled, brake) << dv;
  }
  // The craft still has the last delta-v of the loop, 0.005, so dropping it doesn't depend on what
  // is left for burns.
  const BodyPanel& panel = describe(body);
  EXPECT_TRUE(find(panel, Cmd::DROP));
  EXPECT_TRUE(says(panel, "Serving 1 colony on " + civ().homeWorld));
  craft->placed = false;
  describe(body);
  EXPECT_FALSE(find(panel, Cmd::DROP));
}

TEST_F(BodyPanelTest, WhatLeavesItsWorldOnASolarOrbitIsNotToldThatItEscapes) {
  const BodyPtr home = homeWorld(), body = station(*home);
  // At a distance r the speed of escape is the root of 2 * mass / r. A fifth more than that surely
  // leaves the home world, yet the craft remains bound to the star, and this is what the panel has
  // to tell.
  const double r = 3 * home->radius, speed = 1.2 * std::sqrt(2 * home->mass / r);
  for (const int kind : {Civ::ORBITAL_STATION, Civ::DYSON_COLLECTOR}) {
    body->craft.lock()->kind = kind;
    view->flight->unrail(*body);
    FlightState{home->x + r, home->y, home->vx + speed, home->vy}.apply(*body);
    run->steps(1);
    EXPECT_FALSE(says(describe(body), "Escape")) << kind;
    EXPECT_TRUE(says(describe(body), "Solar orbit")) << kind;
  }
}

TEST_F(BodyPanelTest, OperationsTellTheirUsualOutputUntilTheyHaveRun) {
  WorldOp op;
  op.kind = Civ::MAGMA_TAP;
  op.level = 2;
  const std::string usual = PanelTexts::operationOutput(civ(), op);
  EXPECT_TRUE(usual.starts_with("+"));
  // Once there is real output it replaces the usual figure, and resources at zero are left out:
  // the third and fifth values remain.
  op.out = {0, 0, 0.05, 0, 0.1, 0};
  EXPECT_EQ(PanelTexts::operationOutput(civ(), op), "+0.05 struct +0.1 exo/day");
}

TEST_F(BodyPanelTest, StudyNeedsSayHowFarEachIs) {
  const int sys = civ().homeSys;
  // One bit for each of the four kinds of study; a mask of 0 asks for none and gives an empty
  // text.
  const int all = 0b1111;
  EXPECT_TRUE(holds(Surveys::studyNeeds(civ(), sys, "Kel", all), "(research "));
  EXPECT_EQ(Surveys::studyNeeds(civ(), sys, "Kel", 0), "");
  // With the research done, the text turns to progress: the first study is finished, the second
  // has run for 7 of its 25 days, and the other two have not begun, so they show just their names.
  for (const int kind : Civ::STUDY_KIND) civ().researched[size_t(Civ::KIND_TECH[size_t(kind)])] = true;
  civ().doneKeys.insert(Civ::studyKey(0, sys, "Kel"));
  civ().studies[Civ::studyKey(1, sys, "Kel")] = 7;
  EXPECT_EQ(Surveys::studyNeeds(civ(), sys, "Kel", all),
            "Hyperspectral Imager ✓, Orbital Imager 7/25 days, Ring Surveyor, Subsurface Radar");
}

}  // namespace

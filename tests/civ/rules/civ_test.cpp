/*
 * Checks the rules of a civilization one at a time, on a fresh Civ founded without a galaxy. The
 * helpers write colonies, rivals, craft and known techs straight into its lists, past prices and
 * conditions, so that a test sets up little more than its rule reads. It then calls the rule, or
 * steps days through tick or the day functions of Supply, Strand, Sites and Logistics, and
 * compares stocks, messages and status texts. Many rules answer with a text that is empty on
 * success and otherwise gives the reason for the refusal.
 */
#include "civ/rules/civ.h"

#include <gtest/gtest.h>

#include "civ/rules/doctrine.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/routes.h"
#include "civ/rules/save/civ_name.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/supply/supply_orders.h"

namespace {

constexpr int HOME = 3;

std::shared_ptr<Civ> founded(int species = TERRESTRIAL) {
  return Civ::found(nullptr, HOME, "Sol", "Terra", World::TERRAN, species);
}

Colony& colonyAt(Civ& civ, int sys, std::string world, int type = World::TERRAN) {
  Colony& c = civ.colonies.emplace_back();
  c.sys = sys;
  c.world = std::move(world);
  c.type = type;
  c.active = c.connected = true;
  // The rejoin test counts on these 100 people when it adds up both groups of settlers.
  c.pop = 100;
  c.cap = 1000;
  return c;
}

Rival& neighbour(Civ& civ, int id = 0) {
  Rival& r = civ.rivals.emplace_back();
  r.id = id;
  r.name = "Veari" + std::to_string(id);
  r.polity = "Concord";
  r.met = true;
  return r;
}

CraftRec& craftAt(Civ& civ, int kind, int sys, std::string world) {
  auto c = std::make_shared<CraftRec>();
  c->kind = kind;
  c->sys = sys;
  c->world = std::move(world);
  c->placed = true;
  civ.craft.push_back(c);
  return *c;
}

// Sets the flags alone: no price, prerequisite or goal is looked at, and nothing is taken from the
// stock.
void know(Civ& civ, std::initializer_list<int> techs) {
  for (int id : techs) civ.researched[size_t(id)] = true;
}

TEST(Research, TakesAsLongAsItShould) {
  struct Case {
    int tech;
    double together, alone;
  };
  // Solo time is no plain half, so both are written out: 860 days become 430, but 480 become 225,
  // and the short ones of 3, 30 and 58 days stay as they are.
  const Case cases[] = {{Tech::FUSION_TORCH, 860, 430},    {Tech::NUCLEAR_THERMAL_ROCKETS, 480, 225},
                        {Tech::JUMP_DRIVE, 720, 360},      {Tech::ASCENSION_GATE, 3600, 1800},
                        {Tech::ORBITAL_AGE, 3, 3},         {Tech::ASCENDANT_AGE, 58, 58},
                        {Tech::TRANSFER_AUTOPILOT, 30, 30}};
  const auto civ = founded();
  for (const Case& c : cases) {
    const Tech& tech = Civ::TECHS[size_t(c.tech)];
    civ->solo = false;
    EXPECT_EQ(civ->myResearchDays(tech), c.together) << tech.name;
    civ->solo = true;
    EXPECT_EQ(civ->myResearchDays(tech), c.alone) << tech.name;
  }
}

TEST(Research, IsPaidOnceAndRefunded) {
  const auto civ = founded();
  const Tech& tech = Civ::TECHS[Tech::ORBITAL_AGE];
  civ->res[Civ::SCIENCE] = 100;
  EXPECT_FALSE(civ->research(tech));  // its goal isn't done
  civ->goal(Civ::GOAL_STATION);
  ASSERT_TRUE(civ->research(tech));
  EXPECT_EQ(civ->res[Civ::SCIENCE], 100 - civ->techSci(tech));
  EXPECT_FALSE(civ->research(tech));
  EXPECT_TRUE(civ->cancelResearch(tech.id));
  EXPECT_EQ(civ->res[Civ::SCIENCE], 100);
  civ->research(tech);
  // Three days are just what the table above gives for this tech, alone or together, so it is
  // finished here and the age rises.
  civ->tickResearch(3);
  EXPECT_EQ(civ->age(), 1);
}

TEST(Research, CardsForetellWhatCreditTechnologiesBring) {
  const auto civ = founded();
  neighbour(*civ).trade = true;
  civ->rivalColonies.emplace_back().pop = 5000;
  civ->tollIncome = 20;
  craftAt(*civ, Civ::DYSON_COLLECTOR, HOME, "Sol");
  // A tiny step brings prod up to date while the stocks hardly move. The same step after the tech
  // is known gives the true gain, which the card must have foretold to the printed digit.
  civ->tick(0.001);
  const double before = civ->prod[Civ::CREDITS];
  const std::string card = civ->techImpact(Civ::TECHS[Tech::INTERPLANETARY_COMMERCE]);
  know(*civ, {Tech::INTERPLANETARY_COMMERCE});
  civ->tick(0.001);
  EXPECT_EQ(card, "For you now: about +" + Civ::fmt1(civ->prod[Civ::CREDITS] - before) + " credits a day");
}

TEST(Ages, TellWhatIsMissing) {
  const auto civ = founded();
  know(*civ, {Tech::ORBITAL_AGE});
  EXPECT_EQ(
      civ->pathBlockText(),
      "The Interplanetary Age needs: Drop a mining rig onto a moon or planet, Settle a second planet, and 10 "
      "more Orbital Age techs");
  // stepToward gives the id of the tech to take next, or BLOCKED while something other than
  // research is missing. An open tech is its own next step.
  EXPECT_EQ(civ->stepToward(Tech::INTERPLANETARY_AGE), Civ::BLOCKED);
  EXPECT_EQ(civ->stepToward(Tech::HYDROPONICS), Tech::HYDROPONICS);
}

TEST(Market, MovesWithTrade) {
  const auto civ = founded();
  const double credits = civ->res[Civ::CREDITS];
  ASSERT_TRUE(civ->sell(Civ::STRUCTURALS, 10));
  // Ten units bring 2.55 each, less than the listed price, which ends at 2.955. The gap between
  // the two is what keeps a round trip from paying.
  EXPECT_NEAR(civ->res[Civ::CREDITS] - credits, 25.5, 1e-9);
  EXPECT_NEAR(civ->price[Civ::STRUCTURALS], 2.955, 1e-9);
  EXPECT_FALSE(civ->sell(Civ::STRUCTURALS, 1e6));
  EXPECT_FALSE(civ->buy(Civ::EXOTICS, 1));
}

TEST(Market, NeverBuysBackForMoreThanItTook) {
  const auto civ = founded();
  // This also clears every tech without that effect, so the case is the most favourable the market
  // techs can make.
  for (const Tech& t : Civ::TECHS) civ->researched[size_t(t.id)] = t.effect == FX_MARKET_PRICE;
  civ->doctrine[Doctrine::ECONOMY] = Doctrine::FREE_MARKET;
  const double credits = civ->res[Civ::CREDITS] = 1e5;
  for (int i = 0; i < 9; ++i) EXPECT_TRUE(civ->buy(Civ::STRUCTURALS, 50));
  for (int i = 0; i < 9; ++i) EXPECT_TRUE(civ->sell(Civ::STRUCTURALS, 50));
  EXPECT_LT(civ->res[Civ::CREDITS], credits);
  // The same rule across two markets: a cheaper trader would let exotics be bought from him and
  // sold on at a profit without end.
  EXPECT_GT(civ->traderBuyPrice({}, Civ::EXOTICS), civ->sellPrice(Civ::EXOTICS));
}

TEST(Prices, FollowTechnologies) {
  const auto civ = founded();
  EXPECT_EQ(civ->matsText(civ->kindMats(Civ::ORBITAL_STATION)), "30 iron  5 water");
  know(*civ, {Tech::NANOFABRICATION});
  // Seven tenths of the old price: 30 becomes 21, and 5 becomes 3.5, which is shown as 4.
  EXPECT_EQ(civ->matsText(civ->kindMats(Civ::ORBITAL_STATION)), "21 iron  4 water");
  civ->res = {0, 0, 0, 0, 0, 0};
  // With empty stocks the whole price is missing. Entries of zero are left out, and the volatiles
  // come from the second argument.
  EXPECT_EQ(civ->missing({10, 0, 20, 0, 0}, 5), "Need 10 credits, 20 structurals, 5.0 volatiles more");
  EXPECT_EQ(civ->dropCost(HOME, Civ::SETTLEMENT_POD)[Civ::CREDITS], 60);
  EXPECT_EQ(civ->dropCost(HOME + 1, Civ::SETTLEMENT_POD)[Civ::CREDITS], 160);  // with a spaceport of its own
}

TEST(Economy, HungerStartsAndEndsWithOneMessage) {
  const auto civ = founded();
  civ->tick(1);
  // Founding and the first day may leave messages of their own, which must not enter the count
  // below.
  civ->messages.clear();
  civ->res[Civ::FOOD] = 0;
  civ->colonies[0].farmLevel = 0;
  civ->colonies[0].pop = 5000;
  for (int day = 0; day < 20; ++day) {
    // Emptied again before each day, so that no income can end the shortage halfway and start a
    // second one.
    civ->res[Civ::FOOD] = 0;
    civ->tick(1);
  }
  EXPECT_TRUE(civ->shortage);
  EXPECT_GT(civ->unrest, 0.1);
  EXPECT_EQ(std::count_if(civ->messages.begin(), civ->messages.end(),
                          [](const Message& m) { return m.kind == Message::WARNING; }),
            1);
}

TEST(Economy, RobotsAreToldWhatTheyLackUntilTheyHaveIt) {
  for (const bool repairs : {true, false}) {
    const auto civ = founded(ROBOTIC);
    Colony& home = civ->colonies[0];
    home.farmLevel = repairs ? 9 : 0;
    home.mineLevel = repairs ? 0 : 9;
    home.pop = 2000;
    const int lacking = repairs ? Civ::STRUCTURALS : Civ::FOOD;
    civ->res[size_t(lacking)] = 0;
    for (int day = 0; day < 9; ++day) civ->tick(1);
    EXPECT_TRUE(civ->shortage);
    EXPECT_EQ(civ->lacksRepairs(), repairs);
    // The other good is put at 40 and the lacking one rises by 50. A plain comparison of the two
    // stocks would now name the wrong one, so the answer has to be remembered from when the
    // shortage began.
    civ->res[repairs ? Civ::FOOD : Civ::STRUCTURALS] = 40;
    ASSERT_TRUE(civ->buy(lacking, 50));
    EXPECT_EQ(civ->lacksRepairs(), repairs) << "one purchase doesn't end it";
  }
}

TEST(Economy, AFamineOnASharedWorldEvensOut) {
  const auto civ = founded();
  colonyAt(*civ, HOME, "Luna").mineLevel = 3;  // its crew eats, however few are left
  civ->colonies[0].pop = 3000;
  civ->colonies[0].farmLevel = 5;
  neighbour(*civ);
  RCol& theirs = civ->rivalColonies.emplace_back();
  theirs.sys = HOME;
  theirs.world = "Terra";
  theirs.pop = theirs.cap = 2000;
  civ->res[Civ::FOOD] = 0;
  for (int day = 0; day < 1500; ++day) civ->tick(1);
  // The people may shrink to what the shared land feeds, but must level off well above nothing
  // within the 1500 days.
  EXPECT_GT(civ->colonies[0].pop, 100);
}

TEST(Gate, GrowsOfAnExoticADay) {
  const auto civ = founded();
  craftAt(*civ, Civ::ASCENSION_GATE, HOME, "Sol");
  for (int i = 0; i < 10; ++i) craftAt(*civ, Civ::GAS_HARVESTER, HOME, "Jove");
  const double structurals = civ->res[Civ::STRUCTURALS] = civ->res[Civ::CREDITS] = 1e4;
  for (int day = 0; day < 100; ++day) civ->tick(1);
  EXPECT_NEAR(civ->gateProgress, 99, 1e-6);
  // At most 5 structurals go into each point: 99 points cost 495, so at least 9505 of the 10000
  // remain.
  EXPECT_GE(civ->res[Civ::STRUCTURALS], structurals - 5 * civ->gateProgress) << "each is paid once";
}

TEST(Seams, AreAnnouncedOnce) {
  const auto civ = founded();
  const Colony& c = colonyAt(*civ, HOME + 1, "Ares", World::ROCKY);
  const Civ::Seams reserves{100, 0, 0};
  // The reserve is 100. The first 80 pass three quarters, the next 50 pass the end, and the last
  // 50 find nothing and stay silent. The 5 of the second material come from a seam with no reserve
  // and aren't reported. What is left stops at 0 and doesn't go below.
  civ->digOut(c, reserves, 0, {80, 5, 0});
  civ->digOut(c, reserves, 0, {50, 0, 0});
  civ->digOut(c, reserves, 0, {50, 0, 0});
  ASSERT_EQ(civ->messages.size(), 2u);
  EXPECT_EQ(civ->messages[0].text,
            "The structurals seams of Ares are three-quarters worked out · yields are falling");
  EXPECT_EQ(civ->messages[1].text, "Ares has no structurals left to mine");
  EXPECT_EQ(civ->leftOf(c.sys, c.world, reserves, 0), 0);
}

TEST(Seams, ASmallOneGivesOutInOneStep) {
  const auto civ = founded();
  // Five out of a reserve of one pass both marks at once. Only the last is told, since yields that
  // fall are no news for a seam that is gone.
  civ->digOut(colonyAt(*civ, HOME + 1, "Ares", World::ROCKY), {0, 0, 1}, 0, {0, 0, 5});
  ASSERT_EQ(civ->messages.size(), 1u);
  EXPECT_EQ(civ->messages[0].text, "Ares has no exotics left to mine");
}

TEST(Swarms, GrowWithCollectorsAndTechnology) {
  const auto civ = founded();
  EXPECT_EQ(civ->swarmCard(HOME)[1], "No collectors here yet · 1 more → Dyson rings");
  for (int i = 0; i < 15; ++i) craftAt(*civ, Civ::DYSON_COLLECTOR, HOME, "Sol");
  EXPECT_EQ(civ->swarmStage(HOME), 2);
  // No collector is added: the same 15 reach the third stage through the tech. The gate still
  // waits for the sphere, which needs the next tech.
  know(*civ, {Tech::SWARM_LOGISTICS});
  EXPECT_EQ(civ->swarmStage(HOME), 3);
  EXPECT_EQ(civ->swarmCard(HOME)[1], "15 collectors · Dyson frame · a sphere needs Matrioshka Shells");
  EXPECT_FALSE(civ->gateBlock(HOME).empty());
  know(*civ, {Tech::MATRIOSHKA_SHELLS});
  EXPECT_TRUE(civ->gateBlock(HOME).empty());
  EXPECT_TRUE(civ->hub(HOME));
}

TEST(Freight, RequestsMergeAndRise) {
  const auto civ = founded();
  Supply::request(*civ, 5, Civ::WATER, Supply::BUILD, -1, true, 40);
  Supply::request(*civ, 5, Civ::WATER, Supply::ORDER, -1, false, 50);
  civ->day = 9;
  // The requests are for 40 and 50 with different purposes. Raising one leaves a single request
  // for the sum, 90.
  Supply::raise(*civ, civ->supplyReqs[0]);
  ASSERT_EQ(civ->supplyReqs.size(), 1u);
  EXPECT_EQ(civ->supplyReqs[0].amount, 90);
  EXPECT_EQ(civ->supplyReqs[0].id(), "5:4:2:-1");
  // Half a unit is too little to ask for. The result is then null, so a caller that uses the
  // pointer must ask for more.
  EXPECT_EQ(Supply::request(*civ, 5, Civ::IRON, Supply::BUILD, -1, true, 0.5), nullptr);
}

TEST(Freight, FindsTheCheapestWay) {
  const std::vector<Supply::Edge> edges{{1, 2, 5, 1}, {2, 3, 1, 1}, {1, 3, 2, 1}, {7, 8, 1, 1}};
  const auto paths = Supply::paths(edges, 1);
  EXPECT_EQ(paths.size(), 3u);
  // The direct edge from 1 to 2 costs 5, the way over 3 costs 2 + 1 = 3. It arrives by the edge at
  // index 1, which is listed from 2 to 3 and so is travelled backwards. The three results include
  // the start; 7 and 8 can't be reached.
  EXPECT_EQ(paths.at(2).distance, 3);
  EXPECT_EQ(paths.at(2).edge, 1);
}

class FreightTest : public testing::Test {
 protected:
  FreightTest() {
    colonyAt(*civ, FAR, "Ares").spaceport = true;
    for (int line = 0; line < 2; ++line) civ->freight.push_back({HOME, FAR, 1});
    // Home starts without materials or volatiles, so what a test puts there is all that can be
    // shipped or burnt. The two lines run side by side.
    civ->matStock[HOME].fill(0);
    civ->res[Civ::VOLATILES] = 0;
  }

  static constexpr int FAR = HOME + 1;
  const std::shared_ptr<Civ> civ = founded();
};

TEST_F(FreightTest, FliesOnWhatItCanSpare) {
  civ->matStock[HOME][Civ::WATER] = 160;
  // Only 60 of the 160 lie above the level, though 500 are asked for. Both loads must come out of
  // those 60.
  Supply::setKeep(*civ, HOME, Civ::WATER, 100);
  Supply::request(*civ, FAR, Civ::WATER, Supply::ORDER, -1, false, 500);
  Supply::day(*civ, 1);
  EXPECT_EQ(civ->supplyLoads.size(), 2u);
  EXPECT_GE(civ->matStockOf(HOME, Civ::WATER), 100);
}

TEST_F(FreightTest, TopsUpOnceAQuarterIsUsed) {
  civ->matStock[HOME][Civ::WATER] = 1000;
  civ->matStock[FAR][Civ::WATER] = 25;
  // At 25 of 30 only 5 are used, less than a quarter (7.5), so nothing flies. At 22 it is 8, and
  // one load brings all 8.
  Supply::request(*civ, FAR, Civ::WATER, Supply::FUEL, -1, true, 5)->target = 30;
  Supply::day(*civ, 1);
  EXPECT_TRUE(civ->supplyLoads.empty());
  EXPECT_EQ(civ->supplyReqs[0].status.kind, Supply::Status::WAITING);
  civ->matStock[FAR][Civ::WATER] = 22;
  Supply::day(*civ, 1);
  ASSERT_EQ(civ->supplyLoads.size(), 1u);
  EXPECT_EQ(civ->supplyLoads[0].amount, 8);
}

TEST_F(FreightTest, FillsLevelsUp) {
  civ->matStock[HOME] = {1000, 0, 0, 0, 1000, 0};
  civ->matStock[FAR][Civ::IRON] = 80;
  // Nobody asks for iron here: the level alone draws the missing 100 - 80 = 20.
  Supply::setKeep(*civ, FAR, Civ::IRON, 100);
  Supply::day(*civ, 1);
  ASSERT_EQ(civ->supplyLoads.size(), 1u);
  EXPECT_EQ(civ->supplyLoads[0].amount, 20);
}

TEST_F(FreightTest, WhatIsScarceGathersForALoad) {
  civ->matStock[HOME][Civ::WATER] = 1000;
  Supply::setKeep(*civ, FAR, Civ::IRON, 100);
  for (int day = 0; day < 100; ++day) {
    civ->matStock[HOME][Civ::IRON] += 0.5;
    Supply::day(*civ, 1);
  }
  // A hundred days yield 50 iron. Five loads mean about ten in each, where sending whatever is
  // there would fill a place with scraps again and again.
  EXPECT_EQ(civ->loadSeq, 5);
}

TEST_F(FreightTest, ALevelThatIsUsedDailyLeavesPlacesToOthers) {
  constexpr int LAST = FAR + 1;
  colonyAt(*civ, LAST, "Last").spaceport = true;
  civ->freight = {{HOME, FAR, 1}, {FAR, LAST, 1}};
  civ->matStock[HOME] = {1000, 0, 0, 0, 1000, 0};
  civ->matStock[FAR][Civ::IRON] = 100;
  for (const int system : {FAR, LAST}) Supply::setKeep(*civ, system, Civ::IRON, 100);
  for (int day = 0; day < 100; ++day) {
    // FAR loses one a day and LAST starts with none, and whatever LAST gets must first cross the
    // one line to FAR. Topping up FAR daily could keep that line busy for good.
    --civ->matStock[FAR][Civ::IRON];
    Supply::day(*civ, 1);
  }
  EXPECT_GT(civ->matStockOf(LAST, Civ::IRON), 90);
}

TEST_F(FreightTest, AnOrderBesideThatOfASiteIsKept) {
  const auto order = [this](int purpose) { return Supply::find(*civ, FAR, Civ::IRON, purpose); };
  Sites::start(*civ, FAR, Civ::RING_HABITAT);
  const Sites::Site site = civ->sites.at(0);
  Supply::request(*civ, FAR, Civ::IRON, Supply::FUEL, -1, true, 30);
  // The fuel request of 30 and the site's own one both become part of the ORDER. With the 50
  // ordered next, 80 belong to others, and cancelling must take away the site's share alone.
  for (const int purpose : {Supply::FUEL, Supply::BUILD}) Supply::raise(*civ, *order(purpose));
  SupplyOrders::order(*civ, FAR, Civ::IRON, 50);
  Sites::order(*civ);
  EXPECT_FALSE(order(Supply::BUILD)) << "it would come twice";
  ASSERT_TRUE(order(Supply::ORDER));
  EXPECT_EQ(order(Supply::ORDER)->target, site.need[Civ::IRON] + 80);
  Sites::cancel(*civ, site.id);
  ASSERT_TRUE(order(Supply::ORDER));
  EXPECT_EQ(order(Supply::ORDER)->target, 80);
}

TEST(Ships, ThreeReadyMakeAConvoy) {
  const auto civ = founded();
  civ->matStock[HOME].fill(1000);
  civ->docks = {{HOME, civ->homeWorld, false, 1}};
  for (const char* name : {"Ada", "Bea", "Cid"}) {
    Vessel& v = civ->vessels.emplace_back();
    v.name = name;
    v.home = v.target = HOME;
    v.homeBody = civ->homeWorld;
    v.convoy = true;
  }
  const auto away = [&civ] {
    Logistics::day(*civ, 1);
    return Logistics::inFlight(*civ);
  };
  // Each call of away is one day. On the first the third ship is still in refit and the other two
  // hold. On the second all three are ready, but the dock can keep only two in flight, so the
  // convoy leaves as two.
  civ->vessels[2].refitDays = 1;
  EXPECT_EQ(away(), 0);
  EXPECT_EQ(civ->vessels[0].hold, "Holding for a convoy · 2 of 3 ships ready");
  EXPECT_EQ(away(), 2);
  EXPECT_EQ(Logistics::groupSize(*civ, civ->vessels[0]), 2);
  EXPECT_EQ(civ->vessels[2].hold, "Waiting for a berth: your dockyards can keep 2 ships in flight");
}

TEST(Ships, AreBuiltFromDesigns) {
  const auto civ = founded();
  know(*civ, {Tech::JUMP_DRIVE, Tech::WARSHIPS});
  civ->res.fill(10000);
  civ->matStock[HOME].fill(1000);
  // The dock must come first, since the design is built at docks[0].
  ASSERT_EQ(Logistics::buildDock(*civ, civ->homeColony(), false), "");
  ASSERT_EQ(Logistics::buildDesign(*civ, civ->docks[0], Design::firstOf(*civ, Vessel::ESCORT)), "");
  EXPECT_EQ(civ->vessels[0].name, "Escort 1");
  EXPECT_EQ(Design::add(*civ, " my\tship ", Vessel::FREIGHTER, Hull::TITANIUM, 0, -1),
            "Titanium hull needs Zero-G Foundries");
  EXPECT_EQ(Design::add(*civ, "freighter", Vessel::FREIGHTER, 0, 0, -1),
            "You already have a design called freighter");
  EXPECT_EQ(Design::cost(Design::WARSHIP, Weapon::MISSILES), (Civ::Cost{130, 0, 190, 70, 0}));
  ASSERT_EQ(War::buildShip(*civ, Design::firstOf(*civ, Design::WARSHIP)), "");
  EXPECT_EQ(civ->warFleet, 1);
}

TEST(Diplomacy, AgreementsNeedGoodWill) {
  const auto civ = founded();
  Rival& r = neighbour(*civ);
  r.mood = -20;
  EXPECT_EQ(Diplomacy::signTrade(*civ, r), "Needs an attitude of -10 or better (now -20)");
  r.mood = 0;
  EXPECT_EQ(Diplomacy::signTrade(*civ, r), "");
  EXPECT_EQ(Diplomacy::tradeBlock(*civ, r), "Already trading");
  know(*civ, {Tech::ORBITAL_AGE});
  ASSERT_EQ(Doctrine::choose(*civ, Doctrine::FOREIGN_POLICY, Doctrine::ISOLATION), "");
  // A doctrine chosen later also ends the trade that was already agreed.
  EXPECT_FALSE(r.trade);
}

TEST(War, NeedsAReasonAndCostsTheRest) {
  const auto civ = founded();
  neighbour(*civ, 0);
  neighbour(*civ, 1).mood = 20;
  Rival& enemy = civ->rivals[0];
  // Ships are asked for before the reason is looked at. LAND_GRAB needs no proof, unlike
  // BROKEN_TREATY, but it costs reputation and turns the other neighbour to an embargo.
  EXPECT_EQ(War::declare(*civ, enemy, War::LAND_GRAB), "You have no warships to fight with");
  civ->warFleet = 3;
  EXPECT_EQ(War::declare(*civ, enemy, War::BROKEN_TREATY), "They haven't broken a treaty with you");
  ASSERT_EQ(War::declare(*civ, enemy, War::LAND_GRAB), "");
  EXPECT_EQ(civ->reputation, 30);
  EXPECT_EQ(civ->rivals[1].stance, War::EMBARGO);
  EXPECT_EQ(Routes::atWar(*civ), &enemy);
  War::makePeace(*civ, enemy);
  EXPECT_EQ(War::declareBlock(*civ, enemy), "A truce holds for 365 more days");
}

TEST(War, AFallenPeopleLeavesNothingBehind) {
  const auto civ = founded();
  neighbour(*civ, 0);
  neighbour(*civ, 1).stance = War::AID;
  Rival& enemy = civ->rivals[0];
  Diplomacy::propose(enemy, Diplomacy::BUY_PASSAGE);
  War::start(*civ, enemy, true);
  EXPECT_EQ(enemy.proposalKind, Diplomacy::NO_OFFER);

  // Ships belong to a people by its id, not by its place in the list. The fall must clear them,
  // the war and its claim on atWar, and the one who sent aid then asks for a favour.
  civ->rivalShips.emplace_back().rival = enemy.id;
  Rivals::fall(*civ, enemy);
  EXPECT_TRUE(enemy.eliminated && !Routes::atWar(*civ) && civ->rivalShips.empty());
  EXPECT_EQ(civ->rivals[1].proposalKind, Diplomacy::FAVOUR);
}

TEST(War, ClaimsComeAndGo) {
  Rival r;
  War::addClaim(r, 12, "Ares");
  War::addClaim(r, 40, "Kel IV");
  // A claim made twice is kept once. Entries are split by semicolons, and dropping the first takes
  // its separator along.
  War::addClaim(r, 12, "Ares");
  EXPECT_EQ(r.claims, "12:Ares;40:Kel IV");
  War::dropClaim(r, 12, "Ares");
  EXPECT_EQ(r.claims, "40:Kel IV");
  EXPECT_FALSE(War::claimed(r, 12, "Ares"));
}

TEST(DryWorlds, StrandBreakAwayAndRejoin) {
  const auto civ = founded();
  colonyAt(*civ, 9, "Dune", World::DESERT).spaceport = true;
  civ->supplyLoads.emplace_back().to = 9;
  civ->supplyLoads[0].material = Civ::WATER;
  civ->supplyLoads[0].amount = 1;
  // Full tanks last 240 days. The day after strands the colony, and another 240 days without water
  // make it break away.
  for (int day = 0; day < 240; ++day) Strand::day(*civ, 1);
  EXPECT_FALSE(Strand::stranded(*civ, 9));  // on its tanks
  EXPECT_EQ(civ->messages.size(), 1u);      // that they run low, though some is on its way
  Strand::day(*civ, 1);
  EXPECT_TRUE(Strand::stranded(*civ, 9));
  for (int day = 0; day < 240; ++day) Strand::day(*civ, 1);
  EXPECT_EQ(civ->brokenAway.size(), 1u);
  civ->addMat(9, Civ::WATER, 50);
  Strand::day(*civ, 1);
  EXPECT_TRUE(civ->colony(9, "Dune"));
  // The 50 are used up in winning it back. It stays a dry world until its daily water covers the
  // burn, as the rate set below does.
  EXPECT_EQ(civ->matStockOf(9, Civ::WATER), 0);
  EXPECT_TRUE(Strand::line(*civ, 9).starts_with("Dry world"));
  civ->matRate[9][Civ::WATER] = Strand::burn(*civ, 9);
  EXPECT_EQ(Strand::line(*civ, 9), "");
}

TEST(DryWorlds, RejoinWhoeverSettledThereMeanwhile) {
  const auto civ = founded();
  for (int time = 0; time < 3; ++time) {
    colonyAt(*civ, 9, "Dune", World::DESERT).spaceport = true;
    if (time == 2) break;
    // More than the 481 days it takes to break away. The second group joins the first, so one
    // entry remains; the third is still there when water comes.
    for (int day = 0; day < 500; ++day) Strand::day(*civ, 1);
    EXPECT_EQ(civ->brokenAway.size(), 1u);
  }
  const double people = civ->brokenAway[0].pop + 100;
  civ->addMat(9, Civ::WATER, 50);
  Strand::day(*civ, 1);
  EXPECT_EQ(civ->colonies.size(), 2u);
  EXPECT_EQ(civ->colony(9, "Dune")->pop, people);
}

// Home has plenty, but half a year away.
TEST(DryWorlds, DrinkFromTheNearestThatHasWhatTheyAskFor) {
  const auto civ = founded();
  constexpr int WELL = HOME + 1, DUNE = HOME + 2;
  civ->freight = {{HOME, DUNE, 20}, {WELL, DUNE, 1}};
  for (int sys : {WELL, DUNE}) colonyAt(*civ, sys, "Dune", World::DESERT).spaceport = true;
  civ->colony(WELL, "Dune")->hasWater = true;
  civ->matStock[HOME].fill(1e6);
  civ->matStock[WELL][Civ::WATER] = 20;
  // Starts with empty tanks, so one day is enough to strand it, where a new colony would last 240.
  civ->strands = {{DUNE, Strand::S::SUPPLIED, 0, 0}};
  Strand::day(*civ, 1);
  ASSERT_TRUE(Strand::stranded(*civ, DUNE));
  Supply::day(*civ, 1);
  ASSERT_FALSE(civ->supplyLoads.empty());
  EXPECT_EQ(civ->supplyLoads[0].from, WELL);
  const Supply::Req* asked = Supply::find(*civ, DUNE, Civ::WATER, Supply::EMERGENCY);
  EXPECT_EQ(asked->status.text.find("more to find"), std::string::npos) << asked->status.text;
}

TEST(DryWorlds, ATrickleKeepsThemAndPaysOnceAYear) {
  const auto civ = founded();
  Colony& dune = colonyAt(*civ, 9, "Dune", World::DESERT);
  dune.sysName = dune.world;
  dune.spaceport = true;
  const double science = civ->res[Civ::SCIENCE];
  for (; civ->day < 240 + 600; ++civ->day) {
    // After 240 dry days one unit comes every tenth day, 60 times in all. That keeps it from
    // breaking away, yet the 600 days reach only into a second year, so the 40 science are paid
    // twice.
    if (int(civ->day) % 10 == 0) civ->matStock[9][Civ::WATER] = civ->day < 240 ? 0 : 1;
    Strand::day(*civ, 1);
  }
  EXPECT_TRUE(civ->brokenAway.empty());
  EXPECT_EQ(civ->res[Civ::SCIENCE], science + 2 * 40);
  const auto stranded = [](const Message& m) { return m.text.starts_with("Dune is stranded"); };
  EXPECT_EQ(std::ranges::count_if(civ->messages, stranded), 2);
}

// The nearer source has a little each day, which the first of them burns.
TEST(DryWorlds, TwoOnOneLineBothLive) {
  const auto civ = founded();
  constexpr int MINE = HOME + 1, BUSY = HOME + 2, LAST = HOME + 3;
  for (int sys = HOME; sys < LAST; ++sys) {
    civ->freight.push_back({sys, sys + 1, 1});
    colonyAt(*civ, sys + 1, "Dune", World::DESERT).spaceport = true;
  }
  civ->colony(MINE, "Dune")->hasWater = true;
  for (int i = 0; i < 19; ++i) craftAt(*civ, Civ::SURVEY_SATELLITE, BUSY, "Dune");
  civ->matStock[HOME].fill(1e6);
  for (int day = 0; day < 1000; ++day) {
    civ->addMat(MINE, Civ::WATER, 1);
    Supply::day(*civ, 1);
    Strand::day(*civ, 1);
    // Looked at every day, since a stranding that ended again wouldn't show at the close. LAST
    // lies behind BUSY on the same chain, so its water has to come past the one that drinks first.
    ASSERT_FALSE(Strand::stranded(*civ, BUSY) || Strand::stranded(*civ, LAST)) << day;
  }
  for (const Message& m : civ->messages)
    EXPECT_EQ(m.text.find("fuel for"), std::string::npos) << m.text << ", though it came in time";
}

TEST(Sites, SpeakOfDeliveriesOnlyWhereSomethingIsMissing) {
  for (const double stock : {0.0, 1e4}) {
    const auto civ = founded();
    civ->matStock[HOME].fill(stock);
    const std::string text = Sites::start(*civ, HOME, Civ::RING_HABITAT).text;
    EXPECT_TRUE(text.starts_with("Ring Habitat site opened")) << text;
    // No freight line exists here, so the complaint is right with empty stocks and wrong with full
    // ones.
    EXPECT_EQ(text.find("no line reaches") == std::string::npos, stock > 0) << text;
  }
}

TEST(DryWorlds, SitesLeaveThemFuel) {
  const auto civ = founded();
  colonyAt(*civ, 9, "Dune", World::DESERT).spaceport = true;
  Strand::day(*civ, 1);
  civ->addMat(9, Civ::WATER, 20);
  Sites::start(*civ, 9, Civ::RING_HABITAT);
  for (int day = 0; day < 30; ++day) Sites::day(*civ, 1);
  // The site takes what lies above 28 days of fuel and leaves exactly that, even after 30 days of
  // work.
  EXPECT_EQ(civ->matStockOf(9, Civ::WATER), 28 * Strand::burn(*civ, 9));
}

TEST(Names, AreCleanedAndVetted) {
  struct Case {
    std::string_view text, safe;
    bool valid;
  };
  const Case cases[] = {{"New Terra", "New Terra", true},
                        {"  New   Terra ", "New Terra", false},
                        {"Étoile d'Or", "Étoile d'Or", true},
                        {"ab", "ab", false},
                        {"-Terra", "-Terra", false},
                        {"The Admins", "The Admins", false},
                        {"Star\tfleet", "Starfleet", false},
                        {"Sun ☀", "Sun", false},
                        {"星の国", "星の国", true},
                        {"\u3164\uFEFF\u115F", "", false},  // they show nothing
                        {"a33333333333333333333333333333333", "", false}};
  // safe repairs and valid judges, and valid is the stricter: "ab" comes out unchanged but is
  // refused. Runs of spaces shrink to one, a tab vanishes without leaving a space, and the last
  // name is emptied, not cut.
  for (const Case& c : cases) {
    EXPECT_EQ(CivName::safe(c.text), c.safe) << c.text;
    EXPECT_EQ(CivName::valid(c.text), c.valid) << c.text;
  }
}

}  // namespace

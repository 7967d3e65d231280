// Orders given as a peer or a benchmark gives them: without a view.
#include <gtest/gtest.h>

#include "civ/rules/campaign.h"
#include "civ/rules/economy/market.h"
#include "civ/rules/exploration/sight.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/launches/payloads.h"
#include "civ/rules/launches/starships.h"

namespace {

// Gives orders straight to the rules of a whole campaign and checks both the answer and what
// changed in the civilization. The constructor fills the treasury and the home stores, so a
// refusal comes from the rule under test and not from a shortage. Each test then grants or takes
// away the one thing that matters, such as a technology, a lease or the spaceport. Payloads go
// through two steps, drop and then land, and either can refuse.
struct OrdersTest : testing::Test, Campaign {
  OrdersTest() {
    civ->res.fill(1e5);
    for (int m = 0; m < Materials::KEYS; ++m) civ->addMat(civ->homeSys, m, 1e5);
  }
  int neighbour() const { return galaxy->neighbours(civ->homeSys)[0]; }
};

TEST_F(OrdersTest, ALaunchIsPaidOrChangesNothing) {
  const Launches::Order order{civ->homeSys, Civ::ORBITAL_STATION, civ->homeWorld, true, 1};
  const auto [outcome, craft] = Launches::launch(*civ, order);
  EXPECT_EQ(outcome.kind, Outcome::LAUNCHED);
  ASSERT_TRUE(craft);
  // The craft handed back is the very record that was added, not a copy.
  EXPECT_EQ(civ->craft.back(), craft);
  EXPECT_LT(civ->res[Civ::CREDITS], 1e5);
  EXPECT_FALSE(Launches::launch(*civ, {civ->homeSys, Civ::DYSON_COLLECTOR, civ->homeWorld, true, 1}).craft)
      << "nobody knows how to build one";

  // Only the treasury is emptied; the materials at home remain, so part of the price could still
  // be taken.
  civ->res = {};
  // The whole save is compared, so a partly paid or half-entered launch shows up in whatever saved
  // field it touched.
  const std::string before = civ->save();
  EXPECT_FALSE(Launches::launch(*civ, order).outcome.done());
  EXPECT_EQ(civ->save(), before);
}

TEST_F(OrdersTest, PayloadsLandBesideAnotherPeopleOnlyWhereATreatyOrALeaseLetsThem) {
  civ->researched[Tech::HABITAT_DOMES] = true;
  Rival& kesh = civ->rivals.emplace_back();
  kesh.id = 3;
  kesh.name = "Kesh";
  const Payloads::Ground ground{neighbour(), "Kel", World::TERRAN};
  RCol& theirs = civ->rivalColonies.emplace_back();
  theirs.rival = kesh.id;
  theirs.sys = ground.sys;
  theirs.world = ground.world;
  theirs.pop = 100;
  // block answers with the reason for a refusal, and with an empty text when the landing is
  // allowed.
  EXPECT_EQ(Payloads::block(*civ, ground, Civ::SETTLEMENT_POD), "The Kesh live here");
  EXPECT_FALSE(Payloads::drop(*civ, ground, Civ::SETTLEMENT_POD).done());

  kesh.leaseSys = ground.sys;
  kesh.leaseWorld = ground.world;
  EXPECT_EQ(Payloads::block(*civ, ground, Civ::SETTLEMENT_POD), "");
  // The lease is withdrawn before the treaty is set, to show that living together is enough by
  // itself.
  kesh.leaseSys = -1;
  kesh.cohabit = true;
  EXPECT_TRUE(Payloads::drop(*civ, ground, Civ::SETTLEMENT_POD).done());
  EXPECT_TRUE(Payloads::land(*civ, ground, Civ::SETTLEMENT_POD, true).done());
  ASSERT_TRUE(civ->colony(ground.sys, ground.world));
  EXPECT_TRUE(civ->colony(ground.sys, ground.world)->spaceport);
}

TEST_F(OrdersTest, TheSecondOfTwoTelescopesIsPaidBack) {
  const Payloads::Ground moon{civ->homeSys, "Kel b", World::ROCKY, true};
  ASSERT_TRUE(Payloads::drop(*civ, moon, Civ::TELESCOPE_BASE).done());
  ASSERT_TRUE(Payloads::land(*civ, moon, Civ::TELESCOPE_BASE, false).done());
  // Taken after the first telescope has landed, so the comparison sees only what the second one
  // gives back.
  const auto before = civ->res;
  EXPECT_FALSE(Payloads::land(*civ, moon, Civ::TELESCOPE_BASE, false).done());
  EXPECT_GT(civ->res[Civ::CREDITS], before[Civ::CREDITS]);
}

TEST_F(OrdersTest, AStarshipLeavesForAStarInReach) {
  EXPECT_EQ(Starships::send(*civ, neighbour()).text, "Research the Jump Drive first");
  civ->researched[Tech::JUMP_DRIVE] = true;
  EXPECT_EQ(Starships::send(*civ, neighbour()).kind, Outcome::DEPARTED);
  // One ship, not two: the order refused for want of the Jump Drive left nothing behind.
  ASSERT_EQ(civ->starships.size(), 1u);
  EXPECT_EQ(civ->starships[0].to, neighbour());
}

TEST_F(OrdersTest, WhatIsSeenStaysSeen) {
  civ->fog = true;
  const int near = neighbour();
  // With fog on and no system being watched, the civilization's own presence has to reveal the
  // neighbour, but not the whole galaxy.
  Sight::renew(*civ, -1);
  EXPECT_TRUE(civ->seen.contains(near));
  EXPECT_LT(civ->seen.size(), galaxy->systems.size());
}

TEST_F(OrdersTest, TheMarketNeedsThePortAtHomeAMerchantDoesNot) {
  const Deal deal{Civ::FOOD, 10, true};
  // A null trader means the market at home, which needs the spaceport there. The merchant further
  // down sells without it, and his stock falls from 15 to 5.
  EXPECT_TRUE(Market::trade(*civ, nullptr, deal).done());
  civ->colony(civ->homeSys, civ->homeWorld)->spaceport = false;
  Trader merchant;
  merchant.stock.fill(15);
  EXPECT_FALSE(Market::trade(*civ, nullptr, deal).done());
  EXPECT_TRUE(Market::trade(*civ, &merchant, deal).done());
  EXPECT_EQ(merchant.stock[Civ::FOOD], 5);
}

}  // namespace

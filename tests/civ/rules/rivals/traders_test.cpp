/*
 * Plays the merchants' rules against a Civ founded in a small seeded galaxy, and checks how they
 * wander, land, offer and leave. The fixture is itself the stage that Traders calls back: it says
 * that no ship is there or docked, and counts departures. Each test lets days pass through tick,
 * often after overwriting a merchant's fields so that the next step is certain, and then reads the
 * merchants and messages out of the Civ.
 */
#include "civ/rules/rivals/traders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>

namespace {

class TradersTest : public testing::Test, protected Traders::Stage {
 protected:
  // Day 200 without a tutorial lets merchants dock; on day 20 or in tutorial step 2 they wouldn't.
  void SetUp() override {
    const Galaxy::StarSys& home = galaxy->systems[5];
    civ = Civ::found(galaxy, home.index, home.name, "Terra", World::TERRAN, TERRESTRIAL);
    civ->tutorialStep = -1;
    civ->day = 200;
  }

  bool hasShip(const Trader&) const override { return false; }
  bool docked(const Trader&) override { return false; }
  void departed(const Trader&, bool) override { ++departures; }

  // A merchant who reaches the home world within the next tick.
  Trader& incoming() {
    // A tick of no days fills an empty list, so front() is there to be overwritten. The reference
    // points into civ->traders and ends with that vector or that Civ.
    traders.tick(*civ, 0);
    Trader& t = civ->traders.front();
    t.from = galaxy->neighbours(civ->homeSys)[0];
    t.to = civ->homeSys;
    t.at = -1;
    t.travelLeft = 0.5;
    return t;
  }
  bool told(std::string_view part) const {
    return std::ranges::any_of(civ->messages,
                               [part](const Message& m) { return m.text.find(part) != m.text.npos; });
  }

  const std::shared_ptr<Galaxy> galaxy =
      std::make_shared<Galaxy>("Test", 7, 0, 150, 30, Galaxy::lanesArg(2, 10));
  std::shared_ptr<Civ> civ;
  Traders traders{*this};
  int departures = 0;
};

TEST_F(TradersTest, AGalaxyAlwaysHasTheSameMerchants) {
  traders.tick(*civ, 0);
  ASSERT_EQ(civ->traders.size(), 4u);
  // With the list emptied, the next tick has to make the merchants again, and they must not depend
  // on what was rolled before.
  const auto first = std::exchange(civ->traders, {});
  traders.tick(*civ, 0);
  for (size_t i = 0; i < first.size(); ++i) {
    EXPECT_EQ(civ->traders[i].ship, first[i].ship);
    EXPECT_EQ(civ->traders[i].at, first[i].at);
    EXPECT_EQ(civ->traders[i].stayLeft, first[i].stayLeft);
  }
}

TEST_F(TradersTest, AVisitBringsAnOfferAndEnds) {
  Trader& t = incoming();
  traders.tick(*civ, 1);
  ASSERT_EQ(t.state, Traders::OFFERING);
  EXPECT_EQ(t.dockWorld, "Terra");
  EXPECT_NE(t.bargain, t.wanted);
  // It sells what it has more of and asks for what it has more room for.
  EXPECT_GT(t.stock[size_t(t.bargain)], t.stock[size_t(t.wanted)]);
  EXPECT_GT(t.room[size_t(t.wanted)], t.room[size_t(t.bargain)]);
  EXPECT_NE(t.pitch.find(t.captain), std::string::npos);
  EXPECT_TRUE(told("has landed on Terra"));

  Trader& other = civ->traders[1];
  other.at = -1;
  other.to = civ->homeSys;
  other.travelLeft = 0;
  // So long after the first landing, the wait between visits is no reason to stay away; the
  // merchant still on the ground is.
  civ->day += 150;
  traders.tick(*civ, 1);
  EXPECT_EQ(other.state, Traders::TRAVELLING);  // one at a time

  // Longer than the stay can last. A negative place means that it is on a lane again.
  traders.tick(*civ, 75);
  EXPECT_TRUE(told("finished its business"));
  EXPECT_LT(t.at, 0);
  EXPECT_GE(t.travelLeft, 12);
  EXPECT_GT(departures, 0);
}

TEST_F(TradersTest, AnOpenedGameKnowsWhenTheLatestCame) {
  incoming();
  traders.tick(*civ, 1);
  civ = Civ::load(civ->save(), galaxy);
  // Sent away, it no longer blocks the next one. What does is the day of the last visit, which has
  // to come through the save.
  civ->traders.front().state = Traders::DISMISSED;
  civ->day += 50;
  incoming();
  traders.tick(*civ, 1);
  EXPECT_EQ(civ->traders.front().state, Traders::TRAVELLING) << "another would come too soon";
}

TEST_F(TradersTest, NobodyDocksInTheFirstDaysOrTheTutorial) {
  civ->day = 20;
  Trader& t = incoming();
  traders.tick(*civ, 1);
  EXPECT_EQ(t.state, Traders::TRAVELLING);
  // It does reach the system, but makes no offer there.
  EXPECT_EQ(t.at, civ->homeSys);
  civ->day = 200;
  civ->tutorialStep = 2;
  incoming();
  traders.tick(*civ, 1);
  EXPECT_EQ(t.state, Traders::TRAVELLING);
}

TEST_F(TradersTest, YearsOfWanderingFollowLanes) {
  for (int day = 0; day < 3000; ++day) {
    ++civ->day;
    traders.tick(*civ, 1);
    for (const Trader& t : civ->traders) {
      if (t.at >= 0) continue;
      const auto next = galaxy->neighbours(t.from);
      ASSERT_TRUE(std::ranges::find(next, t.to) != next.end() || t.to == t.from);
    }
  }
  EXPECT_TRUE(told("wants to trade"));
}

TEST(TraderLines, AreReadAndNumbersDropped) {
  const std::string text = "# comment\r\n  \n 12 = Hello {ship}\n=kept\nname = kept too\n7 =\n";
  EXPECT_EQ(Traders::readLines(text), (std::vector<std::string>{"Hello {ship}", "=kept", "name = kept too"}));
  std::string many;
  for (int i = 0; i < 60; ++i) many += "line\n";
  EXPECT_EQ(Traders::readLines(many).size(), 50u);
}

}  // namespace

/*
 * Sets up a versus game with the host's player in seat 0 and three others on loopback sockets,
 * then lets them offer, accept, fight and scout. What VsGame sends the host's player goes through
 * a callback into toasts and VsStandings, so the tests check the game's own state as well as what
 * that player gets to see. Reconnaissance follows the host civilization's day, which moves when a
 * test adds to it and calls VsRecon::tick. The last tests need no game: they read messages and
 * pick the request that fits a standing.
 */
#include "net/game/versus/diplomacy.h"

#include "civ/rules/rivals/recon.h"
#include "civ/view/hud_fixture.h"
#include "net/game/versus/recon.h"
#include "net/game/versus/standings.h"
#include "net/game/versus/vs_game.h"
#include "net/link/jobs.h"
#include "net/link/session.h"
#include "platform/net/sockets.h"

namespace {

using namespace VsDiplomacy;

// The host's player, and three others who only listen.
class VsRulesTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    kx_net_interfaces({});
    listener = kx_sock_listen(0);
    game = std::make_unique<VsGame>(run->view, net, [this](std::string_view kind, const std::string& body) {
      if (kind == "EV") run->view.toast(body);
      standings.hear(kind, body);
    });
    for (const char digit : {'1', 'b', 'c'}) add(digit);
  }
  void TearDown() override {
    // Has to go first, as it was given run->view and a callback into this fixture.
    game.reset();
    CivGameTest::TearDown();
    kx_net_close();
  }

  void add(char digit) {
    const int line = kx_sock_connect("127.0.0.1", kx_sock_port(listener));
    int sock = -1;
    // The connection may not be there at once, so accept is tried again for up to a minute.
    ASSERT_TRUE(Net::await([&] { return (sock = kx_sock_accept(listener)) >= 0; }, 60'000)) << line;
    auto peer = std::make_shared<Net::Peer>(sock);
    // Taken before the push_back, so the seat is the index that player looks up. Seats 1, 2 and 3
    // are named 1, b and c.
    peer->seat = int(game->profiles.size());
    const std::string name(1, digit);
    // Loaded from the host's save, so everybody starts with the same stocks and home system.
    game->profiles.push_back({.token = name, .civ = Civ::load(civ().save(), civ().galaxy), .name = name});
    game->profiles.back().peer = std::move(peer);
    game->profiles.back().civ->civName = "People of " + name;
  }
  VsProfile& player(int seat) { return game->profiles[size_t(seat)]; }
  // The one who acts comes first: a offers, b accepts.
  void ally(int a, int b) {
    offer(*game, ALLIANCE, player(a), player(b));
    accept(*game, ALLIANCE, player(b), player(a));
  }
  void war(int a, int b, bool together = false) { declareWar(*game, player(a), player(b), together); }
  bool fight(int a, int b) { return game->atWar(player(a), player(b)); }
  bool told(std::string_view text) {
    return std::ranges::find(run->view.toasts, text, &UiKit::Toast::text) != run->view.toasts.end();
  }

  Net::Session net{true, "", "Ann"};
  int listener = -1;
  std::unique_ptr<VsGame> game;
  VsStandings standings;  // of the host's player
};

TEST_F(VsRulesTest, OnlyWhoWasAskedCanAgree) {
  accept(*game, ALLIANCE, player(0), player(1));
  EXPECT_FALSE(standings.of(1).allied);
  offer(*game, ALLIANCE, player(1), player(0));
  EXPECT_TRUE(standings.of(1).invites);
  EXPECT_TRUE(told("Alliance invitation from 1"));
  // Who made the offer can't accept it as well.
  accept(*game, ALLIANCE, player(1), player(0));
  EXPECT_FALSE(standings.of(1).allied);

  offer(*game, ALLIANCE, player(2), player(0));  // takes the place of the first
  accept(*game, ALLIANCE, player(0), player(1));
  EXPECT_FALSE(standings.of(1).allied);
  accept(*game, ALLIANCE, player(0), player(2));
  EXPECT_TRUE(standings.of(2).allied);
  EXPECT_FALSE(standings.of(2).invites);
  end(*game, ALLIANCE, player(2), player(0));
  EXPECT_FALSE(standings.of(2).allied);

  // An offer to somebody who isn't connected isn't kept.
  player(3).peer->close();
  offer(*game, COHABITATION, player(0), player(3));
  EXPECT_TRUE(game->cohabOffers.empty());
}

TEST_F(VsRulesTest, AlliesPassOnWhatTheyFind) {
  ally(0, 1);
  ally(1, 2);
  for (int seat = 0; seat < 4; ++seat) player(seat).civ->seen.erase(7);
  game->frame(0);
  player(0).civ->seen.insert(7);
  game->frame(0);
  // What 0 finds gets to 2 by way of 1, in one frame; 3 has no ally.
  for (int seat = 0; seat < 4; ++seat) EXPECT_EQ(player(seat).civ->seen.contains(7), seat < 3) << seat;
}

// Its last word may be from before it heard of them.
TEST_F(VsRulesTest, WhoLeavesKeepsItsCharges) {
  VsProfile& bo = player(1);
  const Net::PeerPtr peer = bo.peer;
  peer->identity = bo.token;
  bo.civ->res[Civ::CREDITS] = 1000;
  bo.civ->craftSeq = 1;
  const std::string state = bo.civ->save();
  game->applyCharge(bo, {.credits = -150});
  game->applyCharge(bo, {.credits = -20});
  // The number says how many charges the state already holds; the rest are taken off. With 0 both
  // count: 1000 - 150 - 20 = 830. With 1 just the second does: 1000 - 20 = 980. A state without
  // the line is taken as it is.
  for (const auto& [told, credits] :
       {std::pair("charged\t0\n", 830), {"charged\t1\n", 980}, {"charged\t2\n", 1000}, {"", 1000}}) {
    game->receiveState(*peer, state + told);
    game->left(*peer);
    EXPECT_EQ(bo.civ->res[Civ::CREDITS], credits) << told;
    bo.peer = peer;
  }
}

TEST_F(VsRulesTest, ChartsCostWhoAcceptsThem) {
  Civ& own = civ();
  own.seen = {own.homeSys};
  offer(*game, CHARTS, player(1), player(0));
  // Just short of the price of 150: nothing is agreed, and the offer stays open for the second
  // try.
  own.res[Civ::CREDITS] = 149.9;
  accept(*game, CHARTS, player(0), player(1));
  EXPECT_TRUE(told("Shared star charts needs 150 credits"));
  EXPECT_TRUE(standings.of(1).offersCharts);
  own.res[Civ::CREDITS] = 150;
  accept(*game, CHARTS, player(0), player(1));
  EXPECT_TRUE(standings.of(1).charts);
  EXPECT_EQ(own.res[Civ::CREDITS], 0);
  EXPECT_GT(own.seen.size(), 1u);
}

TEST_F(VsRulesTest, AWarEndsTreatiesAndIsEndedByBoth) {
  for (const Bond bond : {CHARTS, COHABITATION}) {
    player(0).civ->res[Civ::CREDITS] = 500;
    offer(*game, bond, player(1), player(0));
    accept(*game, bond, player(0), player(1));
  }
  offer(*game, CHARTS, player(0), player(2));
  war(1, 0);
  EXPECT_TRUE(standings.of(1).atWar);
  EXPECT_FALSE(standings.of(1).charts || standings.of(1).cohabitation);
  EXPECT_TRUE(told("People of 1 declared war on " + player(0).empireName()));
  EXPECT_EQ(game->chartOffers.size(), 1u);

  offer(*game, COHABITATION, player(0), player(1));
  EXPECT_TRUE(game->cohabOffers.empty());
  proposePeace(*game, player(0), player(1));
  // The one who proposed can't agree for both.
  acceptPeace(*game, player(0), player(1));
  EXPECT_TRUE(fight(0, 1));
  proposePeace(*game, player(1), player(0));
  EXPECT_TRUE(standings.of(1).offersPeace);
  acceptPeace(*game, player(0), player(1));
  EXPECT_FALSE(standings.of(1).atWar);
  // This entry outlasts the peace; who declared the war comes first in it.
  EXPECT_TRUE(game->attacks.contains("1~HOST"));
}

TEST_F(VsRulesTest, AlliancesGoToWarTogetherOrNotAtAll) {
  ally(0, 1);
  ally(1, 2);
  war(0, 1);
  // 0 and 2 have no treaty of their own; they are in one alliance through 1.
  war(0, 2, true);
  EXPECT_TRUE(game->wars.empty());
  EXPECT_TRUE(told("No war was declared: People of b belongs to your alliance"));
  war(3, 0);
  EXPECT_TRUE(fight(3, 0) && !fight(3, 1));
  proposePeace(*game, player(3), player(0));
  war(2, 3, true);
  EXPECT_TRUE(fight(3, 1) && fight(3, 2));
  EXPECT_TRUE(game->peaceOffers.empty());
  // Who declared comes first. HOST was declared war on by c, yet also stands here as declaring,
  // since its alliance went to war together.
  EXPECT_EQ(game->attacks, (std::set<std::string>{"1~c", "HOST~c", "b~c", "c~HOST"}));
}

// ---- reconnaissance

class VsReconTest : public VsRulesTest {
 protected:
  void SetUp() override {
    VsRulesTest::SetUp();
    war(0, 1);
    civ().warFleet = 1;
    // With the next two, exactly the price of one mission, so a second needs new stocks.
    civ().res[Civ::CREDITS] = 120;
    civ().res[Civ::VOLATILES] = 60;
    civ().res[Civ::STRUCTURALS] = 40;
    VsRecon::tick(*game);  // the clock starts
  }
  // An empty answer means that the ship is under way; else it says why not.
  std::string launch() { return VsRecon::launch(*game, player(0), player(1)); }
  void pass(double days) {
    civ().day += days;
    VsRecon::tick(*game);
  }
  // The mission's fate is in the dice.
  void arrive(bool caught, bool lost) {
    // Tries seeds until the first two draws give the wanted fate: below chance is caught, and then
    // 0.55 or more is lost. This has to match the order in which the mission draws. The search
    // ends only if the wanted fate is possible, so chance must lie between 0 and 1.
    const double chance = Recon::interceptChance(civ(), Recon::vsEnemyPower(*player(1).civ));
    for (int64_t seed = 0;; ++seed) {
      Random dice(seed);
      const double first = dice.nextDouble(), second = dice.nextDouble();
      if ((first < chance) != caught || (caught && (second >= 0.55) != lost)) continue;
      // A fresh one, as dice has already used up the two draws.
      game->reconRandom = Random(seed);
      break;
    }
    pass(game->reconMissions.at(0).daysLeft + 0.01);
  }
};

TEST_F(VsReconTest, AShipMapsTheEnemy) {
  EXPECT_EQ(VsRecon::launch(*game, player(0), player(2)), "Requires an active war");
  EXPECT_EQ(launch(), "");
  EXPECT_EQ(launch(), "Recon mission already in progress");
  EXPECT_EQ(civ().warFleet, 0);
  EXPECT_EQ(civ().res[Civ::STRUCTURALS], 0);
  EXPECT_TRUE(standings.of(1).reconUnderway);
  arrive(false, false);
  EXPECT_EQ(civ().warFleet, 1);
  EXPECT_TRUE(told("Reconnaissance mapped People of 1's territory"));
  ASSERT_TRUE(game->activeIntel(player(0), player(1)));
  EXPECT_TRUE(game->activeIntel(player(0), player(1))->holdings.contains(player(1).civ->homeSys));

  // Regrouping takes 30 days: 30 - 12.31 leaves 17.69, shown rounded up as 18.
  pass(12.3);
  EXPECT_EQ(launch(), "Recon teams regrouping (18 days)");
  EXPECT_EQ(standings.of(1).reconStatus, "Regrouping (18d)");
  // Now 30.1 days have passed, so the empty stocks are the next obstacle.
  pass(17.8);
  EXPECT_EQ(launch(), "Needs 120 cr, 60 vol, 40 struct");
  EXPECT_TRUE(standings.of(1).reconStatus.starts_with("Mapped · Day"));
  pass(330);
  EXPECT_FALSE(game->activeIntel(player(0), player(1)));
}

TEST_F(VsReconTest, ACaughtShipComesHomeDamagedOrNever) {
  launch();
  arrive(true, false);
  EXPECT_TRUE(told("Recon ship intercepted by People of 1; returning damaged"));
  EXPECT_EQ(standings.of(1).reconStatus, "Returning damaged (15d)");
  civ().res[Civ::STRUCTURALS] = 100;
  pass(15.1);
  EXPECT_EQ(civ().res[Civ::STRUCTURALS], 60);
  EXPECT_EQ(civ().warFleet, 1);
  EXPECT_TRUE(game->activeIntel(player(0), player(1))->partial);

  pass(30.1);
  civ().res[Civ::CREDITS] = civ().res[Civ::VOLATILES] = 1000;
  ASSERT_EQ(launch(), "");
  arrive(true, true);
  EXPECT_EQ(civ().warFleet, 0);
  EXPECT_EQ(game->reconCooldown.size(), 1u);
}

TEST_F(VsReconTest, PeaceBringsTheShipHome) {
  launch();
  proposePeace(*game, player(1), player(0));
  acceptPeace(*game, player(0), player(1));
  pass(90);
  EXPECT_EQ(civ().warFleet, 1);
  EXPECT_TRUE(game->reconMissions.empty() && game->reconCooldown.empty() && game->reconIntel.empty());
}

// ---- what the player sees of it

TEST(VsStandings, TakesWhatItCanRead) {
  VsStandings all;
  EXPECT_TRUE(all.hear("ALLY_STATE", "2, x,300,5\t3"));
  // Entries that are no seat, x and 300, are skipped without spoiling the 2 and 5 around them.
  EXPECT_TRUE(all.of(2).allied && all.of(5).allied && !all.of(300).allied && all.of(3).invites);
  EXPECT_TRUE(all.hear("ALLY_STATE", ""));
  // A new list replaces the last one, so an empty message ends alliances and invitations alike.
  EXPECT_FALSE(all.of(2).allied || all.of(3).invites);
  all.hear("TREATY_STATE", "1,\t-1\t2,\t1");
  all.hear("TREATY_STATE", "1,\t2");
  EXPECT_TRUE(all.of(1).charts && all.of(2).offersCharts && !all.of(2).cohabitation);
  all.hear("RECON_STATE", "2\t1\tMapping\t(4d)\nx\t1\tno\n3\t0");
  // The status is the rest of the line, so it may hold a tab.
  EXPECT_TRUE(all.of(2).reconUnderway && all.of(2).reconStatus == "Mapping\t(4d)");
  EXPECT_FALSE(all.hear("EV", "2"));
}

TEST(VsRequests, FollowHowTheTwoStand) {
  using S = Session;
  struct Case {
    S::VsAction action;
    bool atWar;
    // The one flag set besides atWar, or null for none.
    bool S::Standing::*holds;
    std::string_view kind, label;
  };
  const Case cases[]{
      {S::ALLIANCE, false, nullptr, "ALLY_REQ", "Invite"},
      {S::ALLIANCE, false, &S::Standing::invites, "ALLY_ACCEPT", "Accept"},
      {S::ALLIANCE, false, &S::Standing::allied, "ALLY_BREAK", "End alliance"},
      {S::WAR, false, nullptr, "WAR_DECLARE", "Declare war"},
      {S::ALLIANCE_WAR, false, nullptr, "WAR_ALLIANCE", "Declare war"},
      {S::WAR, true, nullptr, "PEACE_OFFER", "Offer peace"},
      {S::WAR, true, &S::Standing::offersPeace, "PEACE_ACCEPT", "Accept peace"},
      {S::CHARTS, false, &S::Standing::offersCharts, "CHARTS_ACCEPT", "Accept charts (150 cr)"},
      {S::COHABITATION, false, &S::Standing::cohabitation, "COHAB_BREAK", "End cohabitation"},
      {S::RECON, true, nullptr, "RECON_LAUNCH", "Map territory"},
  };
  for (const Case& c : cases) {
    S::Standing standing;
    standing.atWar = c.atWar;
    if (c.holds) standing.*c.holds = true;
    const VsRequest& request = VsRequest::of(c.action, standing);
    EXPECT_EQ(request.kind, c.kind);
    EXPECT_EQ(request.label, c.label) << c.kind;
    // Both give the same object, so requests must live in one lasting place rather than be made
    // per call.
    EXPECT_EQ(VsRequest::find(c.kind), &request);
  }
}

}  // namespace

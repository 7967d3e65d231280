// Worlds that the player and another people share, rent, and take from each other.
#include <gtest/gtest.h>

#include <algorithm>

#include "civ/rules/campaign.h"
#include "civ/rules/events/tugs.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"

namespace {

// Plays out how the player and one other people, met and with a mood of 50, share worlds, rent
// them and conquer them. Helpers put colonies of both sides on the same or neighbouring worlds;
// aDay runs one day of diplomacy, and fallen forces a siege to its end within one day of war. The
// tests then look at what is left of colonies, rents, leases, supply and freight, and at the
// messages told. Random numbers start from the same seed on each of those days, so results repeat.
struct RelationsTest : testing::Test, Campaign {
  RelationsTest() {
    Rival& r = civ->rivals.emplace_back();
    r.id = 3;
    r.name = "Kesh";
    r.met = true;
    r.mood = 50;
  }

  Rival& kesh() { return civ->rivals[0]; }
  int near() const { return galaxy->neighbours(civ->homeSys)[0]; }

  Colony& ours(int sys, const std::string& world) {
    Colony& c = civ->colonies.emplace_back();
    c.sys = sys;
    c.world = world;
    c.type = World::TERRAN;
    c.active = true;
    c.pop = c.cap = 500;
    return c;
  }
  RCol& theirs(int sys, const std::string& world) {
    RCol& c = civ->rivalColonies.emplace_back();
    c.rival = kesh().id;
    c.sys = sys;
    c.world = world;
    c.type = World::TERRAN;
    c.pop = c.cap = 100;
    return c;
  }
  // Rent and lease point opposite ways: rentSys marks a world of the player's where the Kesh are
  // tenants, leaseSys one of theirs where the player may settle.
  void rent(int sys, const std::string& world) {
    kesh().rentSys = sys;
    kesh().rentWorld = world;
    kesh().rentIncome = 30;
  }

  void aDay() {
    Random random(1);
    Diplomacy::daily(*civ, kesh(), random, 1);
  }
  // The siege of this world succeeds within the day.
  void fallen(int sys, const std::string& world, bool toThem) {
    Rival& r = kesh();
    War::start(*civ, r, !toThem);
    // Written after War::start, so that the front, the siege and the strengths hold whatever it
    // chose. A full siege and 1000 against 0 leave no doubt about the winner.
    r.defending = toThem;
    r.frontSys = sys;
    r.frontWorld = world;
    r.siege = 1;
    r.warStrength = toThem ? 1000 : 0;
    civ->warFleet = toThem ? 0 : 1000;
    Random random(1);
    War::day(*civ, r, random, 1);
  }
  bool told(std::string_view part) const {
    return std::ranges::any_of(civ->messages,
                               [part](const Message& m) { return m.text.find(part) != m.text.npos; });
  }
};

TEST_F(RelationsTest, ALeaseGivenUpWinsNoGoodWill) {
  theirs(near(), "Kel");
  civ->researched[Tech::JUMP_DRIVE] = true;
  // Five rounds, because a small gain on each signing would add up and let the player raise the
  // mood for nothing.
  for (int i = 0; i < 5; ++i) {
    ASSERT_EQ(Diplomacy::signLease(*civ, kesh()), "");
    Diplomacy::giveUpLease(*civ, kesh());
  }
  EXPECT_EQ(kesh().mood, 50);
}

TEST_F(RelationsTest, RoomIsOfferedWhereShipsGet) {
  const std::vector<int> away = galaxy->hops(std::array{civ->homeSys}, 9999);
  // The index of the largest hop count is the system farthest from home.
  theirs(int(std::ranges::max_element(away) - away.begin()), "Far");
  EXPECT_EQ(Diplomacy::leaseBlock(*civ, kesh()),
            "Your ships can't reach those of their worlds that have room");
  theirs(near(), "Kel");
  // Even a world one lane away is out of reach without the Jump Drive, so no target is offered.
  EXPECT_FALSE(Diplomacy::leaseTarget(*civ, kesh()).world) << "no ship jumps yet";
  civ->researched[Tech::JUMP_DRIVE] = true;
  ASSERT_TRUE(Diplomacy::leaseTarget(*civ, kesh()).world);
  EXPECT_EQ(Diplomacy::leaseTarget(*civ, kesh()).world->world, "Kel");
}

TEST_F(RelationsTest, OnlyColoniesBesideTheirWorldsAreAtTheirBorders) {
  theirs(civ->homeSys, civ->homeWorld);  // as tenants
  aDay();
  EXPECT_EQ(kesh().borderCount, 0);
  theirs(near(), "Kel");
  ours(near(), "Kel");  // on a lease
  aDay();
  EXPECT_EQ(kesh().borderCount, 0);

  theirs(near(), "Kel II");
  // Kel III counts because the Kesh hold Kel II in the same system. Kel, where both live on one
  // world, still doesn't.
  ours(near(), "Kel III");
  kesh().atWar = true;
  aDay();
  EXPECT_EQ(kesh().borderCount, 1);
  EXPECT_FALSE(told("borders")) << "who is at war has other worries";
  kesh().atWar = false;
  // The Kesh are tenants on the home world, so a colony beside it makes the second at their
  // borders; the home world itself stays uncounted.
  ours(civ->homeSys, "Luna");
  aDay();
  EXPECT_EQ(kesh().borderCount, 2);
  EXPECT_TRUE(told("your colonies are reaching their borders"));
}

TEST_F(RelationsTest, TenantsThatTakeTheWorldLiveThereOnce) {
  ours(near(), "Kel");
  theirs(near(), "Kel");
  rent(near(), "Kel");
  fallen(near(), "Kel", true);
  EXPECT_FALSE(civ->colony(near(), "Kel"));
  // The conquered people join the tenants' colony of 100 instead of founding a second one on the
  // same world.
  ASSERT_EQ(civ->rivalColonies.size(), 1u);
  EXPECT_GT(civ->rivalColonies[0].pop, 200);
  EXPECT_LT(kesh().rentSys, 0);
}

TEST_F(RelationsTest, TenantsThatAreDrivenOutPayNoRent) {
  ours(near(), "Kel");
  theirs(near(), "Kel");
  // A second world keeps the Kesh from vanishing altogether, so the rent must end because these
  // tenants left and not because their people are gone.
  theirs(near(), "Kel II");
  rent(near(), "Kel");
  fallen(near(), "Kel", false);
  EXPECT_TRUE(told("Its people fled; your own people stay"));
  EXPECT_EQ(civ->colony(near(), "Kel")->pop, 500);
  EXPECT_LT(kesh().rentSys, 0);
}

TEST_F(RelationsTest, SettlersJoinMachinesOnATakenWorld) {
  Colony& rig = ours(near(), "Kel");
  // An inactive colony without people but with mines stands for machines at work. Taking the world
  // brings 20 settlers into this same record and keeps its mine level.
  rig.active = false;
  rig.pop = 0;
  rig.mineLevel = 2;
  theirs(near(), "Kel");
  fallen(near(), "Kel", false);
  EXPECT_TRUE(told("your settlers move in"));
  const Colony& taken = *civ->colony(near(), "Kel");
  EXPECT_TRUE(taken.active && taken.pop == 20 && taken.mineLevel == 2);
}

TEST_F(RelationsTest, NothingOutlivesALostWorld) {
  const int sys = near();
  // Taps belong to one world, while orders and stocks to keep belong to the whole system. That is
  // why the first loss below removes a tap only.
  const auto settle = [&](const std::string& world) {
    ours(sys, world).spaceport = true;
    WorldOp& tap = civ->worldOps.emplace_back();
    tap.sys = sys;
    tap.world = world;
    Supply::request(*civ, sys, Civ::IRON, Supply::ORDER, -1, false, 50);
    Supply::setKeep(*civ, sys, Civ::IRON, 100);
  };
  // One line into the system, one out of it and one that doesn't touch it; only the last may
  // survive once both worlds are lost.
  civ->freight = {{civ->homeSys, sys, 1}, {sys, sys + 1, 1}, {civ->homeSys, sys + 1, 2}};
  settle("Kel");
  settle("Kel II");
  theirs(sys, "Kel");
  kesh().leaseSys = sys;
  kesh().leaseWorld = "Kel";
  fallen(sys, "Kel", true);
  EXPECT_LT(kesh().leaseSys, 0);
  EXPECT_EQ(civ->worldOps.size(), 1u);
  EXPECT_FALSE(civ->supplyReqs.empty()) << "others live there yet";
  EXPECT_EQ(civ->freight.size(), 3u);
  fallen(sys, "Kel II", true);
  EXPECT_TRUE(civ->worldOps.empty() && civ->supplyReqs.empty() && civ->supplyKeep.empty());
  EXPECT_EQ(civ->freight.size(), 1u);

  WorldOp& tap = civ->worldOps.emplace_back();  // where nobody lives
  tap.sys = sys;
  tap.world = "Ember";
  // The tap goes with the world that was destroyed, although no colony was there whose loss could
  // have cleared it.
  strike(*civ, WorldCrash{.sys = sys, .heavy = "Kel", .light = "Ember"});
  EXPECT_TRUE(civ->worldOps.empty());

  settle("Dune");
  civ->freight = {{civ->homeSys, sys, 1}};
  // Long enough without help for the colony to dwindle to an outpost. Its tap is gone by then, but
  // the order, the stock to keep and the freight line stay, since they can bring it back.
  for (int day = 0; day < 500; ++day) Strand::day(*civ, 1);
  ASSERT_TRUE(Strand::outpostIn(*civ, sys));
  EXPECT_TRUE(civ->worldOps.empty());
  EXPECT_TRUE(Supply::find(*civ, sys, Civ::IRON, Supply::ORDER)) << "water can win it back";
  EXPECT_FALSE(civ->supplyKeep.empty() || civ->freight.empty());
}

}  // namespace

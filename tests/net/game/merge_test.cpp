/*
 * Checks how a guest's changes are merged into the host's civilization, first on bare texts, then
 * on living copies. The text tests cover joining three states of one line, the keys by which lines
 * are matched, and the form in which a diff travels. MergeTest then opens a host and a guest from
 * one text: tell() sends what the guest has changed to the host, and answer() brings the host's
 * state back. A test that sets up the host directly calls answer() before the guest acts, so that
 * both start from the same state.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "civ/rules/economy/colony_works.h"
#include "civ/rules/fleet/launch_queue.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/supply/supply.h"
#include "net/game/busy_civ.h"
#include "net/game/every_line.h"
#include "net/game/guest_copy.h"
#include "net/game/host_merge.h"
#include "net/game/line_merge.h"
#include "net/game/snapshot.h"
#include "net/game/take_lines.h"

namespace {

// ---- texts

TEST(MergeLine, KeepsWhatBothSidesDid) {
  struct Case {
    // here is the host's line now, before is the line the guest started from, and now is what the
    // guest made of it.
    const char *what, *here, *before, *now, *merged;
  };
  // Most numbers take the guest's difference: in flyday 30 + (15 - 10) = 35. Prices take its
  // ratio: 2 * (2 / 4) = 1. Goods stop at zero: 0 - 10 stays 0, while 5 - 1 makes 4.
  static constexpr Case CASES[]{
      {"levels add up, people go on growing, pollution is the host's",
       "col\t4\tAres\t3\t0\t52.5\t1\t3\t0\tSol\t0.0\t0.0\t0.0\t0.0\t0.0\t0.0\t1\t0\t1.0\t\t0.0\t0.3",
       "col\t4\tAres\t3\t0\t50.0\t1\t2\t0\tSol\t0.0\t0.0\t0.0\t0.0\t0.0\t0.0\t1\t0\t1.0\t\t0.0\t0.2",
       "col\t4\tAres\t3\t0\t50.0\t1\t3\t1\tSol\t0.0\t0.0\t0.0\t0.0\t0.0\t0.0\t1\t0\t1.0\t\t0.0\t0.1",
       "col\t4\tAres\t3\t0\t52.5\t1\t4\t1\tSol\t0.0\t0.0\t0.0\t0.0\t0.0\t0.0\t1\t0\t1.0\t\t0.0\t0.3"},
      {"both settled the same world", "col\t4\tAres\t3\t0\t20.0\t1\t0\t0\tSol", "",
       "col\t4\tAres\t3\t0\t0.0\t0\t1\t0\tSol", "col\t4\tAres\t3\t0\t20.0\t1\t1\t0\tSol"},
      {"two technologies begun at once", "slots\t5\t9.5\t8\t3.0", "slots\t5\t10.0", "slots\t5\t10.0\t7\t4.0",
       "slots\t5\t9.5\t8\t3.0\t7\t4.0"},
      {"one finished, the other given up", "slots\t8\t3.0", "slots\t5\t1.0\t8\t3.0", "slots\t5\t1.0",
       "slots"},
      {"both traded", "price\t1.0\t2.0", "price\t1.0\t4.0", "price\t1.0\t2.0", "price\t1.0\t1.0"},
      {"the last of a trader's goods, twice", "trader\tHeron\t\t\t\t\t\t\t\t\t\t\t\t\t0.0,5.0",
       "trader\tHeron\t\t\t\t\t\t\t\t\t\t\t\t\t10.0,5.0", "trader\tHeron\t\t\t\t\t\t\t\t\t\t\t\t\t0.0,4.0",
       "trader\tHeron\t\t\t\t\t\t\t\t\t\t\t\t\t0.0,4.0"},
      {"flights by hand on the same day", "flyday\t9.0\t30.0\t130.0", "flyday\t9.0\t10.0\t110.0",
       "flyday\t9.0\t15.0\t115.0", "flyday\t9.0\t35.0\t135.0"},
      {"a counter out of reach", "vseq\t7", "vseq\t7", "vseq\t900000000", "vseq\t7"},
  };
  for (const Case& c : CASES)
    EXPECT_EQ(mergeLine(LineKind::of(c.here), {c.here, c.before, c.now}), c.merged) << c.what;

  const std::string here = "craft\t4\t2\tProbe 1\tAres\t1\t1.0\t0.0\t0.0\t1.0\t5.0\t0.0\tAres\t3.0";
  const std::string burned = "craft\t4\t2\tProbe 1\t\t0\t7.0\t0.0\t0.0\t1.0\t4.0\t0.0\tSol\t9.0";
  const LineKind& craft = LineKind::of(here);
  // The guest has burned the craft's engines, so its place, speed and world are taken over; the
  // last field stays the host's 3.0 and not the guest's 9.0.
  EXPECT_EQ(mergeLine(craft, {here, here, burned}),
            "craft\t4\t2\tProbe 1\t\t0\t7.0\t0.0\t0.0\t1.0\t4.0\t0.0\tSol\t3.0");
  // With false the host keeps its own place and world for the craft, and only the fall from 5.0 to
  // 4.0 is taken.
  EXPECT_EQ(mergeLine(craft, {here, here, burned}, false),
            "craft\t4\t2\tProbe 1\tAres\t1\t1.0\t0.0\t0.0\t1.0\t4.0\t0.0\tAres\t3.0");
}

TEST(KeyedLines, EqualLinesCount) {
  KeyedLines lines =
      KeyedLines::parse("civ25\nfreight\t1\t2\t3\nfreight\t1\t2\t3\n\nfreight\t1\t4\t3\n~col\n");
  const KeyedLines before = lines;
  // A freight line has no name to tell it from its equal, so a third one must count as one more
  // and not as known already.
  lines.add("freight\t1\t2\t3");
  const Diff more = changesSince(before, lines, {}, {}), fewer = changesSince(lines, before, {}, {});
  ASSERT_EQ(more.lines.size(), 1u);
  ASSERT_EQ(fewer.removed.size(), 1u);
  // Taking one away must leave the other two equal lines where they are.
  applyDiff(lines, fewer);
  EXPECT_EQ(lines.join(), before.join());
}

TEST(KeyedLines, KeysNameTheThing) {
  // A key is the word and as many fields as name the thing. A slug has no name and is its own key,
  // a design's name is compared in small letters, and an unknown word stands alone.
  for (const auto& [line, key] : std::initializer_list<std::pair<const char*, const char*>>{
           {"craft\t4\t2\tProbe 1\tAres", "craft\tProbe 1"},
           {"wop\t4\tAres\t2\t1", "wop\t4\tAres\t2"},
           {"slug\t3\t0.5\t9.0\tAres\tRock", "slug\t3\t0.5\t9.0\tAres\tRock"},
           {"design\tÉclair Mk2\t0\t0\t0\t-1", "design\téclair mk2"},
           {"vseq\t3", "vseq"},
           {"newer\tthings", "newer"}})
    EXPECT_EQ(KeyedLines::keyOf(line), key);
  // The name is in the third field; a craft line that ends before it can't be matched with
  // anything.
  EXPECT_THROW(KeyedLines::keyOf("craft\t4\t2"), Refused);
}

// A moon has one tug, however far each side has burned its engines.
TEST(KeyedLines, ATugStaysOne) {
  const char* mine = "tug\t4\t0\t55.000\t60.000\t1\tMoon\tAres";
  // Differs from mine only in how much is burned, so it must replace that line and, further down,
  // also find it to remove it.
  const char* theirs = "tug\t4\t0\t57.500\t60.000\t1\tMoon\tAres";
  KeyedLines lines = KeyedLines::parse(mine);
  Diff diff;
  diff.lines.push_back({theirs, ""});
  applyDiff(lines, diff);
  EXPECT_EQ(lines.size(), 1u);
  diff = {};
  diff.removed.push_back({theirs, theirs});
  applyDiff(lines, diff);
  EXPECT_EQ(lines.size(), 0u);
}

TEST(Diff, TravelsWhole) {
  Diff diff;
  diff.seq = 3;
  diff.craftCounter = 12;
  diff.res = {-1.5, 0, 0, 0, 0, 2e7};
  // Each pair is the new line and the one the guest had before; a line that is only a difference
  // has nothing before it.
  diff.lines = {{"dock\t4\tAres\t0\t2", "dock\t4\tAres\t0\t1"},
                {"mdelta\t4\t0.0\t-2.0\t0.0\t0.0\t0.0\t0.0", {}}};
  diff.removed = {{"craft\tProbe 1", "craft\t4\t2\tProbe 1\tAres"}};
  diff.forced = {"Probe 2"};
  const std::string body = diffText(diff, 4);
  // The head holds the number, the system, the craft counter and the amounts; then "+" marks a new
  // line and "=" the one it comes from.
  EXPECT_TRUE(body.starts_with("3\t4\t12\t-1.5,0.0,0.0,0.0,0.0,2.0E7\n+dock\t4\tAres\t0\t2\n=dock"));
  // Within a key the tabs are written as \1, so that the key stays one field.
  EXPECT_NE(body.find("\n-craft\1Probe 1\n"), body.npos);
  EXPECT_EQ(sysOf(body), 4);
  // The 10 is the number of systems, of which 0 to 9 exist; that is why a dock at system 10 is
  // refused below.
  EXPECT_EQ(diffText(parseDiff(body, 10), 4), body);
  // Even a diff without changes names the system that the guest looks at.
  EXPECT_EQ(sysOf(diffText({}, 7)), 7);

  for (const char* bad : {"", "1\t2\t3", "x\t0\t0\t", "1\t0\t0\tNaN\n", "1\t0\t0\t\n+dock\t10\tAres\t0\t1\n",
                          "1\t0\t0\t\n+col\t1\n", "1\t0\t0\t\n+rep\t1.0E300\n"})
    EXPECT_THROW(parseDiff(bad, 10), Refused) << bad;
}

TEST(TakeLines, TakesAllThatIsSaved) {
  const std::string text = everyLine();
  const auto there = Civ::load(text), here = Civ::found(nullptr, 1, "Sol", "Home", 3, TERRESTRIAL);
  ASSERT_TRUE(there);
  const KeyedLines lines = KeyedLines::parse(there->save());
  // Loading and saving again must lose no line of the text.
  EXPECT_EQ(lines.size(), KeyedLines::parse(text).size());
  // A kind that can be saved but isn't known to LineKind would never reach the guests.
  for (const std::string_view key : Civ::savedKeys())
    EXPECT_EQ(LineKind::of(key).word, key) << "guests don't hear of it";
  // The new civilization has almost nothing in common with the loaded one, so equal saves mean
  // that takeLines() handles each kind, what has to go included.
  takeLines(*here, KeyedLines::parse(here->save()), lines);
  EXPECT_EQ(here->save(), there->save());
}

// ---- living civilizations

class MergeTest : public testing::Test {
 protected:
  static const BusyCiv& busy() {
    // Made at the first call and shared by the tests; host and guest are opened anew from its
    // text, so no test sees another's changes.
    static const BusyCiv world;
    return world;
  }
  // The guest's copy starts from a snapshot of the host, the state against which tellChanges()
  // later finds what the guest did.
  void SetUp() override { startCopy(copy, *guest, snapshotText(*host)); }

  // Hands the host a message as if from this guest; record and recent keep what the host remembers
  // between messages.
  Received send(const std::string& body) { return receiveDiff(*host, record, recent, body); }
  Received tell() { return send(diffText(tellChanges(copy, *guest, {}), -1)); }
  // record.merged says up to which message the guest's changes are already in the snapshot, so
  // they aren't applied on top of it again.
  void answer() { takeSnapshot(copy, *guest, {}, snapshotText(*host), record.merged); }

  const std::shared_ptr<Civ> host = busy().open(busy().text), guest = busy().open(busy().text);
  GuestCopy copy;
  GuestRecord record;
  RecentSnapshots recent;
};

TEST_F(MergeTest, ATechnologyBegunByBothIsPaidOnce) {
  const Tech* tech = std::ranges::find_if(Civ::TECHS, [&](const Tech& t) { return host->canResearch(t); });
  ASSERT_NE(tech, Civ::TECHS.end());
  host->research(*tech);
  guest->research(*tech);
  // Read after the host has paid. The guest paid as well, but tell() must leave the host's amounts
  // as they are and the technology in one slot only.
  const Civ::Output paid = host->res;
  tell();
  EXPECT_EQ(host->res, paid);
  EXPECT_EQ(std::ranges::count(host->slotTech, tech->id), 1);

  // The guest must first learn of the merged slot, so that both give up the same one; the price
  // may then come back only once.
  answer();
  host->cancelResearch(tech->id);
  guest->cancelResearch(tech->id);
  const Civ::Output back = host->res;
  tell();
  for (size_t r = 0; r < back.size(); ++r) EXPECT_NEAR(host->res[r], back[r], 1e-6);
}

TEST_F(MergeTest, TheLastLevelIsPaidOnce) {
  Colony& home = host->colonies[0];
  // A dock at level 4 and a farm one below its limit leave a single level of each to buy, and both
  // sides buy it.
  host->docks = {{home.sys, home.world, false, 4}};
  home.farmLevel = host->maxFarm(home) - 1;
  answer();
  ASSERT_EQ(Logistics::buildDock(*host, &host->colonies[0], false), "");
  ASSERT_EQ(Logistics::buildDock(*guest, &guest->colonies[0], false), "");
  ColonyWorks::upgradeFarm(*host, home.sys, home.world);
  ColonyWorks::upgradeFarm(*guest, home.sys, home.world);
  ASSERT_EQ(home.farmLevel, host->maxFarm(home));
  const Civ::Output paid = host->res;
  tell();
  EXPECT_EQ(host->docks[0].level, 5);
  EXPECT_EQ(home.farmLevel, host->maxFarm(home));
  EXPECT_EQ(host->res, paid);
}

TEST_F(MergeTest, AnybodySendsOutWarships) {
  host->warFleet = guest->warFleet = 0;
  host->rivals.emplace_back().atWar = true;
  host->pirates.system = 2;
  host->pirates.health = 1;
  answer();
  for (Civ* civ : {host.get(), guest.get()}) {
    civ->warFleet += 3;
    // Both sides number their plan by themselves, so the two may get the same number; after
    // merging both must be there with different ones.
    LaunchQueue::add(*civ, 1, "Home", Civ::ORBITAL_STATION, civ == host.get() ? "Ares" : "Luna", 900);
  }
  tell();
  EXPECT_EQ(host->warFleet, 6);
  ASSERT_EQ(host->launchPlans.size(), 2u);
  EXPECT_NE(host->launchPlans[0].id, host->launchPlans[1].id);

  answer();
  host->warFleet = guest->warFleet = 60;
  tell();
  answer();
  // Each side sends a bot and beats the pirates, yet the host may end with one mission, one fee
  // and one bounty.
  const double credits = host->res[Civ::CREDITS], bounty = Pirates::bounty(host->pirates);
  for (Civ* civ : {host.get(), guest.get()}) {
    EXPECT_EQ(Recon::launchBot(*civ, civ->rivals[0]), "");
    Pirates::assault(*civ);
    EXPECT_FALSE(civ->pirates.there());
  }
  tell();
  EXPECT_EQ(host->reconMissions.size(), 1u);
  EXPECT_FALSE(host->pirates.there());
  EXPECT_DOUBLE_EQ(host->res[Civ::CREDITS], credits + bounty - Recon::CREDITS);
}

TEST_F(MergeTest, WarshipsReplacedInAMomentAreWorthTheirPrice) {
  const Design best{"", Design::WARSHIP, Hull::RARE_METAL, Weapon::MISSILES};
  host->warFleet = 10;
  answer();
  guest->fleetPower = best.power();
  tell();
  // The fleet's power rises to that of the best design in one step, and the host takes it whole.
  EXPECT_DOUBLE_EQ(host->fleetPower, best.power());
}

TEST_F(MergeTest, ProposalsArePaidOnce) {
  for (const int kind : {Diplomacy::FAVOUR, Diplomacy::BUY_PASSAGE})
    for (const bool both : {true, false}) {
      // A favour costs the 200 and passage sold brings it, so from 1000 either 800 or 1200 is
      // left. The guest's yes counts even when the host has declined in the meantime, and two of
      // them count once.
      host->rivals = {Rival()};
      host->res[Civ::CREDITS] = 1000;
      Diplomacy::propose(host->rivals[0], kind, -1, {}, 200);
      answer();
      EXPECT_EQ(Diplomacy::accept(*guest, guest->rivals.at(0)), "");
      if (both)
        Diplomacy::accept(*host, host->rivals[0]);
      else
        Diplomacy::decline(*host, host->rivals[0]);
      tell();
      EXPECT_DOUBLE_EQ(host->res[Civ::CREDITS], kind == Diplomacy::FAVOUR ? 800 : 1200) << kind << both;
    }
}

// A guest may name any level as the one it had.
TEST_F(MergeTest, NobodyIsPaidBackForLevelsThatCantBe) {
  const Colony& home = host->colonies[0];
  // A colony line in which only the last field, the level, differs.
  const auto port = [&home](const char* level) {
    return "col\t" + std::to_string(home.sys) + '\t' + home.world + "\t3\t0\t0.0\t1\t0\t" + level + '\n';
  };
  const double credits = host->res[Civ::CREDITS];
  // Taken as it stands, this is a rise of a billion levels. The message is accepted, but whatever
  // the host makes of it must not pay out more than 10000.
  EXPECT_EQ(send("1\t-1\t0\t0.0\n+" + port("1") + '=' + port("-1000000000")).refusal, "");
  EXPECT_LT(host->res[Civ::CREDITS], credits + 10000);
}

TEST_F(MergeTest, AReadySiteIsUsedOnce) {
  host->sites = {{1, host->homeSys, Civ::STAR_BASE, {500}, {500}, 0}};
  answer();
  host->sites.clear();
  guest->sites.clear();
  const double iron = host->matStockOf(host->homeSys, Civ::IRON);
  tell();
  // The site held its 500 once and both sides used it, so the second use is taken from the stock.
  EXPECT_EQ(host->matStockOf(host->homeSys, Civ::IRON), iron - 500);
}

TEST_F(MergeTest, ThingsOfOneNameAreBothThere) {
  for (Civ* civ : {host.get(), guest.get()}) {
    civ->vessels.emplace_back().name = "Freighter 1";
    // Each side raises its own siteSeq, so both sites get the same number though they are in
    // systems 3 and 4.
    civ->sites.push_back({++civ->siteSeq, civ == host.get() ? 3 : 4, Civ::STAR_BASE, {500}, {}, 0});
  }
  tell();
  ASSERT_EQ(host->vessels.size(), 2u);
  EXPECT_NE(host->vessels[0].name, host->vessels[1].name);
  ASSERT_EQ(host->sites.size(), 2u);
  EXPECT_NE(host->sites[0].id, host->sites[1].id);
}

TEST_F(MergeTest, AnybodyNamesTheCivilization) {
  guest->civName = "The Three Friends";
  tell();
  EXPECT_EQ(host->civName, guest->civName);
  // A name made of digits must stay text; read as a number it would come back in another form,
  // such as 2.0E10.
  host->civName = "20000000000";
  answer();
  EXPECT_EQ(guest->civName, host->civName);
}

TEST_F(MergeTest, PeaceIsNoLongerOfferedWhereAGuestMadeIt) {
  host->rivals.emplace_back().atWar = true;
  answer();
  ASSERT_EQ(guest->rivals.size(), 1u);
  // Proposed after the answer, so the guest makes its peace without knowing of the offer, and the
  // host has to withdraw it.
  Diplomacy::propose(host->rivals[0], Diplomacy::PEACE);
  War::makePeace(*guest, guest->rivals[0]);
  tell();
  EXPECT_FALSE(host->rivals[0].atWar);
  EXPECT_EQ(host->rivals[0].proposalKind, Diplomacy::NO_OFFER);
}

TEST_F(MergeTest, WhoBackedAWarAsksForAFavourWhoeverEndsIt) {
  Rival enemy, backer;
  enemy.id = 1, enemy.atWar = true;
  backer.id = 2, backer.met = true, backer.stance = War::SUPPORT;
  host->rivals = {enemy, backer};
  answer();
  // The guest ends the war, but the backer's claim must still come up at the host, and only once.
  War::makePeace(*guest, guest->rivals.at(0));
  tell();
  EXPECT_EQ(host->rivals[1].proposalKind, Diplomacy::FAVOUR);
  EXPECT_EQ(host->rivals[1].proposals, 1);  // another number would be told as another proposal
}

TEST_F(MergeTest, WhatCantBeReadChangesNothingAndIsTold) {
  const std::string before = host->save();
  // The head asks for 500 credits and a huge craft counter; if the line behind it is refused,
  // neither may be taken.
  const std::string head = "1\t-1\t900000000\t500.0,0.0,0.0,0.0,0.0,0.0\n";
  for (const char* line : {"+craft\t4\t99\tProbe 1\t\t0\t0.0\t0.0\t0.0\t0.0\t1.0\t0.0\n=\n",
                           "+col\t-5\tAres\n=\n", "+tut\tsoon\n=tut\t-1\n"}) {
    EXPECT_NE(send(head + line).refusal, "") << line;
    EXPECT_EQ(host->save(), before) << line;
  }
  // A refused message counts as heard, or the guest would send it forever.
  EXPECT_EQ(record.merged, 1);
  EXPECT_EQ(send(head + "+species\t2\n=species\t1\n+crowd\t9.0\t1\t0.0\t0\n=\n").refusal, "");
  EXPECT_EQ(host->species, TERRESTRIAL);
  EXPECT_EQ(host->crowdStrain, 0);
  EXPECT_LT(host->craftSeq, 1000);

  const std::string satellite = "+craft\t4\t2\tProbe X\tAres\t1\t1.0\t0.0\t0.0\t1.0\t5.0\t0.0";
  // substr(1) drops the number 1 and 3 takes its place, so this is a newer message with the same
  // head. Its last field is -1.0E9, and the days must end up at 0.
  EXPECT_EQ(send("3" + head.substr(1) + satellite + "\tAres\t0.0\t0.0\t0\t\t\t\t90.0\t-1.0E9\n=\n").refusal,
            "");
  EXPECT_EQ(host->craft.back()->name, "Probe X");
  EXPECT_EQ(host->craft.back()->boostDays, 0);
}

// They send whole lines as they had them, over and over, though the host has moved on.
TEST_F(MergeTest, OlderProgramsUndoNothing) {
  const auto lineOf = [](const Civ& civ, size_t colony) {
    const Colony& c = civ.colonies[colony];
    // Takes the whole line from the save by its key: the word, the system and the world.
    return std::string(KeyedLines::parse(civ.save()).text("col\t" + std::to_string(c.sys) + '\t' + c.world));
  };
  recent.add(snapshotText(*host), 1000);
  host->colonies[1].pop += 5;
  host->colonies[1].farmLevel += 2;
  // The host now remembers two states; the guest still has the first, from before the five people
  // and two farm levels.
  recent.add(snapshotText(*host), 2000);
  const std::string before = host->save(), head = "\t-1\t0\t0.0\n+";
  // There is no "=" line to say what the guest had. The host has to find the line among its recent
  // snapshots to see that nothing in it is new.
  send("1" + head + lineOf(*guest, 1) + '\n');
  EXPECT_EQ(host->save(), before);

  ++guest->colonies[1].mineLevel;
  const int mine = host->colonies[1].mineLevel, farm = host->colonies[1].farmLevel;
  // The same line comes twice under different numbers, but the one mine level counts once, and the
  // old farm level in it takes nothing back.
  for (const char* seq : {"2", "3"}) send(seq + head + lineOf(*guest, 1) + '\n');
  EXPECT_EQ(host->colonies[1].mineLevel, mine + 1);
  EXPECT_EQ(host->colonies[1].farmLevel, farm);
}

TEST_F(MergeTest, GuestsSeeWhatOnlyTheHostsDayBrings) {
  // A day has to pass first, so that the host has rates to compare.
  host->tick(1);
  // The values from here on are set at the host by hand; the guest can have them only from the
  // snapshot.
  host->fleetFuelBurned = 7;
  host->frontSupplySys = 3;
  host->researchBonus = 0.2;
  host->colonies[1].rivalPop = 5;
  host->craft[0]->boostDays = 9;
  host->vessels.emplace_back().hold = "Every route is closed";
  Supply::request(*host, 3, Civ::IRON, Supply::ORDER, -1, false, 50)->status.text = "No line reaches it";
  Clash::add(*host, host->homeSys, Clash::BY_PIRATES, Clash::PLUNDERED, nullptr, {Clash::PLATFORM, 2});
  answer();
  EXPECT_EQ(guest->rate, host->rate);
  EXPECT_EQ(guest->matRate, host->matRate);
  EXPECT_EQ(guest->fleetFuelBurned, 7);
  EXPECT_EQ(guest->frontSupplySys, 3);
  EXPECT_EQ(guest->researchBonus, 0.2);
  EXPECT_EQ(guest->colonies[1].rivalPop, 5);
  EXPECT_EQ(guest->craft[0]->boostDays, 9);
  EXPECT_EQ(guest->vessels.back().hold, "Every route is closed");
  EXPECT_EQ(guest->supplyReqs.back().status.text, "No line reaches it");
  ASSERT_EQ(guest->clashes.size(), 1u);
  EXPECT_EQ(guest->clashes[0].guns, host->clashes[0].guns);
  // After ten more days the clash is over, and the answer must take it from the guest's list too.
  host->tick(10);
  answer();
  EXPECT_TRUE(guest->clashes.empty());
}

TEST_F(MergeTest, RecordsStayTheSame) {
  const Civ::CraftPtr craft = host->craft[3];
  // Points into the vector, so the merge must change the colony in place: other code may hold such
  // pointers.
  const Colony* colony = &host->colonies[3];
  // Set on the host alone, like cap below; a record rebuilt from its line would lose them.
  craft->refusedAt = "Ares";
  host->colonies[3].cap = 77;
  guest->craft[3]->crew = 12;
  ++guest->colonies[3].farmLevel;
  // The first craft goes, so the one at place 3 is expected at place 2, still as the same object.
  guest->craft.erase(guest->craft.begin());
  tell();
  EXPECT_EQ(host->craft[2], craft);
  EXPECT_EQ(craft->crew, 12);
  EXPECT_EQ(craft->refusedAt, "Ares");
  EXPECT_EQ(&host->colonies[3], colony);
  EXPECT_EQ(colony->cap, 77);
}

}  // namespace

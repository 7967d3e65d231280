/*
 * Plays whole campaigns for hundreds or thousands of days and checks broad bounds, then puts their
 * saved text through loading, further play and damage. The campaign from grown is shared by
 * several tests, which therefore alter copies of its text and not its civilization. load refuses a
 * text with a bad line, while salvage drops what it can't read and counts it.
 */
#include "civ/rules/campaign.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <random>

#include "civ/rules/days.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/rivals.h"
#include "store/text.h"

namespace {

void expectSound(const Civ& civ) {
  for (double stock : civ.res) EXPECT_TRUE(std::isfinite(stock));
  // Stocks before FOOD are only checked for being finite, so a debt there passes.
  for (size_t r = Civ::FOOD; r < civ.res.size(); ++r) EXPECT_GE(civ.res[r], 0) << r;
  for (const Colony& c : civ.colonies) EXPECT_TRUE(std::isfinite(c.pop) && c.pop >= 0) << c.world;
  for (const auto& [sys, stock] : civ.matStock)
    for (double amount : stock) EXPECT_GE(amount, -1e-6) << sys;
  for (const Rival& r : civ.rivals)
    EXPECT_TRUE(std::isfinite(r.mood) && std::isfinite(r.warStrength)) << r.name;
}

// But for what saves round.
bool alike(std::string_view line, std::string_view other) {
  // Fields must match in number and order; text must be equal, numbers may differ a little. For x
  // = 1000 the margin is 0.01 + 1 = 1.01, so 1001 passes and 1002 doesn't.
  return std::ranges::equal(splitText(line, "\t"), splitText(other, "\t"), [](auto a, auto b) {
    double x, y;
    return a == b || (readDouble(a, x) && readDouble(b, y) && std::fabs(x - y) < 0.01 + 0.001 * std::fabs(x));
  });
}

// Fifteen years with a wide world: several systems, a fleet, neighbours.
Campaign& grown() {
  static Campaign campaign = [] {
    Campaign c;
    c.live(5500);
    return c;
  }();
  return campaign;
}

TEST(Campaign, EveryPeopleLivesAndGrows) {
  for (int species : {AQUATIC, TERRESTRIAL, ROBOTIC}) {
    Campaign c(species);
    c.live(1200);
    expectSound(*c.civ);
    EXPECT_GT(c.civ->totalPop(), 1500) << species;
    EXPECT_GE(c.civ->age(), 1) << species;
    EXPECT_GT(c.civ->rate[Civ::CREDITS], 0) << species;
  }
}

TEST(Campaign, GrowsBeyondItsSystem) {
  const Civ& civ = *grown().civ;
  expectSound(civ);
  EXPECT_GE(civ.age(), 2);
  EXPECT_GT(civ.colonySystems(), 1);
  EXPECT_FALSE(civ.vessels.empty());
  EXPECT_GT(civ.linkedSystems().size(), 1u);
}

TEST(Campaign, SavesAndLoadsWhole) {
  const std::string text = grown().civ->save();
  const auto loaded = Civ::load(text);
  ASSERT_TRUE(loaded);
  // Catches what load drops, but not what save never wrote; the next test is there for that.
  EXPECT_EQ(loaded->save(), text);

  std::string older = text;
  older.replace(0, 5, "civ24");
  EXPECT_TRUE(Civ::load(older));
  for (const char* header : {"civ26", "civ1", "", "Civ25"}) {
    std::string other = text;
    // Five characters are replaced whatever the header's length, so the empty one removes the mark
    // altogether.
    other.replace(0, 5, header);
    EXPECT_FALSE(Civ::load(other)) << header;
  }
}

// What a save forgot would show after some weeks.
TEST(Campaign, AnOpenedGameGoesOnAsItWould) {
  Campaign kept, opened;
  for (Campaign* c : {&kept, &opened}) c->live(4000);
  // The loaded civilization gets the second campaign's galaxy, played for as many days, so the two
  // go on without sharing one.
  opened.civ = Civ::load(kept.civ->save(), opened.galaxy);
  kept.civ->dice = opened.civ->dice;  // these are thrown anew
  for (Campaign* c : {&kept, &opened}) c->live(100);

  const std::string one = kept.civ->save(), other = opened.civ->save();
  const auto lines = splitText(one, "\n"), others = splitText(other, "\n");
  ASSERT_EQ(lines.size(), others.size());
  for (size_t i = 0; i < lines.size(); ++i) EXPECT_PRED2(alike, lines[i], others[i]);
}

// Goods would flow over it until midnight.
TEST(Campaign, AnOpenedGameKnowsTheFreightThatIsCut) {
  Campaign c;
  Civ& civ = *c.civ;
  const std::vector<int> away = c.galaxy->hops(std::array{civ.homeSys}, 2);
  const int far = int(std::ranges::find(away, 2) - away.begin());
  civ.freight.push_back({civ.homeSys, far, 2});
  civ.rivals.emplace_back().atWar = true;
  // With a people at war in every neighbour of far, no way into it is left open.
  for (int between : c.galaxy->neighbours(far)) civ.rivalColonies.emplace_back().sys = between;
  const auto opened = Civ::load(civ.save(), c.galaxy);
  ASSERT_TRUE(opened);
  EXPECT_TRUE(opened->freight[0].cut);
  Rivals::tick(*opened, 1);
  // The cut was already known at loading, so the first tick has no news to tell.
  EXPECT_TRUE(opened->messages.empty());
}

TEST(Campaign, OneBadLineCostsNoMoreThanItself) {
  std::string text = grown().civ->save();
  const auto replace = [&text](std::string_view line, std::string_view by) {
    text.replace(text.find(line), line.size(), by);
  };
  // The word lands in front of the line's first field. The line must exist, since replace throws
  // when find comes back empty-handed.
  replace("\nrep\t", "\nrep\tgood");
  EXPECT_FALSE(Civ::load(text));
  const auto [civ, lost] = Civ::salvage(text, grown().galaxy);
  ASSERT_TRUE(civ);
  EXPECT_EQ(lost, 1);
  EXPECT_EQ(civ->colonies.size(), grown().civ->colonies.size());
  replace("\nhome\t", "\nhome\tfar");
  // The home line can't be spared, so here even salvage gives nothing.
  EXPECT_FALSE(Civ::salvage(text, grown().galaxy).civ);
}

TEST(Campaign, GatesOpenWithAPolicyThatExists) {
  Campaign c;
  Civ& civ = *c.civ;
  for (const auto& [saved, opened] : {std::pair(9, Chokes::CLOSED), std::pair(-1, Chokes::OPEN)}) {
    civ.gatePolicy[civ.homeSys] = saved;
    EXPECT_EQ(Chokes::yours(*Civ::load(civ.save(), c.galaxy), civ.homeSys), opened);
  }
}

// Whatever a damaged text still holds, the game can live with it.
TEST(Campaign, SurvivesDamagedSaves) {
  const std::string text = grown().civ->save();
  std::mt19937 random(3);
  int loaded = 0;
  for (int i = 0; i < 120; ++i) {
    std::string damaged = text;
    for (int hits = 1 + int(random() % 12); hits > 0; --hits) {
      // The text must not become empty, or the modulo divides by zero. Twelve hits erase at most
      // 12 * 39 = 468 characters, far less than a grown save holds.
      const size_t at = random() % damaged.size();
      switch (random() % 3) {
        case 0: damaged[at] = "0123456789-\t\n.:|x"[random() % 17]; break;
        case 1: damaged.erase(at, random() % 40); break;
        default: damaged.insert(at, std::to_string(int(random())));
      }
    }
    const auto civ = Civ::salvage(damaged, grown().galaxy).civ;
    if (!civ) continue;
    ++loaded;
    Days::midnight(*civ);
    Days::pass(*civ, 1);
  }
  // Texts that give no civilization are skipped, so without this bound the test could pass with
  // none played.
  EXPECT_GT(loaded, 60);
}

}  // namespace

#include "civ/rules/events/event.h"

#include <gtest/gtest.h>

#include "civ/rules/campaign.h"

namespace {

// A station over each of a system's worlds, the nearest to the star first.
struct Sky : Campaign {
  Sky() : Campaign(TERRESTRIAL, 60) {
    for (const Galaxy::Planet& p : galaxy->systems[size_t(civ->homeSys)].planets)
      place(Civ::ORBITAL_STATION, civ->homeSys, p.name);
  }
};

TEST(Events, AFlareDarkensWhatIsNearAndReplaysTheSame) {
  const Flare flare{Sky().civ->homeSys, true, 20};
  Sky here, there;
  const Flare::Losses losses = strike(*here.civ, flare), again = strike(*there.civ, flare);
  EXPECT_GT(losses.struck, 0);
  EXPECT_EQ(losses.struck, again.struck);
  for (size_t i = 0; i < here.civ->craft.size(); ++i) {
    const double days = here.civ->craft[i]->dormantDays;
    EXPECT_EQ(days, there.civ->craft[i]->dormantDays);
    EXPECT_EQ(days > 0, here.civ->worlds->starDistance(*here.civ->craft[i]) < losses.reach);
  }

  // A weaker one shortens no outage.
  strike(*here.civ, Flare{flare.sys, false, 0.6});
  EXPECT_EQ(here.civ->craft[0]->dormantDays, there.civ->craft[0]->dormantDays);
}

TEST(Events, AMoodDoesNotDoubleItself) {
  Sky sky;
  const StarMood dim{sky.civ->homeSys, 0};
  EXPECT_TRUE(strike(*sky.civ, dim).happened);
  EXPECT_FALSE(strike(*sky.civ, dim).happened);
  EXPECT_EQ(sky.civ->sysMods.size(), 1u);
}

// The first throws after opening a game differ from day to day.
TEST(Events, DiceDoNotRepeatThemselves) {
  Sky sky;
  int flares = 0;
  for (int day = 0; day < 2000; ++day) {
    sky.civ->day = day;
    sky.civ->enter(sky.galaxy);
    flares += int(rollFlares(*sky.civ, {}, true, sky.civ->dice.flares).size());
  }
  EXPECT_GT(flares, 5);
  EXPECT_LT(flares, 100);
}

// What several players look at flares once, for whoever hosts them.
TEST(Events, OnlyTheHostRollsForWatchedStars) {
  Sky sky;
  const int home = sky.civ->homeSys, other = sky.galaxy->neighbours(home).front();
  std::set<int> hosts, guests;
  for (int day = 0; day < 5000; ++day) {
    for (const Flare& f : rollFlares(*sky.civ, {home, other}, true, sky.civ->dice.flares))
      hosts.insert(f.sys);
    for (const Flare& f : rollFlares(*sky.civ, {other}, false, sky.civ->dice.flares)) guests.insert(f.sys);
  }
  EXPECT_EQ(hosts, (std::set<int>{home, other}));
  EXPECT_EQ(guests, std::set<int>{home});
}

}  // namespace

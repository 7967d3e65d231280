// What the rare events do, told from their records: no scene and no dice that aren't given.
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "civ/rules/civ.h"
#include "civ/rules/events/great_events.h"
#include "civ/rules/events/impact.h"
#include "civ/rules/events/payloads.h"
#include "civ/rules/events/rogue_world.h"
#include "civ/rules/events/star_fates.h"
#include "civ/rules/events/tugs.h"
#include "civ/rules/events/weapons.h"
#include "civ/rules/rivals/arms.h"
#include "world/galaxy/scene_scale.h"

namespace {

// Checks the rules for rare events on records that are filled in by hand. An event is built
// directly or comes due from countDown, dueBirths, studyAnomalies or landSlugs; strike applies it
// to the civilization and returns the losses, and tell turns event and losses into a Bulletin.
// StarFates::follow then brings the stars of the galaxy in line with those records, so tests of
// moving stars call it after strike. A load is played by building the galaxy again, entering it
// into the civilization and following it with a fresh StarFates, whose result must match the
// galaxy that was changed day by day.
class EventsTest : public testing::Test {
 protected:
  // Must stand before the reference below, since members are initialized in the order of their
  // declaration.
  const std::shared_ptr<Galaxy> built = build();
  // Stays on the first galaxy even after a test enters another one into civ, which is how the two
  // can be compared after a load.
  Galaxy& galaxy = *built;
  Civ civ;
  Random dice{1};

  // The arguments are fixed because the load tests need a second galaxy that starts out with the
  // same stars and lanes, without anything a test has changed since.
  static std::shared_ptr<Galaxy> build() { return std::make_shared<Galaxy>("Test", 7, 0, 120, 30, 0); }
  void SetUp() override {
    enter(civ.galaxy, built);
    civ.homeSys = 0;
    civ.homeWorld = "Home";
  }
  // Whether the civilization shares its galaxy or borrows it.
  template <class Held>
  static void enter(Held& held, const std::shared_ptr<Galaxy>& galaxy) {
    // The branch not taken has to be discarded at compile time: a raw pointer can't be assigned
    // from a shared one, nor the other way round. If the pointer is raw, the caller's shared
    // pointer must outlive its use.
    if constexpr (std::is_pointer_v<Held>)
      held = galaxy.get();
    else
      held = galaxy;
  }

  // Population counts in millions. With the default of 1000, a strike's share of 0.5 reads
  // directly as 500 dead.
  Colony& colony(int sys, std::string world, double pop = 1000) {
    Colony& c = civ.colonies.emplace_back();
    c.sys = sys, c.world = std::move(world), c.pop = pop, c.active = true;
    return c;
  }
  // The record is owned through a shared pointer, so the returned reference stays good while
  // further craft are added.
  CraftRec& craft(int kind, int sys, std::string world = {}) {
    auto c = std::make_shared<CraftRec>();
    c->kind = kind, c->sys = sys, c->world = std::move(world), c->placed = true;
    return *civ.craft.emplace_back(c);
  }
  Rival& rival(int id = 0) {
    Rival& r = civ.rivals.emplace_back();
    r.id = id, r.name = "Veari", r.met = true, r.capitalSys = -1;
    return r;
  }
  void rivalColony(int id, int sys, std::string world, double pop) {
    RCol& c = civ.rivalColonies.emplace_back();
    c.rival = id, c.sys = sys, c.world = std::move(world), c.pop = pop;
  }
  Galaxy::StarSys& star(int sys) { return galaxy.systems[size_t(sys)]; }
  // Two ordinary stars next to each other that are nobody's home.
  std::pair<int, int> neighbours() {
    // System 0 is left out on both sides because SetUp makes it the home. Both stars need two
    // planets, since the capture tests set the orbits of planets 0 and 1.
    for (const auto& s : galaxy.systems)
      for (const int next : galaxy.neighbours(s.index))
        if (s.index && next && StarsMeet::free(civ, s) && StarsMeet::free(civ, star(next)) &&
            s.planets.size() > 1 && star(next).planets.size() > 1)
          return {s.index, next};
    // Callers index with the result unchecked, so the galaxy from build() must contain such a
    // pair.
    return {-1, -1};
  }
};

// ---- impacts

TEST_F(EventsTest, AStrikeKillsByMassAndSpeed) {
  struct Case {
    double mass, speed, share;
  };
  // The tolerance is just above the 0.0005 that rounding a share to three places can cost.
  for (const Case& c : {Case{0.05, 1, 0.0725}, Case{0.12, 2.031, 0.295}, Case{0.12, 2.5, 0.328},
                        Case{0.32, 1.32, 0.75}, Case{0.001, 9, 0.005}, Case{0.02, 0, 0.0108}})
    EXPECT_NEAR(impactShare(c.mass, c.speed), c.share, 0.0006) << c.mass << " at " << c.speed;
}

TEST_F(EventsTest, PlatformsBreakUpWhatFalls) {
  // The first tuple fixes the element type, hence the cast to int there. The strike would kill
  // half of 1000. One platform leaves 0.35 of that, 175; three leave 0.35 * 0.35 * 500 = 61.25, no
  // better than two such factors. A falling world isn't weakened at all.
  for (const auto& [platforms, kind, killed] : {std::tuple{0, int(Strike::COMET), 500.0},
                                                {1, Strike::COMET, 175.0},
                                                {3, Strike::SLUG, 61.25},
                                                {3, Strike::WORLD, 500.0}}) {
    // Platforms and survivors of the previous case would otherwise count in this one.
    civ.colonies.clear();
    civ.craft.clear();
    colony(3, "Ares");
    for (int i = 0; i < platforms; ++i) craft(Civ::DEFENCE_PLATFORM, 3, "Ares");
    const auto losses = strike(civ, Strike{3, "Ares", "Comet X", kind, 0.5});
    EXPECT_NEAR(losses.killed, killed, 1e-9);
    EXPECT_NEAR(civ.colonies[0].pop, 1000 - killed, 1e-9);
  }
}

TEST_F(EventsTest, StrikesAreToldByWhomTheyHit) {
  Colony& c = colony(3, "Ares");
  c.farmLevel = 1;
  // A share of 0.0725 takes 72.5 of the 1000, told as 72M. The final 1 is the number of buildings
  // to lose, and here the farm drops from level 1 to 0.
  const Strike small{3, "Ares", "Comet X", Strike::COMET, 0.0725, 1};
  const auto losses = strike(civ, small);
  EXPECT_EQ(losses.buildings, 1);
  EXPECT_EQ(c.farmLevel, 0);
  const Bulletin line = tell(civ, small, losses);
  EXPECT_FALSE(line.news());
  EXPECT_EQ(line.text, "An impact on Ares · Comet X · 72M of your people died");

  const Strike great{3, "Ares", "Comet X", Strike::COMET, 0.5};
  EXPECT_EQ(tell(civ, great, strike(civ, great)).headline, "IMPACT · ARES");
  // Nobody lives in this system, neither the player nor a rival, so the strike isn't worth a
  // message.
  const Strike elsewhere{9, "Nowhere", "Comet X", Strike::COMET, 0.5};
  EXPECT_FALSE(tell(civ, elsewhere, strike(civ, elsewhere)).heard());

  Rival& r = rival();
  // The slug below hits the very world at the front, and its share of 0.3 is added to the siege.
  r.atWar = true, r.frontSys = 5, r.frontWorld = "Kel";
  rivalColony(0, 5, "Kel", 100);
  const Strike slug{5, "Kel", "Slug X", Strike::SLUG, 0.3};
  EXPECT_EQ(tell(civ, slug, strike(civ, slug)).headline, "BOMBARDMENT · KEL");
  EXPECT_NEAR(r.siege, 0.3, 1e-9);
}

// ---- what peers send

TEST_F(EventsTest, PayloadsComeBackAsTheyWere) {
  const auto line = [](const Payload::Event& event) { return Payload::text(event); };
  EXPECT_EQ(line(Payload::Flare{12, 1.734, false}), "flare\t12\t1.734\t0");
  EXPECT_EQ(line(Supernova{5}), "nova\t5");
  // A missing glow still takes up its empty field, so the later ones keep their places. The tab
  // inside the text turns into a space because tabs separate the fields.
  EXPECT_EQ(line(Bulletin{3, "HEAD", "a\tb"}), "news\t3\t\tHEAD\ta b");
  for (const Payload::Event& event : std::initializer_list<Payload::Event>{
           Payload::Flare{12, 2.5, true}, Supernova{5}, Payload::Superflare{8},
           Payload::Drop{4, "Station A", "Ares", 2, 1.5, -20.25},
           Visitor{4, "Comet Kazelo", Strike::COMET, 0.05, true, {100.5, -3, 0.25, 1e-7}},
           Bulletin{7, "HEAD", "Body",
                    MapGlow{.color = 0xFFB48CFF, .size = 26, .life = 12, .streak = true}}}) {
    // Texts are compared instead of events, so the one check serves all kinds without needing them
    // to be comparable.
    const auto read = Payload::read(line(event));
    ASSERT_TRUE(read) << line(event);
    EXPECT_EQ(line(*read), line(event));
  }
}

TEST_F(EventsTest, GlowsAreTextsOfTheirOwn) {
  const Bulletin quake = tell(civ, Starquake{3}, {}), kilonova = tell(civ, Kilonova{3}, {}),
                 swallowed = tell(civ, StarSwallowed{3}, {});
  // Colours are written as signed 32-bit numbers: 0xFFB48CFF is 4944641 short of 2^32 and comes
  // out as -4944641.
  EXPECT_EQ(quake.glow->text(), "g,-4944641,26,12,1");
  EXPECT_EQ(kilonova.glow->text(), "b,-11654,-4883457,70,50,45,22");
  EXPECT_EQ(swallowed.glow->text(), "g,-6629121,48,25,0");
  EXPECT_EQ(MapGlow::read("b,-11654,-4883457,70,50,45,22")->ring, 45);
  // Covers too few fields, a word or NaN in place of a number, a size beyond the range, and an
  // unknown leading letter.
  for (const char* bad :
       {"", "g", "g,1,2,3", "g,1,x,3,0", "g,1,nan,3,0", "g,1,1e30,3,0", "b,1,2,3,4,5", "q,1,2,3,4"})
    EXPECT_FALSE(MapGlow::read(bad)) << bad;
}

TEST_F(EventsTest, DamagedPayloadsAreRefused) {
  // Peers' lines are refused whole if a field is missing, isn't a finite number in its range, or
  // overflows, as the star 99999999999 does. A flare needs a real star, so -1 is refused here.
  for (const char* bad :
       {"", "flare", "flare\t1\tnan\t0", "flare\t1\t99\t0", "flare\tx\t1\t0", "flare\t-1\t1\t0", "other\t1",
        "news\t1\t\tHEAD", "nova\t99999999999", "visitor\t1\tComet\t1\t1e9\t1\t0\t0\t0\t0",
        "visitor\t1\tComet\t9\t0.1\t1\t0\t0\t0\t0", "visitor\t1\tComet\t1\t0.1\t1\t1e300\t0\t0\t0",
        "pod\t1\tA\tB\t4\t0\t0", "pod\t1\tA\tB\t1\t0"})
    EXPECT_FALSE(Payload::read(bad)) << bad;
  // An unreadable glow costs the news only its glow, not its text. News may also carry -1 as its
  // star, unlike a flare.
  const auto news = Payload::read("news\t-1\tg,broken\tHEAD\tBody");
  ASSERT_TRUE(news);
  EXPECT_FALSE(std::get<Bulletin>(*news).glow);
}

// ---- stars that end

TEST_F(EventsTest, ASupernovaLeavesNothingBehind) {
  const auto [sys, next] = neighbours();
  colony(sys, "Doomed");
  colony(next, "Near", 500);
  craft(Civ::SURVEY_SATELLITE, sys);
  const CraftRec& hurt = craft(Civ::SURVEY_SATELLITE, next);
  const CraftRec& spared = craft(Civ::DYSON_COLLECTOR, next);
  // The freight line, building site, supply request and pirates all point at the doomed star, to
  // show that nothing keeps referring to it.
  civ.freight.push_back({0, sys, 3});
  civ.sites.emplace_back().system = sys;
  civ.supplyReqs.emplace_back().system = sys;
  civ.pirates.system = sys;
  civ.day = 400;
  // With 1 left, a single countDown brings the explosion due.
  civ.novae = {{sys, 1}};

  const auto due = countDown(civ);
  ASSERT_EQ(due.size(), 1u);
  const Supernova nova = std::get<Supernova>(due[0]);
  const auto losses = strike(civ, nova);
  EXPECT_EQ(losses.colonies, 1);
  EXPECT_EQ(losses.craft, 1);
  // The neighbouring star suffers too: a tenth of 500 dies, and the satellite there goes dark for
  // 25 days, while the Dyson collector keeps working.
  EXPECT_EQ(civ.colonies[0].pop, 450);
  EXPECT_EQ(hurt.dormantDays, 25);
  EXPECT_EQ(spared.dormantDays, 0);
  EXPECT_TRUE(civ.freight.empty() && civ.sites.empty() && civ.supplyReqs.empty());
  EXPECT_FALSE(civ.pirates.there());
  EXPECT_EQ(civ.lostCraft.size(), 1u);
  EXPECT_NE(tell(civ, nova, losses).text.find("You lost 1 colony and 1 craft."), std::string::npos);
  // An explosion comes due once, even when the days go on being counted.
  EXPECT_TRUE(countDown(civ).empty());
}

TEST_F(EventsTest, StarsAreBornInAnOldCloud) {
  const int sys = neighbours().first;
  // With the explosion on day 0, the day of the game equals the age of the cloud, so births.first
  // can be used as a day below.
  civ.novae = {{sys, explodedOn(0)}};
  const Births births = Births::of(star(sys));
  EXPECT_GE(births.first, 900);
  EXPECT_LT(births.first, 1300);
  civ.day = births.first - 1;
  EXPECT_TRUE(dueBirths(civ).empty());
  civ.day = 3000;
  const auto due = dueBirths(civ);
  // A negative second birth means that this cloud brings forth only one star. By day 3000 both are
  // due if there are two.
  ASSERT_EQ(due.size(), births.second < 0 ? 1u : 2u);
  const auto losses = strike(civ, due[0]);
  EXPECT_EQ(tell(civ, due[0], losses).headline, "GALAXY NEWS · A STAR IS BORN");
  // Striking with the same birth again reveals nothing new, since the star is already there.
  EXPECT_FALSE(strike(civ, due[0]).revealed);
}

TEST_F(EventsTest, AnAnomalyHeldForTwelveDaysOpens) {
  const int mouth = galaxy.hiddenMouths.at(0);
  // Without anyone at the mouth the study makes no progress, so the twelve days start with the
  // colony.
  EXPECT_TRUE(studyAnomalies(civ, 1).empty());
  colony(mouth, "Watch");
  // Eleven days pass without a result; the call after the loop is the twelfth.
  for (int day = 1; day < 12; ++day) ASSERT_TRUE(studyAnomalies(civ, 1).empty()) << day;
  const auto found = studyAnomalies(civ, 1);
  ASSERT_EQ(found.size(), 1u);
  const Bulletin news = tell(civ, found[0], strike(civ, found[0]));
  EXPECT_TRUE(news.text.starts_with("Your people at "));
  EXPECT_EQ(news.sys, mouth);
  EXPECT_TRUE(studyAnomalies(civ, 1).empty());
}

// ---- stars that meet

TEST_F(EventsTest, StarsMeetAfterHalfAYearAndMerge) {
  const auto [host, sys] = neighbours();
  colony(sys, "Lost");
  colony(host, "Hurt", 400);
  civ.starships.emplace_back().to = sys;
  StarFates fates;
  // The first follow reports nothing about what has already happened, as the rebuilt galaxy at the
  // end shows. It is made before the encounter so that the merger counts as news.
  fates.follow(civ, 0.02);
  strike(civ, StarFlung{sys, host, StarsMeet::MERGE});
  // Both masses are read before the merger, because the host's mass changes with it.
  const double mass = star(host).mass, added = star(sys).totalMass();
  const float homeX = star(sys).homeX;

  std::vector<GreatEvent> due;
  // The encounter lasts 150 days: 149 pass in silence while the star moves, and the next countDown
  // brings the meeting.
  for (int day = 0; day < 149; ++day) {
    due = countDown(civ);
    ASSERT_TRUE(due.empty());
    ASSERT_TRUE(fates.follow(civ, 0.02).empty());
  }
  EXPECT_NE(star(sys).x, homeX);
  due = countDown(civ);
  ASSERT_EQ(due.size(), 1u);
  const StarsMet met = std::get<StarsMet>(due[0]);
  // This settles the civilization's side: the colony at the lost star is gone, a quarter of the
  // 400 at the host die, and the starship is sent on to the host. The stars themselves change with
  // the next follow.
  const auto losses = strike(civ, met);
  EXPECT_EQ(tell(civ, met, losses).text, "The collision cost you 1 colony and 0 craft");
  ASSERT_EQ(civ.colonies.size(), 1u);
  EXPECT_EQ(civ.colonies[0].pop, 300);
  EXPECT_EQ(civ.starships[0].to, host);

  const auto changed = fates.follow(civ, 0.02);
  ASSERT_EQ(changed.size(), 1u);
  EXPECT_TRUE(star(sys).absorbed);
  // The host gains 0.7 of the other star's total mass; the rest is lost.
  EXPECT_NEAR(star(host).mass, mass + 0.7 * added, 1e-6);
  // Each planet of the absorbed star may become a rogue, up to six of them.
  EXPECT_EQ(changed[0].rogues.size(), std::min<size_t>(6, star(sys).planets.size()));
  EXPECT_EQ(tell(civ, changed[0]).headline, "GALAXY NEWS · STELLAR COLLISION");
  EXPECT_TRUE(fates.follow(civ, 0.02).empty());

  // A galaxy built anew gets the same stars and lanes, and nobody hears of it.
  const auto again = build();
  enter(civ.galaxy, again);
  EXPECT_TRUE(StarFates().follow(civ, 0.02).empty());
  // Compared exactly, not nearly, so replaying the records has to do the same arithmetic as living
  // through them.
  EXPECT_EQ(again->systems[size_t(host)].mass, star(host).mass);
  EXPECT_EQ(again->laneA, galaxy.laneA);
  EXPECT_EQ(again->laneB, galaxy.laneB);
}

TEST_F(EventsTest, WhatHappenedLastCountsAfterALoad) {
  const auto [host, sys] = neighbours();
  civ.day = 1000;
  civ.novae = {{host, explodedOn(900)}};
  // The meeting lies 500 days back, on day 500, and so before the explosion of day 900. Applied
  // the other way round, the captured star would be left as a companion of the remnant.
  civ.collisions = {{sys, host, -500, 150, StarsMeet::CAPTURE}};
  StarFates().follow(civ, 0.02);
  EXPECT_TRUE(star(host).remnant);
  EXPECT_TRUE(star(host).companions.empty());
  EXPECT_FALSE(star(host).life);
  EXPECT_TRUE(star(sys).absorbed);
}

TEST_F(EventsTest, AStarThatExplodedOnItsWayAddsAsMuchAfterALoad) {
  const auto [host, sys] = neighbours();
  StarFates fates;
  fates.follow(civ, 0.02);
  civ.day = 1000;
  strike(civ, StarFlung{sys, host, StarsMeet::MERGE});
  // The star explodes on its way, 100 days before it is struck as merged. What it adds to the host
  // therefore depends on the explosion being replayed before the merger.
  civ.novae = {{sys, explodedOn(civ.day)}};
  fates.follow(civ, 0.02);
  civ.day = 1100;
  strike(civ, StarsMet{sys, host, StarsMeet::MERGE});
  fates.follow(civ, 0.02);

  const std::shared_ptr<Galaxy> loaded = build();
  enter(civ.galaxy, loaded);
  StarFates().follow(civ, 0.02);
  EXPECT_EQ(loaded->systems[size_t(host)].mass, star(host).mass);
}

TEST_F(EventsTest, AStarFliesOnFromWhereItCameToRest) {
  const auto [host, sys] = neighbours();
  StarFates fates;
  // One day in the order the rules expect: due meetings are applied to the records before follow
  // moves the stars.
  const auto fly = [&](int days) {
    for (int day = 0; day < days; ++day) {
      for (const GreatEvent& event : countDown(civ))
        if (const auto* met = std::get_if<StarsMet>(&event)) strike(civ, *met);
      fates.follow(civ, 0.02);
    }
  };
  const StarFlung flung{sys, host, StarsMeet::NEAR_MISS};
  fates.follow(civ, 0.02);
  strike(civ, flung);
  fly(300);
  const float x = star(sys).x, y = star(sys).y;
  // Guards the rest of the test: had the star come back home, starting from its resting place and
  // from home would look alike.
  ASSERT_GT(std::hypot(x - star(sys).homeX, y - star(sys).homeY), 1);
  strike(civ, flung);
  // The second flight starts where the first ended; a start from home would make the star jump on
  // this call.
  fates.follow(civ, 0.02);
  EXPECT_EQ(star(sys).x, x);
  EXPECT_EQ(star(sys).y, y);

  // A save holds only where it is.
  fly(170);
  // On day 170 of the second flight the star is past the meeting but still on its way. Its
  // position is all that is copied, and restX and restY must lead back to x and y, where this
  // flight began.
  const std::shared_ptr<Galaxy> loaded = build();
  Galaxy::StarSys& same = loaded->systems[size_t(sys)];
  same.x = star(sys).x, same.y = star(sys).y;
  enter(civ.galaxy, loaded);
  StarFates().follow(civ, 0.02);
  EXPECT_NEAR(same.restX(), x, 1e-3);
  EXPECT_NEAR(same.restY(), y, 1e-3);
  EXPECT_EQ(loaded->laneA, galaxy.laneA);
  EXPECT_EQ(loaded->laneB, galaxy.laneB);
}

TEST_F(EventsTest, AStarFliesTowardOneAtRestAfterALoadAsBefore) {
  const auto [host, rested] = neighbours();
  // The structured bindings are copied into named captures because not every compiler lets a
  // lambda capture them directly.
  const auto other = std::ranges::find_if(galaxy.systems, [&, host = host, rested = rested](const auto& s) {
    return s.index != host && s.index != rested && StarsMeet::free(civ, s);
  });
  // The first star heads for the second, which ended its own flight 90 days ago and rests away
  // from home. That resting place has to be known before the first star's path is worked out,
  // although its entry comes later in the list.
  civ.collisions = {{other->index, rested, 100, 150, StarsMeet::NEAR_MISS},
                    {rested, host, -90, 150, StarsMeet::NEAR_MISS}};
  StarFates fates;
  // The days are set by hand instead of counted, leaving the finished encounter at -90.
  for (const double daysLeft : {150, 100, 50}) {
    civ.collisions[0].daysLeft = daysLeft;
    fates.follow(civ, 0.02);
  }
  ASSERT_GT(std::hypot(star(rested).x - star(rested).homeX, star(rested).y - star(rested).homeY), 1);

  const std::shared_ptr<Galaxy> loaded = build();
  for (const int sys : {rested, other->index}) {
    loaded->systems[size_t(sys)].x = star(sys).x;
    loaded->systems[size_t(sys)].y = star(sys).y;
  }
  enter(civ.galaxy, loaded);
  // A fresh StarFates has followed no earlier day, so it has only the records and the copied
  // positions to work from.
  StarFates later;
  later.follow(civ, 0.02);
  EXPECT_NEAR(loaded->systems[size_t(other->index)].restX(), other->restX(), 1e-3);
  EXPECT_NEAR(loaded->systems[size_t(other->index)].restY(), other->restY(), 1e-3);
}

TEST_F(EventsTest, WorldsThatACaptureFlingsOutStartOutsideTheWiderSystem) {
  const auto [host, sys] = neighbours();
  // An orbit 100 beyond the host's outermost can't be kept, so at least this world is flung out.
  star(sys).planets[1].orbit = 100 + star(host).outerOrbit();
  StarFates fates;
  fates.follow(civ, 0.02);
  strike(civ, StarsMet{sys, host, StarsMeet::CAPTURE});
  const auto changed = fates.follow(civ, 0.02);
  ASSERT_EQ(changed.size(), 1u);
  ASSERT_FALSE(changed[0].rogues.empty());
  for (const StarFate::Rogue& rogue : changed[0].rogues)
    EXPECT_GT(std::hypot(rogue.x - star(host).x, rogue.y - star(host).y), sysRadius(star(host)) / 400);
}

TEST_F(EventsTest, ACapturedStarBringsItsInnerWorlds) {
  const auto [host, sys] = neighbours();
  // Planet 0 lies close enough to its star to come along, planet 1 too far out. The colony named
  // after planet 0 with " II" added must share that planet's fate, which makes two saved and one
  // lost.
  star(sys).planets[0].orbit = 40;
  star(sys).planets[1].orbit = 100 + star(host).outerOrbit();
  const std::string kept = star(sys).planets[0].name, left = star(sys).planets[1].name;
  colony(sys, kept);
  colony(sys, kept + " II");
  colony(sys, left);
  const int far = galaxy.base() - 1;
  // The first line is redirected to the host. The second would then run from the host to itself
  // and is dropped.
  civ.freight = {{far, sys, 2}, {sys, host, 1}};
  civ.addMat(sys, Civ::WATER, 50);
  civ.vessels.emplace_back().target = sys;
  const StarsMet met{sys, host, StarsMeet::CAPTURE};
  const auto losses = strike(civ, met);
  EXPECT_EQ(tell(civ, met, losses).text,
            "The capture cost you 1 colony and 0 craft; 2 came along with " + star(sys).name);
  for (const Colony& c : civ.colonies) {
    EXPECT_EQ(c.sys, host);
    // Those who come along still lose 15 percent: 1000 becomes 850.
    EXPECT_EQ(c.pop, 850);
  }
  ASSERT_EQ(civ.freight.size(), 1u);
  EXPECT_EQ(civ.freight[0].toSys, host);
  EXPECT_EQ(civ.matStockOf(host, Civ::WATER), 50);
  EXPECT_EQ(civ.vessels[0].target, host);
}

// As after a load, and on the copies of a shared game.
TEST_F(EventsTest, ACapturedStarThatIsMarkedAsAbsorbedStillBringsItsWorlds) {
  const auto [host, sys] = neighbours();
  star(sys).planets[0].orbit = 40;
  // The mark alone must not make follow think the work is done. The planet has to arrive exactly
  // once, neither left out nor added twice.
  star(sys).absorbed = true;
  star(sys).absorbedInto = host;
  civ.collisions = {{sys, host, -5, 150, StarsMeet::CAPTURE}};
  StarFates().follow(civ, 0.02);
  const std::string& name = star(sys).planets[0].name;
  EXPECT_EQ(std::ranges::count(star(host).planets, name, &Galaxy::Planet::name), 1);
}

TEST_F(EventsTest, LanesStayWhileAStarFlies) {
  const std::vector<int> before = galaxy.laneA;
  const auto [host, sys] = neighbours();
  // One day before the meeting the star is far from home, yet the lanes must still be those of the
  // start.
  civ.collisions = {{sys, host, 1, 150, StarsMeet::NEAR_MISS}};
  StarFates().follow(civ, 0.02);
  EXPECT_EQ(galaxy.laneA, before);
  EXPECT_NE(star(sys).x, star(sys).homeX);
}

TEST_F(EventsTest, DamagedEncountersAreSkipped) {
  // In turn: a star meeting itself, a negative star, one past the end of the galaxy, and an
  // encounter that lasts zero days. The check for finite positions would reveal a division by that
  // zero.
  civ.collisions = {{1, 1, 0, 150, 0}, {-1, 2, 0, 150, 0}, {3, 99999, 0, 150, 0}, {4, 5, 1, 0, 0}};
  StarFates().follow(civ, 0.02);
  for (const auto& s : galaxy.systems) ASSERT_TRUE(!s.absorbed && std::isfinite(s.x));
}

// ---- rogue worlds

TEST_F(EventsTest, ARogueDoesTheSameToASystemEveryTime) {
  colony(3, "Ares");
  int fates[4] = {};
  for (int i = 0; i < 400; ++i) {
    const std::string name = "Rogue " + std::to_string(i);
    // No dice are passed in: name and system settle the fate, so asking twice must give the same
    // answer.
    const RogueArrival a = rollRogueArrival(civ, name, 3), b = rollRogueArrival(civ, name, 3);
    ASSERT_EQ(a.fate, b.fate);
    ASSERT_EQ(a.counterClockwise, b.counterClockwise);
    ++fates[a.fate];
    ASSERT_EQ(a.world, a.fate == RogueArrival::STRIKES ? "Ares" : "");
  }
  // Of 400 rogues about 35 percent are captured, 25 percent tear through and 10 percent strike.
  // The remaining fate isn't checked.
  EXPECT_NEAR(fates[RogueArrival::CAPTURED], 140, 35);
  EXPECT_NEAR(fates[RogueArrival::TEARS_THROUGH], 100, 35);
  EXPECT_NEAR(fates[RogueArrival::STRIKES], 40, 25);
}

// ---- weapons

TEST_F(EventsTest, ASlugLandsWhenItsSystemIsLeft) {
  const Visitor slug{5, "Slug X", Strike::SLUG, Weapons::SLUG_MASS, true, {}};
  rival();
  rivalColony(0, 5, "Kel", 100);
  civ.day = 10;
  // Fired on day 10 with 20 days to fly, the slug is due on day 30.
  strike(civ, Bombardment{slug, "Kel", 0.295, 20});
  EXPECT_EQ(civ.armsCooldown, 30);
  EXPECT_EQ(civ.atrocities, 1);
  civ.day = 29;
  EXPECT_TRUE(landSlugs(civ, -1, dice).empty());
  civ.day = 30;
  // While its system 5 is the one being watched, a due slug is held back; -1 stands for watching
  // none.
  EXPECT_TRUE(landSlugs(civ, 5, dice).empty());
  const auto landed = landSlugs(civ, -1, dice);
  ASSERT_EQ(landed.size(), 1u);
  // The share of 0.295 was fixed when the slug was fired and kills 29.5 of 100.
  EXPECT_NEAR(strike(civ, landed[0]).othersKilled, 29.5, 1e-9);
  EXPECT_TRUE(civ.slugs.empty());
}

// The physics of a moon and its planet alone; answers how the tug ended.
std::string tow(Tug& tug, MoonAt& at) {
  const double start = at.state.distance(), step = 0.004;
  // Bounds the tow at 400000 * 0.004 = 1600 units of time, so a tug that gets nowhere ends as
  // "never" instead of hanging the test.
  for (int i = 0; i < 400000; ++i) {
    if (!kepler(at.state, at.planetMass + at.mass, step) || at.state.distance() < at.planetRadius)
      return "fell";
    // Past this distance the planet no longer holds the moon, whatever work the tug has left.
    if (at.state.distance() > at.hill) return Tugs::lostPlanet(tug);
    const Tugs::Push push = Tugs::push(tug, at, step, start);
    at.state.vx += push.vx;
    at.state.vy += push.vy;
    if (push.ended) return push.told;
  }
  return "never";
}

TEST_F(EventsTest, TugsDoWhatTheyPromise) {
  // The speed is that of a circular orbit, the root of total mass over distance: 8 + 0.1 over 2.4.
  // Without a push the moon would neither fall nor leave.
  const MoonAt moon{"Luna", "Terra", 0.1, 8, 1.2, 14, {2.4, 0, 0, std::sqrt(8.1 / 2.4)}};
  const auto run = [&moon](int mode) {
    // Each job works on its own copy, since tow changes the orbit.
    MoonAt at = moon;
    const double days = Arms::TUG_JOBS[size_t(mode)].days;
    Tug tug{1, mode, at.moon, at.planet, days, days, false};
    return std::pair{tow(tug, at), at.state.distance()};
  };
  const auto [raised, distance] = run(Arms::RAISE_ORBIT);
  EXPECT_TRUE(raised.starts_with("Luna now circles Terra 1.")) << raised;
  EXPECT_NEAR(distance / 2.4, 1.5, 0.2);
  EXPECT_EQ(run(Arms::DROP).first, "fell");
  EXPECT_TRUE(run(Arms::THROW_FREE).first.starts_with("Luna has broken free")) << run(Arms::THROW_FREE).first;
  MoonAt leaving = moon;
  leaving.hill = 1000;  // it takes long to get there
  // The tug's single day is over long before the moon gets 1000 away, and the message must still
  // say that it broke free.
  Tug spent{1, Arms::THROW_FREE, "Luna", "Terra", 1, 1, false};
  EXPECT_TRUE(tow(spent, leaving).starts_with("Luna has broken free"));
  // A job with 5 days left out of a total of 0 has to end at the first push, as no share of the
  // work can be formed from it.
  Tug damaged{1, 0, "Luna", "Terra", 5, 0, false};
  EXPECT_TRUE(Tugs::push(damaged, moon, 0.01).ended);
}

TEST_F(EventsTest, ADroppedMoonIsAnAtrocity) {
  rival();
  rivalColony(0, 5, "Kel", 100);
  // The tug still has 10 of its 90 days to go, but its moon is gone after the crash, so the job is
  // removed.
  civ.tugs.push_back({5, Arms::DROP, "Kel I", "Kel", 10, 90, false});
  const WorldCrash crash{5, "Kel", "Kel I", 8, 0.1, 1, 1};
  const auto losses = strike(civ, crash);
  EXPECT_NEAR(losses.share, 0.75, 1e-9);
  EXPECT_TRUE(civ.tugs.empty());
  EXPECT_NEAR(civ.reputation, 50 - 18, 1e-9);
}

}  // namespace

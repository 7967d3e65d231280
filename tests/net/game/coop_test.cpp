/*
 * Plays whole sessions between the fixture's host and guest and checks that what one side does
 * shows up on the other. A test mostly changes one side's state directly and then waits with
 * await(), since a message needs some frames to arrive and be merged. What is set before join() is
 * already there when the guest comes in; what is set later has to travel. The last tests put
 * made-up or altered messages into the host's inbox or onto the connection and check that the
 * civilization outlives them.
 */
#include "civ/rules/doctrine.h"
#include "civ/rules/economy/colony_works.h"
#include "civ/rules/events/impact.h"
#include "civ/rules/rivals/traders.h"
#include "civ/rules/rivals/war.h"
#include "civ/view/launch/aim.h"
#include "civ/view/traffic/traffic.h"
#include "net/game/coop_fixture.h"
#include "net/game/every_line.h"
#include "sandbox/menus/title.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/saves/stored_systems.h"
#include "store/text.h"
#include "world/day.h"
#include "world/random.h"

namespace {

int farmOf(const Civ& civ) { return civ.homeColony()->farmLevel; }

bool farmMore(Civ& civ) { return ColonyWorks::upgradeFarm(civ, civ.homeSys, civ.homeWorld).done(); }

TEST_F(CoopTest, TwoPlayOneCivilization) {
  // Filled before join(), so both sides begin with enough for a farm and the guest with the same
  // amounts to spend from.
  civ().res.fill(5000);
  join();
  Civ& copy = guest->civ();
  EXPECT_EQ(copy.homeWorld, civ().homeWorld);
  EXPECT_EQ(guest->shownSystem(), civ().homeSys);
  EXPECT_TRUE(guestRun->view.game.joinedWorld);
  // Names made by the guest's copy end in a letter, unlike the host's "Station 1", so craft built
  // on both sides at once don't share a name.
  EXPECT_EQ(copy.newCraftName(Civ::ORBITAL_STATION).back(), 'b');

  const int level = farmOf(copy);
  ASSERT_TRUE(farmMore(civ()));
  EXPECT_TRUE(await([&] { return farmOf(copy) == level + 1; }));
  // Read after the host has paid for the farm, so that price can't pass for the guest's spending.
  const double credits = civ().res[0];
  copy.res[0] -= 2000;
  // The guest spends 2000, but a fall of 1000 is enough, as the host's credits may move by
  // themselves while the message is on its way.
  EXPECT_TRUE(await([&] { return civ().res[0] < credits - 1000; }));
}

TEST_F(CoopTest, AnybodySetsTheTime) {
  join();
  SimView &here = run->view, &there = guestRun->view;
  there.command(Cmd::PAUSE);
  EXPECT_TRUE(await([&] { return here.paused; }));
  EXPECT_TRUE(told(here, "Bo paused the game"));
  // PAUSE is a switch: the fixture starts with time running, so the guest's command stopped it and
  // this one lets it run again.
  here.command(Cmd::PAUSE);
  here.command(Cmd::FASTER);
  EXPECT_TRUE(await([&] { return !there.paused && there.speedIndex == here.speedIndex; }));
  EXPECT_TRUE(told(there, "Ann resumed the game"));
}

TEST_F(CoopTest, NobodyIsNamedWhenAnEventStopsTheTime) {
  join();
  // With every event set to pause, the crisis below stops the time without a command from a
  // player, so the guest must see the pause but no name with it.
  run->view.options.eventActions.fill(Options::PAUSE);
  civ().tell(Message::CRISIS, "The sky falls");
  EXPECT_TRUE(await([&] { return guestRun->view.paused; }));
  EXPECT_FALSE(told(guestRun->view, "Ann paused"));
}

TEST_F(CoopTest, TimeSlowsForAllWhileAGuestAims) {
  join();
  guest->aim->dragging = true;
  EXPECT_TRUE(
      await([&] { return run->view.session->slowed(false) && guestRun->view.session->slowed(true); }));
  // The scene's time must stay the animation clock times the orbit rate while slowed; if only one
  // of them slowed, bodies and clock would part.
  EXPECT_DOUBLE_EQ(run->view.scene.animClock * run->view.game.orbitRate, run->view.scene.time);
  // The guest leaves with dragging still true, so the slowing can end only because the host lets
  // go of whoever has left.
  guestRun->view.endSession();
  EXPECT_TRUE(await([&] { return !run->view.session->slowed(false); }));
}

TEST_F(CoopTest, WhatAGuestChangesAloneIsThereForTheHost) {
  join();
  // Any system will do that isn't home and has planets, as the host stays at home and must not
  // have this one in its scene.
  Galaxy::StarSys& other = *std::ranges::find_if(view->galaxy().systems, [this](const Galaxy::StarSys& sys) {
    return sys.index != civ().homeSys && !sys.planets.empty();
  });
  SimView& there = guestRun->view;
  there.enterSystem(guest->galaxy().systems[size_t(other.index)]);
  // Waits until the host knows where the guest is looking; only then is the guest's change made.
  EXPECT_TRUE(await([&] { return hostNet->peers[0]->viewSystem == other.index; }));
  const BodyPtr planet =
      *std::ranges::find_if(there.scene.bodies, [](const BodyPtr& b) { return !b->isStar; });
  // The shard moves with the planet's speed, 50 away from it and with a thousandth of its mass, so
  // it neither falls in at once nor disturbs the system.
  const auto shard = std::make_shared<Body>("Shard", 0, false, planet->x + 50, planet->y, planet->vx,
                                            planet->vy, planet->mass / 1000);
  shard->small = true;
  there.scene.bodies.push_back(shard);
  // The host doesn't show this system, so the new body can be found only among the stored ones;
  // entering the system below must then bring it into the scene.
  EXPECT_TRUE(await([&] { return holds(other.storedBodies, "Shard"); }));
  EXPECT_TRUE(run->view.game.unsavedSystems.contains(other.index));
  run->view.enterSystem(other);
  EXPECT_TRUE(view->find("Shard"));
}

TEST_F(CoopTest, WhatStrikesAWorldThatOnlyAGuestSeesHarmsItOnce) {
  join();
  const int home = civ().homeSys;
  const Galaxy::StarSys& system = view->galaxy().systems[size_t(home)];
  const BodyPtr from = homeWorld();
  // At distance 40 the speed of a circular orbit is the root of mass / 40. Added to the world's
  // own speed, it keeps the comet near until the test steers it.
  const auto visitor = std::make_shared<Body>("Wanderer", 0, false, from->x + 40, from->y, from->vx,
                                              from->vy + std::sqrt(from->mass / 40), 0.3);
  visitor->small = true;
  visitor->visitorKind = Strike::COMET;
  run->view.scene.bodies.push_back(visitor);
  ASSERT_TRUE(await([&] { return guest->find("Wanderer") != nullptr; }));
  // Stored before the host leaves, so that the comet is kept with the system. From then on only
  // the guest looks at home, and flies(home) on its session tells that it now moves the bodies
  // there.
  run->view.storeCurrentSystem();
  run->view.enterSystem(view->galaxy().systems[home ? 0 : 1]);
  ASSERT_TRUE(holds(system.storedBodies, "Wanderer"));
  ASSERT_TRUE(await([&] { return guestRun->view.session->flies(home); }));
  const BodyPtr world = guest->find(civ().homeWorld), comet = guest->find("Wanderer");
  ASSERT_TRUE(comet);

  const double people = civ().homeColony()->pop;
  // Puts the comet on the world itself at a relative speed of 5, so the strike happens in the
  // guest's scene and not in the host's.
  comet->x = world->x, comet->y = world->y;
  comet->vx = world->vx + 5, comet->vy = world->vy;
  EXPECT_TRUE(await([&] { return guest->civ().homeColony()->pop < 0.7 * people; }));
  EXPECT_TRUE(await([&] { return !holds(system.storedBodies, "Wanderer"); }));
  // One strike leaves about 0.6 of the people. Counted on both sides it would leave about 0.6 *
  // 0.6 = 0.36, far outside the margin of 0.02.
  EXPECT_NEAR(civ().homeColony()->pop, 0.6 * people, 0.02 * people);
}

TEST_F(CoopTest, AGuestSeesAndHearsWhereTheHostSteersCraft) {
  const BodyPtr craft = station(*homeWorld()), world = neighbour();
  join();
  // A railed craft keeps to its orbit, so it is taken off before it gets a new course; the dv
  // below is what it can brake with.
  view->flight->unrail(*craft);
  craft->craft.lock()->dv = 50;
  // The craft starts on the edge of the ring, as 0.8² + 0.6² = 1, and flies inward: its place
  // times its speed is -0.8 * 1.5, below zero.
  const double ring = view->flight->captureRing(*world);
  (FlightState::of(*world) + FlightState{-0.8 * ring, 0.6 * ring, 1.5, 0}).apply(*craft);
  EXPECT_TRUE(
      await([&] { return told(guestRun->view, "Station 1 braked into orbit around " + world->name); }));
  // The message alone isn't enough: the guest's own record must name the new world and its own
  // body must be on rails there.
  EXPECT_TRUE(await([&] {
    const CraftRec& seen = *guest->civ().craft.at(0);
    const BodyPtr body = seen.live.lock();
    return body && guest->flight->railed(*body) && seen.world == world->name;
  }));
}

TEST_F(CoopTest, GuestsHearOfACrash) {
  const BodyPtr craft = station(*homeWorld());
  join();
  view->flight->unrail(*craft);
  // Gives the craft the world's own place and speed, so it is inside the world at the next step.
  FlightState::of(*homeWorld()).apply(*craft);
  EXPECT_TRUE(await([&] { return told(guestRun->view, "Station 1 crashed into " + civ().homeWorld); }));
}

TEST_F(CoopTest, MerchantsLandBeforeEverybodysEyes) {
  join();
  // The trader is made by hand, already at the home world and offering, so that the test needn't
  // wait for one to travel there.
  Trader& trader = civ().traders.emplace_back();
  trader.ship = "Heron";
  trader.at = civ().homeSys;
  trader.dockWorld = civ().homeWorld;
  trader.state = Traders::OFFERING;
  trader.stayLeft = 100;
  view->traffic->merchants.spawn(trader, false);
  EXPECT_TRUE(await([&] { return !guest->traffic->merchants.all.empty(); }));
  EXPECT_TRUE(await([&] { return told(guestRun->view, "The Heron has landed on " + civ().homeWorld); }));
}

TEST_F(CoopTest, GuestsHearNewsInTheirPeoplesWords) {
  // Set before join(), so the guest knows its people from the start. The host tells of farms, and
  // the guest must read of power plants.
  civ().species = ROBOTIC;
  join();
  civ().tell("The farms yield less");
  EXPECT_TRUE(await([&] { return told(guestRun->view, "The power plants yield less"); }));
}

TEST_F(CoopTest, WhenTheHostLeavesItsGuestsAreBackAtTheTitle) {
  join();
  run->view.endSession();
  EXPECT_TRUE(await([&] { return !guestRun->view.session->live(); }));
  EXPECT_TRUE(guestRun->view.screens.find<TitleMenu>());
  EXPECT_TRUE(told(guestRun->view, "Host stopped the server"));
  // Reads the list anew from the guest's own store: a joined civilization must not have left a
  // save there.
  guestRun->view.saves.refresh(guestRun->store());
  EXPECT_TRUE(guestRun->view.saves.slots.empty());
}

TEST_F(CoopTest, WhatAGuestDidLastArrivesBeforeItLeaves) {
  civ().res.fill(5000);
  join();
  const int level = farmOf(civ());
  ASSERT_TRUE(farmMore(guest->civ()));
  // No frame runs between the upgrade and the leaving, so the change arrives only if the session
  // sends what is still unsent before it closes.
  guestRun->view.endSession();
  EXPECT_TRUE(await([&] { return told(run->view, "Bo left the game"); }));
  // Checked without another wait: once the host tells that Bo left, the farm must already be
  // merged.
  EXPECT_EQ(farmOf(civ()), level + 1);
}

TEST_F(CoopTest, AGuestsWarshipJoinsALargeFleet) {
  civ().res.fill(5000);
  civ().researched[Tech::WARSHIPS] = true;
  civ().warFleet = 60;
  join();
  // An empty answer means that the ship was built. Below, 60.5 lies between the 60 there were and
  // the 61 that one more ship would make.
  ASSERT_EQ(War::buildShip(guest->civ(), Design::firstOf(guest->civ(), Design::WARSHIP)), "");
  EXPECT_TRUE(await([this] { return civ().warFleet > 60.5; }));
}

// ---- other programs may say anything

TEST_F(CoopTest, WhoHasLeftKeepsNobodyOutWithWhatItSaid) {
  join();
  // Each message is a diff without changes: number 1, system 0, craft counter 0 and an amount of
  // nothing.
  for (int i = 0; i < 2000; ++i) guestNet->send("DIFF", "1\t0\t0\t0.0\n");  // minutes to hear it all
  guestNet->hostPeer->closeAfterSend();
  EXPECT_TRUE(await([this] { return hostNet->peers.empty(); }));
}

TEST_F(CoopTest, NoGuestsProgramRuinsTheCivilization) {
  join();
  // From here on the guest's own program neither sends nor reads, so what the host hears is only
  // what say() makes up.
  guestRun->view.session = std::make_shared<NoSession>();
  view->tick(World::DAY);
  const int home = civ().homeSys;
  run->view.enterSystem(view->galaxy().systems[home ? 0 : 1]);
  const size_t surveyed = civ().doneKeys.size(), lines = civ().freight.size();
  // Puts a diff straight into the host's inbox as if its first peer had sent it, then runs three
  // frames so that the host takes it before the next one. The head holds the number, the home
  // system, the craft counter and the amounts.
  const auto say = [&](std::string_view amounts, const std::string& changes) {
    const std::string head = "1\t" + std::to_string(home) + "\t0\t" + std::string(amounts) + "\n";
    hostNet->inbox.push({hostNet->peers.at(0), "DIFF", head + changes});
    for (int i = 0; i < 3; ++i) frame();
  };
  std::string craft, ships, works, freight, surveys;
  // Each of the thousand has a name or number of its own, so the lines can't fall together under
  // one key and the host has to limit them itself.
  for (int i = 0; i < 1000; ++i) {
    const std::string number = std::to_string(i), system = std::to_string(home);
    craft += "+craft\t" + system + "\t2\tQ" + number + '\t' + civ().homeWorld +
             "\t1\t2.0\t0.0\t0.0\t1.0\t5.0\t0.0\n";
    ships += "+ship\t" + system + '\t' + system + "\t0.5\t9.0\tS" + number + "\tFar\t11\t0.0\t0\t0\n";
    works += "+wop\t" + system + "\tQ" + number + "\t0\t3\t0.0\n+rmis\tbot:" + number +
             "\tKelo\t1.0\t20.0\t5.0\t1.0\t0\t0\t20\t0.0\t\n";
    freight += "+freight\t" + system + "\t" + std::to_string(home ? 0 : 1) + "\t" + number + "\n";
    surveys += "+surv\t" + system + ":Q" + number + "\n+surv\t" + system + '.' + number + ':' +
               civ().homeWorld + "\n";
  }
  say("0.0", craft);
  say("0.0", ships);
  say("0.0", works);
  say("0.0", freight + surveys);
  const std::string here = std::to_string(home), there = std::to_string(home ? 0 : 1);
  const size_t colonies = civ().colonies.size();
  // The test adds this freight line itself, which is why lines + 1 are expected in the end.
  civ().freight.push_back({home, home ? 0 : 1, 1});
  say("0.0", "-col\t" + there + "\tNowhere\n-freight\t" + here + '\t' + there + "\t1\n");
  say("0.0", "+col\t" + here + '\t' + civ().homeWorld + "\t3\t0\t0.0\t3\t0\t3\n");
  // The leading zero makes another text of the same system number. The home colony must be
  // recognised all the same and not be there twice.
  say("0.0", "+col\t0" + here + '\t' + civ().homeWorld + "\t3\t0\t1.0E9\t1\t0\t1\tX\n");
  // Both amounts are absurd: what the site needs must come from the host's own table, and what it
  // has must not fall below zero.
  say("0.0", "+site\t1\t" + here + "\t7\t1.0E12\t-1.0E12\t0.0\n");
  say("0.0",
      "+doctrine\t1.0E15\t-1\t-1\t-1\t-1\t-1\t-1\t-1\n+war\t1.0\t0.0\t0\t0\t-1.0E15\n"
      "+slots\t5\t1.0E15\n");
  EXPECT_LT(civ().craft.size() + civ().starships.size(), 500u);
  EXPECT_TRUE(civ().worldOps.empty());
  EXPECT_TRUE(civ().reconMissions.empty());
  EXPECT_EQ(civ().freight.size(), lines + 1);
  EXPECT_TRUE(civ().homeColony()->active && civ().homeColony()->spaceport);
  EXPECT_EQ(civ().colonies.size(), colonies);
  ASSERT_EQ(civ().sites.size(), 1u);
  EXPECT_EQ(civ().sites[0].need, civ().kindMats(Civ::RING_HABITAT));
  EXPECT_GE(std::ranges::min(civ().sites[0].have), 0);  // a day may have passed
  EXPECT_EQ(civ().doneKeys.size(), surveyed);
  EXPECT_LE(civ().doctrineCooldown, Doctrine::REFORM_PAUSE);
  EXPECT_GE(civ().fleetPower, 0.5);
  EXPECT_EQ(civ().slotTech[0], 5);
  EXPECT_LT(civ().slotLeft[0], 1000);

  say("5.0E11", "");
  // Nobody else reads the guest's inbox now, so the test takes its messages one by one, until a
  // snapshot shows an amount in the range of E11.
  EXPECT_TRUE(await([this] {  // players may spend what they were told of
    const auto told = guestNet->inbox.take();
    return told && told->kind == "SNAP" && told->body.find("E11") != std::string::npos;
  }));
  // Spends more than the guest was ever told of; the host may follow only about as far as there
  // are credits.
  say("-1.0E12", "");
  EXPECT_GT(civ().res[Civ::CREDITS], -10000);
}

// All that such a line could do to one world.
std::string aimedAt(std::string_view line, int sys, const std::string& world, bool zeros) {
  // The world names that everyLine() uses; a field with one of them is turned to the given world.
  constexpr std::array<std::string_view, 6> PLACES{"Eden", "Ares", "Dust", "Luna", "Kelia", "Kelo"};
  const LineKind& kind = LineKind::of(line);
  std::string text;
  const auto fields = splitText(line, "\t");
  for (size_t i = 0; i < fields.size(); ++i) {
    // Without a colon rfind gives npos, and npos + 1 is 0, so the whole field is compared. In
    // "3:Ares" it is 2, and the field becomes the given system, a colon and the given world.
    const size_t part = fields[i].rfind(':') + 1;
    double number;
    if (i > 0) text += '\t';
    // Systems are replaced first, or zeros would turn them to 0. In a line of ENTRIES the fields
    // after the word are all of one kind, so field 1 speaks for each.
    if (LineKind::system(kind.field(kind.merge == LineKind::ENTRIES ? 1 : i)))
      text += std::to_string(sys);
    else if (std::ranges::find(PLACES, fields[i].substr(part)) == PLACES.end())
      text += zeros && !LineKind::names(kind.field(i)) && readDouble(fields[i], number) ? "0" : fields[i];
    else
      text += part ? std::to_string(sys) + ":" + world : world;
  }
  return text;
}

TEST_F(CoopTest, NoGuestsProgramEndsTheCivilization) {
  join();
  guestRun->view.session = std::make_shared<NoSession>();  // its own program says nothing more
  const Net::PeerPtr peer = hostNet->peers.at(0);
  const int home = civ().homeSys;
  Galaxy::StarSys& system = view->galaxy().systems[size_t(home)];
  const double people = civ().homeColony()->pop;
  // The host looks elsewhere, so the guest's word about the bodies at home isn't overruled by a
  // scene of the host's own.
  run->view.enterSystem(view->galaxy().systems[home ? 0 : 1]);
  const auto bodies = [&] { return run->view.systemBodies(system); };
  const std::vector<BodyPtr> before = bodies();
  const auto say = [&](std::string_view kind, std::string body) {
    hostNet->inbox.push({peer, std::string(kind), std::move(body)});
  };

  const std::string head = "1\t" + std::to_string(home) + "\t0\t0.0\n", lines = everyLine();
  // Each line is sent three times: added as it is, added with its numbers at 0, and taken away by
  // its key.
  for (const std::string_view line : splitText(lines, "\n")) {
    if (line.empty()) continue;
    for (const bool zeros : {false, true})
      say("DIFF", head + "+" + aimedAt(line, home, civ().homeWorld, zeros) + "\n=\n");
    say("DIFF", head + "-" + KeyedLines::keyOf(aimedAt(line, home, civ().homeWorld, false)));
  }
  const auto star = std::ranges::find(before, true, &Body::isStar);
  const auto world = std::ranges::find(before, civ().homeWorld, &Body::name);
  // A comet at rest one unit from the home world, slipped into an otherwise true list of bodies.
  Body comet("Wanderer", 0, false, (*world)->x + 1, (*world)->y, 0, 0, 5);
  comet.visitorKind = Strike::COMET;
  say("SYS", std::to_string(home) + "\t1.0\t1\n" + bodiesText(before) + bodyLine(comet));
  // Claims that each body, star and home world included, has struck the star and the home world.
  for (const BodyPtr& by : before)
    for (const auto& on : {star, world})
      say("STRUCK", std::to_string(home) + "\t1.0\t0\n" + bodyLine(*by) + '\n' + bodyLine(**on));
  for (int i = 0; i < 30; ++i) frame();

  // Harm may show only with time, such as people dying out, so 150 days pass before anything is
  // checked.
  for (int day = 0; day < 150; ++day) view->tick(World::DAY);
  ASSERT_TRUE(civ().homeColony());
  EXPECT_GE(civ().homeColony()->pop, people);
  const auto after = bodies();
  EXPECT_GE(2 * after.size(), before.size());
  // Exactly one of each: neither struck away nor doubled by the lists that were sent.
  for (const std::string& name : {(*star)->name, civ().homeWorld})
    EXPECT_EQ(std::ranges::count(after, name, &Body::name), 1) << name;
}

std::string altered(std::string text, Random& dice) {
  static constexpr std::string_view VALUES[]{"",  "NaN", "-1", "2147483647", "1.0E308",
                                             "0", "x",   "\t", "\n",         "==="};
  // Makes one to four changes, and stops early if cutting has left nothing.
  for (int i = dice.nextInt(4); i >= 0 && !text.empty(); --i) {
    // Goes from a random place to the next tab or line end, or to the last character if none
    // follows. In "a\tbc\td" from place 0 the separator is at 1 and the next at 4, so "bc" is the
    // field to change.
    const size_t field =
        std::min(text.find_first_of("\t\n", size_t(dice.nextInt(int32_t(text.size())))), text.size() - 1);
    const size_t end = std::min(text.find_first_of("\t\n", field + 1), text.size());
    // Four times in five the field gets another value, where a tab or line end also shifts the
    // fields behind it; otherwise the text is cut off at the separator.
    if (dice.nextInt(5))
      text.replace(field + 1, end - field - 1, VALUES[dice.nextInt(std::size(VALUES))]);
    else
      text.resize(field);
  }
  return text;
}

TEST_F(CoopTest, AlteredMessagesHarmNobody) {
  join();
  // A fixed seed: each run alters the messages in the same way, so a failure can be repeated.
  Random dice(11);
  const std::string system = std::to_string(civ().homeSys), bodies = bodiesText(run->view.scene.bodies);
  const std::string pair = bodiesText({run->view.scene.bodies[1], run->view.scene.bodies[2]});
  // substr(6) leaves out the head "civ25" and its line end, so the "+" stands before the first
  // real line of the save.
  const std::string save = civ().save(),
                    changes = "1\t" + system + "\t5\t1.0,2.0,3.0,4.0,5.0,6.0\n+" + save.substr(6);
  const std::string snap = "0\t0:1,1:1\t3\t0\t1\t0\t1.5\t0.02\n" + save;
  const std::pair<std::string_view, std::string> toHost[]{{"DIFF", changes},
                                                          {"SYS", "0\t1.0\t0\n" + bodies},
                                                          {"STRUCK", "0\t1.0\t0\n" + pair},
                                                          {"VIEW", "0"},
                                                          {"TIME", "3\t0"},
                                                          {"AIM", "1"},
                                                          {"EV", "hello"},
                                                          {"POD", "pod\t" + system + "\tA\tB\t1\t0.0\t0.0"}};
  const std::pair<std::string_view, std::string> toGuest[]{
      {"SNAP", snap},
      {"SYS", system + "\t1.0\t1\n" + bodies},
      {"SAVED", "0\t1.0\n" + bodies + "===\n1\t1.0\n" + bodies},
      {"TIME", "3\t0\t9\t0\t0"},
      {"GAL", "g1\t0.0\no\t1\t5.0\t5.0\t0\t-1\nr\t1.0\t1.0\t0.0\t0.0\t0\t" + bodies},
      {"SEV", "flare\t" + system + "\t1.0\t1"},
      {"POCKET", "0"},
      {"VS_TERR", "A\t1\t2\t3:110"},
      {"ROSTER", "4\n0\tAnn"}};
  for (int round = 0; round < 300; ++round) {
    const auto& [up, upBody] = toHost[dice.nextInt(std::size(toHost))];
    const auto& [down, downBody] = toGuest[dice.nextInt(std::size(toGuest))];
    guestNet->send(up, altered(upBody, dice));
    hostNet->broadcast(down, altered(downBody, dice));
    // Only every fifth round runs a frame, so several messages wait together, as after a delay.
    if (round % 5 == 0) frame();
  }
  for (int i = 0; i < 30; ++i) frame();
  for (const CivView* side : {view.get(), guest.get()}) {
    EXPECT_TRUE(Civ::load(side->civ().save(), side->sim.game.galaxy));
    // One sum is enough for all three: if x, y or mass is infinite or not a number, so is the sum.
    for (const BodyPtr& b : side->sim.scene.bodies) EXPECT_TRUE(std::isfinite(b->x + b->y + b->mass));
  }
}

}  // namespace

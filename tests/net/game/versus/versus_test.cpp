/*
 * Runs a host and a guest on one shared galaxy and checks what the host keeps of the guest, what
 * each side learns of the other and which states the host accepts. The usual path is to join,
 * change the guest's civilization directly, leave, and then read the stored text or join again.
 * The token in player.identity decides which stored civilization a guest gets, so setting it
 * switches players. Effects on the other side arrive by message, so they are awaited and not read
 * at once.
 */
#include <functional>

#include "civ/rules/events/great_events.h"
#include "civ/rules/events/pockets.h"
#include "civ/rules/fleet/launch_queue.h"
#include "civ/view/events/catastrophes.h"
#include "net/game/coop_fixture.h"
#include "net/game/versus/vs_game.h"
#include "world/galaxy/players_homes.h"

namespace {

constexpr std::string_view BO = "11111111-2222-3333-4444-555555555555",
                           CY = "aaaaaaaa-2222-3333-4444-555555555555";

class VersusTest : public CoopTest {
 protected:
  VersusTest() {
    options.mode = "vs";
    player.identity = BO;
  }

  // Returns only after the host has dropped the peer. A test that went on sooner could read the
  // stored text or join again before the host had dealt with the departure.
  void leave() {
    guest->civ().craftSeq = 1;  // who has done nothing is forgotten
    guestRun->view.endSession();
    ASSERT_TRUE(await([this] { return hostNet->peers.empty(); }));
  }
  // Puts a new host session on the same view and store, so it works from what was saved. Nobody is
  // connected afterwards, and a guest has to join again.
  void hostAnew() {
    run->view.endSession();
    hostNet = apart(Net::startHost("Ann", "Test", options));
    run->view.session = std::make_shared<CoopHost>(*view, hostNet);
  }
  // Saves first, so the text shows the present state and not that of an earlier save. For a
  // forgotten player the result is empty.
  std::string kept(std::string_view token) {  // the civilization, as the host saves it
    run->view.saveGame();
    return run->store().getString(SaveSlots::versusKey(run->view.game.slotId) + "player." +
                                  std::string(token));
  }
};

TEST_F(VersusTest, WhoReturnsFindsTheSameCivilization) {
  join();
  Civ& own = guest->civ();
  const int home = own.homeSys;
  const std::string world = own.homeWorld;
  EXPECT_NE(home, civ().homeSys);
  EXPECT_EQ(guest->shownSystem(), home);
  EXPECT_EQ(run->view.session->homes(), (std::set{civ().homeSys, home}));
  // Strings together the name and orbit of each moon in both home systems, so that one comparison
  // shows whether two views, or two moments, hold the same bodies.
  const auto moons = [&](CivView& of) {
    std::string text;
    for (const int sys : {home, civ().homeSys})
      for (const Galaxy::Planet& p : of.sysAt(sys)->planets)
        for (const Galaxy::Moon& m : p.moons) text += m.name + std::to_string(m.orbit);
    return text;
  };
  const std::string before = moons(*view);
  EXPECT_EQ(moons(*guest), before);

  own.res[Civ::CREDITS] = -1234;  // debts, too
  leave();
  run->view.endSession();
  ASSERT_TRUE(run->view.openSlot(run->view.game.slotId));  // alone, where no event may strike who is away
  EXPECT_EQ(run->view.session->homes(), (std::set{civ().homeSys, home}));
  EXPECT_EQ(moons(*view), before);
  hostAnew();
  EXPECT_EQ(moons(*view), before);
  join();
  EXPECT_EQ(guest->civ().homeSys, home);
  EXPECT_EQ(guest->civ().homeWorld, world);
  EXPECT_EQ(guest->civ().res[Civ::CREDITS], -1234);

  leave();
  // Another token is another player, who must not be given the home of the first, even while that
  // one is away.
  player.identity = CY;
  join();
  EXPECT_NE(guest->civ().homeSys, home);
  leave();

  options.mode = "coop";  // in the same galaxy
  hostAnew();
  join();
  EXPECT_EQ(moons(*guest), before);
  leave();

  run->view.saveGame();
  // Counts the stored keys that belong to versus games. Removing the slot must take them along, so
  // the count falls from above zero to zero once the edit is committed.
  const auto players = [this] {
    return std::ranges::count_if(run->store().keys(), [](const auto& key) { return key.starts_with("vs."); });
  };
  EXPECT_GT(players(), 0);
  auto edit = run->store().edit();
  SaveSlots::remove(run->store(), edit, run->view.game.slotId);
  edit.commit();
  EXPECT_EQ(players(), 0);
}

TEST_F(VersusTest, WhoHasDoneNothingIsForgotten) {
  // The session ends here without leave(), because the craftSeq that leave() sets would count as
  // having done something. The second token also shows that the first left no home behind: the set
  // still holds just the host's and the present guest's.
  for (const std::string_view token : {BO, CY}) {
    player.identity = token;
    join();
    EXPECT_NE(kept(token), "");
    EXPECT_EQ(run->view.session->homes(), (std::set{civ().homeSys, guest->civ().homeSys}));
    guestRun->view.endSession();
    ASSERT_TRUE(await([this] { return hostNet->peers.empty(); }));
    EXPECT_EQ(kept(token), "");
  }
}

TEST_F(VersusTest, WhoHasOnlyNamedItsCivilizationFindsItAgain) {
  join();
  const int home = guest->civ().homeSys;
  // The new name is the guest's only deed, which is why this test doesn't use leave() either. The
  // name has to reach the guest's own civilization before the session ends.
  ASSERT_TRUE(guestRun->view.session->rename("The Kestrels"));
  ASSERT_TRUE(await([&] { return guest->civ().civName == "The Kestrels"; }));
  guestRun->view.endSession();
  ASSERT_TRUE(await([this] { return hostNet->peers.empty(); }));
  join();
  EXPECT_EQ(guest->civ().homeSys, home);
  EXPECT_EQ(guest->civ().civName, "The Kestrels");
  EXPECT_EQ(hostNet->newcomers.begin()->second.inARow, 1);  // the next ones still wait
}

TEST_F(VersusTest, WhatBefallsTheGalaxyBefallsEveryPlayer) {
  join();
  const Galaxy& galaxy = view->galaxy();
  const auto homes = run->view.session->homes();
  std::vector<int> stars;  // free for all that happens here
  for (const Galaxy::StarSys& sys : galaxy.systems)
    if (!homes.contains(sys.index) && StarsMeet::free(civ(), sys)) stars.push_back(sys.index);
  const auto know = [](const Civ& civ, int sys) {
    return std::ranges::find(civ.collisions, sys, &Civ::Encounter::sys) != civ.collisions.end();
  };
  const auto colony = [](Civ& civ, int sys) {
    civ.colonies.push_back({});
    civ.colonies.back().sys = sys;
    civ.colonies.back().world = "Outpost";
  };
  colony(guest->civ(), stars[0]);
  // The first star is only flung towards the second here. They meet further down, while the guest
  // is away, and then the first counts as absorbed into the second.
  view->catastrophes->befall(StarFlung{stars[1], stars[2], StarsMeet::MERGE});
  view->catastrophes->befall(Supernova{stars[0]});
  EXPECT_TRUE(await([&] { return know(guest->civ(), stars[1]) && !guest->civ().hasColonyIn(stars[0]); }));

  // The second half strikes while the guest is gone. On its return it must find the colony lost,
  // the remnant in place and the stars merged, with no news told of it.
  colony(guest->civ(), stars[3]);
  leave();
  view->catastrophes->befall(Supernova{stars[3]});
  view->catastrophes->befall(StarsMet{stars[1], stars[2], StarsMeet::MERGE});
  run->steps(2);
  // Toasts from the first half would otherwise still be there and spoil the check that joining
  // brings no news.
  guestRun->view.toasts.clear();
  join();
  run->steps(2);
  EXPECT_FALSE(guest->civ().hasColonyIn(stars[3]));
  EXPECT_TRUE(guest->galaxy().systems[size_t(stars[3])].remnant);
  EXPECT_EQ(guest->galaxy().systems[size_t(stars[1])].absorbedInto, stars[2]);
  EXPECT_FALSE(told(guestRun->view, "GALAXY NEWS"));

  Random dice(1);
  for (int i = 0; i < 3000; ++i)
    for (const GreatEvent& event : rollGreatEvents(civ(), dice, homes))
      std::visit(
          [&](const auto& e) {
            // Event types differ in their fields, so each is read only where the type has it. A
            // missing one stays at -1, which is no system's index and so can't match a home.
            int sys = -1, host = -1;
            if constexpr (requires { e.sys; }) sys = e.sys;
            if constexpr (requires { e.host; }) host = e.host;
            EXPECT_FALSE(homes.contains(sys) || homes.contains(host));
          },
          event);
}

TEST_F(VersusTest, WhoReturnsIsToldAllAgain) {
  // The first pass founds the civilization and the second finds it again. Territories must be sent
  // in both cases, not just to a newcomer.
  for (int time = 0; time < 2; ++time) {
    join();
    EXPECT_TRUE(await([this] { return !guestRun->view.session->territories().empty(); })) << time;
    leave();
  }
}

TEST_F(VersusTest, WhoLeavesAtOnceHasPaid) {
  join();
  // The host has to offer its charts first, and the guest can accept only once it has heard of the
  // offer.
  run->view.session->act(Session::CHARTS, 1);
  ASSERT_TRUE(await([this] { return guestRun->view.session->standing(0).offersCharts; }));
  auto& stocks = guest->civ().res;
  stocks[Civ::CREDITS] = 1000;
  guestRun->view.session->act(Session::CHARTS, 0);
  stocks[Civ::EXOTICS] = 7;  // in its last words, said before it hears of the price
  leave();
  // The stored text must combine both sides: the 7 exotics from the guest's last state, and the
  // credits less the price, 1000 - 150 = 850. A last state taken over unchanged would give the
  // 1000 back.
  const auto civ = Civ::load(kept(BO));
  EXPECT_EQ(civ->res[Civ::EXOTICS], 7);
  EXPECT_EQ(civ->res[Civ::CREDITS], 850);
}

TEST_F(VersusTest, LaunchesThatWerePutOffHaveTheirTurn) {
  join();
  // Both civilizations get the same plan, since a queue that ran for the host alone would leave
  // the guest's plan untouched. BLOCKED shows that the plan had its turn.
  for (Civ* of : {&civ(), &guest->civ()}) {
    ASSERT_TRUE(LaunchQueue::add(*of, of->homeSys, of->homeWorld, Civ::ORBITAL_STATION, "Gone", of->day));
    EXPECT_TRUE(await([of] { return of->launchPlans[0].status == LaunchQueue::Plan::BLOCKED; }));
  }
}

TEST_F(VersusTest, WhatAGuestsPeopleStudyIsFoundForAll) {
  join();
  Civ& own = guest->civ();
  const int mouth = guest->galaxy().hiddenMouths.at(0);
  own.colonies.emplace_back().sys = mouth;
  // Stops one day short of the goal, where the days are only counted. The two days added next pass
  // it, and the pocket must then be revealed on both sides.
  studyHeldAnomalies(own, ANOMALY_DAYS - 1);
  EXPECT_EQ(own.anomalyDays.at(mouth), ANOMALY_DAYS - 1);
  studyHeldAnomalies(own, 2);
  for (const CivView* side : {view.get(), guest.get()})
    EXPECT_TRUE(await([side] { return side->galaxy().revealed(hiddenPocket(0)); }));
}

TEST_F(VersusTest, AGuestKnowsWhereTheOthersLook) {
  join();
  Galaxy::StarSys& other = *view->sysAt(view->galaxy().neighbours(civ().homeSys).front());
  run->view.enterSystem(other);
  EXPECT_TRUE(await([&] { return guestRun->view.session->places().front().system == other.index; }));
}

TEST_F(VersusTest, ANewHomeReplacesWhatAGuestHadSeenThere) {
  join();
  // The search passes over homes and over systems without planets, because the line sent below
  // needs the name of a planet.
  int sys = 0;
  while (run->view.session->homes().contains(sys) || guest->sysAt(sys)->planets.empty()) ++sys;
  Galaxy::StarSys& system = *guest->sysAt(sys);
  const std::string home = PlayersHome{sys, 1, system.planets.front().name}.line();
  // A marker: the guest empties it when it takes in the new home, so the test can see whether that
  // happened.
  system.storedBodies = "as it was";
  hostNet->broadcast("VS_HOMES", home);
  EXPECT_TRUE(await([&] { return system.storedBodies.empty(); }));
  // The same home a second time is no news and must leave the system alone. The marker is set anew
  // to show it.
  hostNet->broadcast("VS_HOMES", home);
  system.storedBodies = "as it is";
  // Messages are handled in the order they were sent, so once this one is shown the repeated home
  // has been dealt with as well.
  hostNet->broadcast("EV", "Next");
  EXPECT_TRUE(await([&] { return told(guestRun->view, "Next"); }));
  EXPECT_EQ(system.storedBodies, "as it is");
}

TEST_F(VersusTest, ACivilizationThatCantBeReadIsKept) {
  run->view.saveGame();
  const std::string key = SaveSlots::versusKey(run->view.game.slotId), token(BO);
  run->view.endSession();
  auto edit = run->store().edit();
  edit.putString(key + "players", token);
  // The text can't be read as a civilization, while the alliance and the home stored beside it
  // can. Those two must outlast the failure.
  edit.putString(key + "player." + token, "from a later version");
  edit.putString(key + "alliances", "HOST~" + token);
  // The system after the host's own, wrapped round to stay a valid index: with 300 systems, 299
  // would give 0.
  const int home = (civ().homeSys + 1) % int(view->galaxy().systems.size());
  edit.putString(key + PlayersHome::KEY, std::to_string(home) + "\t1\tEden\n");
  edit.commit();
  hostAnew();
  // Saving must write the unreadable text back unchanged for as long as its player stays away.
  // Only when the player joins is it put aside under "damaged." and a new civilization founded.
  EXPECT_EQ(kept(BO), "from a later version");
  hostAnew();
  EXPECT_EQ(run->view.session->homes(), (std::set{civ().homeSys, home}));
  join();
  EXPECT_TRUE(run->view.session->homes().contains(home));
  EXPECT_EQ(run->store().getString(key + "damaged." + token), "from a later version");
  EXPECT_TRUE(told(run->view, "Player's civilization can't be read"));
  EXPECT_TRUE(await([&] { return run->view.session->standing(1).allied; }));

  // One damaged line costs no more than itself.
  const std::string world = guest->civ().homeWorld;
  leave();
  // The whole text is put aside as before, but this time the rest of it still loads, so the guest
  // comes back to the same world.
  const std::string damaged = kept(BO) + "craft\tdamaged\n";
  run->view.endSession();
  edit.putString(key + "player." + token, damaged);
  edit.commit();
  hostAnew();
  EXPECT_EQ(run->store().getString(key + "damaged." + token), damaged);
  join();
  EXPECT_EQ(guest->civ().homeWorld, world);
}

TEST_F(VersusTest, TheHostTakesOnlyAStateThatFollowsTheLast) {
  civ().day = 100;
  join();
  guestRun->view.session = std::make_shared<NoSession>();  // the test speaks for it
  const std::string start = guest->civ().save();
  struct Case {
    std::string_view what;
    bool taken;
    std::function<void(Civ&)> change;
  };
  // Each case changes a fresh copy of the starting state. The later day stands last because, once
  // taken, it would make the start's own day an older one. The two day cases enclose the limit:
  // 9,999 ahead is taken and 10,001 is not.
  const std::vector<Case> cases{
      {"a debt", true, [](Civ& c) { c.res[Civ::CREDITS] = -50; }},
      {"too much", false, [](Civ& c) { c.res[Civ::EXOTICS] = 2e16; }},
      {"another home", false, [](Civ& c) { ++c.homeSys; }},
      {"another species", false, [](Civ& c) { c.species = (c.species + 1) % 3; }},
      {"an older day", false, [](Civ& c) { c.day -= 3; }},
      {"a far day", false, [](Civ& c) { c.day += 10'001; }},
      {"warships below none", false, [](Civ& c) { c.warFleet = -1; }},
      {"a system that isn't there", false, [](Civ& c) { c.seen.insert(9'999); }},
      {"a later day", true, [](Civ& c) { c.day += 9'999; }},
  };
  const Net::PeerPtr peer = hostNet->peers.front();
  int seen = 0;
  for (const Case& c : cases) {
    const auto state = Civ::load(start, guest->civ().galaxy);
    // A number of its own for each state, so the stored text tells which one was taken last. After
    // a refusal it still holds an earlier number.
    state->craftSeq = ++seen;
    c.change(*state);
    // The flag serves as a receipt. It is sent after the state, so when it turns true the host has
    // already judged the state.
    peer->allowNearby = false;
    guestNet->send("VS_STATE", state->save());
    guestNet->send("VS_NEARBY", "1");
    ASSERT_TRUE(await([&] { return peer->allowNearby; }));
    frame();
    EXPECT_EQ(Civ::load(kept(BO))->craftSeq == seen, c.taken) << c.what;
  }
}

// A guest's civilization comes before each of its answers to other players.
TEST_F(VersusTest, QuickAnswersHoldNothingUp) {
  join();
  const Net::PeerPtr peer = hostNet->peers.front();
  peer->allowNearby = false;
  // Six states in a row, then the flag as a receipt for them all. If the host paused after each
  // one, the flag would come too late for the shorter limit given to await.
  for (int i = 0; i < 6; ++i) guestNet->send("VS_STATE", guest->civ().save());
  guestNet->send("VS_NEARBY", "1");
  EXPECT_TRUE(Net::await([&] { return peer->allowNearby; }, 2500));
}

TEST(VersusPlayers, HaveColoursByToken) {
  VsProfile host;
  host.token = VsProfile::HOST;
  EXPECT_EQ(host.color(), 0xFF5468F7u);
  EXPECT_TRUE(VsGame::validToken(BO));
  // The word HOST must be refused, since the stored alliances use it for the host. Upper-case
  // letters and a leading space are refused too, though the rest has the right form.
  for (const std::string_view token :
       {"HOST", "", "AAAAAAAA-2222-3333-4444-555555555555", " 11111111-2222-3333-4444-555555555555"})
    EXPECT_FALSE(VsGame::validToken(token)) << token;
}

}  // namespace

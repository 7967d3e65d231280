/*
 * Checks what happens to the game in play when another world, the sandbox or a saved slot is
 * opened over it. A recording session stands in for a shared game, and the tests read from its
 * list what the view told it and when it was left. Other tests let one Run close and a later one
 * open the same home, to see which state was kept.
 */
#include "sandbox/game_fixture.h"

namespace {

struct Guest : NoSession {
  explicit Guest(std::vector<std::string>& told) : told(told) {}
  bool ownsGalaxy() const override { return false; }
  void systemEntered(int system) override { told.push_back("entered " + std::to_string(system)); }
  void sendEvent(std::string_view payload) override { told.emplace_back(payload); }
  void leave() override { told.emplace_back("left"); }

  // The list belongs to the test, which can still read it after the view has dropped the session.
  std::vector<std::string>& told;
};

Game joined(int64_t seed) {
  Game game;
  game.galaxy = std::make_shared<Galaxy>("Far", seed, 0, 100, 30, 1);
  // The pointer goes into the shared galaxy, not into the Game, so it stays valid when the Game is
  // returned or moved.
  game.currentSystem = &game.galaxy->systems[3];
  game.joinedWorld = true;
  return game;
}

}  // namespace

TEST_F(GameTest, AJoinedWorldKeepsItsSessionAndSavesTheGameBeforeIt) {
  Run run(home);
  SimView& v = run.view;
  run.newGalaxy();
  const int slot = v.game.slotId;
  // This is set in memory only, so finding it again below proves that opening the joined world
  // saved the game first.
  v.game.galTime = 1234;
  std::vector<std::string> told;
  v.session = std::make_shared<Guest>(told);

  ASSERT_TRUE(v.openWorld(joined(9)));
  EXPECT_EQ(v.game.currentSystem->index, 3);
  // A single entry means that the session was not left while the world opened.
  EXPECT_EQ(told, std::vector<std::string>{"entered 3"});

  ASSERT_TRUE(v.openSlot(slot));
  EXPECT_EQ(told.back(), "left");
  EXPECT_TRUE(v.session->ownsGalaxy());
  EXPECT_EQ(v.game.galTime, 1234);
}

TEST_F(GameTest, TheSandboxStaysAsItWasLeftAndNoGameThatIsBeingJoinedReplacesIt) {
  Run run(home);
  SimView& v = run.view;
  v.openSandbox();
  v.scene.bodies.pop_back();
  v.sceneEdited = true;
  const size_t left = v.scene.bodies.size();
  const int64_t serial = v.game.serial;  // whoever looks for a game gives up when it changes
  std::vector<std::string> told;
  v.session = std::make_shared<Guest>(told);
  v.openTitleMenu();
  v.openSandbox();
  EXPECT_EQ(told, std::vector<std::string>{"left"});
  EXPECT_NE(v.game.serial, serial);
  EXPECT_EQ(v.scene.bodies.size(), left);

  v.game.galTime = 1234;
  v.openTitleMenu();
  run.newGalaxy();
  ASSERT_TRUE(v.game.galaxy);
  v.openTitleMenu();
  v.openSandbox();
  EXPECT_EQ(v.scene.bodies.size(), left);
  EXPECT_EQ(v.game.galTime, 1234);

  v.scene.bodies.pop_back();
  v.openTitleMenu();
  // The sandbox must survive this with its latest change, one body fewer than before.
  v.deleteAllSaves();  // it is none of them
  v.openSandbox();
  EXPECT_EQ(v.scene.bodies.size(), left - 1);
}

TEST_F(GameTest, TheSandboxOutlivesTheProgram) {
  size_t left = 0;
  {
    Run run(home);
    run.view.openSandbox();
    run.view.scene.bodies.pop_back();
    run.view.sceneEdited = true;
    left = run.view.scene.bodies.size();
    run.view.onClose();
  }
  Run run(home);
  run.view.openSandbox();
  EXPECT_EQ(run.view.scene.bodies.size(), left);
}

TEST_F(GameTest, ASecondCopyThatOnlyWatchesKeepsTheSandboxOfTheFirst) {
  size_t left = 0;
  {
    auto first = std::make_unique<Run>(home);
    Run second(home);
    // Both copies hold the sandbox before the first one changes it. The second closes last, so if
    // it wrote its unchanged scene, the missing body would be back.
    for (Run* run : {first.get(), &second}) run->view.openSandbox();
    first->view.scene.bodies.pop_back();
    first->view.sceneEdited = true;
    left = first->view.scene.bodies.size();
    first->view.onClose();
    first.reset();
    second.view.onClose();
  }
  Run run(home);
  run.view.openSandbox();
  EXPECT_EQ(run.view.scene.bodies.size(), left);
}

TEST_F(GameTest, WhatAnEventSetsOffIsntSentAgain) {
  std::vector<std::string> told;
  const auto session = std::make_shared<Guest>(told);
  session->shared("flare");
  {
    // While this scope lives, what is shared through the session is not sent; after the brace
    // sending works again, so only "news" is missing.
    const EventScope whole(session);
    session->shared("news");
  }
  session->shared("nova");
  EXPECT_EQ(told, (std::vector<std::string>{"flare", "nova"}));
}

TEST_F(GameTest, LookingIntoAnotherSystemLeavesTheShownOneAlone) {
  Run run(home);
  SimView& v = run.view;
  run.newGalaxy();
  // This is a copy of the generator. If building the other system drew from the scene's own one,
  // the next numbers of the two would differ.
  Random before = v.scene.rng;
  const size_t shown = v.scene.bodies.size();
  Galaxy::StarSys& other = v.game.galaxy->systems[5];
  const auto first = v.systemBodies(other), second = v.systemBodies(other);
  EXPECT_EQ(v.scene.bodies.size(), shown);
  EXPECT_EQ(v.scene.rng.nextLong(), before.nextLong());
  ASSERT_EQ(first.size(), second.size());
  for (size_t i = 0; i < first.size(); ++i) {
    EXPECT_EQ(first[i]->x, second[i]->x) << first[i]->name;
    EXPECT_EQ(first[i]->seed, second[i]->seed) << first[i]->name;
  }
}

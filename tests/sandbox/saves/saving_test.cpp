/*
 * Checks that games come back from the store as they were left, that slots are numbered, limited
 * and deleted correctly, and that damaged or newer texts do no harm. Most tests change a game in
 * one Run, close it and continue in another on the same home; the store is also edited directly to
 * imitate old, cut or foreign texts. The plain tests below them feed single lines to the parsers
 * of bodies and snapshots.
 */
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <thread>

#include "sandbox/game_fixture.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/saves/stored_systems.h"
#include "world/random.h"

static constexpr std::chrono::milliseconds TIME_TO_READ{350};  // the question before a deletion

TEST_F(GameTest, AGameContinuesWhereItWasLeft) {
  std::string place, date;
  double zoom, x, time;
  size_t bodies;
  int speed;
  {
    Run run(home);
    run.newGalaxy();
    SimView& v = run.view;
    run.steps(20);
    Galaxy::StarSys& other = v.game.galaxy->systems[7];
    run.travel(other);
    v.scene.orbiter(v.scene.anchorBody(), "Handmade", 0xFF336699, false, 200, 3, v.scene.rng);
    v.sceneEdited = true;
    v.onUi(Cmd::FASTER);
    v.zoomAt(1.2, 700, 300);
    run.steps(30);
    place = v.sceneName, zoom = v.camera.zoom, x = v.camera.camX, time = v.game.galTime;
    bodies = v.scene.bodies.size(), speed = v.speedIndex;
    v.onClose();
  }
  Run run(home);
  SimView& v = run.view;
  v.command(Cmd::CONTINUE);
  EXPECT_EQ(v.screens.top().name(), "system");
  EXPECT_EQ(v.sceneName, place);
  EXPECT_EQ(v.game.currentSystem->index, 7);
  // Zoom, camera and time are compared exactly, so the text must hold enough digits to give back
  // the same double.
  EXPECT_EQ(v.camera.zoom, zoom);
  EXPECT_EQ(v.camera.camX, x);
  EXPECT_EQ(v.game.galTime, time);
  EXPECT_EQ(v.scene.bodies.size(), bodies);
  EXPECT_EQ(v.speedIndex, speed);
  EXPECT_EQ(std::ranges::count(v.game.galaxy->systems, true, &Galaxy::StarSys::charted), 2);
  const auto handmade = std::ranges::find(v.scene.bodies, "Handmade", [](const auto& b) { return b->name; });
  // This has to stop the test, because the iterator is dereferenced next.
  ASSERT_NE(handmade, v.scene.bodies.end());
  EXPECT_EQ((*handmade)->color, 0xFF336699u);
}

TEST_F(GameTest, AUniqueSystemContinuesAsItself) {
  std::string name;
  {
    Run run(home);
    run.newGalaxy(50);
    run.view.openGalaxy();
    run.view.command(Cmd::MAP_SCENE + 4);
    name = run.view.sceneName;
    run.view.onClose();
  }
  Run run(home);
  run.view.command(Cmd::CONTINUE);
  EXPECT_EQ(run.view.sceneName, name);
  run.view.onUi(Cmd::RESET);
  run.view.onUi(Cmd::RESET);
  EXPECT_EQ(run.view.sceneName, name);
}

TEST_F(GameTest, AChangedSystemIsKeptAndAnUntouchedOneIsBuiltAnew) {
  Run run(home);
  run.newGalaxy();
  SimView& v = run.view;
  auto& systems = v.game.galaxy->systems;
  // The system must be ordinary and have several planets, so that nothing but the actions below
  // can be a reason to store it.
  const auto plain = std::ranges::find_if(
      systems, [](const auto& s) { return s.extras.empty() && s.special < 0 && s.planets.size() > 1; });
  ASSERT_NE(plain, systems.end());
  run.travel(*plain);
  v.pickTool(ToolId::FLING);
  const double x = v.camera.camX;
  for (const int action : {MotionEvent::DOWN, MotionEvent::MOVE, MotionEvent::UP})
    v.onTouchEvent(MotionEvent::pointer(action, action == MotionEvent::DOWN ? 30 : 90, 300));
  EXPECT_NE(v.camera.camX, x) << "there is nothing to fling, so it moves the view";
  run.travel(systems[0]);
  // Moving the view is no change to the system, so leaving it stores nothing.
  EXPECT_TRUE(plain->storedBodies.empty());

  run.travel(*plain);
  // The edited flag is not set here; the removal alone must be enough for the system to be stored
  // on leaving.
  v.scene.removeBody(v.scene.bodies.size() - 1);
  const size_t left = v.scene.bodies.size();
  run.travel(systems[0]);
  EXPECT_FALSE(plain->storedBodies.empty());
  run.travel(*plain);
  EXPECT_EQ(v.scene.bodies.size(), left);

  // An emptied system has no bodies to write, yet it must not be taken for one that was never
  // stored, or it would be built anew.
  v.scene.bodies.clear();
  run.travel(systems[0]);
  run.travel(*plain);
  EXPECT_TRUE(v.scene.bodies.empty()) << "what was destroyed doesn't come back";
}

TEST_F(GameTest, TheTwelveNewestGalaxiesAreKeptAndNumbersNeverComeBack) {
  Run run(home);
  for (int i = 0; i < 13; ++i) {
    run.newGalaxy(50);
    run.view.openTitleMenu();
  }
  EXPECT_EQ(run.view.saves.slots.size(), SaveSlots::MOST);
  // Thirteen games were made for twelve places, so the first lost its slot, and its text must be
  // gone as well.
  EXPECT_EQ(run.view.saves.byId(1), nullptr);
  EXPECT_FALSE(run.store().contains("state.1"));
  // Without the counter the next number has to follow from the slots that are left: 2 to 13 are in
  // use, so 14 comes next.
  run.store().edit().remove("nextSlot").commit();
  run.newGalaxy(50);
  EXPECT_EQ(run.view.game.slotId, 14);
}

TEST_F(GameTest, ASecondCopyDeletesNothingWhenItTakesOver) {
  // If the first copy saved again after the second opened the slot, the second must save into a
  // slot of its own; otherwise it keeps the old one.
  for (const bool firstPlaysOn : {false, true}) {
    std::filesystem::remove_all(home);
    auto first = std::make_unique<Run>(home);
    for (size_t i = 0; i < SaveSlots::MOST; ++i) {
      first->newGalaxy(50);
      first->view.openTitleMenu();
    }
    // The second copy reads the store from disk, so what the first has saved must be written out
    // by now.
    first->context.flush();
    const int last = first->view.game.slotId;
    Run second(home);
    ASSERT_TRUE(second.view.openSlot(last));
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // saves are told apart by their time
    if (firstPlaysOn) first->view.saveGame();
    first = nullptr;
    EXPECT_TRUE(second.view.saveGame());
    EXPECT_EQ(second.view.game.slotId == last, !firstPlaysOn);
    // The flag counts as 0 or 1. A thirteenth slot may stand here, since taking over must not push
    // out another game.
    EXPECT_EQ(second.view.saves.slots.size(), SaveSlots::MOST + firstPlaysOn);
  }
}

TEST_F(GameTest, DeletingASlotLeavesNothingOfIt) {
  Run run(home);
  run.newGalaxy(50);
  run.view.sceneEdited = true;
  run.view.openTitleMenu();
  // A leftover key under an older kind of name also ends in the slot's number and has to go with
  // the rest.
  run.store().edit().putString("civ.backup.v14.1", "old").commit();
  run.view.command(Cmd::SAVED_GALAXIES);
  run.view.command(Cmd::DELETE_SLOT);
  EXPECT_EQ(run.view.saves.slots.size(), 1u) << "the first tap only asks";
  std::this_thread::sleep_for(TIME_TO_READ);
  run.view.command(Cmd::DELETE_SLOT);
  EXPECT_TRUE(run.view.saves.slots.empty());
  for (const auto& key : run.store().keys()) {
    EXPECT_FALSE(key.ends_with(".1") && !key.starts_with("opt.")) << key;
  }
  // Closing normally saves the game, which must not happen for one whose slot was just deleted.
  run.view.onClose();
  EXPECT_TRUE(run.view.saves.slots.empty()) << "it came back";
}

TEST_F(GameTest, AGalaxyInPlayOutlivesTheDeletionOfAllSaves) {
  Run run(home);
  run.newGalaxy(50);
  run.view.openGamePauseMenu();
  run.view.command(Cmd::PAUSE_ACTION + 2);
  ASSERT_EQ(run.view.screens.top().name(), "options");
  run.view.command(Cmd::DELETE_ALL_SAVES);
  std::this_thread::sleep_for(TIME_TO_READ);
  run.view.command(Cmd::DELETE_ALL_SAVES);
  EXPECT_TRUE(run.view.saves.slots.empty());
  // Here the game is still being played, so closing saves it again and exactly one slot returns.
  run.view.onClose();
  EXPECT_EQ(run.view.saves.slots.size(), 1u);
}

// Each text of a save, cut or altered somewhere: the game opens or is refused, and never falls over.
TEST_F(GameTest, DamagedSavesOpenOrAreRefused) {
  {
    Run run(home);
    run.newGalaxy(60);
    run.view.sceneEdited = true;
    run.view.scene.bodies.back()->vx += 4000;
    run.steps(60);
    run.view.onClose();
  }
  // The fixed seed repeats the same 150 damages in each run of the test.
  Random rng(5);
  const char NASTY[] = {'\t', '\n', '-', '9', 'N', '.', 'e', '\xFF', '|', ','};
  for (int i = 0; i < 150; ++i) {
    Run run(home);
    std::vector<std::string> keys = run.store().keys();
    // Options are no part of a save, so they are left whole.
    std::erase_if(keys, [](const std::string& k) { return k.starts_with("opt."); });
    const std::string key = keys[size_t(rng.nextInt(int(keys.size())))];
    std::string text = run.store().getString(key);
    const std::string whole = text;
    if (text.empty()) continue;
    const size_t at = size_t(rng.nextInt(int(text.size())));
    // Every third text is cut at a random place. In the others up to three characters give way to
    // one to five copies of a single awkward one.
    if (i % 3 == 0)
      text.resize(at);
    else
      text.replace(at, size_t(rng.nextInt(4)),
                   std::string(size_t(1 + rng.nextInt(5)), NASTY[rng.nextInt(10)]));
    run.store().edit().putString(key, text).commit();
    run.view.saves.refresh(run.store());
    run.view.openSlot(1);
    run.steps(2);
    EXPECT_TRUE(std::isfinite(run.view.camera.zoom));
    run.view.game = {};  // so that closing doesn't save it
    // The whole text goes back, so that the next round starts from it and damages one text alone.
    run.store().edit().putString(key, whole).commit();
  }
}

TEST(BodyLine, ReadsBackWhatItWrote) {
  // A tab separates the fields of a line, so the one in this name must not be written as it is; it
  // returns as a space.
  Body body("A\tname", 0xFF102030, false, 1e7, -0.0005, 3, -4, 12.5);
  body.setType(7);
  body.ringed = body.magnetar = true;
  body.density = 0.7;
  body.feedGlow = 1.25f;
  // The radius follows from the density set above and must be brought up to date before it is
  // compared.
  body.updateRadius();
  const BodyPtr read = parseBodyLine(bodyLine(body));
  ASSERT_TRUE(read);
  EXPECT_EQ(read->name, "A name");
  EXPECT_EQ(read->color, body.color);
  EXPECT_EQ(read->x, 1e7);
  EXPECT_EQ(read->y, -0.0005);
  EXPECT_EQ(read->type, 7);
  EXPECT_TRUE(read->ringed && read->magnetar && !read->hybrid);
  EXPECT_EQ(read->seed, body.seed);
  EXPECT_EQ(read->radius, body.radius);
  EXPECT_EQ(read->feedGlow, 1.25f);
}

TEST(BodyLine, RefusesWhatNoBodyIs) {
  const std::string good = "x\t0.0\t0.0\t0.0\t0.0\t1.0\t-1\t0\t0\t0\t0.5\t7";
  EXPECT_TRUE(parseBodyLine(good));
  // In order: no text, too few fields, a coordinate that is no number, a negative mass, 11 in the
  // ninth field, a word where a number belongs, and a mass too large for a double. The last five
  // differ from the good line in one field only.
  for (const char* bad :
       {"", "x\t1\t2", "x\tNaN\t0\t0\t0\t1\t-1\t0\t0\t0\t0.5\t7", "x\t0\t0\t0\t0\t-1\t-1\t0\t0\t0\t0.5\t7",
        "x\t0\t0\t0\t0\t1\t-1\t0\t11\t0\t0.5\t7", "x\t0\t0\t0\t0\t1\t-1\tflags\t0\t0\t0.5\t7",
        "x\t0\t0\t0\t0\t1e999\t-1\t0\t0\t0\t0.5\t7"}) {
    EXPECT_FALSE(parseBodyLine(bad)) << bad;
  }
}

TEST(Snapshot, NothingChangesUnlessTheHeaderReads) {
  const std::string body = "x\t0.0\t0.0\t0.0\t0.0\t1.0\t-1\t0\t0\t0\t0.5\t7\n";
  EXPECT_TRUE(parseSnapshot("v1\t0.0\t0.0\t0.0\t1.0\tHere\t6\t1.0\n" + body));
  EXPECT_TRUE(parseSnapshot("v1\t0.0\t0\t0\t1\tHere\t6\n" + body)) << "older texts have no speed";
  EXPECT_FALSE(parseSnapshot("v1\t0.0\tNaN\t0.0\t1.0\tHere\t6\t1.0\n" + body));
  EXPECT_FALSE(parseSnapshot("v1\t0.0\t0.0\n" + body));
  // The header is fine here, but one unreadable body line is enough to refuse the whole text.
  EXPECT_FALSE(parseSnapshot("v1\t0.0\t0.0\t0.0\t1.0\tHere\t6\t1.0\nnobody\n"));
  // Seven fields are accepted above; this text is refused because it ends with the header, without
  // a line break or a body.
  EXPECT_FALSE(parseSnapshot("v1\t0.0\t0.0\t0.0\t1.0\tHere\t6"));
}

TEST_F(GameTest, ANewerSaveIsRefusedAndADamagedOneOpensWithItsOldTextKept) {
  struct Case {
    const char *key, *from, *to;
    bool newer;
  };
  // The first three raise a version mark and must be refused. The fourth changes nothing and
  // serves as a comparison; the last adds an unreadable line to the bodies.
  const Case cases[] = {
      {"gstate.1", "g1\t", "g2\t", true},          {"guide.1", "G1\n", "G2\n", true},
      {"state.1", "v1\t", "v2\t", true},           {"state.1", "", "", false},
      {"state.1", "\n", "\nhalf a body\n", false},
  };
  {
    Run run(home);
    run.newGalaxy(50);
    run.view.openTitleMenu();
    run.store().edit().remove("slots").commit();  // it is found all the same
  }
  for (const Case& c : cases) {
    Run run(home);
    const std::string whole = run.store().getString(c.key);
    std::string text = whole;
    // An empty search text is found at the very end, where replacing nothing by nothing leaves the
    // save as it was.
    if (const size_t at = text.rfind(c.from); at != text.npos) text.replace(at, std::strlen(c.from), c.to);
    run.store().edit().putString(c.key, text).commit();
    run.view.saves.refresh(run.store());
    EXPECT_EQ(run.view.openSlot(1), !c.newer) << c.key << c.to;
    EXPECT_EQ(run.store().getString(c.key), text);
    // Only the last case leaves a copy of the old text: newer saves are refused without one, and
    // the unaltered save needs none.
    EXPECT_EQ(run.store().contains("damaged.state.1"), !c.newer && text != whole);
    run.store().edit().putString(c.key, whole).remove("damaged.state.1").commit();
  }
}

// The whole way of an input: from its record to what the game does.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>

#include "civ/view/commands.h"
#include "civ/view/pages/pages.h"
#include "platform/host.h"
#include "platform/input.h"
#include "shell/console_main.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"

namespace {

// Lets every frame go ahead and drops what was drawn, so the game runs without a display.
struct Frames : GameHost {
  bool next() override { return true; }
  void finished(FrameListPtr) override {}
};

// Feeds input records to a whole console, one frame at a time, and then looks at the state of its
// view. Time moves only by frames, which makes delays and repeats exact.
class PlayingTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    hostHomeDir(std::filesystem::path(testing::TempDir()) / "playing_test");
    // This clock stands still; the uptime is a separate one that frame() moves on.
    hostFreezeClock(1'700'000'000'000);
    hostUse(frames, {1280, 720});
  }
  static void TearDownTestSuite() { hostRunClock(); }
  PlayingTest() {
    // An earlier test may have saved others.
    for (const auto of : {Controls::KEYS, Controls::PAD}) view.controls.reset(of);
    view.controls.symbols.clear();
    // Being connected is not being used: until the pad is touched, the keys remain the device in
    // use.
    frame({{InputEvent::PAD_CONNECTED, PAD_ID, 4}});
  }

  void frame(std::initializer_list<InputEvent> events = {}) {
    // Sixty frames make a second of 1,000,000,000 units. Multiplying the whole frame number before
    // dividing keeps rounding from adding up. The time is set before the events are pushed, so
    // they belong to this frame.
    hostSetUptime(++frameNumber * 1'000'000'000 / 60);
    for (const InputEvent& event : events) kx_iq_push(event);
    console.frame();
  }
  void wait(int frames) {
    while (frames-- > 0) frame();
  }
  void hold(int button) { frame({{InputEvent::BUTTON, PAD_ID, button, 1}}); }
  void let(int button) { frame({{InputEvent::BUTTON, PAD_ID, button, 0}}); }
  // Takes three frames: one for the press, one for the release and one more for what follows from
  // them.
  void tap(int button) { hold(button), let(button), frame(); }
  void axis(int number, float value) { frame({{InputEvent::AXIS, PAD_ID, number, value}}); }
  // Repeats is 0 for a fresh press and above 0 for those that come while the key is held.
  void key(int code, bool down, int repeats = 0) {
    frame({{InputEvent::KEY, repeats, code, down ? 1.f : 0.f}});
  }
  // The two halves of a click come at the same point but in frames of their own.
  void click(float x, float y) {
    frame({{InputEvent::POINTER, 0, 0, x, y}});
    frame({{InputEvent::POINTER, 0, 1, x, y}});
  }
  void openSandbox() {
    view.openSandbox();
    wait(2);
  }
  void foundCivilization() {
    view.newGalaxy.stars = 50;
    view.openTitleMenu();
    view.command(Cmd::NEW_GALAXY);
    view.command(Cmd::CREATE_GALAXY);
    wait(2);
  }
  void openKeyMap() {
    view.command(Cmd::OPTIONS);
    view.command(Cmd::KEY_MAP);
    wait(2);
  }

  static constexpr int PAD_ID = 3;
  // Static because SetUpTestSuite hands it to the host before there is a fixture object.
  static inline Frames frames;
  // Runs on from test to test; starting again at 0 would turn the uptime back.
  static inline int64_t frameNumber = 0;
  ConsoleMain console{std::make_unique<CredentialStore>()};
  // Refers into the console, which therefore has to be declared before it.
  SimView& view = console.view;
};

TEST_F(PlayingTest, TheDeviceUsedLastDecides) {
  const auto pad = [this] { return view.controls.device == Controls::PAD; };
  axis(0, 0.3f);  // lies there and drifts
  EXPECT_FALSE(pad());
  // The stick counts from somewhere between 0.3 and 0.5, so a worn one can't take over from the
  // keys.
  axis(0, 0.5f);
  EXPECT_TRUE(pad());
  EXPECT_FALSE(kx_input_pointer_shown());
  // It scrolls by nothing, but even so it takes over from the pad and brings the pointer back.
  frame({{InputEvent::SCROLL, 0, 0, 5, 5}});  // the mouse moves
  EXPECT_FALSE(pad());
  EXPECT_TRUE(kx_input_pointer_shown());
  tap(Pad::DOWN);
  EXPECT_TRUE(pad());
  EXPECT_EQ(view.controls.family(), "ps5");
  key(62, true);
  EXPECT_FALSE(pad());
}

TEST_F(PlayingTest, AHeldDirectionRepeats) {
  view.command(Cmd::OPTIONS);
  frame();
  tap(Pad::DOWN);
  tap(Pad::UP);  // back onto the first volume
  view.options.volMaster = 1;
  frame();
  hold(Pad::LEFT);
  // One step takes a twentieth off the volume: 0.85 gives 3. Rounding hides the error of repeated
  // subtraction.
  const auto steps = [this] { return int(std::lround((1 - view.options.volMaster) * 20)); };
  std::string taken;
  // The press had its own frame, so round i reads the volume i - 1 frames after it. The first 2 is
  // read in round 24, after 23 frames or 383 ms; the first 3 in round 31, after 500 ms; the 4 in
  // round 39, after 633 ms. Each is the first frame at or past its time.
  for (int i = 1; i <= 39; ++i) {
    taken += std::to_string(steps());
    frame();
  }
  // At 0, 380, 500 and 620 ms.
  EXPECT_EQ(taken, std::string(23, '1') + std::string(7, '2') + std::string(8, '3') + "4");
}

TEST_F(PlayingTest, ThePadAloneBindsClearsAndLeaves) {
  openKeyMap();
  tap(Pad::DOWN);  // takes over; the page turns to the pad's buttons
  tap(Pad::A);
  // The page now waits for a button, and this is the act that will get it.
  const Controls::Act act = view.keyMap.asking();
  ASSERT_NE(act, Controls::NO_ACT);
  // While the page asks, the button is taken as the answer.
  tap(Pad::P1);
  EXPECT_EQ(view.controls.padAct(Controls::MENUS, Pad::P1), act);
  // The same row is still chosen, so this clears what was just bound.
  tap(Pad::X);
  EXPECT_EQ(view.controls.padAct(Controls::MENUS, Pad::P1), Controls::NO_ACT);
  tap(Pad::B);
  EXPECT_EQ(view.screens.top().name(), "options");
}

TEST_F(PlayingTest, ATriggerIsPressedOnce) {
  openSandbox();
  view.controls.assign(Controls::PAUSE, 1, Pad::LT, Controls::PAD);
  constexpr int LEFT_TRIGGER = 4;
  // Each press toggles the pause. Pressing needs more than 0.45, but letting go needs less than
  // 0.4: the dip to 0.4 and back to 0.6 is still the first press, while the dip to 0.3 ends it and
  // the next 0.6 unpauses. With a single limit a trembling finger would toggle again and again.
  const std::pair<float, bool> pulls[] = {{0.45f, false}, {0.6f, true}, {0.4f, true},
                                          {0.6f, true},   {0.3f, true}, {0.6f, false}};
  for (const auto& [pull, paused] : pulls) {
    axis(LEFT_TRIGGER, pull);
    EXPECT_EQ(view.paused, paused) << pull;
  }
}

TEST_F(PlayingTest, TheStickDragsWhatAToolHolds) {
  openSandbox();
  constexpr int WELL = 6;
  view.setMode(WELL);
  hold(Pad::A);
  ASSERT_TRUE(view.scene.well.on);
  const double x = view.scene.well.x, camera = view.camera.camX;
  axis(0, 1);
  wait(10);
  // Ten pixels on the screen, turned into world units by the zoom.
  EXPECT_GT(view.scene.well.x, x + 10 / view.camera.zoom);
  EXPECT_EQ(view.camera.camX, camera);
  // The stick stays at its end, so from here the same push moves the camera instead of the well.
  let(Pad::A);
  EXPECT_FALSE(view.scene.well.on);
  wait(10);
  EXPECT_GT(view.camera.camX, camera);  // with nothing held it pans
}

TEST_F(PlayingTest, ASandboxToolHarmsNoCivilization) {
  openSandbox();
  constexpr int SUPERNOVA = 10;
  // Chosen before the civilization is founded, so that the click further down would set it off if
  // the choice still counted there.
  view.setMode(SUPERNOVA);
  foundCivilization();
  const BodyPtr star = view.scene.heaviest();
  ASSERT_TRUE(star && star->isStar);
  const double mass = star->mass;
  click(200, 400);
  wait(2);
  EXPECT_EQ(star->mass, mass);
}

TEST_F(PlayingTest, TheViewStaysBesideItsWorldWhileThePadPansAndAims) {
  foundCivilization();
  const BodyPtr home = view.selected;
  ASSERT_TRUE(home);
  // The world is kept in home, since the selection that led to it is dropped here.
  view.selected = nullptr;
  tap(Pad::UP);
  const auto away = [&] {
    // The distance in the world times the zoom gives pixels on the screen, whatever the zoom is.
    return std::hypot(view.camera.camX - home->x, view.camera.camY - home->y) * view.camera.zoom;
  };
  axis(0, 1);
  wait(5);
  axis(0, 0);
  const double panned = away();
  wait(100);
  // Without this, a view that had never moved would pass the next check too.
  EXPECT_GT(panned, 1);
  // For 100 frames the stick is at rest, and the view must neither drift away nor slide back by
  // more than two pixels.
  EXPECT_NEAR(away(), panned, 2);
  view.civView->onUi(Cmd::LAUNCH_AIM);
  wait(100);
  view.civView->onUi(Cmd::AIM_CANCEL);
  wait(5);
  EXPECT_LT(away(), 5) << "aiming has brought it back to the middle";
}

TEST_F(PlayingTest, ThePadReachesTheFarEndOfTheAtlas) {
  foundCivilization();
  view.command(Cmd::OPEN_RESEARCH);
  wait(2);
  Civ& civ = *view.game.civ;
  TechTreeMap& atlas = console.civilization.pages->atlas;
  // How far the selected technology lies from the centre on the screen, or 0 if none is selected
  // or it isn't among the targets.
  const auto fromCentre = [&atlas] {
    const auto all = atlas.targets();  // the last is the centre
    const auto at = std::ranges::find(all, Cmd::ATLAS_TECH + atlas.selected, &TechTreeMap::Target::id);
    return at == all.end() ? 0 : std::hypot(at->x - all.back().x, at->y - all.back().y);
  };
  // Goes one to the right and selects, until the selection lies a screen's width from the centre.
  // The limit of 40 ends the loop if the pad gets stuck on the way; the checks below then fail.
  for (int i = 0; i < 40 && fromCentre() < float(view.width); ++i) tap(Pad::RIGHT), tap(Pad::A);
  const int tech = atlas.selected;
  ASSERT_GE(tech, 0);
  EXPECT_GT(fromCentre(), float(view.width));

  // The first step back drops the selection but leaves the page open.
  tap(Pad::B);
  EXPECT_EQ(atlas.selected, -1);
  EXPECT_EQ(view.screens.top().name(), "Research");
  // Only this technology is left to research and there is plenty to pay with, so nothing but the
  // way of choosing it decides whether it gets a slot.
  civ.researched.fill(true);
  civ.researched[size_t(tech)] = false;
  civ.res.fill(1e9);
  // The first press merely selects it again; a negative slot means that it isn't being researched.
  tap(Pad::A);
  EXPECT_LT(civ.slotOf(tech), 0);
  tap(Pad::A);  // again: what is selected is meant
  EXPECT_GE(civ.slotOf(tech), 0);

  // The gap between two targets grows with the zoom of the atlas. It may be negative, hence the
  // absolute values below.
  const float near = atlas.targets()[1].x - atlas.targets()[0].x;
  axis(5, 1);  // the right trigger
  wait(10);
  EXPECT_GT(std::fabs(atlas.targets()[1].x - atlas.targets()[0].x), 1.05f * std::fabs(near));
}

TEST_F(PlayingTest, KeysMoveTheAtlas) {
  foundCivilization();
  view.command(Cmd::OPEN_RESEARCH);
  wait(2);
  const TechTreeMap& atlas = console.civilization.pages->atlas;
  const auto apart = [&atlas] { return std::fabs(atlas.targets()[1].x - atlas.targets()[0].x); };
  const float x = atlas.targets()[0].x, span = apart();
  const double zoom = view.camera.zoom;
  constexpr int D = 32, PLUS = 81;
  key(D, true);
  wait(10);
  key(D, false);
  // Looking to the right moves what is drawn to the left.
  EXPECT_LT(atlas.targets()[0].x, x - 50);
  key(PLUS, true);
  frame();
  // One press enlarges the map by one step, a factor of 1.15.
  EXPECT_NEAR(apart() / span, 1.15f, 0.01f);
  EXPECT_EQ(view.camera.zoom, zoom);  // of the system behind it
}

TEST_F(PlayingTest, WhatACivilizationHasOpenIsLeftWithIt) {
  // Each of these puts something of the civilization on top of the system. Leaving by way of the
  // title must take it away, or the sandbox would open beneath it.
  for (const int opens : {Cmd::OPEN_SUPPLY, Cmd::SHIP_DESIGNS, Cmd::LAUNCH_AIM}) {
    foundCivilization();
    view.civView->onUi(opens);
    wait(2);
    ASSERT_NE(view.screens.top().name(), "system") << opens;
    view.openTitleMenu();
    openSandbox();
    EXPECT_EQ(view.screens.top().name(), "system") << opens;
    // Nothing is checked afterwards: the click only has to get through a sandbox that has no
    // civilization.
    click(640, 360);
  }
}

TEST_F(PlayingTest, BackLeavesOneThingAtATime) {
  openSandbox();
  view.selected = view.scene.bodies[3];
  wait(2);
  tap(Pad::DOWN);  // a button has the focus now
  // Three presses undo one thing each at most: the first gives up the focus, the second the
  // selection, and the third finds nothing and must not open the pause menu.
  tap(Pad::B);
  EXPECT_TRUE(view.selected);
  tap(Pad::B);
  EXPECT_FALSE(view.selected);
  tap(Pad::B);
  EXPECT_NE(view.screens.top().name(), "pause");
  // This button both opens and closes the pause menu.
  tap(Pad::MENU);
  EXPECT_EQ(view.screens.top().name(), "pause");
  tap(Pad::MENU);
  EXPECT_NE(view.screens.top().name(), "pause");
}

TEST_F(PlayingTest, BackDropsTheAimBeforeTheLaunch) {
  foundCivilization();
  view.selected = nullptr;
  view.command(Cmd::LAUNCH_AIM);
  axis(0, 1);
  wait(2);
  ASSERT_TRUE(view.civView->aiming());
  // The stick is still at its end, so the aim must not start anew in the frames that follow. Only
  // the next press leaves the aiming screen.
  tap(Pad::B);
  wait(2);
  EXPECT_FALSE(view.civView->aiming()) << "though the stick is still held";
  EXPECT_EQ(view.screens.top().name(), "aim");
  tap(Pad::B);
  EXPECT_EQ(view.screens.top().name(), "system");
}

TEST_F(PlayingTest, TheStickAimsTheLaunchThatAClickBegan) {
  foundCivilization();
  view.selected = nullptr;
  view.command(Cmd::LAUNCH_AIM);
  axis(0, 0.6f);
  wait(2);
  tap(Pad::B), tap(Pad::B);  // drops this aim, and ends aiming
  // The stick is let go while nothing is being aimed. That has to be noticed even so, or the stick
  // would still count as the one whose aim was dropped when the next launch begins.
  axis(0, 0);
  // Makes the mouse the device in use before the new launch.
  click(640, 700);
  view.command(Cmd::LAUNCH_AIM);
  axis(0, 0.6f);
  wait(2);
  EXPECT_TRUE(view.civView->aiming());
}

TEST_F(PlayingTest, LosingThePadPausesTheGame) {
  openSandbox();
  // This second pad is never used, so losing it must not disturb the game; only the one in use
  // counts.
  frame({{InputEvent::PAD_CONNECTED, 9, 0}});
  tap(Pad::DOWN);
  frame({{InputEvent::PAD_DISCONNECTED, 9}});
  EXPECT_NE(view.screens.top().name(), "pause");
  frame({{InputEvent::PAD_DISCONNECTED, PAD_ID}});
  EXPECT_EQ(view.screens.top().name(), "pause");
  EXPECT_EQ(view.toasts.back().text, "Controller disconnected");
  EXPECT_EQ(view.controls.device, Controls::KEYS);
}

TEST_F(PlayingTest, ThePadTypesOnItsOwnKeyboard) {
  std::string name;
  // Makes the pad the device in use. The stick is still held when the prompt opens, yet typing
  // starts at the first letter.
  axis(1, 1);
  console.editText("Name", "", [&](const std::string& text) { name = text; });
  // Types q, moves on to w, types that, and accepts the text with the menu button.
  for (const int button : {Pad::A, Pad::RIGHT, Pad::A, Pad::MENU}) tap(button);
  EXPECT_EQ(name, "qw");
  EXPECT_NE(view.screens.top().name(), "prompt");
}

TEST_F(PlayingTest, AHeldPanKeyMovesTheView) {
  openSandbox();
  constexpr int D = 32;
  view.camera.follow = true;
  key(D, true);
  EXPECT_FALSE(view.camera.follow);
  // Taken after the frame of the press, so that the next frame alone is measured.
  const double from = view.camera.camX;
  frame();
  // A frame moves the view by 9 pixels times the density; dividing by the zoom turns them into
  // world units.
  EXPECT_NEAR(view.camera.camX - from, 9 * view.density / view.camera.zoom, 1e-6);
  key(Key::ESCAPE, true);
  ASSERT_EQ(view.screens.top().name(), "pause");
  // The key is let go while the menu is open. If that went unnoticed, the view would pan on by
  // itself once the menu closes.
  key(D, false);
  key(Key::ESCAPE, true);
  ASSERT_NE(view.screens.top().name(), "pause");
  const double still = view.camera.camX;
  wait(5);
  EXPECT_EQ(view.camera.camX, still);
}

TEST_F(PlayingTest, KeysAndWheelZoom) {
  openSandbox();
  // Remembers which point of the world lies under column 900, where the wheel is turned.
  const double zoom = view.camera.zoom, x = view.camera.sxToWorld(900);
  frame({{InputEvent::SCROLL, 8000, 0, 900, 300}});  // counts as five steps
  EXPECT_NEAR(view.camera.zoom / zoom, std::pow(1.15, 5), 1e-3);
  // The wheel zooms around the pointer, so the same point is still under it.
  EXPECT_NEAR(view.camera.sxToWorld(900), x, 1e-3);
  const double middle = view.camera.camX;
  // The press and its repeat each take one step back, which leaves 5 - 2 = 3 steps. Keys zoom
  // around the middle of the view.
  key(69, true);
  key(69, true, 1);
  EXPECT_NEAR(view.camera.zoom / zoom, std::pow(1.15, 3), 1e-3);
  EXPECT_NEAR(view.camera.camX, middle, 1e-3);
}

TEST_F(PlayingTest, ShortcutsWaitUntilMenusAreClosed) {
  constexpr int SPACE = 62, F1 = 131;
  key(SPACE, true);
  EXPECT_FALSE(view.paused);
  openSandbox();
  key(SPACE, true);
  // A repeat must not count as a press, or it would end the pause again.
  key(SPACE, true, 1);
  EXPECT_TRUE(view.paused);
  key(F1, true);
  EXPECT_EQ(view.screens.top().name(), "help");
  click(640, 360);
  EXPECT_EQ(view.screens.top().name(), "system");
  // Escape opens the menu even with something selected, whereas the pad's B would drop the
  // selection first.
  view.selected = view.scene.heaviest();
  key(Key::ESCAPE, true);
  EXPECT_EQ(view.screens.top().name(), "pause");
}

}  // namespace

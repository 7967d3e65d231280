/*
 * Checks how key and pad bindings are looked up, reassigned, written as text and found again
 * through the store. Each test starts with a fresh store and the default bindings, changes them
 * through read or assign, and looks at the outcome through the lookups, the written text or the
 * message that assign returns. An empty message means that no other action was affected; otherwise
 * it names the action that lost, swapped or kept an input. Steps within a test build on one
 * another, so their order matters.
 */
#include "ui/controls.h"

#include <gtest/gtest.h>

#include "ui/input_codes.h"
#include "ui/memory_store.h"

namespace {

using C = Controls;

class ControlsTest : public testing::Test {
 protected:
  MemoryStore store;
  Controls controls{store};

  // The result is the normalised form of the text, not an echo: entries that were refused are
  // missing, and actions that lost an input to another one are added.
  std::string reread(std::string_view text, C::Device of) {
    controls.read(text, of);
    return controls.write(of);
  }
  // Each slot ends in a semicolon even when it is empty, so "Esc;;;" means one key in the first of
  // three slots.
  std::string keys(C::Act act) const {
    std::string names;
    for (const int key : controls.row(act, C::KEYS)) names += C::keyName(key) + ";";
    return names;
  }
};

TEST_F(ControlsTest, OneButtonMeansOneThingAtATime) {
  EXPECT_EQ(controls.padAct(C::MENUS, Pad::A), C::CONFIRM);
  EXPECT_EQ(controls.padAct(C::MAP, Pad::A), C::SELECT);
  EXPECT_EQ(controls.padAct(C::FLYING, Pad::A), C::FIRE);
  EXPECT_EQ(controls.padAct(C::MAP, Pad::R3), C::NO_ACT);
  EXPECT_EQ(controls.stickOn(Pad::D_PAD), C::FOCUS);
  EXPECT_EQ(controls.keyAct(58), C::NO_ACT);  // Alt
  EXPECT_EQ(controls.keyAct(70), C::ZOOM_IN);
  // Zero marks an empty slot in a row. If it were looked up like a key, it would match the first
  // action with a free slot.
  EXPECT_EQ(controls.keyAct(0), C::NO_ACT);
}

TEST_F(ControlsTest, OnlyNintendoPadsSwapTheirFaceButtons) {
  controls.padFamily = "switch";
  EXPECT_EQ(controls.swapped(Pad::A), Pad::B);
  EXPECT_EQ(controls.swapped(Pad::Y), Pad::X);
  EXPECT_EQ(controls.swapped(Pad::LB), Pad::LB);
  // Chosen symbols outrank the family the pad reports: padFamily is still "switch" here, yet A
  // stays A.
  controls.symbols = "ps5";
  EXPECT_EQ(controls.swapped(Pad::A), Pad::A);
}

TEST_F(ControlsTest, SavedBindingsReadBack) {
  struct Case {
    C::Device of;
    std::string_view text, kept;
  };
  // Only rows that differ from the defaults are written, hence the empty results. A row has three
  // slots for keys and two for the pad; a fourth key is dropped, and an impossible code such as
  // 9999 leaves its slot empty.
  const Case cases[] = {
      {C::KEYS, "", ""},
      {C::KEYS, "PAUSE=44,0,0;", "PAUSE=44,0,0;DIPLOMACY=0,0,0;"},  // takes P from Diplomacy
      {C::KEYS, "FOLLOW=0,0,0;", "FOLLOW=0,0,0;"},
      {C::KEYS, "FOLLOW= 45 ;", "FOLLOW=45,0,0;"},
      {C::KEYS, "FOLLOW=45,37,49,11;", "FOLLOW=45,37,49;"},
      {C::KEYS, "FOLLOW=45,9999;", "FOLLOW=45,0,0;"},
      {C::KEYS, "BACK=0,0,0;BACK=Esc;=5;x;FLY=45;MOVE=23;", ""},  // needed, no numbers, no such thing
      {C::PAD, "MOVE=1,0;PAN_UP=11,0;", ""},
      {C::PAD, "FOCUS=1,0;", "FOCUS=0,0;"},
      {C::PAD, "ASSIST=1,0;", "FIRE=0,0;ASSIST=1,0;"},  // only what is meant in the same place gives way
  };
  // All cases share one Controls, so read has to start from the defaults again: the PAUSE row of
  // the second case must not turn up in the result of the third.
  for (const Case& c : cases) EXPECT_EQ(reread(c.text, c.of), c.kept) << c.text;
}

TEST_F(ControlsTest, TheNextRunFindsThemAgain) {
  controls.assign(C::FOLLOW, 1, 45, C::KEYS);
  controls.assign(C::HOME, 1, Pad::P1, C::PAD);
  controls.symbols = "steamdeck";
  controls.save();
  const Controls next(store);
  EXPECT_EQ(next.keyAct(45), C::FOLLOW);
  EXPECT_EQ(next.padAct(C::MAP, Pad::P1), C::HOME);
  EXPECT_EQ(next.family(), "steamdeck");
  // An unknown name in the store must not get through: a Controls built from it falls back to
  // "xboxseries".
  store.values["opt.pad.symbols"] = "atari";
  EXPECT_EQ(Controls(store).family(), "xboxseries");
}

// Pause takes Esc and Back gets Space, which Pause held in that slot. Slot 1 of Pause is empty, so
// taking F from Follow gives nothing in return. Moving Esc to slot 1 then swaps it with F inside
// one row, which needs no message.
TEST_F(ControlsTest, AKeyMovesAndLeavesTheOldOneInItsPlace) {
  EXPECT_EQ(controls.assign(C::PAUSE, 0, Key::ESCAPE, C::KEYS), "Swapped with \"Back, close, deselect\"");
  EXPECT_EQ(keys(C::BACK), "Space;Backspace;;");
  EXPECT_EQ(controls.assign(C::PAUSE, 0, Key::ESCAPE, C::KEYS), "");
  EXPECT_EQ(controls.assign(C::PAUSE, 1, 34, C::KEYS), "\"Follow the selected body\" no longer has it");
  EXPECT_EQ(controls.assign(C::PAUSE, 1, Key::ESCAPE, C::KEYS), "");
  EXPECT_EQ(keys(C::PAUSE), "F;Esc;;");
}

// Back starts with Esc and Backspace. Clearing Backspace is fine, but then Esc is its last key and
// can neither be cleared nor taken by Follow. A refusal leaves the row as it was.
TEST_F(ControlsTest, WhatThePlayerNeedsKeepsAnInput) {
  EXPECT_EQ(controls.assign(C::BACK, 1, 0, C::KEYS), "");
  EXPECT_EQ(controls.assign(C::BACK, 0, 0, C::KEYS), "\"Back, close, deselect\" needs at least one key");
  EXPECT_EQ(controls.assign(C::FOLLOW, 1, Key::ESCAPE, C::KEYS),
            "\"Back, close, deselect\" needs that one. Give it another first");
  EXPECT_EQ(keys(C::BACK), "Esc;;;");
  EXPECT_EQ(controls.assign(C::MOVE, 0, 0, C::PAD),
            "\"Move highlight · pan · aim\" needs at least one button");
}

// Pause and Select both count on the map, so they trade A and X. Confirm and Fire use A in other
// places and keep it.
TEST_F(ControlsTest, ButtonsAreSwappedOnlyWhereTheyMeet) {
  EXPECT_EQ(controls.assign(C::PAUSE, 0, Pad::A, C::PAD), "Swapped with \"Select under the marker\"");
  EXPECT_EQ(controls.padAct(C::MAP, Pad::X), C::SELECT);
  EXPECT_EQ(controls.padAct(C::MENUS, Pad::A), C::CONFIRM);
  EXPECT_EQ(controls.padAct(C::FLYING, Pad::A), C::FIRE);
  EXPECT_EQ(controls.assign(C::MOVE, 0, Pad::R_STICK, C::PAD), "Swapped with \"Scroll\"");
}

TEST_F(ControlsTest, TheWholeDPadExcludesItsDirections) {
  const std::string refused =
      "The whole D-pad is used for \"Move between on-screen buttons\". Change that first";
  EXPECT_EQ(controls.assign(C::HOME, 0, Pad::LEFT, C::PAD), refused);
  EXPECT_EQ(controls.assign(C::DEST_NEXT, 1, Pad::UP, C::PAD), "");  // in flight they are free
  // A swap can't bring one in either.
  EXPECT_EQ(controls.assign(C::DEST_PREV, 0, Pad::RB, C::PAD), "\"Faster time\" no longer has it");

  // Taking the whole pad back leaves Confirm, which has nothing else, its directions.
  controls.assign(C::FOCUS, 0, 0, C::PAD);
  controls.assign(C::CONFIRM, 0, Pad::UP, C::PAD);
  controls.assign(C::CONFIRM, 1, Pad::DOWN, C::PAD);
  // Confirm now holds only Up and Down. The whole D-pad would take both at once, so the request is
  // refused and Focus stays empty.
  EXPECT_EQ(controls.assign(C::FOCUS, 0, Pad::D_PAD, C::PAD),
            "\"Confirm\" needs that one. Give it another first");
  EXPECT_EQ(controls.padAct(C::MENUS, Pad::UP), C::CONFIRM);
  EXPECT_EQ(controls.stickOn(Pad::D_PAD), C::NO_ACT);
}

}  // namespace

// The page on which the player sees and changes every key and button. It registers its controls like any
// list page; while it asks for a new input, its question is all there is to see.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "ui/button_glyphs.h"
#include "ui/controls.h"
#include "ui/second_tap.h"
#include "ui/ui_kit.h"

class KeyMap {
 public:
  KeyMap(UiKit& view, Controls& controls) : view(view), controls(controls), glyphs(view) {}

  // ---- each frame that the page shows
  bool layOutQuestion(Sheet& sheet);                             // false: nothing is asked
  float layOut(Sheet& sheet, const RectF& list, float& scroll);  // returns the rows' height

  bool onUi(int id);  // whether the command was the page's

  // ---- the question, for keys and pad
  Controls::Act asking() const;                  // NO_ACT: nothing is asked
  bool answer(int code, Controls::Device from);  // whether it took the input
  bool clearSlot(int id);                        // of a slot's control; false for any other
  void tick();                                   // lets the question lapse
  void stopAsking() { asked = Controls::NO_ACT; }

 private:
  struct Row {
    std::string_view title;
    int mouse = 0;  // pictured on a row that can't be changed
    float y = 0, width = 0;
  };

  void drawRows(Sheet& sheet, int from);
  void addFamilyRow(float y);
  void addRow(const Row& row);
  void addAction(Controls::Act act, float y);
  void resetPressed();
  void stepFamily(int step);
  void ask(Controls::Act act, int slot);
  void assign(Controls::Act act, int slot, int code);

  UiKit& view;
  Controls& controls;
  ButtonGlyphs glyphs;

  // The latest page, by which its commands are understood.
  Controls::Device builtFor = Controls::KEYS;
  float left = 0, right = 0, rowHeight = 0;
  std::vector<Row> rows;
  SecondTap resetting;

  Controls::Act asked = Controls::NO_ACT;
  Controls::Device askedOf = Controls::KEYS;
  int askedSlot = 0;
  int64_t askUntil = 0;
};

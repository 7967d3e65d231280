// A row of a table or list on the open page: a card and what lies on it, measured in interface units from the
// card's top left corner. Rows are many, so one that is scrolled out of sight should be given no content.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "civ/view/pages/pages.h"
#include "ui/theme.h"

class LedgerRow {
 public:
  LedgerRow(CivView& view, Argb color, float height);  // at the page's cursor

  bool visible() const;
  float width() const;
  float height() const;

  void title(std::string_view text, float x, float y, float size, float maxWidth, Argb color = Tone::WHITE);
  void text(std::string_view text, float x, float y, float size, float maxWidth, Argb color = Tone::PLAIN);
  void dot(Argb color, float x, float y, float radius = 4.5f);
  void icon(Icon::Id which, Argb color, float x, float y, float size);
  void bar(Argb color, float left, float top, float right, float bottom);  // with round ends
  void arrow();                                                            // it opens something

  // What its buttons act on. The list may move under a held finger: they are then let go.
  void of(std::string_view thing) { subject = thing; }
  void of(int number) { subject = std::to_string(number); }
  void tap(int id);  // anywhere on it; before its buttons
  void button(int id, const Pages::Button& button, float left, float top, float right, float bottom);
  struct Action {
    int id;
    std::string_view label;
    bool enabled = true;
  };
  void actions(float top, float bottom, float width, std::initializer_list<Action> fromTheRight);

 private:
  CivView& view;
  Pages& pages;
  RectF card;
  float dp;
  std::string subject;
};

// The pages over the system view, with the tabs that open them and the rows they are made of. A page is laid
// out anew every frame, from the cursor down; what it needs to remember belongs to the object that draws it.
//
// A new page: a place in Page with its title in TITLES, and its content here, in this constructor or its own.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "civ/view/research/tech_tree_map.h"
#include "ui/sheet.h"
#include "ui/ui_kit.h"

class Alerts;
class CivView;
class Ledgers;
class SupplyPages;

class Pages {
 public:
  enum Page : int {
    NONE,
    RESEARCH,
    EMPIRE,
    FLEET,
    SUPPLY,
    GOALS,
    DROP,
    ASCENSION,
    MERCHANT,
    DIPLOMACY,
    WEAPONS,
    MATERIALS,
    SYSTEM_SUPPLY,
    LAUNCHES,
    ALERTS,
    PAGE_COUNT
  };

  explicit Pages(CivView& view);
  ~Pages();

  // What stands below a page's title. Screens with a state of their own put themselves here.
  struct Content {
    std::function<void()> draw;
    std::function<bool(int id)> onUi;  // whether it was one of its buttons; asked whatever page is open
  };
  std::array<Content, PAGE_COUNT> contents;
  const std::unique_ptr<Ledgers> ledgers;
  const std::unique_ptr<SupplyPages> supply;
  const std::unique_ptr<Alerts> alerts;

  int open = NONE;
  double openedDay = 0;  // by the calendar
  int researchTab = 0;
  bool atlasShown = true;
  TechTreeMap atlas;
  float scroll = 0, scrollMax = 0;
  RectF area;  // of the page's content; clips it

  void show(int page);  // from its top
  void layOut(Sheet& sheet);
  void scrollBy(float by);
  void pressed(int id) { pressedOn = subjectOf(id); }
  bool sameAsPressed(int id) const { return subjectOf(id) == pressedOn; }
  bool onUi(int id);
  std::string_view title() const;  // of the open one
  static int tabOf(int page);      // -1 when none opens it
  static const std::array<std::string_view, 5> TAB_NAMES;
  struct Tab {
    int page, command;
    Icon::Id icon;
    std::string_view help;
  };
  static const std::array<Tab, 5> TABS;

  // ---- what pages are made of, from the cursor down. Sizes are in interface units, all else in pixels.
  struct Button {
    std::string_view label;
    Icon::Id icon = Icon::NONE;
    bool selected = false, enabled = true;
  };
  void heading(std::string_view title);
  void text(std::string_view text, Argb color, bool bold, float size);
  RectF card(Argb color, float height);
  void cardText(const RectF& card, std::string_view text, Argb color, bool bold, float dx, float dy,
                float size, float maxWidth);
  void tapArea(int id, const RectF& card);  // register it before the card's buttons
  void button(int id, const Button& button, const RectF& bounds);
  // In the words of the player's species; leaves the size in textPaint.
  std::vector<std::string> wrap(std::string_view text, float width, float size);
  bool visible(const RectF& row) const { return row.bottom >= area.top && row.top <= area.bottom; }

  Sheet* sheet = nullptr;  // of the page being laid out
  float cursorY = 0;
  std::map<int, std::string> subjects;  // what buttons of rows act on, by their ids

 private:
  std::string fullTitle() const;
  void drawTabs(float top);
  void drawResearchTabs(float top);
  void drawContent(float top);
  void drawScrollBar();
  void control(int id, int kind, Icon::Id icon, std::string_view label, bool active, const RectF& bounds);

  const std::string& subjectOf(int id) const;

  CivView& view;
  RectF frame;
  std::string pressedOn;
};

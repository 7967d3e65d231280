// The galaxy hub on the map, in place of the star card: its tabs, and a page of rows that scrolls. The map
// goes on working beside it; selecting a star there closes it.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "civ/view/civ_view.h"
#include "ui/screen.h"

class Hub;

class HubCard : public Screen {
 public:
  explicit HubCard(CivView& view);

  std::string_view name() const override { return "hub"; }
  Cover cover() const override { return NOTHING; }
  bool over() const override { return Screen::over() || !view.sim.mapOpen() || view.sim.map.selected; }
  // A pad needs it to move about on the card; keys go on moving the map.
  Controls::Context context() const override {
    return view.sim.input->mouseInUse() ? Controls::MAP : Controls::MENUS;
  }
  void layOut() override;
  bool leads(int id) const override;
  bool command(int id) override;
  bool act(Controls::Act act) override;
  bool touch(const MotionEvent& event) override;
  bool wheel(float x, float y, float steps) override;

 private:
  void drawHead();
  void drawTabs();

  // ---- the pages, from y down
  void feedPage();
  void feedEntry(size_t at);
  void playersPage();
  void playerRow(const Session::Place& player);
  void civsPage();
  void civRow(const Rival& rival);
  void hazardsPage();
  void hazardFilters();
  void hazardRow(const Galaxy::StarSys& star, int id);
  std::string reach(const Galaxy::StarSys& star, bool charted) const;
  void sortHazards();

  // ---- what they are made of
  void heading(std::string_view text);
  void paragraph(std::string_view text, Argb color);
  RectF row(float height, Argb accent, Argb fill = 0x16FFFFFF);  // moves y below it
  bool inSight(const RectF& r) const { return r.bottom >= list.top && r.top <= list.bottom; }
  void button(int id, std::string_view label, Icon::Id icon, bool enabled, const RectF& r,
              bool chosen = false);
  void tapArea(int id, const RectF& r);
  // From the left or, with a right edge, towards it.
  void write(std::string_view text, float x, float y, float room, float size, Argb color, bool bold = false);
  void writeRight(std::string_view text, float x, float y, float room, float size, Argb color);

  CivView& view;
  Hub& hub;
  float y = 0;
  bool held = false;  // this touch began on it

  // Hazard stars, nearest first; sorted once a day.
  std::vector<const Galaxy::StarSys*> hazards;
  std::vector<int> shownHazards;
  int64_t sortedOn = -1;
};

// The controls over the system view while a civilization plays: stocks and date above, the launch and body
// panels at the side or below, and the cards that speak to the player.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "civ/view/hud/body_panel.h"
#include "civ/view/hud/tutorial.h"
#include "civ/view/pages/alerts.h"
#include "gfx/path.h"
#include "ui/sheet.h"
#include "ui/ui_kit.h"

class CivView;

class CivHud {
 public:
  explicit CivHud(CivView& view) : tutorial(view), bodyPanel(view), view(view) {}

  void frame();
  void layOut(Sheet& sheet);
  std::string alertLine() const;  // the most pressing problem, or empty

  float sideWidth = 0;  // of the side panel; 0 when the panel is below
  Tutorial tutorial;
  BodyPanel bodyPanel;

 private:
  float columnWidth() const;  // left of the side panel
  void drawWideBar(Sheet& sheet);
  void drawNarrowBar(Sheet& sheet);
  void drawStocks(Sheet& sheet, const RectF& strip);
  void drawStock(Sheet& sheet, int resource, const RectF& slot);
  bool drawStatus(Sheet& sheet, float top);        // whether there is one
  bool drawSession(Sheet& sheet, float baseline);  // likewise, of the shared game
  void drawSidePanel(Sheet& sheet);
  void drawMainPanel(Sheet& sheet);
  void renewAlerts();

  CivView& view;
  Path arrow;
  std::vector<Alert> alerts;  // the most urgent first
  int64_t nextAlertsMs = 0;   // when they are looked for again
};

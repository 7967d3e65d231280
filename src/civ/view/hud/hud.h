// The controls over the system view while a civilization plays: stocks and date above, the launch and body
// panels at the side or below, and the cards that speak to the player.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "civ/view/hud/body_panel.h"
#include "civ/view/hud/tutorial.h"
#include "civ/view/pages/alerts.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "ui/ui_kit.h"

class CivView;

class CivHud {
 public:
  explicit CivHud(CivView& view) : tutorial(view), bodyPanel(view), view(view) {}

  void draw(Canvas& canvas);
  float columnWidth() const;      // left of the side panel
  float cardBottom() const;       // cards stay above it
  std::string alertLine() const;  // the most pressing problem, or empty

  float sideWidth = 0;  // of the side panel; 0 when the panel is below
  Tutorial tutorial;
  BodyPanel bodyPanel;

  // Where other areas speak to the player: each draws a card at the foot of the column, unless it has nothing
  // to say. The first that does is alone there.
  using Card = std::function<bool(Canvas& canvas, float width)>;
  std::vector<Card> cards;

 private:
  void layOut();
  void drawWideBar(Canvas& canvas);
  void drawNarrowBar(Canvas& canvas);
  void drawStocks(Canvas& canvas, const RectF& strip);
  void drawStock(Canvas& canvas, int resource, const RectF& slot);
  bool drawStatus(Canvas& canvas, float top);  // whether there is one
  void drawSidePanel(Canvas& canvas);
  void drawMainPanel(Canvas& canvas);
  void renewAlerts();
  void drawButtons(Canvas& canvas, int from);

  CivView& view;
  Path arrow;
  std::vector<Alert> alerts;  // the most urgent first
  int64_t nextAlertsMs = 0;   // when they are looked for again
};

// The menu over a running game. Time stands still behind it, unless others share the world.
#pragma once

#include <string_view>

#include "sandbox/sim_view.h"
#include "ui/screen.h"

// A panel in the middle of the darkened game, with a title and wide buttons.
class PausePanel : public Screen {
 public:
  explicit PausePanel(SimView& sim) : Screen(sim), sim(sim) {}

  bool stopsGame() const override { return true; }
  float toastTop() const override { return 8 * kit.density; }  // above the panel, if it leaves room

 protected:
  bool covered() const;  // by another panel, in its place
  enum Look { PLAIN, MAIN, LEAVING };
  void drawPanel(float height, std::string_view title, std::string_view sub);
  void button(int id, const RectF& r, std::string_view label, Look look = PLAIN);

  SimView& sim;
  RectF panel;
};

class PauseMenu : public PausePanel {
 public:
  using PausePanel::PausePanel;

  std::string_view name() const override { return "pause"; }
  void layOut() override;
  bool command(int id) override;
  bool act(Controls::Act act) override { return act == Controls::GAME_MENU && back(); }
};

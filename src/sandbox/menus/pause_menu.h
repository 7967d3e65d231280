// The menu over a running game. Time stands still behind it, unless others share the world.
#pragma once

#include "sandbox/sim_view.h"
#include "ui/screen.h"

class PauseMenu : public Screen {
 public:
  explicit PauseMenu(SimView& sim) : Screen(sim), sim(sim) {}

  std::string_view name() const override { return "pause"; }
  bool stopsGame() const override { return true; }
  float toastTop() const override { return float(kit.height) - 140 * kit.density; }
  void layOut() override;
  bool command(int id) override;
  bool act(Controls::Act act) override { return act == Controls::GAME_MENU && back(); }

 private:
  SimView& sim;
};

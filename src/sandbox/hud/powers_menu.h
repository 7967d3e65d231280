// Every tool as a card under its category.
#pragma once

#include "sandbox/sim_view.h"
#include "ui/screen.h"

class PowersMenu : public Screen {
 public:
  explicit PowersMenu(SimView& sim) : Screen(sim), sim(sim) {}

  std::string_view name() const override { return "powers"; }
  void layOut() override;
  bool command(int id) override;
  bool touch(const MotionEvent& event) override;  // beside it, closes it
  bool act(Controls::Act act) override { return sim.shortcut(act); }

 private:
  void toggleSound();

  SimView& sim;
  RectF panel;
  static inline float volumeBefore = 1;  // the sound was switched off
};

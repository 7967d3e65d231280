// How to play the system view. Any touch closes it.
#pragma once

#include "sandbox/sim_view.h"
#include "ui/screen.h"

class HelpCard : public Screen {
 public:
  explicit HelpCard(SimView& sim) : Screen(sim), sim(sim) {}

  std::string_view name() const override { return "help"; }
  float toastTop() const override { return float(kit.height); }  // none: it needs the whole view
  void layOut() override;
  bool touch(const MotionEvent& event) override { return event.action != MotionEvent::DOWN || back(); }
  bool act(Controls::Act act) override { return sim.shortcut(act); }

 private:
  SimView& sim;
};

// Aiming a launch or a burn. It covers nothing: what isn't part of the pull goes to the system below it.
#pragma once

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/launch/aim.h"
#include "ui/screen.h"

class AimScreen : public Screen {
 public:
  explicit AimScreen(CivView& view) : Screen(view.sim), view(view) {}

  std::string_view name() const override { return "aim"; }
  Cover cover() const override { return NOTHING; }
  bool over() const override { return view.aim->mode == Aim::OFF; }
  Controls::Context context() const override { return Controls::FLYING; }
  bool undoes(const Btn& control) const override {  // lit, the autopilot's button cancels it
    return (control.id == Cmd::AUTOPILOT && control.active) || Screen::undoes(control);
  }
  void layOut() override {}
  bool touch(const MotionEvent& event) override { return view.aimTouch(event); }
  bool wheel(float, float, float) override { return false; }
  void close() override { view.aim->cancel(); }

 private:
  CivView& view;
};

// Keyboard and wheel: finds the action of a key and hands it to the screen on top.
#pragma once

#include "sandbox/sim_view.h"
#include "shell/console_pads.h"
#include "ui/controls.h"

class PcInput : public KeyReader {
 public:
  explicit PcInput(SimView& view) : view(view) {}

  // ---- what the player does; true when it was taken
  bool generic(const MotionEvent& wheel) override;
  bool key(int code, int repeatCount, bool pressed) override;
  void text(char32_t typed) override;
  void back() override;

  void tick();  // once a frame: pans while pan keys are held

 private:
  bool* panKey(Controls::Act act);
  bool press(Controls::Act act, bool repeated);

  struct PanKeys {
    bool up = false, down = false, left = false, right = false;
  };

  SimView& view;
  PanKeys panning;
  bool shift = false, control = false;  // held
};

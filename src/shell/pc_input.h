// Keyboard and wheel: finds the action of a key and does what it means for what is on show. The pad runs its
// shortcuts, pages and scrolling through the same calls.
#pragma once

#include "sandbox/sim_view.h"
#include "shell/console_pads.h"
#include "ui/controls.h"

// Which of an input's actions are meant just now.
Controls::Context inputContext(const SimView& view);

class PcInput : public KeyReader {
 public:
  explicit PcInput(SimView& view) : view(view) {}

  // ---- what the player does; true when it was taken
  bool generic(const MotionEvent& wheel) override;
  bool key(int code, int repeatCount, bool pressed) override;
  void text(char32_t typed) override;
  void back() override;

  void tick();  // once a frame: pans while pan keys are held

  bool run(Controls::Act act);                 // a shortcut; false when it did nothing
  void wheel(float x, float y, float amount);  // positive towards the top or into the scene
  void turnTitlePage(int step);

 private:
  bool* panKey(Controls::Act act);
  void typed(int code);
  bool press(Controls::Act act, bool repeated);
  int pageTurn(float amount);

  struct PanKeys {
    bool up = false, down = false, left = false, right = false;
  };

  SimView& view;
  PanKeys panning;
  float wheelSum = 0;  // towards the next page
};

// Keyboard and wheel: finds the action of a key and does what it means for what is on show. The pad runs its
// shortcuts, pages and pans through the same calls.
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

  bool run(Controls::Act act);                       // a shortcut; false when it did nothing
  void wheel(float x, float y, float amount);        // steps towards the top or into the scene
  bool pressPage(int prevId, int nextId, int step);  // the pair's button, when it is there
  void zoomAt(double factor, float x, float y) { view.zoomAt(factor, x, y); }
  void pan(float dx, float dy);  // pixels

 private:
  bool act(Controls::Act act, bool pressed, bool repeated);
  int pageTurn(float amount);
  void release() { panning = {}; }

  SimView& view;
  struct {
    bool up = false, down = false, left = false, right = false;
  } panning;
  float wheelSum = 0;  // towards the next page
};

// Plays the game with a pad. Most actions end as a touch on the root view, so every screen works as it does
// under a finger: a confirm taps the focused control, and the left stick drags what a tool holds. The rest
// runs as the shortcuts of the keyboard.
#pragma once

#include <array>
#include <map>
#include <string>

#include "shell/console_pads.h"
#include "shell/focus.h"
#include "shell/pc_input.h"
#include "ui/controls.h"

class PadInput : public PadReader {
 public:
  PadInput(SimView& view, PcInput& keys) : view(view), keys(keys), focus(view) {}

  void connect(int id, std::string_view family, std::string_view name) override;
  void disconnect(int id) override;
  void button(int id, int code, bool pressed) override;
  void axis(int id, int axis, float value) override;
  void leave() override;  // the player took up something else
  bool inUse() const override { return view.controls.device == Controls::PAD; }

  void tick();                // once a frame, before the scene moves
  void draw(Canvas& canvas);  // focus ring or crosshair, above everything

 private:
  struct Device {
    std::string family, name;
  };

  SimView& view;
  PcInput& keys;
  Focus focus;
  std::map<int, Device> devices;
};

// Plays the game with a pad. Most actions end as a touch on the root view, so every screen works as it does
// under a finger: a confirm taps the focused control, and the left stick drags what a tool holds. The rest
// are shortcuts, as those of the keyboard.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "shell/console_pads.h"
#include "shell/focus.h"
#include "shell/stick_aim.h"
#include "ui/controls.h"
#include "ui/input_codes.h"

class PadInput : public PadReader {
 public:
  explicit PadInput(SimView& view) : view(view), focus(view) {}

  // ---- what the player does
  void connect(int id, std::string_view family, std::string_view name) override;
  void disconnect(int id) override;
  void button(int id, int code, bool pressed) override;
  void axis(int id, int axis, float value) override;
  void leave() override;
  bool inUse() const override { return view.controls.device == Controls::PAD; }
  void release();  // lets go of everything held

  void tick();                      // once a frame, before the scene moves
  void laidOut();                   // and once the controls stand
  void draw(Canvas& canvas) const;  // focus ring or crosshair, above everything

 private:
  struct Device {
    std::string family, name;
  };
  struct Input {
    bool held = false;
    Controls::Act act = Controls::NO_ACT;  // that its press started; none: it moves the focus
  };
  // The one touch that the pad keeps on the root view.
  struct Press {
    int input = Pad::NONE;  // ends it
    float x = 0, y = 0;
    bool drags = false;  // follows the left stick
  };

  void takeUp(int device);
  void showFamily();

  void press(int input);
  void lift(int input);
  void start(int input, Controls::Act act);
  Controls::Act actOf(int input) const;
  void confirm(int input);
  void select(int input);
  void back();
  void turnPage(int step);

  void touch(int action);
  void beginPress(int input, float x, float y, bool drags);
  void cancelPress();

  Tilt read(Controls::Act act) const;
  float amount(Controls::Act act) const;
  float freely(int input) const;  // 1 while it is held to move the focus
  void navigate();
  void step(Way way);
  void nudge(const Spot& slider, float by);
  void moveView(float seconds);
  void goAlong();
  void zoom(float seconds);
  void scroll(float seconds);
  void stopAim();
  Controls::Context context() const { return view.screens.top().context(); }
  Chart* chart() const { return chartOf(view); }

  SimView& view;
  Focus focus;
  std::map<int, Device> devices;
  int active = -1;  // the device in use

  std::array<Input, Pad::L_STICK> inputs;
  std::array<float, 6> axes{};  // left stick, right stick, triggers
  Press pressed;
  StickAim aim;
  bool aimed = false;  // and the stick hasn't been let go since: it doesn't pan yet

  // What the view followed when the stick began to pan. The view stays beside it: at a fast pace of time all
  // would be gone before the marker reaches it.
  struct {
    BodyPtr body;
    double x = 0, y = 0;  // where it was
  } along;

  Way way = Way::NOWHERE;  // the direction held
  int64_t repeatAt = 0;
  int64_t confirmedAt = 0;
  int64_t lastTick = 0;
};

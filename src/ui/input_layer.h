// How the root view and the bindings reach pad, keys and on-screen keyboard, which stand above them.
#pragma once

#include <string_view>

class Canvas;

class InputLayer {
 public:
  virtual ~InputLayer() = default;
  virtual void tick() {}           // once a frame, before the scene moves
  virtual void draw(Canvas&) {}    // focus ring or crosshair, above everything
  virtual void leavePad() {}       // the bindings left controller mode
  virtual void releaseKeys() {}    // let go of held pan keys
  virtual void closeKeyboard() {}  // the prompt it typed into has closed
  virtual bool mouseInUse() const { return true; }  // else a finger or a pad
  virtual std::string_view padFamily() const { return "xboxseries"; }
};

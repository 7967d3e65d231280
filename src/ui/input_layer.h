// How the root view reaches keys and pad, which stand above it.
#pragma once

class Canvas;

class InputLayer {
 public:
  virtual ~InputLayer() = default;
  virtual void tick() {}                              // once a frame, before the scene moves
  virtual void laidOut() {}                           // once the controls stand where they will be seen
  virtual void draw(Canvas&) const {}                 // focus ring or crosshair, above everything
  virtual bool mouseInUse() const { return true; }    // else a finger or a pad
  virtual float keyboardHeight() const { return 0; }  // of the screen's foot, under the on-screen keyboard
};

// The root view's base: size, context, posted work, and the touch events that reach it.
#pragma once

#include <array>
#include <functional>

class Canvas;
class Context;

struct MotionEvent {
  enum Action { DOWN = 0, UP = 1, MOVE = 2, CANCEL = 3, POINTER_DOWN = 5, POINTER_UP = 6, SCROLL = 8 };

  int action = DOWN;
  int pointerCount = 1;  // 1..4
  std::array<float, 4> xs{}, ys{};
  float scroll = 0;  // of a SCROLL event, away from the player positive

  static MotionEvent pointer(int action, float x, float y) { return {action, 1, {x}, {y}, 0}; }
  static MotionEvent wheel(float x, float y, float amount) { return {SCROLL, 1, {x}, {y}, amount}; }
  float x() const { return xs[0]; }
  float y() const { return ys[0]; }
};

// Recognises a pinch of two fingers and tells its listener the focus and how the span changed.
class ScaleGestureDetector {
 public:
  struct Listener {
    virtual ~Listener() = default;
    virtual void onScaleBegin(const ScaleGestureDetector&) {}
    virtual void onScale(const ScaleGestureDetector&) {}
  };

  explicit ScaleGestureDetector(Listener& listener) : listener(listener) {}
  bool onTouchEvent(const MotionEvent& event);  // whether a pinch is in progress after it
  float getScaleFactor() const;                 // since the previous report

  bool inProgress = false;
  float focusX = 0, focusY = 0;
  float prevSpan = 0, currSpan = 0;

 private:
  Listener& listener;
};

class View {
 public:
  explicit View(Context& context) : context(context) {}
  virtual ~View() = default;

  void consoleSetSize(int w, int h);  // runs onSizeChanged when the size is new

  // Work for the next frame, run before it is drawn. A runnable that fails is logged and the rest still run.
  static void post(std::function<void()> runnable);
  static void drainPosted();

  Context& context;
  int width = 0, height = 0;  // pixels
  bool needsDraw = true;

  virtual void frame() = 0;                     // whatever changes: the game runs, then it is laid out
  virtual void draw(Canvas& canvas) const = 0;  // shows the latest frame
  virtual bool onTouchEvent(const MotionEvent& event) = 0;
  virtual void onClose() {}  // the program ends: save what is open. May come twice

 protected:
  virtual void onSizeChanged(int w, int h) = 0;
};

// The keyboard at the bottom of the screen: the pad moves a highlighted key and presses it, fingers tap. It
// types into one prompt at a time and is open while it is attached to one.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "ui/text_prompt.h"

class ConsoleOsk {
 public:
  bool isOpen() const { return prompt != nullptr; }
  void open(std::shared_ptr<TextPrompt> target);
  void close() { prompt.reset(); }
  float height(int screenHeight, float density) const;  // from the foot of the screen; 0 while it is closed

  bool handlePadButton(int code, bool pressed);  // true when consumed
  // Takes only gestures that began on it.
  bool handleTouch(const MotionEvent& event);
  void layOut(int screenWidth, int screenHeight, float density);  // each frame, drawn or not: fingers need it
  void draw(Canvas& canvas, float density);

 private:
  std::span<const std::string_view> rows() const;
  std::span<const std::string_view> actions() const;  // the row below the keys
  int rowLength(int index) const;
  void pressKey(int keyRow, int keyCol);

  std::shared_ptr<TextPrompt> prompt;
  bool shift = false;
  bool ownGesture = false;
  int row = 1, col = 0;
  RectF panel;
  float margin = 0;  // inside it
  Paint paint, labelPaint;
};

// Asks the player for one line of text: a modal panel over the whole view, or one field inside another panel.
// The answer reaches the asker through a callback, so nobody waits; the prompt is closed before it is called
// and never reopened.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "ui/host.h"
#include "ui/screen.h"

class TextPrompt : public Screen {
 public:
  static constexpr size_t MAX_LENGTH = 256;  // UTF-16 units

  TextPrompt(UiKit& view, PromptRequest request);

  // ---- editing; a closed prompt ignores it
  void insert(std::string_view text);  // replaces the selection; control characters are dropped
  void backspace();
  void erase();  // what follows the caret
  void selectAll();
  void editWith(int key, bool shift, bool control);   // keys that have no character
  void stepCaret(bool forward, bool select = false);  // by a character, or to the end of what is selected
  void ok();
  void cancel();
  void close() override;  // unanswered
  const std::string& value() const { return entered; }
  bool digits() const { return request.mode == PromptRequest::DIGITS; }

  // ---- as a screen
  std::string_view name() const override { return "prompt"; }
  Cover cover() const override { return inlineField ? NOTHING : CONTROLS; }
  Keys keys() const override { return TEXT; }
  float toastTop() const override { return panelRect.bottom + 10 * kit.density; }
  void layOut() override;
  void layOutInline(Sheet& sheet, const RectF& field);
  bool command(int id) override;
  bool back() override;
  bool touch(const MotionEvent& event) override;  // outside an inline field, it cancels and is handed on
  void key(int code) override;
  void text(char32_t typed) override;
  bool wheel(float, float, float) override { return !inlineField; }

  bool inlineField = false;       // drawn by the panel that holds it
  RectF home;                     // that panel: touches there don't end it
  std::string okLabel;            // empty: "OK", or "Continue" for a password
  std::string hint;               // shown while the field is empty
  std::function<void()> onClose;  // detaches it from the view and the keyboard
  std::function<void()> onFieldTap;

 private:
  enum Part { NOWHERE = -1, FIELD, CONFIRM, CANCEL };

  void end();
  std::string clean(std::string_view input) const;
  std::string shown() const;  // dots for a password
  size_t shownOffset(size_t textOffset) const;
  Part hit(float x, float y) const;
  void caretAt(float x);
  void moveCaret(size_t to, bool select = false);
  void changed();
  void drawField(Sheet& sheet);
  void button(int id, const RectF& r, std::string_view label, bool primary, bool lit);

  UiKit& view;
  PromptRequest request;
  std::string entered;
  size_t caret = 0, anchor = 0;  // byte offsets between characters; the selection lies between them
  bool passThrough = false;      // this gesture began outside an inline field
  Part pressed = NOWHERE;
  int64_t blinkStart = 0;
  float scrollX = 0;
  RectF panelRect, fieldRect, okRect, cancelRect;
  Paint fillPaint, textPaint;
};

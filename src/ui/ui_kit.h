// The immediate-mode kit under every screen. Each frame every control that takes touches registers itself in
// one list; touches, the pad and shortcuts find their target there and end in one command call with the
// control's id. The kit knows controls, toasts, panels and text fitting, and nothing of what a screen shows.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/canvas.h"
#include "gfx/view.h"
#include "store/context.h"
#include "ui/icons.h"
#include "ui/sheet.h"

// One registered control. Label and sub are empty where there is none.
struct Btn {
  Icon::Id icon = Icon::NONE;
  int id = 0;  // 0: takes hits, commands nothing
  std::string label;
  std::string sub;
  bool disabled = false;
  bool active = false;
  int kind = 0;     // a look; ui/command_ids.h names them
  float value = 0;  // 0 to 1: a slider's knob, a share
  Argb color = 0;   // accent of chips and headings
  RectF rect;
  RectF seenIn;  // only there it takes touches; empty: everywhere
};

// One touch, from down to up.
struct Touch {
  float downX = 0, downY = 0, lastX = 0, lastY = 0;
  bool dragged = false;  // moved more than 10 units of density
  bool pinching = false;
  int64_t lastTapMs = INT64_MIN / 2;
};

class UiKit : public View {
 public:
  explicit UiKit(Context& context);

  // ---- controls, registered back to front and drawn in the same order
  // The record stays valid for the rest of the frame, so that disabled, sub, value or color can be set on it.
  Btn& btn(int id, int kind, Icon::Id icon, std::string_view label, bool active, float left, float top,
           float right, float bottom);
  Btn& btn(int id, int kind, Icon::Id icon, std::string_view label, bool active, const RectF& r) {
    return btn(id, kind, icon, label, active, r.left, r.top, r.right, r.bottom);
  }
  Btn* hitUi(float x, float y);  // the back control first, else the one registered last
  Btn* uiById(int id);
  Btn& selector(int leftId, int rightId, std::string_view value, std::string_view caption, float left,
                float top, float right, float bottom);
  void drawBtn(Canvas& canvas, const Btn& control) const;
  void drawBtn(Sheet& sheet, const Btn& control) const;
  void drawBtns(Sheet& sheet, int from = 0) const;  // those registered since

  // ---- messages
  void toast(std::string text);  // a repeated text moves to the end; three stay
  void forgetToast(std::string_view text);

  // ---- panels and text, on the canvas or on a sheet. Text is measured and fitted with textPaint.
  template <class Surface>
  void panel(Surface& on, const RectF& rect, Argb color, float radius) const;
  template <class Surface>
  void outline(Surface& on, const RectF& rect, Argb color, float radius, float width) const;
  // Leaves the fitted size in textPaint.
  void fitText(std::string_view text, float maxWidth, float size) const;
  std::string fitLine(std::string_view text, float maxWidth, float size) const;
  std::vector<std::string> wrap(std::string_view text, float maxWidth) const;
  std::string ellipsize(std::string_view text, float maxWidth) const;
  // One line in textPaint's alignment, shrunk to the width.
  template <class Surface>
  void label(Surface& on, std::string_view text, float x, float y, float maxWidth, float size, Argb color,
             bool bold = false) const;

  // ---- state
  float density = 1;        // pixels per interface unit
  std::deque<Btn> btnPool;  // grows only; the first btnCount are this frame's
  int btnCount = 0;
  int pressedId = -1;  // under the held touch; -1 none, -2 a touch that is ignored to its end
  int sliderId = -1;   // being dragged
  Touch touch;
  RectF listArea;  // while a list registers its controls: where it shows
  struct Toast {
    std::string text;
    int64_t postedAt;
  };
  std::vector<Toast> toasts;  // oldest first
  bool hudHidden = false;
  float topBarH = 0;  // lower edge of this frame's top bar

  // Shared by every painter: set what you rely on; leave fillPaint filling and without a shader, and
  // textPaint without fake bold.
  mutable Paint fillPaint, textPaint;
  Icons icons;

 protected:
  // What the looks of some controls depend on beyond the control itself.
  virtual bool clockStopped() const { return false; }
  virtual int currentTool() const { return 0; }
  void layOutToasts(Sheet& sheet, float top);  // once a frame
  virtual void drawPowerCard(Canvas&, const Btn&, bool /*pressed*/) const {}
};

template <class Surface>
void UiKit::panel(Surface& on, const RectF& r, Argb color, float radius) const {
  fillPaint.color = color;
  on.drawRoundRect(r, radius, radius, fillPaint);
  outline(on, r, 0x735A6EAA, radius, density);
}

template <class Surface>
void UiKit::outline(Surface& on, const RectF& r, Argb color, float radius, float width) const {
  fillPaint.style = Paint::STROKE;
  fillPaint.strokeWidth = width;
  fillPaint.color = color;
  on.drawRoundRect(r, radius, radius, fillPaint);
  fillPaint.style = Paint::FILL;
}

template <class Surface>
void UiKit::label(Surface& on, std::string_view text, float x, float y, float maxWidth, float size,
                  Argb color, bool bold) const {
  textPaint.fakeBold = bold;
  fitText(text, maxWidth, size);
  textPaint.color = color;
  on.drawText(text, x, y, textPaint);
  textPaint.fakeBold = false;
}

std::string speedLabel(double daysPerSecond);  // "0.25 days", "1 day"
std::string ymd(int64_t day);                  // "Year 1, Month 1, Day 1" for day 0
